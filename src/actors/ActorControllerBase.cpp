/*
 * Steps an actor's actions: those in _actions side by side, then the head of _actionQueue alone.
 * Animation events take the same path. New queued actions must be accepted by the tail, and those
 * that are over leave their list after their step. Setup comes first, as it sets the owner and
 * creates the input controller.
 */
#include "actors/ActorControllerBase.h"

#include "engine/base/Log.h"

namespace {

// An action that fails ends alone: its actor can go on, and the turn as well.
bool StepUntilOver(ActorActionBase& action, std::string_view actor) {
    // A false from Guarded counts as over, so a failed action isn't stepped again.
    return !engine::log::Guarded(actor, [&] { action.Step(); }) || action.IsOver();
}

}  // namespace

void ActorControllerBase::Setup(ActorBase* owner, bool useLocalController) {
    _owner = owner;
    _useLocalController = useLocalController;
    _actions.clear();
    _actionQueue.clear();
    // Factory reads the owner and the flag, so both must be set before.
    _inputController = Factory();
    if (_inputController) _inputController->Setup(owner);
}

void ActorControllerBase::Cleanup() {
    _owner = nullptr;
    // Each list is emptied before its actions are cleaned up, so a Cleanup that reaches back into
    // this controller can't disturb the loop.
    for (auto* list : {&_actions, &_actionQueue})
        for (const Action& action : std::exchange(*list, {})) action->Cleanup();
    if (_inputController) _inputController->Cleanup();
    _inputController = nullptr;
}

// Actions may add others, or end them all, while they run.
void ActorControllerBase::Step() {
    if (_actions.empty() && _actionQueue.empty()) return;
    const std::string& name = _owner->Host().Name();
    std::vector<Action> over;
    // The size is read anew each time, so an action added meanwhile is stepped in the same pass.
    // The copy keeps the running one alive if the list is cleared.
    for (std::size_t i = 0; i < _actions.size(); ++i) {
        const Action action = _actions[i];
        if (StepUntilOver(*action, name)) over.push_back(action);
    }
    for (const Action& action : over) std::erase(_actions, action);

    // Asked again, since the actions above may have filled or emptied the queue.
    if (_actionQueue.empty()) return;
    const Action head = _actionQueue.front();
    // Erased by identity, as the head may be gone from the queue after its own step. The next one
    // starts at the following fixed step.
    if (StepUntilOver(*head, name)) std::erase(_actionQueue, head);
}

bool ActorControllerBase::CanAddActionQueue(ActionKind type) const {
    return _actionQueue.empty() || _actionQueue.back()->CanAcceptNextAction(type);
}

bool ActorControllerBase::AddActionQueue(Action action, ActionAddType addType) {
    if (!action) return false;
    if (!_actionQueue.empty()) {
        const Action tail = _actionQueue.back();
        // Whatever is added, the question is whether the actor is idle.
        const bool accepted = tail->CanAcceptNextAction(ActionKind::REACTION) ||
                              (addType == ActionAddType::FORCE && tail->CanAcceptNextForceAction());
        if (!accepted) return false;
        // Only told once the new action is accepted; a refusal leaves the tail as it was.
        tail->PreFinishAction();
    }
    action->PreExecuteAction();
    _actionQueue.push_back(std::move(action));
    return true;
}

void ActorControllerBase::AddAction(Action action) {
    if (!action) return;
    action->PreExecuteAction();
    _actions.push_back(std::move(action));
}

ActorControllerBase::Action ActorControllerBase::FindNextAction(const ActorActionBase* current) const {
    for (std::size_t i = _actionQueue.size(); i-- > 0;)
        if (_actionQueue[i].get() == current) return i + 1 < _actionQueue.size() ? _actionQueue[i + 1] : nullptr;
    return nullptr;
}

void ActorControllerBase::SendAnimationEvent(std::string_view text) {
    for (std::size_t i = 0; i < _actions.size(); ++i) {
        const Action action = _actions[i];
        action->AnimationEventHandler(text);
    }
    if (_actionQueue.empty()) return;
    // Held by a copy, in case the handler empties the queue.
    const Action head = _actionQueue.front();
    head->AnimationEventHandler(text);
}

ActorControllerBase::Action ActorControllerBase::ProcessInput() {
    Action action;
    if (_inputController)
        engine::log::Guarded(_owner->Host().Name(), [&] { action = _inputController->ProcessInput(); });
    // Still empty if there is no input controller or it failed, so the actor does nothing.
    return action;
}
