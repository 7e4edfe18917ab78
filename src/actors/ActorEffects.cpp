/*
 * Hangs visual effects on an actor and rolls what it drops. An effect is kept in _effects under
 * one key made of its effect id and instance id, and the same key serves the list of effects to
 * detach and the heights of those that follow from outside the actor. AddEffect enters the keys,
 * and removal takes them out of all three together. For the drops, TakeRewards takes over the
 * numbers of a level row, and GenerateRewards rolls them once, with RollGold for the gold.
 */
#include <cmath>

#include "actors/Actor.h"
#include "core/ResourceManager.h"
#include "core/Well512.h"
#include "data/battle/EffectDescriptor.h"
#include "data/battle/LevelDescriptor.h"
#include "data/battle/PassiveSkill.h"
#include "data/economy/RewardDescriptor.h"
#include "data/economy/RewardGoldDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "stage/StageInstance.h"
#include "units/Unit.h"

namespace {

// Effect 1234 of instance 2 gets 20,001,234. Effect ids must stay below 10,000,000, or two pairs
// could share a key. The instance is widened first, so that the product doesn't overflow an int.
std::int64_t KeyOf(int effectId, int instanceId) { return effectId + std::int64_t{instanceId} * 10'000'000; }

// What the passives of the hero add to gold that is found.
float GoldFactor(const StageInstance* stage) {
    float factor = 1;
    if (stage && stage->Player())
        for (const auto& passive : stage->Player()->Passives())
            if (passive->Desc()._type == PassiveType::GOLD_GAINED_TREASURE_BOX) factor += passive->Value() - 1;
    return factor;
}

}  // namespace

// Effects

float Actor::GetEffectHeight(const EffectDescriptor& effect) const {
    using enum EffectDescriptor::AdjustHeightType;
    if (effect._adjustY == TOP) return GetActorHeight();
    if (effect._adjustY != CENTER) return 0;
    const float center = _desc ? _desc->_centerPositionY : 0;
    return center > 0 ? center : GetActorHeight() / 2;
}

engine::Object* Actor::EffectParent() const {
    engine::Object* child = Host().Find("Effect");
    return child ? child : &Host();
}

engine::Object* Actor::AddEffect(int effectId, Actor* caster, bool overwrite, int instanceId, bool previewMode) {
    using enum EffectDescriptor::EffectChildType;
    const std::int64_t key = KeyOf(effectId, instanceId);
    // Comes before the sound, so asking again for an effect that is still there is silent.
    if (const auto* attached = _effects.Find(key); !overwrite && attached && *attached) return *attached;
    const EffectDescriptor* desc = TableManager::Instance().FindEffect(effectId);
    if (!desc) return nullptr;
    if (desc->_soundId != 0) PlaySound(desc->_soundId);

    StageInstance* stage = CurrentStage();
    const auto type = desc->_childType;
    // The stage takes these over; they get no key here.
    if (type == GLOBAL || type == GLOBAL_CASTER || type == GLOBAL_TARGET)
        return stage ? stage->AddEffect(effectId, *this, caster) : nullptr;

    const auto source = ResourceManager::Load<engine::Template>("Prefab/Effect/" + desc->_name);
    if (!source) return nullptr;
    // Waits until the new prefab is loaded, so a missing one leaves the old effect alone. Forced,
    // since conditions that share the effect would otherwise keep it.
    if (_effects.Has(key)) RemoveEffect(effectId, instanceId, true);
    if (type == LOCAL_POSITION && !stage && !previewMode) return nullptr;

    const float height = GetEffectHeight(*desc);
    engine::Object* parent = nullptr;
    // Outside the actor's own hierarchy it doesn't move along by itself: FollowWithEffects does
    // that with the height noted below.
    if (type == LOCAL_POSITION && stage)
        parent = stage->ActorsObj();
    else if (type == LOCAL || type == LOCAL_POSITION)
        parent = EffectParent();
    engine::Object* effect = engine::Scene::Current().Instantiate(source.get(), parent);
    effect->SetName(std::to_string(_id) + ";" + std::to_string(effectId) + ";" + std::to_string(instanceId));
    effect->SetLocalScale(1);
    if (type == LOCAL) {
        // Adds to the offset that the prefab has, while LOCAL_POSITION replaces it by the actor's
        // position.
        effect->SetLocalPosition(effect->LocalPosition() + vec3(0, height, 0));
    } else if (type == LOCAL_POSITION) {
        effect->SetPosition(Host().Position() + vec3(0, height, 0));
        _positionEffectAdjustY[key] = height;
    }
    _effects[key] = effect;
    if (desc->_detach) _needDetachEffects.push_back(key);
    return effect;
}

