/*
 * Follows events from the bus to its listeners and reads the arguments they carry. Listeners write
 * their object's name and the event's type into one shared list, so the order across several of
 * them can be compared. Reading the list through Told also empties it, and each check therefore
 * sees just what happened since the last one.
 */
#include "core/EventManager.h"

#include <nlohmann/json.hpp>

#include "engine/base/Json.h"
#include "support/FreshWorld.h"

namespace event_manager_test {

class Listener : public engine::Component {
public:
    void Hear(CustomEvent& event) {
        told.push_back(Host().Name() + " " + event.Type());
        // Runs after the line is written, so the lines of an event sent from here follow the one
        // that caused it.
        if (then) then();
    }
    // Static, so it outlives a test; the fixture clears it before each one.
    static inline std::vector<std::string> told;
    std::function<void()> then;
};

class Events : public FreshWorld {
protected:
    Events() { Listener::told.clear(); }
    static engine::Bound<Listener, void (Listener::*)(CustomEvent&)> Hearing(Listener& listener) {
        // Two bindings of the same object and method count as the same listener. That is why a
        // fresh one can be used to remove an earlier one.
        return engine::Bind(&listener, &Listener::Hear);
    }
    static std::vector<std::string> Told() { return std::exchange(Listener::told, {}); }
    using Lines = std::vector<std::string>;

