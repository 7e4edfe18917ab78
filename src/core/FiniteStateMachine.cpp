/*
 * Runs a machine of named states, each with its own callbacks and a list of events that lead to
 * other states. States have to be added before callbacks or transitions can be attached to them,
 * and Init has to choose the first one before Update or SendEvent has an effect. An event is
 * looked up in the current state alone; when it leads somewhere, the machine runs the exit
 * callback, switches, and runs the init callback.
 */
#include "core/FiniteStateMachine.h"

#include "engine/Clock.h"
#include "engine/base/Log.h"

void FiniteState::Setup(Callback init, Callback update, Callback exit) {
    InitFunc = std::move(init);
    UpdateFunc = std::move(update);
    ExitFunc = std::move(exit);
}

bool FiniteState::AddTransition(std::string_view eventMessage, AnyState to) {
    if (SendEvent(eventMessage)) return false;
    _transitions.push_back({std::string(eventMessage), to});
    return true;
}

// The result points into the list of transitions, so adding another one may invalidate it.
const AnyState* FiniteState::SendEvent(std::string_view eventMessage) const {
    for (const Transition& transition : _transitions)
        if (transition.eventMessage == eventMessage) return &transition.to;
    return nullptr;
}

bool FiniteStateMachine::AddState(AnyState state) {
    if (Find(state)) {
        engine::log::Warning("FiniteStateMachine state already exists. state=" + state.Name());
        return false;
    }
    _states.push_back(std::make_shared<FiniteState>(state));
    return true;
}

// Replaces all three callbacks together: one left out in a second call is cleared, not kept.
bool FiniteStateMachine::SetState(AnyState state, Callback initFunc, Callback updateFunc, Callback exitFunc) {
    const State* known = Find(state);
    if (!known) {
        engine::log::Warning("FiniteStateMachine state NOT exists. state=" + state.Name());
        return false;
    }
    (*known)->Setup(std::move(initFunc), std::move(updateFunc), std::move(exitFunc));
    return true;
}

// Only the state it starts from must exist by now; the target is looked up when the event arrives.
bool FiniteStateMachine::AddTransition(AnyState from, AnyState to, std::string_view eventMessage) {
    const State* known = Find(from);
    if (known && (*known)->AddTransition(eventMessage, to)) return true;
    engine::log::Warning("AddTransition is FAILED. eventMessage=" + std::string(eventMessage));
    return false;
}

bool FiniteStateMachine::Init(AnyState state) {
    const State* known = Find(state);
    if (!known) return false;
    _current = *known;
    if (_current->InitFunc) _current->InitFunc();
    return true;
}

void FiniteStateMachine::Update() {
    if (!_current) return;
    // The time is added before the callback, so when that changes the state, the new one still
    // starts at 0.
    _elapsedTime += engine::Clock::Current().Delta();
    if (_current->UpdateFunc) _current->UpdateFunc();
}

bool FiniteStateMachine::SendEvent(std::string_view eventMessage) {
    const AnyState* next = _current ? _current->SendEvent(eventMessage) : nullptr;
    if (!next) return false;
    if (showLog) engine::log::Info("*" + std::string(eventMessage) + "*");
    ChangeState(*next);
    return true;
}

void FiniteStateMachine::ChangeState(AnyState next) {
    const State* known = Find(next);
    if (!known) return;
    // A copy of the shared pointer, because a callback may call Setup, which empties the list that
    // the found entry is in.
    const State entered = *known;
    if (showLog) engine::log::Info(_current->name + " -> " + entered->name);
    if (_current->ExitFunc) _current->ExitFunc();
    // Switched before the init callback, so that code called from there already sees the new state
    // as the current one.
    _prev = std::exchange(_current, entered);
    if (entered->InitFunc) entered->InitFunc();
    _elapsedTime = 0;
}

const FiniteStateMachine::State* FiniteStateMachine::Find(AnyState state) const {
    for (const State& known : _states)
        if (known->state == state) return &known;
    return nullptr;
}

bool FiniteStateMachine::IsState(const FiniteState* known, AnyState state) {
    if (!known) return false;
    return known->state.SameType(state) ? known->state == state : known->name == state.Name();
}

const std::string& FiniteStateMachine::NameOf(const FiniteState* state) {
    // Static, so that the returned reference stays valid after the call.
    static const std::string none;
    return state ? state->name : none;
}
