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

    engine::Ref<Actor> _thisActor;
};
