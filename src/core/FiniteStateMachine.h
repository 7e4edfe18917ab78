#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Enum.h"

// A member of whichever enum.
class AnyState {
public:
    template <NamedEnum E>
    AnyState(E value)
        : _type(&EnumMembers<E>()),
          _value(static_cast<long long>(value)),
          _name([](long long number) { return EnumName(static_cast<E>(number)); }) {}

    std::string Name() const { return _name(_value); }
    bool SameType(const AnyState& other) const { return _type == other._type; }
    bool operator==(const AnyState& other) const { return _type == other._type && _value == other._value; }

private:
    const void* _type;
    long long _value;
    std::string (*_name)(long long);
};

// One state of a machine: what is called while it lasts, and which event leads where.
class FiniteState {
public:
    using Callback = std::function<void()>;

    explicit FiniteState(AnyState state) : state(state), name(state.Name()) {}
    void Setup(Callback init, Callback update, Callback exit);
    bool AddTransition(std::string_view eventMessage, AnyState to);  // false when the event leads somewhere already
    const AnyState* SendEvent(std::string_view eventMessage) const;  // where it leads, or none

    const AnyState state;
    const std::string name;
    Callback InitFunc, UpdateFunc, ExitFunc;

private:
    struct Transition {
        std::string eventMessage;
        AnyState to;
    };
    std::vector<Transition> _transitions;
};

// The state machine of scenes, turns, actors and their controllers. Its states are the members of an enum:
//
//   _phase.Setup<States>();
//   _phase.SetState(States::Control, {}, engine::Bind(this, &StageInstance::UpdateControlState));
//   _phase.AddTransition(States::Control, States::Action, "START_TURN");
//   _phase.Init(States::Control);
//
// The owner calls Update once per frame, and SendEvent as things happen.
class FiniteStateMachine {
public:
    using Callback = FiniteState::Callback;

    FiniteStateMachine() = default;
    FiniteStateMachine(const FiniteStateMachine&) = delete;

    template <NamedEnum E>
    void Setup();
    bool AddState(AnyState state);
    bool SetState(AnyState state, Callback initFunc, Callback updateFunc = {}, Callback exitFunc = {});
    bool AddTransition(AnyState from, AnyState to, std::string_view eventMessage);

    // Enters a state without leaving another: no exit callback, and the elapsed time goes on.
    bool Init(AnyState state);
    void Update();
    // False when the event means nothing in the current state. The exit callback of the old state and the init callback
    // of the new one both see the time spent in the old one.
    bool SendEvent(std::string_view eventMessage);

    // Members of different enums count as equal when their names are. False while there is no such state.
    bool IsCurrentState(AnyState state) const { return IsState(_current.get(), state); }
    bool IsPrevState(AnyState state) const { return IsState(_prev.get(), state); }
    const std::string& ActiveStateName() const { return NameOf(_current.get()); }  // empty before Init
    const std::string& PrevStateName() const { return NameOf(_prev.get()); }
    float ElapsedTime() const { return _elapsedTime; }  // game seconds in the current state

    bool showLog = false;  // writes events and changes to the log

private:
    using State = std::shared_ptr<FiniteState>;  // the current one outlives a new Setup

    const State* Find(AnyState state) const;
    void ChangeState(AnyState next);
    static bool IsState(const FiniteState* known, AnyState state);
    static const std::string& NameOf(const FiniteState* state);

    std::vector<State> _states;
    State _current, _prev;
    float _elapsedTime = 0;
};

template <NamedEnum E>
void FiniteStateMachine::Setup() {
    _states.clear();
    for (const auto& member : EnumMembers<E>()) AddState(member.value);
}
