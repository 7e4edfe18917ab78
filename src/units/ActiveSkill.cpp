/*
 * Works out what a skill does to the actors it strikes. OnDamage() takes the roll of
 * CalculateHit() for a target, lets a Blow work on it, and subtracts the damage that comes back. A
 * Blow first settles critical, element and direction, since the effects of conditions and passives
 * ask for them; these effects gather modifiers, which change the damage at the very end. Knockback
 * and hit effect go from the Blow to OnDamage() through members of the skill. SkillFactory makes
 * the skills, as shared objects, which MakeAction() needs.
 */
#include "units/ActiveSkill.h"

#include <algorithm>
#include <cmath>

#include "actors/MethodValue.h"
#include "actors/actions/ActorActionGimmickSkill.h"
#include "core/GlobalConfiguration.h"
#include "core/Well512.h"
#include "data/battle/ConstValueDescriptor.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/battle/PassiveDescriptor.h"
#include "data/battle/PassiveSkill.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "stage/StageInstance.h"
#include "units/Unit.h"

namespace {

using ActorType = ActorDescriptor::ActorType;
using enum ActorParameterType;

constexpr int GUARD_EFFECT = 5064, GUARD_SOUND = 308;
constexpr float GUARD_RATIO = 0.2f;  // what lets through no more than this is seen as a guard

const ConstValueDescriptor& Const() { return TableManager::Instance().ConstValue(); }

template <class... Types>
bool IsA(const Actor& actor, Types... types) {
    return ((actor.Desc()->_type == types) || ...);
}

bool InEventScene(const Actor& actor) {
    const StageInstance* stage = actor.CurrentStage();
    return stage && stage->IsEventMode();
}

// What protects from traps counts twice.
int ReducePropDamage(const Actor& target, int damage) {
    // Rounded after each effect: with one that halves, 100 becomes 50 and then 25.
    for (int pass = 0; pass < 2; ++pass)
        for (const auto* effect : target.Condition().Effects(AbnormalityEffectType::HITME_PROP_DAMAGE))
            damage = Rounded(effect->CalMethodValue(static_cast<float>(damage)));
    return damage;
}

}  // namespace

std::shared_ptr<ActorActionBase> ActiveSkill::MakeAction() {
    std::shared_ptr<ActorActionActiveSkill> action;
    if (IsA(*_caster, ActorType::PROP, ActorType::TRAP, ActorType::GIMMICK))
        action = std::make_shared<ActorActionGimmickSkill>(_caster);
    else
        action = std::make_shared<ActorActionActiveSkill>(_caster);
    // shared_from_this() needs a skill that a shared_ptr owns, as SkillFactory makes it; otherwise
    // it throws.
    action->Setup(shared_from_this(), _targetDir, _targetCell);
    return action;
}

// Rolls whether the skill hits, and stores the result with its target, so that OnDamage() can use
// a roll made beforehand instead of making a second one.
bool ActiveSkill::CalculateHit(Actor& target) {
    // A perfect hit counts only if its entry is meant for this very target.
    const auto isSure = [&](const TargetData& data) {
        return data._perfectHit && data.IsSkillTarget(*_caster, target);
    };
    const bool sure = HasMove() || IsA(*_caster, ActorType::TRAP, ActorType::GIMMICK) ||
                      std::ranges::any_of(_desc._targeting, isSure) || InEventScene(*_caster);

    // Dodge works as a divisor: with both constants at 1, an accuracy of 1 gives 0.5 against a
    // dodge of 1, and 1 against a dodge of 0.
    float chance =
        _caster->GetValue(Accuracy) * Const()._accuracyConst / (1 + target.GetValue(Dodge) * Const()._dodgeConst);
    // This floor comes before the target's conditions, which can therefore still press the chance
    // below a tenth.
    chance = std::max(chance, 0.1f);
    for (const auto* effect : target.Condition().Effects(AbnormalityEffectType::HITME_DODGE_RATE))
        chance = effect->CalMethodValue(chance);

    _hitTarget = &target;
    // A sure hit, or a chance of 2 and more, draws no random number.
    _isHit = sure || chance >= 2 || chance >= Well512::Next01();
    return _isHit;
}

