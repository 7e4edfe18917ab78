/*
 * Carries a skill's projectile from its caster to the end cell and deals its hits. After Setup,
 * Execute builds the model and chooses one of three ways: a bolt that is there at once, a shot
 * that goes up and comes down, or a level flight. CustomFixedUpdate then drives it: Fly hits
 * targets on the way through PassTargets and others at the end, while FlyToSky strikes only the
 * end cell and what the next skill covers. These paths share Attack and its list of those already
 * hit. _complete marks that nobody needs to wait any longer.
 */
#include "actors/actions/ActorProjectile.h"

#include "actors/actions/ActorActionDamage.h"
#include "core/ResourceManager.h"
#include "data/battle/EffectDescriptor.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/Clock.h"
#include "engine/base/Log.h"
#include "engine/draw/Particles.h"
#include "stage/StageInstance.h"
#include "units/ActiveSkill.h"

namespace {

using Flight = ProjectileData::MoveType;
using HitCondition = SkillAreaData::HitConditionType;

REGISTER_COMPONENT(ActorProjectile);

constexpr const char* ARROW = "Prefab/Prop/common/skill_arrow_01";
constexpr float LINEAR_HEIGHT = 0.2f;
constexpr float SKY_SPEED = 2;  // units in a step
// At 2 units a step it climbs 20 units, and later falls as many.
constexpr int SKY_STEPS = 10;
const vec3 UP{0, 1, 0};

// Null when the prefab cannot be created, which lets Execute fall back on the arrow.
engine::Object* Create(std::string_view path, engine::Object& parent) {
    engine::Object* object = ResourceManager::Create(path, &parent);
    if (!object) return nullptr;
    object->SetLocalPosition(vec3(0));
    object->SetLocalScale(1);
    return object;
}

}  // namespace

// Has to come before Execute, which uses the caster and the skill without a check. _info may be
// null: such a shot is an arrow in level flight.
void ActorProjectile::Setup(Shot shot) {
    _shot = std::move(shot);
    _info = _shot.skill->Desc()._projectile.get();
    _endPosition = StageInstance::GetActorPosition(_shot.endCell.x, _shot.endCell.y);
}

void ActorProjectile::Execute() {
    _projectileObj = _info ? Create(_info->_prefab, Host()) : nullptr;
    if (!_projectileObj) _projectileObj = Create(ARROW, Host());
    AddTrail();
    Host().SetParent(&_shot.caster->Host());
    Host().SetLocalPosition({0, LaunchHeight(), 0});
    if (_info && _info->_moveType == Flight::LIGHTNING) {
        Flash();
    } else if (_info && _info->_moveType == Flight::SKY) {
        Host().SetRotation(engine::LookRotation(UP));
        _separation = UP * SKY_SPEED;
        _moveCount = SKY_STEPS;
    } else {
        Launch();
    }
}

float ActorProjectile::LaunchHeight() const {
    if (_info && _info->_moveType == Flight::LINEAR) return LINEAR_HEIGHT;
    const float center = _shot.caster->Desc()->_centerPositionY;
    // A center that is not above 0 is replaced by half the height: 1.6 gives 0.8.
    return center > 0 ? center : _shot.caster->GetActorHeight() / 2;
}

void ActorProjectile::AddTrail() {
    const EffectDescriptor* effect = _info ? TableManager::Instance().FindEffect(_info->_effect) : nullptr;
    if (!effect || effect->_childType != EffectDescriptor::EffectChildType::PROJECTILE) return;
    _shot.caster->PlaySound(effect->_soundId);
    _effectObj = Create("Prefab/Effect/" + effect->_name, Host());
}

// It is there at once: an effect that stretches from the caster to the end.
void ActorProjectile::Flash() {
    _endPosition.y = Host().Position().y;
    _lightningObj = _shot.caster->AddEffect(_info->_effect, _shot.caster, true, _shot.instanceId);
    PlaceLightningEnd(_endPosition);
    _complete = true;
}

// Used at the launch and again when a target stops the shot, so that a bolt ends at that target. A
// local height of 0 keeps the end level with its parent.
void ActorProjectile::PlaceLightningEnd(vec3 position) {
    engine::Object* end = _lightningObj ? _lightningObj->Find("LightningEnd") : nullptr;
    if (!end) return;
    end->SetPosition(position);
    const vec3 place = end->LocalPosition();
    end->SetLocalPosition({place.x, 0, place.z});
}

