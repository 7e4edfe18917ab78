/*
 * Holds the fighting rules of an actor: hit points, use of skills, passives, pushing and turning,
 * and conditions. Changes by HPDiff go through Damage or Heal, are clamped and may end in death.
 * Passives and abnormalities work in two ways: their influences go into _parameter and must come
 * out again on removal, and their types are searched for when a skill, a push or a new abnormality
 * is judged. An abnormality that replaces another first has the old one removed by
 * RemoveAbnormality.
 */
#include "actors/Actor.h"
#include "actors/ActorController.h"
#include "actors/MethodValue.h"
#include "actors/actions/ActorActionDie.h"
#include "actors/control/AIInputController.h"
#include "data/battle/LevelDescriptor.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/battle/PassiveSkill.h"
#include "data/battle/SkillDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "stage/StageInstance.h"
#include "units/Unit.h"

using engine::Localized;

namespace {

constexpr Color GREEN{0, 1, 0}, RED{1, 0, 0};
constexpr int FOR_EVER = 99;  // the level of a resistance that nothing overcomes

// What happens to friends of the hero is green.
Color ColorOf(const Actor& actor) {
    const StageInstance* stage = actor.CurrentStage();
    return stage && actor.IsSameTeam(stage->Player()) ? GREEN : RED;
}

void Show(Actor& actor, const std::string& text) {
    if (StageInstance* stage = actor.CurrentStage()) stage->AddHUDText(&actor, text, ColorOf(actor));
}

// Passives of this kind work in one dungeon only.
bool IsWorking(const PassiveSkill& passive, const StageInstance* stage) {
    constexpr int category = 20001, dungeonId = 200000;
    // Passives of other categories work everywhere. One of this category needs a stage with a
    // descriptor, so it doesn't work while the actor has no stage.
    return passive.Desc()._targetCategory != category || (stage && stage->Desc() && stage->Desc()->_id == dungeonId);
}

bool Concerns(int category, const SkillDescriptor& skill) {
    // A category of 0 concerns every skill; otherwise one match among the skill's categories is
    // enough.
    return category == 0 ||
           std::find(skill._category.begin(), skill._category.end(), category) != skill._category.end();
}

// How well an actor resists being pushed or turned: by its level, its passives and its conditions, whichever does best.
int ResistLevel(const Actor& actor, int LevelDescriptor::*ofLevel, PassiveType passiveType,
                AbnormalityEffectType effectType) {
    // Only monsters get a level from the table, the others start at 0. The sources aren't added
    // up: 2 from the table, 3 from a passive and 1 from a condition give 3.
    int level = 0;
    if (dynamic_cast<const MonsterDescriptor*>(actor.Desc()))
        if (const auto* row = TableManager::Instance().FindLevel(actor.Desc()->_levelSetId, actor.Level()))
            level = row->*ofLevel;
    for (const auto& passive : actor.Passives())
        if (passive->Desc()._type == passiveType) level = std::max(level, Rounded(passive->Value()));
    for (const auto* effect : actor.Condition().Effects(effectType)) level = std::max(level, Rounded(effect->_value));
    return level;
}

}  // namespace

// Hit points

int Actor::MaxHp() const { return std::max(1, Rounded(GetValue(ActorParameterType::MaxHp))); }

void Actor::Damage(int point) {
    // In event mode the hit is still recorded below, as one of 0 points.
    if (const StageInstance* stage = CurrentStage(); stage && stage->IsEventMode()) point = 0;
    // This may go below zero; HPDiff clamps it after the call.
    _hp -= point;
    _receivedDamage = point;
    _accumulatedDamage += point;
    ActorController* controller = Controller();
    if (!controller) return;
    if (auto* ai = dynamic_cast<AIInputController*>(controller->InputController())) ai->CountDamage(point);
}

void Actor::HPDiff(int diffPoint, const std::vector<int>& dotKindList) {
    static constexpr std::pair<int, std::string_view> soundsOfKinds[] = {
        {3, "Effect/Burn_Effect"}, {4, "Effect/Poison_Effect"}, {6, "Effect/Bleeding_Effect"}};
    if (diffPoint == 0) return;
    StageInstance* stage = CurrentStage();
    if (stage && _desc->_destroyable)
        stage->AddHUDText(this, std::to_string(std::abs(diffPoint)), diffPoint > 0 ? GREEN : RED);
    if (diffPoint > 0) {
        Heal(diffPoint);
    } else {
        Damage(-diffPoint);
        std::string_view sound = "hit";
        // The last kind that has a sound decides: {4, 3} plays the one of 3, and a list without
        // known kinds leaves "hit".
        for (const int kind : dotKindList)
            for (const auto& [known, its] : soundsOfKinds)
                if (kind == known) sound = its;
        PlaySound(sound);
    }
    // With 10 hit points and a diffPoint of -30, Damage leaves -20; a destroyable actor then ends
    // at 0 and is killed, any other stays at 1.
    _hp = std::clamp(_hp, _desc->_destroyable ? 0 : 1, MaxHp());  // who can't fall goes on
    if (_hp == 0) ActorActionDie::Kill(*this);
}

