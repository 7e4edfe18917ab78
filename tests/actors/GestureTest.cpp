/*
 * Checks actions that play a gesture on a small drawn stage: interacting with a neighbour,
 * provoking an enemy and playing a named clip. Each test queues an action on a unit, lets time run
 * until a condition holds, and judges the action by the seconds taken and by the unit's direction
 * or state.
 */
#include "actors/Battle.h"
#include "actors/actions/ActorActionAnimation.h"
#include "actors/actions/ActorActionInteract.h"
#include "actors/actions/ActorActionWait.h"

namespace gesture_test {

class Gestures : public Battle {};

// A thing that can be opened.
class Box final : public Actor {
public:
    // Does by hand what the box needs as an actor. Setup comes before Init, which picks one of its
    // states, and the grid comes last, so the stage gets a finished box.
    void Place(StageInstance& stage, int x, int y) {
        _desc = TableManager::Instance().FindProp(100200001);
        _manager = &stage;
        _state.Setup<Prop::States>();
        _state.Init(Prop::States::IDLE);
        SetController(std::make_unique<ActorController>());
        stage.SetActorOnGrid(x, y, this);
    }
    bool CanInteract(const Actor*) const override { return true; }
    void Interact(Actor* actor) override { user = actor; }
    engine::Ref<Actor> user;
};

TEST_F(Gestures, OpenWhatIsKicked) {
    Draw({"...."});
    Unit& hero = AddHero(0, 0);
    Box& box = Make("Box").Add<Box>();
    box.Place(stage, 1, 0);
    Queue<ActorActionInteract>(hero, Direction::RIGHT, 1, 0, &box);
    const float kicked = Wait([&] {
        // The box is stepped from inside the condition, so it advances each time Wait asks.
        box.CustomFixedUpdate();
        return box.user == &hero;
    });
    EXPECT_NEAR(kicked, 0.28f, 0.05f);
    EXPECT_EQ(hero.State().ActiveStateName(), "INTERACT");
    // The kick lands in the middle of the gesture: the hero needs more than another 0.2 before it
    // is idle.
    EXPECT_GT(Wait([&] { return IsIdle(hero); }), 0.2f);
}

TEST_F(Gestures, ProvokeWhoeverIsNear) {
    using enum ActorActionWait::WaitType;
    Draw({".......", "......."});
    Unit& hero = AddHero(0, 0);
    Unit& slime = AddUnit(2101, 6, 0);
    const auto provoke = [&](Unit& unit) {
        const auto wait = Queue<ActorActionWait>(unit, PROVOKE);
        const float seconds = Wait([&] { return wait->IsOver(); });
        // Comes after the measurement, so this pause is not part of the returned seconds.
        Pass(0.1f);
        return seconds;
    };
    EXPECT_GT(provoke(hero), 1);
    EXPECT_EQ(hero.Dir(), Direction::TOP) << "six cells are too far";
    // One cell nearer, at a distance of 5 instead of 6, the slime is close enough for the hero to
    // turn to it.
    ASSERT_TRUE(stage.TryAcquireGrid(slime, 5, 0));
    provoke(hero);
    EXPECT_EQ(hero.Dir(), Direction::RIGHT);
    EXPECT_LT(provoke(slime), 0.1f) << "it knows no taunts";
    EXPECT_EQ(slime.Dir(), Direction::LEFT);

    // Nor has it an entrance: then it is as ready as before.
    Queue<ActorActionWait>(slime, APPEARANCE);
    Pass(0.1f);
    EXPECT_EQ(slime.State().ActiveStateName(), "IDLE");
}

TEST_F(Gestures, GoOnUntilTheClipOrSomethingElse) {
    Draw({"..."});
    Unit& hero = AddHero(0, 0);
    const auto cheer = Queue<ActorActionAnimation>(hero, "_cheer_", 2.f);
    EXPECT_NEAR(Wait([&] { return cheer->IsOver(); }), 0.75f, 0.05f);
    const auto dance = Queue<ActorActionAnimation>(hero, "_run_", 1.f, true);
    Pass(2);
    EXPECT_FALSE(dance->IsOver());
    // The repeating dance would not end by itself; queueing another action ends it.
    Queue<ActorActionAnimation>(hero, "_cheer_");
    Pass(0.04f);
    EXPECT_TRUE(dance->IsOver());
}

}  // namespace gesture_test
