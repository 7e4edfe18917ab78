/*
 * Carries out what a script asks of the stage: actors come, walk, cast, speak and die, and effects
 * and the camera go with them. Orders for an actor go to its action queue, and the script doesn't
 * wait for them. A skill with an interval is kept in _intervalEvents, and RepeatSkills casts it
 * again from OnFrame until a move, another skill or a balloon of the same actor, or the end of the
 * scene, stops it.
 */
#include <algorithm>

#include "actors/ActorController.h"
#include "actors/actions/ActorActionAnimation.h"
#include "actors/actions/ActorActionDie.h"
#include "actors/actions/ActorActionMoveTo.h"
#include "core/ResourceManager.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "screens/dungeon/event/EventPopup.h"
#include "stage/StageInstance.h"
#include "stage/hud/ActorHUDChat.h"
#include "stage/play/Costume.h"
#include "units/ActiveSkill.h"
#include "units/Unit.h"

namespace {

// An actor that isn't there, or has no controller, is passed over silently, so callers can hand in
// what FindActor returns without a check.
template <class Action, class... Arguments>
void Order(Actor* actor, ActionAddType how, Arguments... arguments) {
    if (!actor || !actor->Controller()) return;
    const auto action = std::make_shared<Action>(actor);
    action->Setup(arguments...);
    actor->Controller()->AddActionQueue(action, how);
}

}  // namespace

Actor* EventPopup::FindActor(int uid) const { return _stage ? _stage->FindActor(uid) : nullptr; }

// None of these waits: the script says how long a walk or a blow may take.
void EventPopup::Act(const Entity& entity) {
    switch (entity._type) {
        case EntityType::SPAWN:
            return Spawn(As<EventSceneSpawnDescriptor>(entity));
        case EntityType::MOVE: {
            const auto& move = As<EventSceneMoveDescriptor>(entity);
            // Otherwise the repeated skill would keep being queued during the walk.
            StopIntervalAction(move._uid);
            return Order<ActorActionMoveTo>(FindActor(move._uid), ActionAddType::FORCE, move._x, move._y, move._walk);
        }
        case EntityType::SKILL: {
            const auto& cast = As<EventSceneSkillDescriptor>(entity);
            StopIntervalAction(cast._uid);
            // The first cast is made now and the next after _interval. Clearing the uid just
            // before keeps it to one repeated skill for an actor. A busy actor still gets its
            // repeats; a missing one doesn't. The entry is kept by address, so it must stay where
            // it is.
            if (ProcessEventSceneSkill(cast) && cast._interval > 0) _intervalEvents.push_back({&cast, cast._interval});
            return;
        }
        case EntityType::ANIMATION: {
            const auto& clip = As<EventSceneAnimationDescriptor>(entity);
            return Order<ActorActionAnimation>(FindActor(clip._uid), ActionAddType::NORMAL, clip._name, clip._speed,
                                               clip._loop, clip._remain);
        }
        case EntityType::EFFECT:
            return AddEffect(As<EventSceneEffectDescriptor>(entity));
        case EntityType::CAMERA:
            return MoveCamera(As<EventSceneCameraDescriptor>(entity));
        case EntityType::SHAKE: {
            const auto& shake = As<EventSceneShakeDescriptor>(entity);
            return _stage->ShakeCamera(shake._numberOfShake, shake._shakeMultiplier, shake._speedMultiplier);
        }
        case EntityType::SKIP_TURN:
            return _stage->SkipTurn();
        default:
            return;
    }
}

// Coming and going

void EventPopup::Spawn(const EventSceneSpawnDescriptor& spawn) {
    // The uid is looked for among the characters first and then among the props; an unknown one
    // does nothing. It is passed on as customUId, the number by which later entries name the
    // actor.
    if (const EventSceneCharacterDescriptor* role = Desc()->_characters.Find(spawn._uid)) {
        Unit* unit = _stage->AddUnit({.id = role->_actorId,
                                      .team = role->_team,
                                      .x = spawn._x,
                                      .y = spawn._y,
                                      .dir = spawn._dir,
                                      .level = role->_level,
                                      .customUId = role->_uid,
                                      .addSpawnEffect = spawn._spawnEffect});
        if (!unit) return;
        unit->SetCullingType(engine::Culling::Always);
        PutOnCostume(*unit, role);
        for (const int id : role->_skills)
            if (const SkillDescriptor* skill = TableManager::Instance().FindSkill(id)) unit->AddSkill(*skill);
    } else if (const EventSceneActorDescriptor* prop = Desc()->_props.Find(spawn._uid)) {
        _stage->AddProp({.id = prop->_actorId,
                         .x = spawn._x,
                         .y = spawn._y,
                         .dir = spawn._dir,
                         .level = prop->_level,
                         .lazyInit = true,
                         .customUId = prop->_uid});
    }
}

void EventPopup::Kill(int uid, const EventSceneDieDescriptor& die) {
    Order<ActorActionDie>(FindActor(uid), ActionAddType::FORCE, nullptr, Direction::NONE, die._play, die._remain);
}

// What is seen

