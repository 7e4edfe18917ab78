#pragma once

#include <string_view>

#include "engine/base/Enum.h"
#include "engine/base/Ref.h"

class ActorBase;

// What an action is, for those who are asked whether it may follow them.
ENUM(ActionKind, int, REACTION = 0, MOVE, SKILL, WAIT, TELEPORT)

// What the turn does about an action: nothing; the next team waits until it is over; it runs all alone.
ENUM(ExclusiveState, int, NONE = 0, TEAM, ALONE)

// Something that an actor does over time: a step, a blow, dying. Its controller advances it once per fixed step:
// ExecuteAction at the first one, then FixedUpdateAction and CheckCompleted at each, that one included, and at the end
// PreFinishAction and FinishAction. One that fails to start, or aborts itself, isn't finished.
class ActorActionBase : public engine::Target {
public:
    MEMBER_ENUM(ActionState, int, IDLE = 0, RUN, FINISHED, ABORT)

    ActorActionBase(ActorBase* owner, ActionKind type);

    ActionKind Type() const { return _type; }
    ActorBase* Owner() const { return _owner; }
    ActionState State() const { return _state; }
    bool IsOver() const { return _state == ActionState::FINISHED || _state == ActionState::ABORT; }

    void Step();  // by the controller

    virtual void Cleanup();
    // Whether one of that kind may be queued behind this one, and whether one that is forced may all the same.
    virtual bool CanAcceptNextAction(ActionKind) const { return true; }
    virtual bool CanAcceptNextForceAction() const { return true; }
    virtual ExclusiveState GetExclusiveState() const { return ExclusiveState::NONE; }

    virtual bool PreExecuteAction() { return true; }  // as it is added, long before it may start
    virtual bool ExecuteAction() { return true; }
    virtual void FixedUpdateAction() {}
    virtual void PreFinishAction() {}  // when another is queued behind it, and again when it is complete
    virtual void FinishAction() {}
    virtual bool CheckCompleted() { return false; }
    virtual void AnimationEventHandler(std::string_view) {}  // what the clips of the actor tell

protected:
    engine::Ref<ActorBase> _owner;
    ActionState _state = ActionState::IDLE;
    bool _preFinishCompleted = false;  // for those whose PreFinishAction must work only once
    float _elapsedTime = 0;            // seconds, the step that is running included

private:
    ActionKind _type;
};