void ActorProjectile::Launch() {
    constexpr int slowest = 12;
    const vec3 start = Host().Position();
    _endPosition.y = start.y;
    const vec3 way = _endPosition - start;
    Host().SetRotation(engine::LookRotation(way));
    // Speeds below 12 count as 12. Over a way of 5 units, speed 12 gives 5 * 0.2 * 8 = 8 steps and
    // speed 15 gives 5.
    const int slowness = 20 - std::max(slowest, _info ? _info->_speed : slowest);
    _moveCount = static_cast<int>(glm::length(way) * 0.2f * static_cast<float>(slowness));
    // A very short way, or a speed of 20 and more, leaves no steps; 4 keeps the division below
    // valid.
    if (_moveCount <= 0) _moveCount = 4;
    _separation = way / static_cast<float>(_moveCount);
    _dir = engine::Normalized(way);
}

void ActorProjectile::CustomFixedUpdate() {
    _elapsedTime += engine::Clock::StepLength;
    if (!_projectileObj) {
        // What is left of it fades by itself, but nobody waits for ever.
        _safeTimeCount += engine::Clock::StepLength;
        if (_safeTimeCount > 1) _complete = true;
    } else if (_info && _info->_moveType == Flight::SKY) {
        FlyToSky();
    } else {
        Fly();
    }
}

void ActorProjectile::MoveOn() {
    Host().SetPosition(Host().Position() + _separation);
    --_moveCount;
}

// Up and out of sight, a pause, and down on the end cell.
void ActorProjectile::FlyToSky() {
    using enum ProjectileState;
    // One case runs in each update: 10 moves up, the interval, 10 moves down, then the hit and, an
    // update later, the end.
    switch (_state) {
        case SHOT:
            MoveOn();
            if (_moveCount <= 0) _state = WAIT;
            break;
        case WAIT:
            _intervalTime += engine::Clock::StepLength;
            if (_intervalTime < _info->_interval) break;
            _separation = -UP * SKY_SPEED;
            _moveCount = SKY_STEPS;
            Host().SetPosition(_endPosition - _separation * static_cast<float>(SKY_STEPS));
            Host().SetRotation(engine::LookRotation(-UP));
            _state = FALL;
            break;
        case FALL:
            if (_moveCount > 0) return MoveOn();
            _projectileObj->SetActive(false);
            if (Actor* actor = ActorAtEnd()) Attack(*actor, _shot.skill->Desc()._area._multiHit);
            _state = FINISH;
            break;
        case FINISH:
            _projectileObj->Destroy();
            StopTrail();
            PlayFinishEffect();
            ProcessNextSkill();
            _complete = true;
            break;
    }
}

void ActorProjectile::Fly() {
    MoveOn();
    PassTargets();
    if (_moveCount > 0) return;
    PlayFinishEffect();
    if (_shot.skill->Desc()._area._hitCondition == HitCondition::HIT_TARGET)
        if (Actor* actor = ActorAtEnd()) Attack(*actor, _shot.skill->Desc()._area._multiHit);
    Finish();
    ProcessNextSkill();
}

// Hits whom it meets on its way, unless it is meant for the end of it.
void ActorProjectile::PassTargets() {
    const SkillAreaData& area = _shot.skill->Desc()._area;
    const StageInstance* stage = _shot.caster->CurrentStage();
    // Collected before the attacks, as an attack may remove actors or change the list. For the
    // same reason each reference is checked and its id looked up again below.
    std::vector<engine::Ref<Actor>> passed;
    for (const int id : _shot.targetList)
        if (Actor* target = stage->FindActor(id); target && target->Desc() && IsPassed(*target))
            passed.emplace_back(target);
    for (const auto& target : passed) {
        if (!target) continue;
        const auto entry = std::ranges::find(_shot.targetList, target->Id());
        if (entry != _shot.targetList.end()) _shot.targetList.erase(entry);
        if (area._hitCondition == HitCondition::HIT_TARGET) continue;
        Attack(*target, area._multiHit);
        if (area._hitCondition == HitCondition::HIT_ALL) continue;
        // From here on the first target found ends the flight: the rest of the list is dropped, so
        // that Finish hits nobody more.
        Host().SetPosition(target->Host().Position());
        PlaceLightningEnd(target->GetCenterPosition());
        _shot.targetList.clear();
        return Finish();
    }
}