// What one hit does to one target. Effects of conditions and passives come in families that are alike: what happens to
// whom is in the last digits of their types.
class ActiveSkill::Blow {
public:
    Blow(ActiveSkill& skill, Actor& target) : _skill(skill), _caster(*skill._caster), _target(target) {}
    SkillDamageInfo Strike();

private:
    enum class Side { Caster, Target };  // who may be one and the same
    // The families: when their owner is hit, when it hits, and when it hits critically.
    enum Family { HITME = 200, HITTARGET = 250, HITTARGET_CRITICAL = 500 };
    // Added to a family's number, these give the type of an effect: 202 heals when its owner is
    // hit, 252 when it hits, 502 when it hits critically. The numbers 7 to 9 have no meaning here
    // and do nothing.
    enum Kind {
        DAMAGE = 1,
        HEALING,
        ABNORMAL_TARGET,
        ABNORMAL_SELF,
        SIDE_DIRECTION_DAMAGE,
        BACK_DIRECTION_DAMAGE,
        FRONT_DIRECTION_DAMAGE = 10,
        ABNORMALITY_TURN
    };
    // Just one of the two pointers is set, and Act() tells passives from conditions by it.
    struct Effect {
        int type;
        MethodValue change;
        const PassiveDescriptor* passive = nullptr;  // of a passive,
        Abnormality* abnormality = nullptr;          // or of a condition
    };

    bool RollCritical() const;
    SkillDamageInfo::ElementBonusEnum ElementBonus() const;
    SkillDamageInfo::DirectionBonusEnum DirectionBonus() const;
    float CriticalDamageRatio() const;
    float DirectionRatio() const;
    float DefensePower() const;
    float BaseDamage() const;

    float HitByTargeting();
    void ChangeHp(const TargetData& data);
    void Turn(const TargetData& data);
    void Push(const TargetData& data);
    void GiveTargetingAbnormalities();

    // Each tells whether the damage is set, and nothing else counts any more.
    bool ActConditions(Side side, int cancelCondition);
    bool ActPassives(Side side);
    bool Act(Side side, const Effect& effect);
    Actor& Owner(Side side) const { return side == Side::Caster ? _caster : _target; }

    void GiveAbnormality(Actor& actor, int id) { actor.AddAbnormality(std::make_shared<Abnormality>(id)); }
    void ShowGuard();
    bool IsOfSkill(int category) const { return std::ranges::count(_skill._desc._category, category) > 0; }

    // References only, so a Blow mustn't outlive the skill or the actors; OnDamage() uses it as a
    // temporary.
    ActiveSkill& _skill;
    Actor &_caster, &_target;
    SkillDamageInfo _info;
    // Set by HitByTargeting(). While it is 0, no damage is worked out from the attack.
    float _targetRatio = 0;
    // Gathered while the effects act, and applied together at the end of Strike().
    std::vector<MethodValue> _modifiers;
};

SkillDamageInfo ActiveSkill::Blow::Strike() {
    _info.IsCritical = RollCritical();
    _info.ElementBonus = ElementBonus();
    _info.DirectionBonus = DirectionBonus();
    const float criticalRatio = CriticalDamageRatio();  // conditions that add to it may end with the blow
    // Before conditions and passives, since Act() lets most of the caster's effects through only
    // with a factor above 0.
    _targetRatio = HitByTargeting();

    if (!InEventScene(_caster)) {
        // The caster's effects go first. As soon as one effect sets the damage, the remaining
        // ones, the usual formula, the gathered modifiers and the skill's own abnormalities are
        // all left out.
        if (ActConditions(Side::Caster, AbnormalityDescriptor::USE) ||
            ActConditions(Side::Target, AbnormalityDescriptor::HIT))
            return _info;
        if (ActPassives(Side::Caster) || ActPassives(Side::Target)) return _info;
    }
    _info.IsTarget = _targetRatio != 0;
    int damage = 0;
    if (_info.IsTarget) {
        // For example, a factor of 1.5, a side bonus of 0.2, a critical bonus of 0.5 and a base of
        // 100 make 1.5 * 1.2 * 1.5 * 100 = 270; a defence that lets 0.8 through leaves 216. The
        // modifiers then start from this rounded number.
        const float raw = _targetRatio * (DirectionRatio() * (criticalRatio * BaseDamage()));
        damage = Rounded(DefensePower() * raw);
    }
    // After the formula, so that an abnormality which changes the target's values doesn't count
    // for the blow that brings it.
    GiveTargetingAbnormalities();
    if (_info.IsTarget) _info.Damage = MethodValue::Calc(_modifiers, damage);
    return _info;
}