    EventManager& bus = EventManager::Instance();
    Listener& a = Make("a").Add<Listener>();
    Listener& b = Make("b").Add<Listener>();
};

TEST_F(Events, ReachEachListenerOnceInTheOrderOfRegistration) {
    // The result tells whether the type is known to the bus, not whether somebody heard the event.
    EXPECT_FALSE(bus.DispatchEvent({"CLOSED"})) << "nobody has ever listened";
    EXPECT_FALSE(bus.RemoveEventListener("CLOSED", Hearing(a)));
    // An empty callback is refused and does not make the type known either, as the next dispatch
    // shows.
    EXPECT_FALSE(bus.AddEventListener("CLOSED", nullptr));
    EXPECT_FALSE(bus.DispatchEvent({"CLOSED"}));

    EXPECT_TRUE(bus.AddEventListener("CLOSED", Hearing(a)));
    EXPECT_TRUE(bus.AddEventListener("CLOSED", Hearing(b)));
    // A second registration is refused, so a hears the event once and keeps its place before b.
    EXPECT_FALSE(bus.AddEventListener("CLOSED", Hearing(a)));
    EXPECT_TRUE(bus.DispatchEvent({"CLOSED"}));
    EXPECT_EQ(Told(), (Lines{"a CLOSED", "b CLOSED"}));

    EXPECT_TRUE(bus.RemoveEventListener("CLOSED", Hearing(a)));
    EXPECT_FALSE(bus.RemoveEventListener("CLOSED", Hearing(a)));
    EXPECT_TRUE(bus.RemoveEventListener("CLOSED", Hearing(b)));
    EXPECT_TRUE(bus.DispatchEvent({"CLOSED"})) << "a known type, though nobody is left";
    EXPECT_EQ(Told(), Lines{});
    EXPECT_TRUE(bus.AddEventListener("CLOSED", Hearing(b)));
    bus.DispatchEvent({"CLOSED"});
    EXPECT_EQ(Told(), Lines{"b CLOSED"});
}

TEST_F(Events, ListenersWhoJoinOrLeaveMeanwhileCountFromTheNextEventOn) {
    Listener& c = Make("c").Add<Listener>();
    bus.AddEventListener("CLOSED", Hearing(a));
    bus.AddEventListener("CLOSED", Hearing(b));
    bus.AddEventListener("OPENED", Hearing(b));
    // While CLOSED is under way, a removes b, adds c and sends OPENED. The running event still
    // reaches b and not yet c, so changes to the list must not touch a dispatch that has begun.
    a.then = [&] {
        bus.RemoveEventListener("CLOSED", Hearing(b));
        bus.AddEventListener("CLOSED", Hearing(c));
        bus.DispatchEvent({"OPENED"});
    };
    bus.DispatchEvent({"CLOSED"});
    EXPECT_EQ(Told(), (Lines{"a CLOSED", "b OPENED", "b CLOSED"}))
        << "an event inside an event is told completely first";
    // The callback runs again, but b is already gone from CLOSED and c already there, so now c
    // hears it. For OPENED b is still registered.
    bus.DispatchEvent({"CLOSED"});
    EXPECT_EQ(Told(), (Lines{"a CLOSED", "b OPENED", "c CLOSED"}));
}

TEST_F(Events, AFailingListenerEndsTheEvent) {
    bus.AddEventListener("CLOSED", Hearing(a));
    bus.AddEventListener("CLOSED", Hearing(b));
    // The exception passes through DispatchEvent to the sender, and b, who comes after a, is not
    // told.
    a.then = [] { throw std::runtime_error("broken"); };
    EXPECT_THROW(bus.DispatchEvent({"CLOSED"}), std::runtime_error);
    EXPECT_EQ(Told(), Lines{"a CLOSED"});
}

struct Ear : engine::Target {
    void Hear(CustomEvent&) { ++heard; }
    int heard = 0;
};

TEST_F(Events, ANewListenerInTheMemoryOfAnOldOneIsHeard) {
    // Placing both objects in one buffer gives them the same address. A bus that compared
    // addresses alone would take the second for a duplicate of the first and refuse it. The
    // destructors are called by hand because placement new leaves that to the caller.
    alignas(Ear) std::byte memory[sizeof(Ear)];
    Ear* old = new (memory) Ear;
    bus.AddEventListener("CLOSED", engine::Bind(old, &Ear::Hear));
    old->~Ear();
    Ear* ear = new (memory) Ear;
    EXPECT_TRUE(bus.AddEventListener("CLOSED", engine::Bind(ear, &Ear::Hear)));
    bus.DispatchEvent({"CLOSED"});
    EXPECT_EQ(ear->heard, 1);
    ear->~Ear();
}

TEST_F(Events, ArgumentsAreReadAsTheListenerNeedsThem) {
    enum class Kind { Hdr = 3 };
    // The values go in with their own types: an enum, an unsigned number, a pointer to a Listener,
    // a null and a JSON object.
    CustomEvent event("OPTION_CHANGED", {{"type", Kind::Hdr},
                                         {"value", 1u},
                                         {"ratio", 0.5f},
                                         {"name", "Grid"},
                                         {"sender", &a},
                                         {"nobody", nullptr},
                                         {"json", Json{{"gold", 5}}}});
    EXPECT_EQ(event.Get<Kind>("type"), Kind::Hdr);
    // Numbers convert on reading: the enum also reads as 3, and the unsigned 1 as true.
    EXPECT_EQ(event.Get<int>("type"), 3);
    EXPECT_TRUE(event.Get<bool>("value"));
    EXPECT_EQ(event.Get<float>("ratio"), 0.5f);
    EXPECT_EQ(event.Get<std::string>("name"), "Grid");
    // A pointer can be read as a base class of what was stored. Asked for as an unrelated type it
    // comes out null, without an exception.
    EXPECT_EQ(event.Get<engine::Component*>("sender"), &a);
    EXPECT_EQ(event.Get<engine::Object*>("sender"), nullptr);
    EXPECT_EQ(event.Get<engine::Object*>("nobody"), nullptr);
    EXPECT_EQ(event.Get<Json>("json")["gold"], 5);
    // The fallback applies when the name is absent. A value that is there but cannot be converted
    // throws instead.
    EXPECT_EQ(event.Get<int>("absent", 7), 7);
    EXPECT_THROW(event.Get<int>("name"), std::invalid_argument);
    event.Set("value", 2);
    EXPECT_EQ(event.Get<int>("value"), 2);
}

}  // namespace event_manager_test
