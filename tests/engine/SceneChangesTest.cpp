/*
 * Checks that objects and components keep a sound life cycle when their own hooks switch, move or
 * destroy them. Most tests make a sleeping object, give its components deeds to do in certain
 * hooks, wake it and run a frame. Each component records its hooks as letters, so a whole life can
 * be compared as one word. Creation and enabling happen within the waking itself, while start and
 * frame need a call of Frame.
 */
#include "engine/scene/Deferred.h"
#include "engine/scene/Roster.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "support/FreshWorld.h"

// The scene changes under the hands of those who work in it.
namespace scene_changes_test {

using engine::Component;
using engine::Object;
using engine::Ref;
using engine::Scene;

// Does in each hook what the test wants, and writes the hook down.
class Doer : public Component {
public:
    // Lets Send find the method by its name.
    static void Describe(engine::ClassInfo& as) { as.Method("Act", &Doer::Act); }

    std::function<void()> create, enable, start, frame, disable, destroy, act;
    std::string told;

    void OnCreate() override { Do("c", create); }
    void OnEnable() override { Do("e", enable); }
    void OnStart() override { Do("s", start); }
    void OnFrame() override { Do("f", frame); }
    void OnDisable() override { Do("d", disable); }
    void OnDestroy() override { Do("x", destroy); }
    void Act() { Do("a", act); }

private:
    // The letter goes down before the deed, so hooks set off by the deed stand after it.
    void Do(const char* what, const std::function<void()>& deed) {
        told += what;
        if (deed) deed();
    }
};

class Changes : public FreshWorld {
protected:
    // The object sleeps at first, so that no hook runs before the test has set its deeds.
    Doer& MakeDoer(std::string name, Object* parent = nullptr) {
        Object& object = Make(std::move(name), parent);
        object.SetActive(false);
        return object.Add<Doer>();
    }
    static void Wake(Component& component) { component.Host().SetActive(true); }
};

// The first component wakes the object from within its OnDisable. It is enabled again at once,
// hence "cedesf", and the switching off never gets to the second one.
TEST_F(Changes, AnObjectSwitchedOnAgainWhileItIsSwitchedOffWorksWhole) {
    Doer& first = MakeDoer("object");
    Doer& second = first.Host().Add<Doer>();
    Wake(first);
    first.disable = [&] { Wake(first); };
    first.Host().SetActive(false);
    EXPECT_TRUE(first.Running());
    EXPECT_TRUE(second.Running());
    runtime.Frame(0.02f);
    EXPECT_EQ(first.told, "cedesf");
    EXPECT_EQ(second.told, "cesf") << "for it nothing has happened";
}

// Both components sit on one object, whatever the variables are called. All are created before any
// is enabled, so when the first switches the object off in OnEnable, the second has its "c" but
// neither "e" nor "d".
TEST_F(Changes, AnObjectSwitchedOffWhileItWakesSleepsWhole) {
    Doer& child = MakeDoer("parent");
    Doer& parent = child.Host().Add<Doer>();
    child.enable = [&] { child.Host().SetActive(false); };
    Wake(child);
    runtime.Frame(0.02f);
    EXPECT_EQ(child.told, "ced");
    EXPECT_EQ(parent.told, "c") << "created, but never at work";
    child.enable = nullptr;
    // Creation isn't repeated: both go on with "e", and the start that was missed comes now.
    Wake(child);
    runtime.Frame(0.02f);
    EXPECT_EQ(child.told, "cedesf");
    EXPECT_EQ(parent.told, "cesf");
}

// Moved in OnCreate, the object isn't enabled, since its new parent sleeps. Waking the parent
// makes up for that without a second creation.
TEST_F(Changes, AnObjectMayMoveToASleepingParentWhileItWakes) {
    Object& attic = Make("attic");
    attic.SetActive(false);
    Doer& doer = MakeDoer("thing");
    doer.create = [&] { doer.Host().SetParent(&attic); };
    Wake(doer);
    runtime.Frame(0.02f);
    EXPECT_EQ(doer.told, "c");
    attic.SetActive(true);
    EXPECT_EQ(doer.told, "ce");
}

// The rule behind the table: an OnDisable comes only to those that were enabled, an OnDestroy only
// to those that were created. Destroyed in the first one's OnEnable, the second is created but not
// enabled and lives through "cx"; destroyed in the first one's OnCreate, it lives through nothing.
TEST_F(Changes, DestructionFromWithinAnyHookEndsEverythingInOrder) {
    struct {
        std::function<void()> Doer::*hook;
        const char *first, *second;  // what the two components of the object live through
    } cases[] = {
        {&Doer::create, "cx", ""},
        {&Doer::enable, "cedx", "cx"},
        {&Doer::start, "cesdx", "cedx"},
        {&Doer::frame, "cesfdx", "cesdx"},
    };
    for (const auto& c : cases) {
        Doer& first = MakeDoer("object");
        Doer& second = first.Host().Add<Doer>();
        std::string lastOfFirst, lastOfSecond;
        first.*c.hook = [&] { first.Host().Destroy(); };
        // The components are gone after the frame, so their letters are copied out while they
        // still exist. The last OnDestroy to run leaves the complete ones, its own "x" included.
        second.destroy = first.destroy = [&] { lastOfFirst = first.told, lastOfSecond = second.told; };
        Ref<Object> held = &first.Host();
        Wake(first);
        runtime.Frame(0.02f);
        EXPECT_EQ(held, nullptr);
        EXPECT_EQ(lastOfFirst, c.first);
        EXPECT_EQ(lastOfSecond, c.second);
    }
}

// Until the next frame the destroyed object can still be called, but whatever joins it counts as
// destroyed at once, so nothing is left behind.
TEST_F(Changes, WhatIsPutUnderADestroyedObjectGoesWithIt) {
    Object& dying = Make("dying");
    Object& moved = Make("moved");
    dying.Destroy();
    const Ref<Object> child = &dying.AddChild("child");
    const Ref<Component> component = &dying.Add<Doer>();
    moved.SetParent(&dying);
    EXPECT_EQ(child, nullptr);
    EXPECT_EQ(component, nullptr);
    EXPECT_TRUE(moved.Destroyed());
    // The children are still there but already destroyed, so a loop that waits for them to vanish
    // would never end.
    dying.DestroyChildren();  // comes to an end
    runtime.Frame(0.02f);
}

// The message still reaches the second component after the first has ended itself, and Get no
// longer finds the first.
TEST_F(Changes, AComponentMayEndItselfInAMessage) {
    Doer& first = MakeDoer("object");
    Doer& second = first.Host().Add<Doer>();
    first.act = [&] { first.Destroy(); };
    EXPECT_TRUE(first.Host().Send("Act"));
    EXPECT_EQ(second.told, "a");
    EXPECT_EQ(second.Host().Get<Doer>(), &second);
}

std::string ended;

class Worker : public Component {
public:
    ~Worker() override { ended += "component "; }
    void OnCreate() override { Run(Work()); }