bool ActiveSkill::Blow::RollCritical() const {
    // The setting makes blows of any caster critical, but for one that is no Unit,
    // CriticalDamageRatio() still gives 1.
    if (GlobalConfiguration::Current().ForceCritical) return true;
    return dynamic_cast<Unit*>(&_caster) && Const().CriticalChance(_caster.GetValue(Critical)) >= Well512::Next01();
}

SkillDamageInfo::ElementBonusEnum ActiveSkill::Blow::ElementBonus() const {
    using enum SkillDamageInfo::ElementBonusEnum;
    if (ActorDescriptor::IsAdvantage(_caster.Element(), _target.Element())) return ADVANTAGE;
    return ActorDescriptor::IsPenalty(_caster.Element(), _target.Element()) ? PENALTY : NONE;
}

SkillDamageInfo::DirectionBonusEnum ActiveSkill::Blow::DirectionBonus() const {
    using enum SkillDamageInfo::DirectionBonusEnum;
    // Whatever isn't a Unit has no side or back, so it gets no bonus for direction.
    if (!dynamic_cast<Unit*>(&_target)) return FRONT;
    // 135 and 45 degrees. Every slanting blow falls on one of them, so they give way by more than places are rounded.
    constexpr float slack = 0.001f, backAngle = 2.3561945f - slack, sideAngle = 0.7853982f - slack;
    // Points from the target to the caster. A caster straight in front gives a product of 1 and an
    // angle of 0; one right behind gives -1 and about 3.14, which is BACK. Exactly 45 degrees
    // counts as SIDE and exactly 135 as BACK.
    const vec3 way = engine::Normalized(_caster.GetCenterPosition() - _target.GetCenterPosition());
    // Rounding may take the product just beyond what has an angle.
    const float angle = std::acos(std::clamp(glm::dot(way, _target.GetDirectionVector()), -1.f, 1.f));
    return angle >= backAngle ? BACK : angle >= sideAngle ? SIDE : FRONT;
}

float ActiveSkill::Blow::CriticalDamageRatio() const {
    if (!_info.IsCritical || !dynamic_cast<Unit*>(&_caster)) return 1;
    return 1 + Const().CriticalDamage(_caster.GetValue(CriDamageRate));
}

float ActiveSkill::Blow::DirectionRatio() const {
    using enum SkillDamageInfo::DirectionBonusEnum;
    if (_info.DirectionBonus == FRONT) return 1;
    return 1 + (_info.DirectionBonus == SIDE ? Const()._sideDamageRatio : Const()._backDamageRatio);
}

float ActiveSkill::Blow::DefensePower() const {
    const float defense = _target.GetValue(Defense), perLevel = Const()._defenseConst;
    // All of the damage passes. Without this, a caster of level 0 would lead to 0 divided by 0.
    if (defense == 0) return 1;
    const int level = _target.Level(), levelsAbove = level - _caster.Level();
    // The target's level cancels out, and perLevel times the caster's level remains. With an
    // adjustment of 1, a defence of 100 and 10 for each level, a caster of level 10 gets 1 - 100 /
    // (100 + 100) = 0.5 through, and one of a higher level gets more.
    return 1 - Const()._defenseAdjust * defense /
                   (defense + (perLevel * static_cast<float>(level) - perLevel * static_cast<float>(levelsAbove)));
}

float ActiveSkill::Blow::BaseDamage() const {
    const float damage = Well512::Next(_caster.GetValue(AttackMin), _caster.GetValue(AttackMax));
    // Otherwise a trap strikes by its level, 150 at level 3, and other casters by their plain
    // Attack.
    if (damage > 0) return damage;
    // A trap may have no numbers of its own.
    return IsA(_caster, ActorType::TRAP) ? static_cast<float>(_caster.Level()) * 50 : _caster.GetValue(Attack);
}

