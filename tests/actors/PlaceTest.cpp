/*
 * Checks how actors measure the grid around them: directions, distances, the cells next to a large
 * actor, collisions and teams. Dummy gives an Actor a size, a cell and a team without any table
 * data, and ActorPlaces puts such dummies into a fresh world. An actor's cell is its lower left
 * one, and a larger size extends it to the right and up, which most of the expected numbers rest
 * on.
 */
#include "actors/Actor.h"
#include "support/FreshWorld.h"

namespace place_test {

using enum Direction;

class Dummy final : public Actor {
public:
    void Setup(int size, int x, int y, ActorTeam team = ActorTeam::NONE) {
        _record._width = _record._height = size;
        // Points into the actor itself, so the record lives as long as the actor does.
        _desc = &_record;
        _team = team;
        SetPosition(x, y, 0);
    }

private:
    ActorDescriptor _record;
};

class ActorPlaces : public FreshWorld {
protected:
    Dummy& Add(int size, int x, int y, ActorTeam team = ActorTeam::NONE) {
        Dummy& actor = Make("Actor").Add<Dummy>();
        actor.Setup(size, x, y, team);
        return actor;
    }
};

TEST(Directions, TurnAndAreFoundBetweenCells) {
    EXPECT_EQ(Actor::ConvertDirection(TOP_LEFT, TOP_RIGHT), TOP);
    EXPECT_EQ(Actor::RotateDirectionCCW(TOP, 1), TOP_LEFT);
    const struct {
        int x, y;
        Direction direction;
        int distance;
    } cases[] = {{3, 1, TOP_RIGHT, 3}, {0, -2, BOTTOM, 2}, {0, 0, NONE, 0},          {-4, 0, LEFT, 4},
                 {0, 1, TOP, 1},       {5, 0, RIGHT, 5},   {-1, -7, BOTTOM_LEFT, 7}, {2, -1, BOTTOM_RIGHT, 2}};
    for (const auto& [x, y, direction, expected] : cases) {
        // Starts at -1, so that the 0 for the same cell must have been written. The distance is
        // that of the longer axis: (-1, -7) gives 7.
        int distance = -1;
        EXPECT_EQ(Actor::CalcDirection(10, 10, 10 + x, 10 + y, distance), direction) << x << ", " << y;
        EXPECT_EQ(distance, expected) << x << ", " << y;
    }
}

TEST_F(ActorPlaces, LargeActorsReachBeyondTheirEdge) {
    const Dummy& large = Add(2, 5, 5);
    const std::pair<Direction, GridCell> cases[] = {{TOP, {5, 7}},  {RIGHT, {7, 5}},    {BOTTOM, {5, 4}},
                                                    {LEFT, {4, 5}}, {TOP_LEFT, {4, 7}}, {BOTTOM_RIGHT, {7, 4}}};
    for (const auto& [direction, cell] : cases) EXPECT_EQ(large.GetTargetDirectionGrid(direction, 1), cell);
    // For something 3 by 3, the cell is its lower left one: 5 - 3 = 2, so it fills columns 2 to 4,
    // right beside the actor.
    EXPECT_EQ(large.GetTargetDirectionGrid(LEFT, 1, 3, 3), (GridCell{2, 5}));
    EXPECT_EQ(large.GetDistanceTo(8, 6), 2);
    EXPECT_TRUE(large.TestCollision(&Add(1, 6, 6)));
    EXPECT_FALSE(large.TestCollision(&Add(1, 7, 6)));
}

TEST_F(ActorPlaces, DistancesAreThoseThatTheTablesAreTunedWith) {
    const Dummy& actor = Add(1, 0, 0);
    // The axes do not count alike: 2 across and 3 up make 2, but 3 across and 2 up make 3.
    const struct { int x, y, distance; } cases[] = {{2, 3, 2}, {3, 2, 3}, {1, 2, 2}, {0, 5, 5}, {-4, -4, 4}};
    for (const auto& [x, y, distance] : cases) EXPECT_EQ(actor.GetDistanceTo(x, y), distance) << x << ", " << y;
    EXPECT_EQ(actor.GetDistanceTo(nullptr), std::numeric_limits<int>::max());
}

TEST_F(ActorPlaces, TheWayToATargetIsTheNearestOfEight) {
    const Dummy& actor = Add(1, 10, 10);
    const struct {
        int x, y;
        Direction direction;
    } cases[] = {{10, 15, TOP},   {11, 15, TOP},       {13, 13, TOP_RIGHT}, {15, 11, RIGHT},  {12, 7, BOTTOM_RIGHT},
                 {10, 1, BOTTOM}, {7, 7, BOTTOM_LEFT}, {2, 10, LEFT},       {8, 13, TOP_LEFT}};
    for (const auto& [x, y, direction] : cases) EXPECT_EQ(actor.GetDirectionTo(x, y), direction) << x << ", " << y;
    EXPECT_EQ(actor.GetDirectionTo(10, 10), RIGHT) << "where it stands itself";
    // It covers columns 9 and 10 and rows 10 and 11, so (10, 10) is its own lower right cell. Seen
    // from its lower left cell, the answer would be RIGHT.
    EXPECT_EQ(Add(2, 9, 10).GetDirectionTo(actor), BOTTOM_RIGHT) << "from the middle of a large one";
}

TEST_F(ActorPlaces, NeutralActorsAreNobodysEnemy) {
    const Dummy &hero = Add(1, 0, 0, ActorTeam::PLAYER), &ally = Add(1, 0, 0, ActorTeam::PLAYER);
    const Dummy &cow = Add(1, 0, 0, ActorTeam::NEUTRAL), &monster = Add(1, 0, 0, ActorTeam::ENEMY);
    EXPECT_TRUE(hero.IsEnemy(&monster));
    // The question is not symmetric: who asks matters when one side is neutral.
    EXPECT_FALSE(hero.IsEnemy(&cow));
    EXPECT_TRUE(cow.IsEnemy(&hero));
    EXPECT_TRUE(hero.IsAlly(&ally));
    EXPECT_FALSE(hero.IsAlly(&hero));
    EXPECT_TRUE(hero.IsSameTeam(&hero));
}

}  // namespace place_test