void EventPopup::Say(const EventSceneBalloonDescriptor& balloon) {
    // If the uid finds nobody, the player's hero speaks instead, and his repeated skill, if he has
    // one, isn't stopped.
    Actor* speaker = FindActor(balloon._uid);
    if (speaker)
        StopIntervalAction(balloon._uid);
    else
        speaker = _stage->Player();
    if (!speaker) return;
    if (balloon._dir != Direction::NONE) speaker->SetDir(balloon._dir);
    // The turn is already made by now, so a balloon without words serves just to turn the speaker.
    if (balloon._chat.empty()) return;
    const bool waits = balloon._time <= 0;
    engine::Object* bubble = _stage->AddHUDChat(speaker, engine::Localized(balloon._chat), waits ? 0 : balloon._time);
    // Only a balloon that waits is kept, for CloseBalloon to take away on a tap. One with a _time
    // of 3 passes that to the stage, and the script goes on.
    if (waits) _lastBalloonObj = bubble;
}

void EventPopup::CloseBalloon() {
    if (auto* bubble = _lastBalloonObj ? _lastBalloonObj->Get<ActorHUDChat>() : nullptr) bubble->Close();
    _lastBalloonObj = nullptr;
}

void EventPopup::AddEffect(const EventSceneEffectDescriptor& effect) {
    engine::Object* shown = nullptr;
    // Without an actor to follow the effect is put on a cell; otherwise it becomes a child of the
    // actor and moves along.
    if (!effect._followUId) {
        shown = _stage->AddEffect(effect._x, effect._y, effect._prefab, 0);
    } else if (Actor* actor = FindActor(effect._followUId)) {
        const std::string path = "Prefab/Effect/" + effect._prefab;
        shown = ResourceManager::Create(path, &actor->Host());
        if (shown)
            shown->SetLocalScale(1);
        else
            engine::log::Warning("[AnimationEventHandler] " + Host().Name() + " can't play effect " + path);
    }
    // An effect without a uid isn't kept, so neither a DIE entry nor the end of the scene takes it
    // away from here.
    if (shown && effect._uid) _gameObjs.emplace_back(effect._uid, shown);
}

void EventPopup::MoveCamera(const EventSceneCameraDescriptor& camera) {
    // An actor comes before a cell. If the actor is missing the camera stays as it was, while -1
    // in either coordinate clears its target.
    if (camera._uid) {
        if (Actor* actor = FindActor(camera._uid)) _stage->SetCameraTarget(actor, camera._time);
    } else if (camera._x == -1 || camera._y == -1) {
        _stage->SetCameraTarget(nullptr, camera._time);
    } else {
        _stage->SetCameraTarget(camera._x, camera._y, camera._time);
    }
}

// Skills

// Whoever is busy, or has lost the target, lets this one pass.
bool EventPopup::ProcessEventSceneSkill(const EventSceneSkillDescriptor& cast) {
    auto* unit = dynamic_cast<Unit*>(FindActor(cast._uid));
    if (!unit) return false;
    // A monster can cast only what it has been given; any other unit takes the skill from the
    // table, whether it has learned it or not.
    const SkillDescriptor* desc = unit->Type() == Unit::UnitType::MONSTER
                                      ? unit->FindSkill(cast._skillId)
                                      : TableManager::Instance().FindSkill(cast._skillId);
    const auto skill = desc ? SkillFactory::GetSkill(*unit, *desc) : nullptr;
    const Actor* target = FindActor(cast._target);
    // True although nothing is cast, because the result tells only whether the unit exists. That
    // lets a repeated skill try again at its next turn.
    if (!skill || !skill->CheckCanCast() || (cast._target && !target)) return true;

    // The target's cell wins over a given cell, and without either the skill picks one from _dir.
    const GridCell cell = target                           ? target->Cell()
                          : cast._x == -1 || cast._y == -1 ? skill->GetDefaultTargetCell(cast._dir)
                                                           : GridCell{cast._x, cast._y};
    unit->Controller()->AddActionQueue(skill->Cast(cell));
    return true;
}

void EventPopup::RepeatSkills(float seconds) {
    for (auto& [cast, left] : _intervalEvents) {
        left -= seconds;
        if (left > 0) continue;
        // Adding the interval instead of setting it carries the overshoot on: with an interval of
        // 2, a timer at -0.02 becomes 1.98, so the pace doesn't drift. After a long frame a skill
        // is still cast just once. The call below must not add to or remove from _intervalEvents,
        // as the loop is going through it.
        left += cast->_interval;
        ProcessEventSceneSkill(*cast);
    }
}

void EventPopup::StopIntervalAction(int uid) {
    std::erase_if(_intervalEvents, [uid](const Interval& interval) { return interval.cast->_uid == uid; });
}

// The player's turn

bool EventPopup::IsMet(const EventScenePlayDescriptor& play) const {
    const Unit* hero = _stage ? _stage->Player() : nullptr;
    if (!hero) return false;
    using enum EventScenePlayDescriptor::ExitCondition;
    // Met once none of the listed uids can be found on the stage; an empty list is met at once.
    if (play._condition == DIE) return std::ranges::none_of(play._uids, [this](int uid) { return FindActor(uid); });
    // The far edges don't count: with _x 5 and _width 3 the hero has to stand at 5, 6 or 7. A
    // width or height of 0 is never met.
    const int x = hero->x() - play._x, y = hero->y() - play._y;
    return play._condition == MOVE && 0 <= x && x < play._width && 0 <= y && y < play._height;
}