// What the skill itself does to the target, apart from the damage; gives the factor of that, 0 when it isn't meant for
// this target.
float ActiveSkill::Blow::HitByTargeting() {
    // Each entry that is meant for the target acts on it, but the factor of the last one is what
    // stays.
    float ratio = 0;
    for (const TargetData& data : _skill._desc._targeting) {
        if (data._efKnockBackValue >= 1) _skill._knockBackValue = data._efKnockBackValue;
        if (!data.IsSkillTarget(_caster, _target)) continue;
        ratio = data._atk;
        // A range from 1 to 1 changes nothing, so no random number is drawn for it.
        if (data._efMinAdjAtk != 1 || data._efMaxAdjAtk != 1)
            ratio *= Well512::Next(data._efMinAdjAtk, data._efMaxAdjAtk);
        ChangeHp(data);
        if (data._hitEffect > 0) {
            _target.AddEffect(data._hitEffect, &_caster);
            _skill._hasHitEffect = true;
        }
        Turn(data);
        Push(data);
    }
    return ratio;
}

void ActiveSkill::Blow::ChangeHp(const TargetData& data) {
    const float value = data._efHpDiffValue;
    if (data._efHpDiffMethod <= 0) return;
    int change = 0;
    // Method 1 sets the hit points: 30 for a target with 100 is a change of -70. Method 2 adds the
    // value as it is. Method 3 takes a ratio of the maximum: 1.2 with a maximum of 500 gives 100,
    // and 0.9 takes 50 away.
    if (data._efHpDiffMethod == 1) change = Rounded(value) - _target.Hp();
    if (data._efHpDiffMethod == 2) change = Rounded(value);
    if (data._efHpDiffMethod == 3) change = Rounded((value - 1) * static_cast<float>(_target.MaxHp()));
    _target.HPDiff(change);
}

void ActiveSkill::Blow::Turn(const TargetData& data) {
    if (data._efDir == 0) return;
    int resistLv = 0;
    if (!_target.IsRotatable(resistLv, data._efDirBalanceLv, &_caster))
        return _target.AddResistHUDText(resistLv, "DIR_IMMUNE", "DIR_RESIST");
    // The target is turned to face away from the caster. Strike() has settled the direction bonus
    // by then, so the turn doesn't improve the blow that causes it.
    const Direction away = Actor::CalcDirection(_caster.x(), _caster.y(), _target.x(), _target.y());
    if (away != Direction::NONE) _target.SetDir(away);
}

void ActiveSkill::Blow::Push(const TargetData& data) {
    int resistLv = 0;
    // Nothing is moved here: the result is only noted, and OnDamage() hands it on. The target's
    // resistance is asked for only if the entry pushes at all, so the text below has a level to
    // show.
    _skill._knockback = data._efKnockBack && _target.IsMovable(resistLv, data._efMoveBalanceLv, &_caster);
    if (data._efKnockBack && !_skill._knockback) _target.AddResistHUDText(resistLv, "MOVE_IMMUNE", "MOVE_RESIST");
}

void ActiveSkill::Blow::GiveTargetingAbnormalities() {
    for (const TargetData& data : _skill._desc._targeting) {
        // A probability of 0 must be sorted out here, since a roll of exactly 0 would pass the
        // test below. Each entry has a roll of its own.
        if (data._efAbnormalProb <= 0 || !data.IsSkillTarget(_caster, _target)) continue;
        if (Well512::Next01() <= data._efAbnormalProb) GiveAbnormality(_target, data._efAbnormalId);
    }
}

