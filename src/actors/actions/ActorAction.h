#pragma once

#include "actors/Actor.h"
#include "actors/ActorActionBase.h"

// The base of every action of an actor on a stage.
class ActorAction : public ActorActionBase {
public:
    static constexpr float SAFE_FINISH_TIME = 4;  // seconds after which an action may no longer hold up a turn

    ActorAction(Actor* owner, ActionKind type);

    Actor* ThisActor() const { return _thisActor; }
    StageInstance* CurrentStage() const { return _thisActor ? _thisActor->CurrentStage() : nullptr; }

protected:
    std::shared_ptr<ActorActionBase> NextAction() const;  // what is queued right behind this one
    void SendState(std::string_view event) const { _thisActor->State().SendEvent(event); }

    bool IsHero() const;        // the one of this device
    void TurnToTarget() const;  // what a monster fights against; all others stay as they are
    void WarnOfMissingClip(std::string_view name) const;
    // The warning of an action that has run for too long, with more about it behind the actor's id.
    void WarnOfTime(std::string_view action, const std::string& more = "") const;

    // Some conditions end when their bearer moves, or is moved.
    static void EndConditionsOfRest(Actor& actor);

    engine::Ref<Actor> _thisActor;
};