void Actor::Restore(int healpoint, bool) {
    StageInstance* stage = CurrentStage();
    if (stage && healpoint > 0) stage->AddHUDText(this, std::to_string(healpoint), GREEN);
    _hp += healpoint;
    // A healpoint of 0 fills up completely, and without a text. Otherwise the sum is capped: 90 of
    // 100 plus 30 gives 100.
    if (_hp > MaxHp() || healpoint == 0) _hp = MaxHp();
}

// Skills

const SkillDescriptor* Actor::FindSkill(int skillId) const {
    const auto* unit = dynamic_cast<const Unit*>(this);
    // A monster's own list goes before the table, so its own descriptor is found first; an id that
    // isn't in the list is still looked up in the table.
    if (unit && unit->Type() == Unit::UnitType::MONSTER && _desc && _desc->_type == ActorDescriptor::ActorType::UNIT)
        for (const SkillDescriptor* skill : _skillList)
            if (skill && skill->_id == skillId) return skill;
    return TableManager::Instance().FindSkill(skillId);
}

Actor::SkillUse Actor::CanUseSkill(const SkillDescriptor& desc) const {
    // Asked first, so a skill that is both cooling and blocked is reported as COOLING.
    if (_skillCoolDict.Has(&desc)) return SkillUse::COOLING;
    for (const auto type : {AbnormalityEffectType::ROOT_EFFECT, AbnormalityEffectType::NO_SKILL})
        for (const auto* effect : _condition.Effects(type))
            if (Concerns(effect->_skillCategory, desc)) return SkillUse::BLOCKED_BY_ABNORMALITY;
    for (const auto& passive : _passiveList)
        if (passive->Desc()._type == PassiveType::NO_SKILL && Concerns(passive->Desc()._skillCategory, desc))
            return SkillUse::BLOCKED_BY_PASSIVE;
    return SkillUse::USABLE;
}

// A skill that is cooling already keeps its count, and one without a cool time is never entered. A
// _coolTime of 2 is entered as 3.
void Actor::AddSkillCool(const SkillDescriptor& desc) {
    // The turn in which it is used takes one off.
    if (desc._coolTime > 0 && !_skillCoolDict.Has(&desc)) _skillCoolDict.Add(&desc, desc._coolTime + 1);
}

// Passives

void Actor::AddPassiveSkill(std::shared_ptr<const PassiveSkill> passive) {
    // Decided once, on adding: a passive that doesn't work on the current stage isn't stored, so
    // it won't begin to work later.
    if (!passive || !IsWorking(*passive, CurrentStage())) return;
    if (_parameter)
        for (const auto& influence : passive->GetInfluenes()) _parameter->AddInfluence(influence);
    // Moved last, because the loop above still reads it.
    _passiveList.push_back(std::move(passive));
}

void Actor::RemovePassiveSkill(const PassiveSkill& passive) {
    // That very one: two pieces may have the same passive, each with a value of its own.
    const auto found = std::ranges::find_if(_passiveList, [&](const auto& known) { return known.get() == &passive; });
    // A passive that was turned down on adding isn't in the list, so no influence is taken out
    // that never went in.
    if (found == _passiveList.end()) return;
    if (_parameter)
        for (const auto& influence : (*found)->GetInfluenes()) _parameter->RemoveInfluence(influence);
    // The list may hold the last reference, so the influences have to be read before this.
    _passiveList.erase(found);
}

// Pushing and turning

bool Actor::IsMovable(int& resistLv, int moveBalanceLv, const Actor*) const {
    // On a refusal resistLv tells why: FOR_EVER for what can't be pushed at all, the actor's level
    // if that was enough, and 0 if only a free grid is lacking, for which AddResistHUDText shows
    // nothing.
    resistLv = FOR_EVER;
    if (_desc->_stationary || Width() > 1 || Height() > 1) return false;
    resistLv = ResistLevel(*this, &LevelDescriptor::_moveResistLv, PassiveType::RESIST_MOVE_ABNORMALITY,
                           AbnormalityEffectType::RESIST_MOVE_ABNORMALITY);
    // A tie resists: level 2 stops a push of 2 but not one of 3.
    if (resistLv >= moveBalanceLv) return false;
    const StageInstance* stage = CurrentStage();
    if (!stage || !stage->GetNearEmptyGrids({.x = _x, .y = _y}).empty()) return true;
    resistLv = 0;
    return false;
}

// Unlike a push, a turn needs no free grid, and large actors can be turned too.
bool Actor::IsRotatable(int& resistLv, int dirBalanceLv, const Actor*) const {
    resistLv = FOR_EVER;
    if (_desc->_stationary) return false;
    resistLv = ResistLevel(*this, &LevelDescriptor::_dirResistLv, PassiveType::RESIST_DIR_ABNORMALITY,
                           AbnormalityEffectType::RESIST_DIR_ABNORMALITY);
    return resistLv < dirBalanceLv;
}

