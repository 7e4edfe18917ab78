/*
 * Steps a state machine through a door's states and compares the callbacks it makes with the
 * expected lines. Each line holds the callback's kind, the active state and the rounded elapsed
 * time at that moment, so it shows the order of calls and also when state and time switch over.
 * Told hands out the lines and empties the list.
 */
#include "core/FiniteStateMachine.h"

#include "support/FreshWorld.h"

namespace finite_state_machine_test {

// Window repeats two of Door's names to tell apart checks that go by name from those that go by
// the enum itself. In Twins two names share the number 1.
ENUM(Door, int, CLOSED, OPEN, BROKEN = 7, GONE)
ENUM(Window, int, BROKEN, OPEN)
ENUM(Twins, int, ONE = 1, TWO, ALSO_ONE = 1)

// A door that writes down what its machine calls, and the state and time that it sees then.
class Machine : public FreshWorld {
protected:
    Machine() {
        // Setup makes a state of every value of the enum. It has to come first, since SetState
        // only fills in states that exist.
        fsm.Setup<Door>();
        // GONE is left out, so it is a state without callbacks.
        for (const Door state : {Door::CLOSED, Door::OPEN, Door::BROKEN})
            fsm.SetState(state, Telling("init"), Telling("update"), Telling("exit"));
        fsm.AddTransition(Door::CLOSED, Door::OPEN, "PUSH");
        fsm.AddTransition(Door::OPEN, Door::CLOSED, "PUSH");
        fsm.AddTransition(Door::OPEN, Door::OPEN, "KNOCK");
    }
    std::function<void()> Telling(std::string what) {
        // State and time are read when the callback runs, not when it is made.
        return [this, what] {
            told.push_back(what + " " + fsm.ActiveStateName() + " " + std::to_string(std::lround(fsm.ElapsedTime())));
        };
    }
    void Update(int frames) {
        for (; frames > 0; --frames) {
            // Time has to move on before the update, which then counts one second per frame.
            runtime.Frame(1);
            fsm.Update();
        }
    }
    void Push() { fsm.SendEvent("PUSH"); }
    std::vector<std::string> Told() { return std::exchange(told, {}); }
    using Lines = std::vector<std::string>;

    std::vector<std::string> told;
    FiniteStateMachine fsm;
};

TEST_F(Machine, GoesFromStateToState) {
    EXPECT_FALSE(fsm.SendEvent("PUSH")) << "not entered yet";
    Update(1);
    EXPECT_EQ(fsm.ActiveStateName(), "");
    EXPECT_FALSE(fsm.IsCurrentState(Door::CLOSED));

    // Init enters CLOSED at time 0 and two updates bring it to 2. On PUSH the exit still sees
    // CLOSED and 2, and the entry sees OPEN but still 2: the time goes back to 0 only after the
    // init callback.
    EXPECT_TRUE(fsm.Init(Door::CLOSED));
    Update(2);
    // Event names mind upper and lower case, so this one changes nothing.
    EXPECT_FALSE(fsm.SendEvent("push"));
    EXPECT_FALSE(fsm.IsPrevState(Door::CLOSED));
    EXPECT_TRUE(fsm.SendEvent("PUSH"));
    EXPECT_EQ(Told(), (Lines{"init CLOSED 0", "update CLOSED 1", "update CLOSED 2", "exit CLOSED 2", "init OPEN 2"}));
    EXPECT_EQ(fsm.ElapsedTime(), 0);
    EXPECT_TRUE(fsm.IsCurrentState(Door::OPEN));
    EXPECT_TRUE(fsm.IsCurrentState(Window::OPEN)) << "the names count";
    EXPECT_FALSE(fsm.IsCurrentState(Window::BROKEN)) << "not the numbers";
    EXPECT_TRUE(fsm.IsPrevState(Door::CLOSED));

    Update(1);
    EXPECT_TRUE(fsm.SendEvent("KNOCK"));
    EXPECT_EQ(Told(), (Lines{"update OPEN 1", "exit OPEN 1", "init OPEN 1"})) << "to itself, yet a full change";
    EXPECT_EQ(fsm.PrevStateName(), "OPEN");

    Update(1);
    Told();
    // Unlike an event, Init on a running machine replaces the state without calling exit. It keeps
    // the elapsed time and leaves the previous state's name as it was.
    EXPECT_TRUE(fsm.Init(Door::BROKEN));
    EXPECT_EQ(Told(), Lines{"init BROKEN 1"}) << "without a change there is no exit, and time goes on";
    EXPECT_EQ(fsm.PrevStateName(), "OPEN");
}

TEST_F(Machine, CallbacksMaySendEvents) {
    // This replaces OPEN's callbacks with an entry that sends PUSH at once and no update. The
    // second change runs inside the first: CLOSED exits, OPEN enters and exits, CLOSED enters.
    // OPEN must remain the previous state after the outer call returns.
    fsm.SetState(
        Door::OPEN, [this] { fsm.SendEvent("PUSH"); }, {}, Telling("exit"));
    fsm.Init(Door::CLOSED);
    Told();
    EXPECT_TRUE(fsm.SendEvent("PUSH"));
    EXPECT_EQ(Told(), (Lines{"exit CLOSED 0", "exit OPEN 0", "init CLOSED 0"}));
    EXPECT_EQ(fsm.PrevStateName(), "OPEN");
}

TEST_F(Machine, RefusesWhatDoesNotFit) {
    engine::log::Capture log;
    fsm.Init(Door::OPEN);
    // Window::OPEN has the name and number of Door::OPEN, but a state also belongs to its enum.
    EXPECT_FALSE(fsm.Init(Window::OPEN));
    EXPECT_FALSE(fsm.AddState(Door::GONE));
    EXPECT_FALSE(fsm.SetState(Window::BROKEN, {}));
    // OPEN already answers PUSH, and an event can have just one target in a state.
    EXPECT_FALSE(fsm.AddTransition(Door::OPEN, Door::GONE, "PUSH"));
    EXPECT_TRUE(fsm.AddTransition(Door::OPEN, Window::BROKEN, "FALL"));
    EXPECT_TRUE(fsm.SendEvent("FALL")) << "the event applies, though its target is no state";
    EXPECT_EQ(fsm.ActiveStateName(), "OPEN");
    // The failed change leaves no trace in the previous state either.
    EXPECT_EQ(fsm.PrevStateName(), "");
    // ALSO_ONE has the number of ONE, so Setup meets the same state twice and warns.
    FiniteStateMachine().Setup<Twins>();

    std::vector<std::string> lines;
    for (const auto& line : log.Lines()) lines.push_back(line.text);
    EXPECT_EQ(lines,
              (Lines{"FiniteStateMachine state already exists. state=GONE",
                     "FiniteStateMachine state NOT exists. state=BROKEN", "AddTransition is FAILED. eventMessage=PUSH",
                     "FiniteStateMachine state already exists. state=ONE"}));
    EXPECT_EQ(log.Count(engine::log::Level::Warning), 4);
}

}  // namespace finite_state_machine_test
