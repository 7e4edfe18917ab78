/*
 * Carries a unit from turn to turn: the cooldowns of its skills, the offer of chain skills, the
 * lapse of abnormalities and what these and the passives do to its hit points. Using a skill
 * enters it in _skillCoolDict and may reserve a chain skill, which EndTurn puts forward and
 * StartTurn withdraws. EndTurn ages the abnormalities before the rest may act, so one that has
 * just run out no longer hurts. The dead leave the stage in the fixed update, apart from the
 * turns.
 */
#include <algorithm>

#include "actors/MethodValue.h"
#include "actors/control/AIInputController.h"
#include "core/GlobalConfiguration.h"
#include "core/Well512.h"
#include "data/battle/PassiveDescriptor.h"
#include "data/battle/PassiveSkill.h"
#include "data/battle/SkillDescriptor.h"
#include "engine/base/Log.h"
#include "stage/StageInstance.h"
#include "units/Unit.h"

namespace {

constexpr int NO_HEALING = 121;  // the abnormality that lets nobody recover

bool Concerns(int skillCategory, const SkillDescriptor& skill) {
    return std::ranges::count(skill._category, skillCategory) > 0;
}

int IndexOf(const Actor::SkillList& list, const SkillDescriptor& skill) {
    const auto found = std::ranges::find(list, &skill);
    return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}

// Null for an index out of range, so the -1 of IndexOf and a slot without a chain skill need no
// check of their own.
const SkillDescriptor* At(const Actor::SkillList& list, int index) {
    return 0 <= index && index < static_cast<int>(list.size()) ? list[static_cast<std::size_t>(index)] : nullptr;
}

}  // namespace

// A skill that is cooling already keeps its count. Otherwise effects and then passives each change
// the rounded result of the one before, so their order counts. If nothing alters it, a _coolTime
// of 3 enters 4, which the fourth SkillCoolTimeDown takes to 0 and removes.
void Unit::AddSkillCool(const SkillDescriptor& skill) {
    if (_skillCoolDict.Has(&skill)) return;
    int turns = skill._coolTime + 1;  // the turn of its use counts
    for (const AbnormalEffectDescriptor* effect : _condition.Effects(AbnormalityEffectType::SKILL_COOLTIME))
        if (Concerns(effect->_skillCategory, skill)) turns = Rounded(effect->CalMethodValue(static_cast<float>(turns)));
    StageInstance* stage = IsLocalPlayer() ? CurrentStage() : nullptr;
    for (const auto& passive : _passiveList) {
        const PassiveDescriptor& desc = passive->Desc();
        if (desc._type != PassiveType::SKILL_COOLTIME || !Concerns(desc._skillCategory, skill)) continue;
        if (desc._prob < Well512::Next01()) continue;
        turns = Rounded(passive->CalMethodValue(static_cast<float>(turns)));
        if (stage) stage->PlaySkillCoolEffect(skill, passive->Value() < 0);
    }
    // Even without cool times 1 is entered, not nothing: LinkChainSkill looks the entry up and may
    // write to it, so it has to exist by then.
    _skillCoolDict.Add(&skill, GlobalConfiguration::Current().NoCoolTime ? 1 : turns);
    LinkChainSkill(skill);
    if (stage) stage->UpdateSkillButtonCoolTime();
}

// A main skill offers the chain skill of its slot; once that is used, both rest equally long.
void Unit::LinkChainSkill(const SkillDescriptor& skill) {
    const int slot = IndexOf(_skillList, skill);
    if (At(_chainSkillList, slot)) _reservedChainSkillIndex = slot;

    const SkillDescriptor* main = At(_skillList, IndexOf(_chainSkillList, skill));
    // others stays null unless skill is a chain skill whose main skill is cooling too. With 5
    // turns for one and 3 for the other, both get 5.
    int *own = _skillCoolDict.Find(&skill), *others = main ? _skillCoolDict.Find(main) : nullptr;
    if (others) *own = *others = std::max(*own, *others);
}

void Unit::SkillCoolTimeDown() {
    std::vector<const SkillDescriptor*> skills;
    // The keys are copied first, as Remove would change the dictionary under the loop.
    for (const auto& [skill, turns] : _skillCoolDict) skills.push_back(skill);
    for (const SkillDescriptor* skill : skills)
        if (--_skillCoolDict[skill] <= 0) _skillCoolDict.Remove(skill);
}

void Unit::StartTurn() {
    Actor::StartTurn();
    _chainSkillIndex = -1;
}