void Actor::AddResistHUDText(int resistLv, std::string_view immuneKey, std::string_view resistKey) {
    if (resistLv == 0) return;
    // A level of 99 shows the immune text, wherever it comes from; a level of 3 shows the resist
    // text with " Lv3" behind it.
    Show(*this, resistLv == FOR_EVER ? Localized(immuneKey) : Localized(resistKey) + " Lv" + std::to_string(resistLv));
}

// Conditions

bool Actor::AddAbnormality(std::shared_ptr<Abnormality> abnormality) {
    if (!abnormality || !abnormality->Desc()) {
        engine::log::Error("AddAbnormality() Abnormality ERROR !!");
        return false;
    }
    const AbnormalityDescriptor& desc = *abnormality->Desc();
    const auto refuse = [&](const std::string& reason) {
        // Only the text is left out for such an abnormality; it is refused all the same.
        if (!desc._noMessage) Show(*this, reason);
        return false;
    };
    const std::string& kindName = Localized("ABNORMALITY_KIND_" + std::to_string(desc._kind));
    const auto resist = [&](float level) {
        return refuse(kindName + Localized("RESIST") + " Lv" + engine::NumberText(level));
    };

    // A passive of value 3 keeps out levels up to 3 of its kind. The first one that resists
    // decides the text.
    for (const auto& passive : _passiveList) {
        const bool resists = passive->Desc()._type == PassiveType::RESIST_ABNORMALITY &&
                             passive->Desc()._abnormalityKind == desc._kind && passive->Value() >= desc._level;
        if (resists)
            return passive->Value() >= FOR_EVER ? refuse(kindName + Localized("IMMUNE")) : resist(passive->Value());
    }
    for (const auto* effect : _condition.Effects(AbnormalityEffectType::RESIST_ABNORMALITY))
        if (effect->_abnormalityKind == desc._kind && effect->_value >= desc._level) return resist(effect->_value);

    // It takes the place of one like it, unless that is stronger.
    std::shared_ptr<Abnormality> replaced;
    // The loop only picks what to replace; removing it here would change the list being walked,
    // and a later refusal would come too late.
    for (const auto& known : _condition.AbnormalityList()) {
        const bool isSame = known->Desc()->_id == desc._id;
        // Kind 0 forms no group: abnormalities of that kind replace each other only if their ids
        // are equal.
        const bool isOfKind = desc._kind != 0 && known->Desc()->_kind == desc._kind;
        if (isSame && desc._noRefresh) return false;
        // An equal level replaces the old one; only a lower one is refused.
        if (isOfKind && desc._level < known->Desc()->_level) return refuse(Localized("ABNORMALITY_RESIST_BY_LEVEL"));
        if (isSame || isOfKind) replaced = known;
    }
    // With false the END_HP effects of the old one still take place, before the new influences
    // count.
    if (replaced) RemoveAbnormality(replaced, false);

    if (_parameter)
        for (const auto& influence : abnormality->Influences()) _parameter->AddInfluence(influence);
    _condition.AddAbnormality(abnormality);
    // The sum that Damage adds to starts anew with the shield.
    if (abnormality->Has(AbnormalityEffectType::DAMAGE_SHIELD)) ResetAccumulatedDamage();
    for (const int effectId : {desc._appearEffect, desc._loopEffect})
        if (effectId > 0) AddEffect(effectId, this);
    return true;
}

// Taken by value: this reference keeps the abnormality alive after _condition lets go of its own,
// as its descriptor and effects are read until the end.
void Actor::RemoveAbnormality(std::shared_ptr<Abnormality> abnormality, bool reset) {
    const AbnormalityDescriptor& desc = *abnormality->Desc();
    if (_parameter)
        for (const auto& influence : abnormality->Influences()) _parameter->RemoveInfluence(influence);
    _condition.RemoveAbnormality(*abnormality);
    for (const int effectId : {desc._appearEffect, desc._loopEffect})
        if (effectId > 0) RemoveEffect(effectId);
    if (desc._disappearEffect > 0) AddEffect(desc._disappearEffect);
    if (reset) return;
    // The effect gives the hit points to end with, and HPDiff wants the change: from 80 to a
    // calculated 60 it gets -20, so this can kill.
    for (const auto* effect : abnormality->Effects())
        if (effect->_effectType == AbnormalityEffectType::END_HP)
            HPDiff(Rounded(effect->CalMethodValue(static_cast<float>(_hp))) - _hp);
}

void Actor::ResetAbnormality() {
    // A copy, because each removal changes the list itself.
    const ActorCondition::List all = _condition.AbnormalityList();
    for (const auto& abnormality : all) RemoveAbnormality(abnormality, true);
    _condition.UpdateCondition();
}
