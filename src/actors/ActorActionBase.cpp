/*
 * Advances an action through its states by one fixed step per call, the first call both starting
 * it and running its first update.
 */
#include "actors/ActorActionBase.h"

#include "actors/ActorBase.h"
#include "engine/Clock.h"
#include "engine/base/Log.h"

ActorActionBase::ActorActionBase(ActorBase* owner, ActionKind type) : _owner(owner), _type(type) {
    if (!owner) engine::log::Warning("ActorActionBase::ActorActionBase() owner is null !!");
}

void ActorActionBase::Step() {
    if (_state == ActionState::FINISHED) return;
    if (_state == ActionState::IDLE) {
        if (!ExecuteAction()) {
            _state = ActionState::ABORT;
            return;
        }
        _state = ActionState::RUN;
    }
    _elapsedTime += engine::Clock::StepLength;
    FixedUpdateAction();
    if (!CheckCompleted()) return;
    // Set before the hooks run, so IsOver already holds inside them and a nested Step returns at
    // once.
    _state = ActionState::FINISHED;
    PreFinishAction();
    FinishAction();
}

void ActorActionBase::Cleanup() {
    _owner = nullptr;
    _state = ActionState::IDLE;
}
