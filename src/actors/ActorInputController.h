#pragma once

#include <memory>

#include "actors/ActorBase.h"

class ActorActionBase;

// Decides what an actor does: the player's touches, the table AI, the pattern of a gimmick.
class ActorInputController : public engine::Target {
public:
    virtual void Setup(ActorBase* actor) { _thisActor = actor; }
    virtual void Cleanup() { _thisActor = nullptr; }
    // The action for this turn, not queued yet, or none.
    virtual std::shared_ptr<ActorActionBase> ProcessInput() { return nullptr; }

protected:
    engine::Ref<ActorBase> _thisActor;
};