bool ActiveSkill::Blow::ActConditions(Side side, int cancelCondition) {
    Actor& owner = Owner(side);
    // Removed after the loop, because taking one out on the way would shift the list and skip its
    // neighbour. So a condition that ends with this blow still acts in it.
    std::vector<std::shared_ptr<Abnormality>> cancelled;
    // Effects may bring further conditions, which act as well.
    const ActorCondition::List& list = owner.Condition().AbnormalityList();
    // By index, with the size asked each time, because the list may grow meanwhile and an iterator
    // might not survive that. The copied pointer keeps the condition alive while its effects act.
    for (std::size_t i = 0; i < list.size(); ++i) {
        const std::shared_ptr<Abnormality> abnormality = list[i];
        const AbnormalityDescriptor& desc = *abnormality->Desc();
        if (desc._cancelCondition == cancelCondition && IsOfSkill(desc._cancelConditionValue))
            cancelled.push_back(abnormality);
        for (const AbnormalEffectDescriptor* effect : abnormality->Effects()) {
            // Category 0 stands for all skills.
            if (effect->_skillCategory != 0 && !IsOfSkill(effect->_skillCategory)) continue;
            const MethodValue change{effect->_method, effect->_value};
            if (Act(side, {static_cast<int>(effect->_effectType), change, nullptr, abnormality.get()})) return true;
        }
    }
    for (const auto& abnormality : cancelled) owner.RemoveAbnormality(abnormality, false);
    return false;
}

bool ActiveSkill::Blow::ActPassives(Side side) {
    const Actor::PassiveList& passives = Owner(side).Passives();
    const auto* monster = dynamic_cast<const MonsterDescriptor*>(_target.Desc());
    for (std::size_t i = 0; i < passives.size(); ++i) {
        const std::shared_ptr<const PassiveSkill> passive = passives[i];
        const PassiveDescriptor& desc = passive->Desc();
        if (desc._skillCategory != 0 && !IsOfSkill(desc._skillCategory)) continue;
        // Only the caster's passives can be limited to a category of monsters, and the limit
        // matters only against monsters: when the target is something else, the passive acts.
        const bool limited = side == Side::Caster && desc._targetCategory != 0 && monster;
        if (limited && !monster->IsCategory(desc._targetCategory)) continue;
        if (Act(side, {static_cast<int>(desc._type), {desc._method, passive->Value()}, &desc})) return true;
    }
    return false;
}

bool ActiveSkill::Blow::Act(Side side, const Effect& effect) {
    using enum SkillDamageInfo::DirectionBonusEnum;
    // The owner's side decides which family is subtracted: 252 of the caster becomes 2, HEALING,
    // and 206 of the target becomes 6, BACK_DIRECTION_DAMAGE. A type from a family that doesn't
    // fit ends outside the kinds, as 202 of the caster does with -48, and falls to the default.
    const bool byCaster = side == Side::Caster, critical = effect.type > HITTARGET_CRITICAL;
    const int kind = effect.type - (!byCaster ? HITME : critical ? HITTARGET_CRITICAL : HITTARGET);
    if (byCaster && critical && !_info.IsCritical) return false;
    // Healing goes to the target on either side, but a passive of the one who is hit doesn't heal.
    const bool heals = kind == HEALING && (byCaster || !effect.passive);
    // A critical blow lets a passive heal even whom the skill isn't meant for.
    if (byCaster && _targetRatio <= 0 && !(heals && critical && effect.passive)) return false;

    const auto [method, value] = effect.change;
    switch (kind) {
        case DAMAGE:
            // A forced value replaces the damage and ends the blow. In the critical family it is a
            // modifier like the others.
            if (method == MethodType::FORCE && !critical) {
                _info.Damage = Rounded(value);
                return true;
            }
            _modifiers.push_back(effect.change);
            break;
        case HEALING:
            if (heals) _target.SetHp(_target.Hp() + Rounded(value));
            break;
        case ABNORMAL_TARGET:
        case ABNORMAL_SELF: {
            // Target and self are seen from the owner: when the one who was hit owns the effect,
            // ABNORMAL_TARGET means the caster.
            Actor& receiver = (kind == ABNORMAL_TARGET) == byCaster ? _target : _caster;
            // A condition names the new abnormality in its value and gives it without a roll. A
            // passive has its own field for the id and rolls against its probability, unless it
            // belongs to the critical family.
            if (!effect.passive)
                GiveAbnormality(receiver, Rounded(value));
            else if (critical || Well512::Next01() <= effect.passive->_prob)
                GiveAbnormality(receiver, effect.passive->_abnormality);
            break;
        }
        case SIDE_DIRECTION_DAMAGE:
            if (_info.DirectionBonus == SIDE) _modifiers.push_back(effect.change);
            break;
        case BACK_DIRECTION_DAMAGE:
            if (_info.DirectionBonus == BACK) _modifiers.push_back(effect.change);
            break;
        case FRONT_DIRECTION_DAMAGE:
            if (_info.DirectionBonus != FRONT) break;
            _modifiers.push_back(effect.change);
            // A passive that lets 0.15 of a blow from the front through is shown as a guard; one
            // that lets 0.5 through just reduces the damage.
            if (!byCaster && effect.passive && method == MethodType::RATIO && value <= GUARD_RATIO) ShowGuard();
            break;
        case ABNORMALITY_TURN:
            if (Abnormality* abnormality = effect.abnormality) {
                // The change is applied to the turns that are left, not to the damage. Passives
                // have no turns and pass by.
                const auto turns = static_cast<float>(abnormality->TurnCount());
                abnormality->SetTurnCount(Rounded(effect.change.Calc(turns)));
            }
            break;
        default:
            break;
    }
    return false;
}