bool ActorProjectile::IsPassed(const Actor& target) const {
    const vec3 way = target.Host().Position() - Host().Position();
    // A target is reached within its width in tiles. One that is no longer ahead counts too, so a
    // fast shot cannot jump over it between two steps.
    return glm::length(way) < static_cast<float>(target.Width()) * StageInstance::TILE_SIZE ||
           glm::dot(engine::Normalized(way), _dir) <= 0;
}

Actor* ActorProjectile::ActorAtEnd() const { return _shot.caster->CurrentStage()->GetActorOnGrid(_shot.endCell); }

void ActorProjectile::Attack(Actor& target, bool multiHit) {
    const auto isTarget = [&](const auto& known) { return known == &target; };
    // Without multiHit an actor is struck at most once, by however many paths it is reached.
    if (!multiHit && std::ranges::any_of(_attackList, isTarget)) return;
    _attackList.emplace_back(&target);
    ActorActionDamage::Give(target, _shot.caster, _shot.skill);
    ActorActionDamage::TellAttacker(_shot.caster, target, *_shot.skill);
}

// What follows where it lands hits as hard as the projectile itself.
void ActorProjectile::ProcessNextSkill() {
    if (!_info || _info->_nextSkill == 0) return;
    Actor& caster = *_shot.caster;
    const auto* monster = dynamic_cast<const MonsterDescriptor*>(caster.Desc());
    // The next skill of a monster is looked up with its own skill set, that of others with 0.
    const SkillDescriptor* next =
        TableManager::Instance().FindSkill(_info->_nextSkill, monster ? monster->_skillSetId : 0);
    if (!next)
        return engine::log::Error("ProjecTile Next Skill Error SkillID = " + std::to_string(_shot.skill->Desc()._id) +
                                  "  NextSkillId = " + std::to_string(_info->_nextSkill));
    // _attackList still holds whom the shot has hit: they are hit again only when the next skill
    // has _multiHit.
    for (const GridCell& cell : SkillFactory::GetSkill(caster, *next)->GetHitArea(Direction::NONE, _shot.endCell, true))
        if (Actor* actor = caster.CurrentStage()->GetActorOnGrid(cell)) Attack(*actor, next->_area._multiHit);
}

void ActorProjectile::PlayFinishEffect() {
    if (_info && _info->_finishEffect > 0)
        _shot.caster->CurrentStage()->AddEffect(_shot.endCell.x, _shot.endCell.y, _info->_finishEffect, 0);
}

void ActorProjectile::Finish() {
    // Both PassTargets and Fly can get here for the same shot, but the callback and the last hits
    // must come once.
    if (std::exchange(_finishing, true)) return;
    const SkillAreaData& area = _shot.skill->Desc()._area;
    // Targets not met on the way are hit now. The list is emptied first, so that nothing an attack
    // sets off can disturb the loop.
    if (area._hitCondition != HitCondition::HIT_AND_STOP)
        for (const int id : std::exchange(_shot.targetList, {}))
            if (Actor* target = _shot.caster->CurrentStage()->FindActor(id)) Attack(*target, area._multiHit);
    _shot.finishCallback();
    _projectileObj->Destroy();
    if (_effectObj)
        Run(FadeOut());
    else
        _complete = true;
}

engine::Routine ActorProjectile::FadeOut() {
    constexpr float shortest = 0.2f, whole = 0.5f;  // seconds since the launch
    // _elapsedTime runs on during the waits. A shot that ended after 0.1 seconds waits 0.1 more
    // before the trail stops and about 0.3 after that; one older than 0.5 does not wait.
    if (_elapsedTime < shortest) co_await engine::Seconds(shortest - _elapsedTime);
    StopTrail();
    if (_elapsedTime < whole) co_await engine::Seconds(whole - _elapsedTime);
    _complete = true;
}

void ActorProjectile::StopTrail() {
    if (!_effectObj) return;
    // Only new particles are stopped, so that those already out can fade.
    for (const auto& child : _effectObj->Children())
        if (auto* particles = child->Get<engine::Particles>()) particles->emit = false;
}