void Actor::RemoveEffect(int effectId, int instanceId, bool force) {
    const ActorCondition::List& conditions = _condition.AbnormalityList();
    const auto loops = [=](const auto& abnormality) { return abnormality->Desc()->_loopEffect == effectId; };
    // One condition with this loop doesn't hold the effect back, two do. So the caller may still
    // have the ending condition in the list.
    if (!force && std::count_if(conditions.begin(), conditions.end(), loops) > 1) return;
    const std::int64_t key = KeyOf(effectId, instanceId);
    if (const auto* effect = _effects.Find(key); effect && *effect) (*effect)->Destroy();
    _effects.Remove(key);
    _positionEffectAdjustY.Remove(key);
    // A key left behind would make DetachEffects move a later effect that has the same key.
    std::erase(_needDetachEffects, key);
}

void Actor::RemoveEffect(const engine::Object* effectObj) {
    for (const auto& [key, effect] : _effects)
        if (effectObj && effect == effectObj) {
            // Takes KeyOf apart again: 20,001,234 gives effect 1234 and instance 2. Only instance
            // 0 heeds the conditions that share the effect.
            const int effectId = static_cast<int>(key % KeyOf(0, 1)), instanceId = static_cast<int>(key / KeyOf(0, 1));
            // Has to leave the loop here, because the removal changes the map it runs over.
            return RemoveEffect(effectId, instanceId, instanceId != 0);
        }
}

void Actor::RemoveAllEffect() {
    // The map is emptied before the first Destroy, so whatever that sets off finds no effects
    // here.
    for (const auto& [key, effect] : std::exchange(_effects, {}))
        if (effect) effect->Destroy();
    _positionEffectAdjustY.clear();
    _needDetachEffects.clear();
}

void Actor::DetachEffects() {
    StageInstance* stage = CurrentStage();
    if (!stage) return;
    // Each key is used up, but the effect stays in _effects, so that RemoveEffect still finds it.
    // Without a stage the keys are kept for a later call.
    for (const std::int64_t key : std::exchange(_needDetachEffects, {}))
        if (const auto* effect = _effects.Find(key); effect && *effect) (*effect)->SetParentInPlace(stage->ActorsObj());
}

void Actor::FollowWithEffects() {
    for (const auto& [key, height] : _positionEffectAdjustY)
        if (const auto* effect = _effects.Find(key); effect && *effect)
            (*effect)->SetPosition(Host().Position() + vec3(0, height, 0));
}

// Rewards

void Actor::TakeRewards(const LevelDescriptor& level) {
    // Ids and probabilities belong together by index. GenerateRewards has nothing to roll before
    // this is called.
    _rewardExp = level._rewardExp;
    _rewardIds = level._rewardId;
    _rewardProbs = level._rewardProb;
    _rewardGoldId = level._rewardGoldId;
    _adjGold = level._adjGold;
}

std::optional<std::vector<Actor::Loot>> Actor::GenerateRewards(ActorClass limitClass, int limitLevel) {
    // No value means that the loot was rolled before; an empty list means that this roll gave
    // nothing.
    if (std::exchange(_dropItemsGenerated, true)) return std::nullopt;
    std::vector<Loot> loot;
    if (const int gold = RollGold()) loot.push_back({{.IsGold = true}, gold});
    if (_rewardIds.size() != _rewardProbs.size()) return loot;
    for (std::size_t i = 0; i < _rewardIds.size(); ++i) {
        // Each entry is drawn on its own, so several can drop at once. With 0.25, a draw of 0.2
        // wins and one of 0.3 is passed over.
        if (Well512::Next01() > _rewardProbs[i]) continue;
        const RewardDescriptor* reward = TableManager::Instance().FindRewardData(_rewardIds[i]);
        if (!reward)
            engine::log::Warning("Warning : RewardData NOT EXIST. id=" + std::to_string(_rewardIds[i]));
        else if (const auto item = reward->PickRewardItem(limitClass, limitLevel))
            loot.push_back({*item, 1});
    }
    return loot;
}

int Actor::RollGold() const {
    if (_rewardGoldId <= 0) return 0;
    const RewardGoldDescriptor* rule = TableManager::Instance().RewardGoldData().Find(_rewardGoldId);
    if (!rule) {
        engine::log::Warning("Warning : RewardGoldData NOT EXIST. id=" + std::to_string(_rewardGoldId));
        return 0;
    }
    const float rolled = _adjGold * static_cast<float>(rule->GenerateRewardGold());
    // With _adjGold 1.5, 101 rolled and a factor of 1.2 this is 181.8, rounded to 182.
    const float gold = std::nearbyint(GoldFactor(CurrentStage()) * rolled);
    // Compared while still a float, because a number too large for an int can't be cast.
    if (gold <= RewardGoldDescriptor::MAX_GOLD) return std::max(0, static_cast<int>(gold));
    engine::log::Warning("gold generation is failed !! gold=" + engine::NumberText(gold) + ", adjGold=" +
                         engine::NumberText(_adjGold) + ", rewardGoldId=" + std::to_string(_rewardGoldId));
    return RewardGoldDescriptor::MAX_GOLD;
}