void ActiveSkill::Blow::ShowGuard() {
    _target.AddEffect(GUARD_EFFECT);
    _target.PlaySound(GUARD_SOUND);
}

// Carries out the skill on one target and tells whether that has no hit points left. After a miss,
// info stays empty.
bool ActiveSkill::OnDamage(Actor& target, std::optional<SkillDamageInfo>& info) {
    StageInstance* stage = _caster->CurrentStage();
    info.reset();
    // A roll made for this target is used again, so repeated blows on it share one result; another
    // target needs its own.
    if (_hitTarget != &target) CalculateHit(target);
    if (!_isHit) {
        if (stage) stage->AddHUDText(&target, engine::Localized("DODGE"), {1, 0, 0, 1});
        return false;
    }

    info = Blow(*this, target).Strike();
    if (info->IsTarget) {
        // Before the lower limit below, so that even strong protection from traps leaves 1.
        if (IsA(*_caster, ActorType::GIMMICK, ActorType::TRAP)) info->Damage = ReducePropDamage(target, info->Damage);
        info->IsKnockBack = _knockback;
        info->KnockBackValue = _knockBackValue;
        info->HasHitEffect = _hasHitEffect;
        // A blow that is meant for the target costs it at least 1, even if defence or modifiers
        // have brought the damage to 0 or less.
        info->Damage = std::max(info->Damage, 1);
        target.Damage(info->Damage);
        if (stage) stage->AddHUDText(&target, *info);
    }
    // The target is asked, not the damage, because the blow may have changed its hit points in
    // other ways as well.
    return target.Hp() <= 0;
}

namespace {

template <class Test>
const SkillDescriptor* FirstSkill(const Actor& caster, Test&& test) {
    // Empty places in the list are passed over, and of several that fit, the first one wins.
    for (const SkillDescriptor* skill : caster.Skills())
        if (skill && test(*skill)) return skill;
    return nullptr;
}

}  // namespace

// Takes the description as given, without asking whether the caster has that skill; the overload
// with an id looks only among the caster's own.
std::shared_ptr<ActiveSkill> SkillFactory::GetSkill(Actor& caster, const SkillDescriptor& desc) {
    return std::make_shared<ActiveSkill>(desc, caster);
}

std::shared_ptr<ActiveSkill> SkillFactory::GetSkill(Actor& caster, int skillId) {
    const SkillDescriptor* desc =
        FirstSkill(caster, [=](const SkillDescriptor& skill) { return skill._id == skillId; });
    // Null when the caster has no skill of that id, so callers have to check.
    return desc ? GetSkill(caster, *desc) : nullptr;
}

std::shared_ptr<ActiveSkill> SkillFactory::GetDefaultSkill(Actor& caster) {
    const SkillDescriptor* desc = GetDefaultSkillDesc(caster);
    return desc ? GetSkill(caster, *desc) : nullptr;
}

// The basic skill is the first one marked as such; null if none is, which GetDefaultSkill() passes
// on.
const SkillDescriptor* SkillFactory::GetDefaultSkillDesc(const Actor& caster) {
    return FirstSkill(caster, [](const SkillDescriptor& skill) { return skill._basicSkill; });
}
