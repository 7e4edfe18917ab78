/*
 * Drives walks and a teleport over small floors drawn as text, one character for a cell. A queued
 * step or jump takes its target cell at once while the model needs time to get there, so the tests
 * run the clock and then compare the cell, the model's place and the active state. Where a walk is
 * refused, disturbed or blocked, the model must still come to rest on the cell its actor holds.
 */
#include "actors/Battle.h"
#include "actors/actions/ActorActionMove.h"
#include "actors/actions/ActorActionMoveTo.h"
#include "actors/actions/ActorActionTeleport.h"

namespace step_test {

class Steps : public Battle {};

TEST_F(Steps, InARowAreOneSmoothWalk) {
    Draw({"......"});
    Unit& hero = AddHero(0, 0);
    const auto first = Queue<ActorActionMove>(hero, Direction::RIGHT);
    EXPECT_EQ(hero.Cell(), (GridCell{1, 0})) << "the cell is taken at once";
    EXPECT_NEAR(PlaceOf(hero).x, 0.9f, 0.001f) << "and the model follows";

    float last = PlaceOf(hero).x, longest = 0, shortest = 10;
    bool second = false;
    // The second step is queued in the pass that first finds the hero idle, before the next frame
    // runs. A halt between the steps would show as a frame with a short way and part `shortest`
    // from `longest`.
    while (!IsIdle(hero) || !second) {
        if (!second && IsIdle(hero)) {
            Queue<ActorActionMove>(hero, Direction::RIGHT);
            second = true;
        }
        runtime.Frame(0.02f);
        const float way = PlaceOf(hero).x - last;
        last = PlaceOf(hero).x;
        longest = std::max(longest, way);
        shortest = std::min(shortest, way);
    }
    EXPECT_NEAR(longest, shortest, 0.001f);
    EXPECT_EQ(hero.State().ActiveStateName(), "MOVE");
    Pass(0.1f);
    EXPECT_EQ(hero.State().ActiveStateName(), "IDLE");
    EXPECT_TRUE(StandsOnItsCell(hero));
    EXPECT_EQ(hero.Cell(), (GridCell{2, 0}));
}

TEST_F(Steps, OfTheHeroSlowEverybodyDownWhenTheyAreDiagonal) {
    Draw({"....", "...."});
    Unit& hero = AddHero(0, 0);
    Unit& slime = AddUnit(2101, 3, 0);
    const auto time = [&](Direction heroes) {
        Queue<ActorActionMove>(hero, heroes);
        // The slime goes from 3 to 2 and back, so its own way stays equally long and only the
        // hero's direction differs.
        const auto step = Queue<ActorActionMove>(slime, slime.x() == 3 ? Direction::LEFT : Direction::RIGHT);
        const float seconds = Wait([&] { return step->IsOver(); });
        Pass(0.2f);
        return seconds;
    };
    const float straight = time(Direction::TOP), diagonal = time(Direction::BOTTOM_RIGHT);
    // 1 / 0.745 is about 1.34, so the slime needs a third longer beside a diagonal step of the
    // hero. The call after it shows that the slowdown doesn't last.
    EXPECT_NEAR(diagonal, straight / 0.745f, 0.03f);
    EXPECT_NEAR(time(Direction::TOP), straight, 0.001f);
}

TEST_F(Steps, OntoSomebodyAreNotTaken) {
    Draw({".."});
    Unit& hero = AddHero(0, 0);
    AddUnit(2101, 1, 0);
    const engine::log::Capture log;
    const auto step = Queue<ActorActionMove>(hero, Direction::RIGHT);
    Pass(0.5f);
    EXPECT_EQ(step->State(), ActorActionBase::ActionState::ABORT);
    EXPECT_TRUE(StandsOnItsCell(hero));
    EXPECT_EQ(hero.x(), 0);
    EXPECT_EQ(log.Count(engine::log::Level::Warning), 1);
}

TEST_F(Steps, EndWhereTheirActorIsPushedOffTheWay) {
    Draw({"......", "......"});
    Unit& hero = AddHero(0, 0);
    Queue<ActorActionMove>(hero, Direction::RIGHT);
    Wait([&] { return IsIdle(hero); });
    const auto next = Queue<ActorActionMove>(hero, Direction::RIGHT);
    // The running step has already taken (2, 0). Taking (1, 1) in the middle of it moves the goal,
    // and the model has to end there.
    ASSERT_TRUE(stage.TryAcquireGrid(hero, 1, 1));
    ASSERT_GT(Wait([&] { return next->IsOver(); }), 0);
    EXPECT_EQ(hero.State().ActiveStateName(), "IDLE");
    EXPECT_TRUE(StandsOnItsCell(hero));
}

TEST_F(Steps, LeadAroundWallsToTheirEnd) {
    Draw({".....",  //
          ".###.",  //
          "....."});
    Unit& hero = AddHero(2, 0);
    const auto walk = Queue<ActorActionMoveTo>(hero, 2, 2);
    ASSERT_GT(Wait([&] { return walk->IsOver(); }), 1);
    EXPECT_EQ(hero.Cell(), (GridCell{2, 2}));
    EXPECT_TRUE(StandsOnItsCell(hero));
}

TEST_F(Steps, EndWhereSomebodyStandsInTheOnlyWay) {
    Draw({"......"});
    Unit& hero = AddHero(0, 0);
    const auto walk = Queue<ActorActionMoveTo>(hero, 5, 0, false);
    // x() becomes 2 as soon as the step onto that cell begins. The single row leaves no detour,
    // and the hero doesn't even go on to the free cell 3.
    Wait([&] { return hero.x() == 2; });
    AddUnit(2101, 4, 0);
    ASSERT_GT(Wait([&] { return walk->IsOver(); }), 3.5f) << "it hopes for a while";
    EXPECT_EQ(hero.x(), 2);
    EXPECT_TRUE(StandsOnItsCell(hero));
    EXPECT_TRUE(IsIdle(hero));
}

TEST_F(Steps, ThroughNowhereTakeHalfASecond) {
    Draw({"...."});
    Unit& wick = AddUnit(2107, 0, 0);
    const auto jump = Queue<ActorActionTeleport>(wick, GridCell{3, 0});
    EXPECT_EQ(stage.GetActorOnGrid(3, 0), &wick);
    EXPECT_NEAR(Wait([&] { return jump->IsOver(); }), 0.5f, 0.03f);
    EXPECT_TRUE(StandsOnItsCell(wick));
}

}  // namespace step_test