void Unit::EndTurn() {
    // Runs for the fallen as well. The reservation is cleared with the handover, so the next
    // EndTurn doesn't put the same chain skill forward again.
    if (_reservedChainSkillIndex != -1) _chainSkillIndex = std::exchange(_reservedChainSkillIndex, -1);
    if (IsFallen()) return;
    if (AIInputController* ai = AI()) ai->EndTurn();

    bool healingBlocked = false;
    TickAbnormalities(healingBlocked);
    ActPeriodically(healingBlocked);
}

void Unit::TickAbnormalities(bool& healingBlocked) {
    ActorCondition::List over;
    for (const auto& abnormality : _condition.AbnormalityList()) {
        const AbnormalityDescriptor& desc = *abnormality->Desc();
        // Noted before the update and the removal, so healing stays blocked in the turn in which
        // this abnormality ends.
        if (desc._id == NO_HEALING) healingBlocked = true;
        abnormality->UpdateAbnormality();
        const bool cancelled = desc._cancelCondition == AbnormalityDescriptor::OWN_SKILLS &&
                               abnormality->SkillCancelCount() >= desc._cancelConditionValue;
        if (abnormality->TurnCount() < 1 || cancelled) over.push_back(abnormality);
    }
    for (const auto& abnormality : over) RemoveAbnormality(abnormality, false);
    _condition.UpdateCondition();
}

// What conditions and passives do to the hit points at the end of a turn.
void Unit::ActPeriodically(bool healingBlocked) {
    using enum AbnormalityEffectType;
    std::vector<int> kinds;  // of damage, one for each effect of `damages`
    std::vector<const AbnormalEffectDescriptor*> damages, adjustments;
    std::vector<MethodValue> regeneration;
    for (const auto& abnormality : _condition.AbnormalityList()) {
        // An abnormality whose interval still runs sits out with all its effects, adjustments
        // included.
        if (abnormality->EffectInterval() >= 1) continue;
        for (const AbnormalEffectDescriptor* effect : abnormality->Effects()) {
            if (effect->_effectType == DOT_HP) {
                damages.push_back(effect);
                kinds.push_back(abnormality->Desc()->_kind);
            }
            if (effect->_effectType == ADJUST_DOT_HP) adjustments.push_back(effect);
            if (effect->_effectType == ADJUST_REGEN_HP) regeneration.push_back({effect->_method, effect->_value});
        }
        abnormality->ResetEffectInterval();
    }

    const int restored = MethodValue::Calc(regeneration, Rounded(GetValue(ActorParameterType::Restoration)));
    SetHp(std::min(_hp + restored, MaxHp()));

    int total = 0;
    for (std::size_t i = 0; i < damages.size(); ++i) {
        std::vector<MethodValue> changes;
        for (const AbnormalEffectDescriptor* effect : adjustments)
            if (effect->_abnormalityKind == kinds[i]) changes.push_back({effect->_method, effect->_value});
        for (const auto& passive : _passiveList)
            if (passive->Desc()._type == PassiveType::ADJUST_DOT_HP && passive->Desc()._abnormalityKind == kinds[i])
                changes.push_back({passive->Desc()._method, passive->Value()});
        // Damage is reckoned from the maximum: if an effect makes 950 of 1000, raw is -50. Should
        // the changes turn that into 0 or more, -1 is left.
        const int raw = Rounded(damages[i]->CalMethodValue(static_cast<float>(MaxHp()))) - MaxHp();
        const int change = MethodValue::Calc(changes, raw);
        total += raw < 0 && change >= 0 ? -1 : change;  // what hurts goes on hurting a little
    }
    for (const auto& passive : _passiveList) {
        const PassiveDescriptor& desc = passive->Desc();
        const bool acts = desc._type == PassiveType::REGEN_HP ||
                          (desc._type == PassiveType::ADJUST_DOT_HP && std::ranges::count(kinds, desc._kind) > 0);
        if (acts) total += Rounded(passive->CalMethodValue(static_cast<float>(_hp))) - _hp;
    }
    // Gains and losses are summed before healing is blocked: -50 and +30 still give -20, while -30
    // and +50 give 0 instead of 20.
    HPDiff(healingBlocked ? std::min(total, 0) : total, kinds);
}

void Unit::CustomFixedUpdate() {
    Actor::CustomFixedUpdate();
    if (_alive) return;
    StageInstance* stage = CurrentStage();
    if (stage && !stage->RemoveUnit(this)) engine::log::Warning(_desc->_name + " couldn't dead.!");
}