    engine::Routine Work() {
        // Lives in the frame of the routine, so its destructor tells when the routine is let go.
        struct Tool {
            ~Tool() { ended += "routine "; }
        } tool;
        // The first round runs at once, the others one per frame. Switching the object off ends
        // the routine from within: the body still runs on to the next co_await, but is not resumed
        // there.
        for (;; co_await engine::NextFrame())
            if (++steps == endsAt) Host().SetActive(false);
    }

    int steps = 0, endsAt = 0;
};

TEST_F(Changes, ARoutineMayBeginAtTheCreationAndEndItself) {
    Worker& worker = Make("worker").Add<Worker>();
    EXPECT_EQ(worker.steps, 1);
    worker.endsAt = 3;
    Pass(0.2f);
    EXPECT_EQ(worker.steps, 3);
    // The routine is started in OnCreate, which doesn't run a second time, so the count stays at
    // 3.
    worker.Host().SetActive(true);
    Pass(0.2f);
    EXPECT_EQ(worker.steps, 3) << "it doesn't go on where it was";
}

// The routine uses members of its component, so it must be gone before they are.
TEST_F(Changes, ARoutineLetsGoOfWhatItHoldsBeforeItsComponentEnds) {
    Worker& worker = Make("worker").Add<Worker>();
    ended.clear();
    worker.Host().Destroy();
    runtime.Frame(0.02f);
    EXPECT_EQ(ended, "routine component ");
}

class Board : public Component {
public:
    void Fail() { throw std::runtime_error("no data"); }
    void Show() { shown = *second; }
    int shown = 0;
    // Both are set before the start and shown in the same frame, so the failure of the first
    // happens ahead of the second.
    engine::Deferred<int> first{this, &Board::Fail}, second{this, &Board::Show};
};

TEST_F(Changes, OneSetupThatFailsLeavesTheOthersAlone) {
    engine::log::Capture log;
    Board& board = Make("board").Add<Board>();
    board.first = 1;
    board.second = 2;
    runtime.Frame(0.02f);
    EXPECT_EQ(board.shown, 2);
    EXPECT_EQ(log.Count(engine::log::Level::Error), 1);
}

class Lamp : public engine::Enlisted<Lamp> {
public:
    void OnEnable() override {
        // Thrown before the base class enlists it, so a broken lamp never joins.
        if (broken) throw std::runtime_error("broken");
        Enlisted::OnEnable();
    }
    bool broken = false;
};

// The bad lamp is switched off without ever having joined. Leaving must then not take another
// member off the list.
TEST_F(Changes, TheRosterKeepsItsMembersWhenOneFailsToJoin) {
    engine::log::Capture log;
    Lamp& good = Make("good").Add<Lamp>();
    Object& object = Make("bad");
    object.SetActive(false);
    object.Add<Lamp>().broken = true;
    object.SetActive(true);
    object.SetActive(false);
    EXPECT_EQ(Lamp::All(), std::vector<Lamp*>{&good});
}

// With a parent scale of 0 no local place could give (5, 5, 5), so the local (1, 2, 3) stays, and
// a scale of 2 makes it (2, 4, 6).
TEST_F(Changes, PlacesSurviveAParentOfNoSize) {
    Object& parent = Make("parent");
    Object& child = parent.AddChild("child");
    child.SetLocalPosition({1, 2, 3});
    parent.SetLocalScale(0);
    child.SetPosition({5, 5, 5});
    parent.SetLocalScale(2);
    EXPECT_EQ(child.Position(), vec3(2, 4, 6)) << "no place below a point has a meaning: it stays where it was";

    // Without the parent, its scale of 2 has to go into the child's own.
    child.SetParentInPlace(nullptr);
    EXPECT_EQ(child.Position(), vec3(2, 4, 6));
    EXPECT_EQ(child.LocalScale(), vec3(2)) << "it looks as large as before";
}

}  // namespace scene_changes_test
