/*
 * Checks when the hooks of components run and in what order, and what builds on them: references,
 * deferred setups, routines, the clock, kept objects and places. Components write lines into a
 * shared list, which Told() hands over and empties. Waking and switching off call their hooks at
 * once, while starts, frames and the hooks of destruction wait for runtime.Frame, so the checks
 * before and after such a call differ on purpose.
 */
#include "engine/scene/Scene.h"

#include "engine/scene/Deferred.h"
#include "support/FreshWorld.h"

namespace scene_test {

using engine::Component;
using engine::Object;

// Outlives the single test, so each fixture clears it first.
std::vector<std::string> told;

// Writes down each hook with the name of its object.
class Witness : public Component {
public:
    void OnCreate() override { Tell("create"); }
    void OnEnable() override { Tell("enable"); }
    void OnStart() override { Tell("start"); }
    void OnFrame() override { Tell("frame"); }
    void OnDisable() override { Tell("disable"); }
    void OnDestroy() override { Tell("destroy"); }

private:
    void Tell(const char* what) { told.push_back(Host().Name() + " " + what); }
};

class Hooks : public FreshWorld {
protected:
    Hooks() { told.clear(); }
    std::vector<std::string> Told() { return std::exchange(told, {}); }
    using Lines = std::vector<std::string>;
};

// Children go before their parents when things begin, and parents before their children when
// things end. Each kind of hook runs through all objects before the next kind begins: both starts
// come before the first frame.
TEST_F(Hooks, RunInOrderOverTheLifeOfAnObject) {
    Object& parent = Make("parent");
    parent.SetActive(false);
    parent.Add<Witness>();
    parent.AddChild("child").Add<Witness>();
    EXPECT_EQ(Told(), Lines{}) << "nothing runs before the first activation";

    parent.SetActive(true);
    EXPECT_EQ(Told(), (Lines{"child create", "parent create", "child enable", "parent enable"}));
    runtime.Frame(0.02f);
    EXPECT_EQ(Told(), (Lines{"child start", "parent start", "child frame", "parent frame"}));

    parent.SetActive(false);
    parent.SetActive(true);
    // Waking a second time enables again but doesn't create again.
    EXPECT_EQ(Told(), (Lines{"parent disable", "child disable", "child enable", "parent enable"}));
    runtime.Frame(0.02f);
    Told();

    // The reference turns null at once, while the object itself lives on until the next frame runs
    // its last hooks. That frame gives it no OnFrame any more.
    engine::Ref<Object> held = &parent;
    parent.Destroy();
    EXPECT_EQ(held, nullptr) << "gone at once for everybody who looks";
    EXPECT_EQ(engine::Scene::Current().Find("parent"), nullptr);
    EXPECT_EQ(Told(), Lines{});
    runtime.Frame(0.02f);
    EXPECT_EQ(Told(), (Lines{"parent disable", "child disable", "parent destroy", "child destroy"}));
}

class Failing : public Component {
    void OnFrame() override { throw std::runtime_error("broken"); }
};

// The bad object is made first, so the last line shows that the round of frames went on after the
// throw. The logged text is put together from object, hook and message.
TEST_F(Hooks, AFailureEndsOnlyItsOwnCall) {
    engine::log::Capture log;
    Make("bad").Add<Failing>();
    Make("good").Add<Witness>();
    runtime.Frame(0.02f);
    EXPECT_EQ(Told().back(), "good frame");
    EXPECT_TRUE(log.Has(engine::log::Level::Error, "bad: OnFrame: broken"));
}

class Forgetful : public Component {
public:
    engine::Ref<Object> held;
    // Part throws when nothing is found at the path, which ends this OnStart.
    void OnStart() override { Part<Witness>("Background/Title"); }
    void OnFrame() override { held->SetActive(false); }
};

// Both errors come from one frame: a failed OnStart doesn't keep the component from its OnFrame.
TEST_F(Hooks, WhatIsMissingOrGoneEndsOnlyTheCallThatAskedForIt) {
    engine::log::Capture log;
    Object& screen = Make("screen");
    Object& gone = Make("gone");
    screen.Add<Forgetful>().held = &gone;
    gone.Destroy();
    runtime.Frame(0.02f);
    EXPECT_TRUE(log.Has(engine::log::Level::Error, "screen: OnStart: screen has no such part at \"Background/Title\""));
    EXPECT_TRUE(log.Has(engine::log::Level::Error, "screen: OnFrame: used something that has been destroyed"));
}

class Screen : public Component {
public:
    void Setup(int value) { _value = value; }
    void OnStart() override { told.push_back("start"); }
    void Show() { told.push_back("show " + std::to_string(*_value)); }

private:
    // Set before the start, the value waits and Show is called after OnStart. Set later, it calls
    // Show right away.
    engine::Deferred<int> _value{this, &Screen::Show};
};

// Two setups before the start give a single Show with the last value, 2. The third needs no frame.
TEST_F(Hooks, ASetupBeforeTheStartIsShownAfterIt) {
    Screen& screen = Make("screen").Add<Screen>();
    screen.Setup(1);
    screen.Setup(2);
    EXPECT_EQ(Told(), Lines{});
    runtime.Frame(0.02f);
    EXPECT_EQ(Told(), (Lines{"start", "show 2"}));
    screen.Setup(3);
    EXPECT_EQ(Told(), Lines{"show 3"});
}

// Makes its screen in the middle of a frame, after the starts of that frame would have run for
// older objects.
class Opener : public Component {
    void OnFrame() override { engine::Scene::Current().Create("screen").Add<Screen>().Setup(1); }
};

TEST_F(Hooks, NothingIsSeenBeforeItsStart) {
    Make("opener").Add<Opener>();
    runtime.Frame(0.02f);
    // The new screen gets its start and then its value within the same call of Frame.
    EXPECT_EQ(Told(), (Lines{"start", "show 1"}));
}

class Worker : public Component {
public:
    engine::Routine Count(int upTo) {
        for (int i = 0; i < upTo; ++i) {
            told.push_back(std::to_string(i));
            co_await engine::Seconds(0.1f);
        }
        told.push_back("done");
    }
};

// At half speed the wait of 0.1 takes 0.2 seconds of real time. After 0.16 only 0.08 has passed
// and nothing comes; after 0.26 it is 0.13 and "1" follows.
TEST_F(Hooks, RoutinesWaitInGameTimeAndEndWithTheirObject) {
    Worker& worker = Make("worker").Add<Worker>();
    worker.Run(worker.Count(2));
    EXPECT_EQ(Told(), Lines{"0"}) << "the first part runs at once";
    engine::Clock::Current().SetTimeScale(0.5f);
    Pass(0.16f);
    EXPECT_EQ(Told(), Lines{});
    Pass(0.1f);
    EXPECT_EQ(Told(), Lines{"1"});
    // Off and on again ends the routine for good: the second wait would be over well within the
    // next second, yet "done" never comes.
    worker.Host().SetActive(false);
    worker.Host().SetActive(true);
    Pass(1);
    EXPECT_EQ(Told(), Lines{});
}

class Runner : public Component {
public:
    // Delta depends on who asks: the length of a step here, that of the frame in OnFrame. Added
    // up, both must come to the same time.
    void OnStep() override { stepped += engine::Clock::Current().Delta(); }
    void OnFrame() override { framed += engine::Clock::Current().Delta(); }
    float stepped = 0, framed = 0;
};

TEST_F(Hooks, StepsAndFramesCountTheSameTime) {
    Runner& runner = Make("runner").Add<Runner>();
    // A frame of no length gets the start over with and adds no time. The four that follow make 4
    // * 0.05 * 2 = 0.4.
    runtime.Frame(0);
    engine::Clock::Current().SetTimeScale(2);
    for (int i = 0; i < 4; ++i) runtime.Frame(0.05f);
    EXPECT_NEAR(runner.framed, 0.4f, 1e-5);
    EXPECT_NEAR(runner.stepped, 0.4f, 1e-5);
}

// Only the child is marked, but its root has to stay to hold it. The level, which has nothing kept
// in it, goes.
TEST_F(Hooks, WhatIsKeptOutlivesAClearedSceneWithAllAroundIt) {
    Object& game = Make("game");
    engine::Scene::Current().Keep(game.AddChild("sounds"));
    Make("level");
    engine::Scene::Current().Clear();
    EXPECT_EQ(engine::Scene::Current().Roots().size(), 1u);
    EXPECT_NE(engine::Scene::Current().Find("game/sounds"), nullptr);
}

class Farewell : public Component {
public:
    void OnDisable() override { told.push_back(engine::Runtime::Current().Quitting() ? "the end" : "hidden"); }
};

// Has a Runtime of its own instead of the fixture's, because the Runtime must end before the
// check.
TEST(Ending, IsKnownToTheLastHooks) {
    told.clear();
    {
        engine::Runtime runtime{{.content = PROJECT_ROOT "/content"}};
        Object& screen = engine::Scene::Current().Create("screen");
        screen.Add<Farewell>();
        screen.SetActive(false);
        // Switched on again, since only an enabled component gets an OnDisable when the Runtime
        // ends.
        screen.SetActive(true);
    }
    EXPECT_EQ(told, (std::vector<std::string>{"hidden", "the end"}));
}

TEST_F(Hooks, PlacesFollowTheParent) {
    Object& parent = Make("parent");
    Object& child = parent.AddChild("child");
    child.SetLocalPosition({0, 0, 2});
    EXPECT_EQ(child.Position(), vec3(0, 0, 2));
    parent.SetLocalAngles({0, 90, 0});
    EXPECT_NEAR(glm::distance(child.Position(), vec3(2, 0, 0)), 0, 1e-5) << "a quarter turn takes +z to +x";
    parent.SetLocalPosition({1, 0, 0});
    // SetPosition takes a place in the world. This is where the parent stands, so the local place
    // becomes zero, whatever the parent's turn.
    child.SetPosition({1, 0, 0});
    EXPECT_NEAR(glm::length(child.LocalPosition()), 0, 1e-5);
}

}  // namespace scene_test
