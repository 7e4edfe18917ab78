/*
 * Checks who holds which cells of a stage: taking, refusing, forcing and releasing them, and the
 * searches for free cells, targets and rooms. Several tests draw a floor, put actors without
 * behaviour on it with Add, and compare the answers with cells counted by hand. An actor's cell is
 * the lower left one of the square it covers. The rooms of the indoor test are set up by hand,
 * with doors that are given a cell but don't acquire it.
 */
#include <gmock/gmock.h>

#include "stage/map/StageGrid.h"
#include "support/SmallFloor.h"

namespace stage_grid_test {

using testing::ElementsAre;

// Stands there, and does nothing.
class Dummy final : public Actor {
public:
    // The descriptor is a member, so the pointer leads into the object itself and holds only while
    // the Dummy stays where it was made.
    Dummy() { _desc = &desc; }
    ActorDescriptor desc;
};

class StagePlaces : public SmallFloor {
protected:
    Dummy& Add(int x, int y, int size = 1, ActorTeam team = ActorTeam::ENEMY) {
        Dummy& dummy = Make("Dummy", stage.ActorsObj()).Add<Dummy>();
        dummy.desc._name = "dummy";
        dummy.desc._width = dummy.desc._height = size;
        dummy.SetTeam(team);
        EXPECT_TRUE(stage.TryAcquireGrid(dummy, x, y)) << GridCell{x, y}.ToString();
        return dummy;
    }
    // Who holds what, in letters: the first actor is a.
    std::string Holders(const std::vector<Actor*>& actors) {
        std::string rows;
        // The top row comes first, so the result reads like the drawings. Cells without a holder,
        // or with one not in the list, become dots.
        for (int y = 3; y >= 0; --y) {
            for (int x = 0; x < 6; ++x) {
                const auto found = std::find(actors.begin(), actors.end(), stage.GetActorOnGrid(x, y));
                rows += found == actors.end() ? '.' : static_cast<char>('a' + (found - actors.begin()));
            }
            rows += '\n';
        }
        return rows;
    }
};

TEST_F(StagePlaces, AreHeldByOneActorEach) {
    Draw({
        "......",
        "......",
        "...#..",
        "......",
    });
    Dummy &big = Add(1, 1, 2), &small = Add(4, 2);
    EXPECT_EQ(Holders({&big, &small}),
              "......\n"
              ".aa.b.\n"
              ".aa...\n"
              "......\n");
    EXPECT_TRUE(stage.CanAcquireGrid(big, 1, 1));   // its own
    // Two by two from (2, 1) covers (3, 1), where the wall stands; from (3, 2) it covers (4, 2),
    // which small holds.
    EXPECT_FALSE(stage.CanAcquireGrid(big, 2, 1));  // the wall
    EXPECT_FALSE(stage.CanAcquireGrid(big, 3, 2));  // the other one
    EXPECT_FALSE(stage.CanAcquireGrid(big, -1, 1));
    EXPECT_TRUE(stage.CanAcquireGrid(4, 0, 2, 2));

    EXPECT_TRUE(stage.TryAcquireGrid(big, 0, 2));
    EXPECT_EQ(Holders({&big, &small}),
              "aa....\n"
              "aa..b.\n"
              "......\n"
              "......\n");

    // Forced onto another's cells, it takes them; the other one's release then leaves them alone.
    EXPECT_TRUE(stage.TryAcquireGrid(big, 4, 2, true));
    // Must exist before the release, whose warning it is to catch. The small one still asks to
    // release (4, 2), which the big one has taken meanwhile.
    const engine::log::Capture log;
    stage.ReleaseGrid(small);
    EXPECT_TRUE(log.Has(engine::log::Level::Warning, "[dummy] dummy is already used grid[4, 2]"));
    EXPECT_EQ(Holders({&big, &small}),
              "....aa\n"
              "....aa\n"
              "......\n"
              "......\n");
}

TEST_F(StagePlaces, AreAskedForByDirection) {
    Draw({
        "...",
        "...",
    });
    Dummy &low = Add(1, 0), &high = Add(2, 1);
    EXPECT_EQ(stage.GetActorOnGrid(1, 0, Direction::NONE, 5), &low);
    EXPECT_EQ(stage.GetActorOnGrid(1, 0, Direction::TOP_RIGHT, 1), &high);
    EXPECT_EQ(stage.GetActorOnGrid(0, 0, Direction::RIGHT, 1), &low);
    EXPECT_EQ(stage.GetActorOnGrid(2, map().Height() - 1, Direction::TOP, 1), nullptr);
    // Two steps to the right would end on low, but a start off the floor yields nobody.
    EXPECT_EQ(stage.GetActorOnGrid(-1, 0, Direction::RIGHT, 2), nullptr);
    EXPECT_EQ(stage.GetActorOnGrid(1, 0, static_cast<Direction>(77), 1), nullptr);
}

TEST_F(StagePlaces, AreFoundAroundAnArea) {
    Draw({
        "....",
        ".#..",
        "....",
        "....",
    });
    Add(1, 1);
    Add(2, 1);
    // Of the eight neighbours, (2, 1) is taken and (1, 2) is a wall; the six others come row by
    // row from below.
    EXPECT_THAT(stage.GetNearEmptyGrids({.x = 1, .y = 1}), ElementsAre(GridCell{0, 0}, GridCell{1, 0}, GridCell{2, 0},
                                                                       GridCell{0, 1}, GridCell{0, 2}, GridCell{2, 2}));
    // For something large: its lowest cell on the left.
    EXPECT_THAT(stage.GetNearEmptyGrids({.x = 0, .y = 0, .needWidth = 2, .needHeight = 2}), ElementsAre());
    // From (2, 2) the square reaches (3, 3) and is free; from (0, 2) it would meet the wall at (1,
    // 2).
    EXPECT_THAT(stage.GetNearEmptyGrids({.x = 1, .y = 2, .needWidth = 2, .needHeight = 2}),
                ElementsAre(GridCell{2, 2}));
}

// Rounding must not move anybody.
TEST_F(StagePlaces, AreFoundFromTheirMiddle) {
    for (int x = 0; x < 432; ++x)
        EXPECT_EQ(StageGrid::GetNearestGrid(StageInstance::GetActorPosition(x, 432 - x)), (GridCell{x, 432 - x}));
}

TEST_F(StagePlaces, OfTargetsAreNearAndInFront) {
    Draw({
        ".....",
        ".....",
        ".....",
        ".....",
        ".....",
    });
    Dummy& caster = Add(2, 2, 1, ActorTeam::PLAYER);
    caster.SetDir(Direction::RIGHT);
    Add(1, 2, 1, ActorTeam::PLAYER);
    Add(4, 2);
    EXPECT_EQ(stage.FindNearestTargetCell(caster, 0), std::nullopt);
    EXPECT_EQ(stage.FindNearestTargetCell(caster, 1), std::nullopt);
    EXPECT_EQ(stage.FindNearestTargetCell(caster, 2), (GridCell{4, 2}));
    // Both are one step away. From RIGHT the turn to (2, 3), straight above, is 90 degrees, that
    // to (1, 1) is 135.
    Add(1, 1), Add(2, 3);
    EXPECT_EQ(stage.FindNearestTargetCell(caster, 2), (GridCell{2, 3}));  // the nearer ring, and the smaller turn
}

// Rooms begin behind their doors.
TEST_F(StagePlaces, AreIndoorsBetweenTheDoors) {
    Draw({
        ".",
    });
    EXPECT_TRUE(stage.CheckIndoor(50, 50, 1));  // only dungeons of many blocks have rooms
    dungeon._type = DungeonDescriptor::DungeonType::DUNGEON;

    const struct {
        // Sizes are in blocks of 12 cells. In the first case the room is 12 by 24, and doors in
        // rows 3 and 20 leave rows 4 to 19 inside. A single door bounds only the end it is nearer
        // to; without doors the whole room counts.
        int width, height;
        std::vector<GridCell> doors;  // from the room's corner
        std::vector<GridCell> inside, outside;
    } cases[] = {
        {1, 2, {{4, 3}, {4, 20}}, {{0, 4}, {11, 19}}, {{4, 3}, {4, 20}, {4, 23}, {12, 10}}},
        {1, 2, {{4, 3}}, {{4, 4}, {4, 23}}, {{4, 3}, {4, 0}}},
        {1, 2, {{4, 20}}, {{4, 19}, {4, 0}}, {{4, 20}, {4, 23}}},
        {2, 1, {{3, 4}, {20, 4}}, {{4, 0}, {19, 11}}, {{3, 4}, {20, 4}, {10, 12}}},
        {2, 1, {}, {{0, 0}, {23, 11}}, {{24, 0}, {0, 12}}},
        {3, 2, {{16, 2}, {16, 21}}, {{0, 3}, {35, 20}}, {{16, 2}, {16, 21}, {16, 23}, {36, 10}}},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(std::to_string(one.width) + " x " + std::to_string(one.height));
        map().Rooms().clear();
        GridRoom& room = map().Rooms().emplace_back();
        room.Setup(1, 2, one.width, one.height);
        // The room's corner is block (1, 2), thus cell (12, 24).
        const auto at = [](GridCell cell) { return GridCell{12 + cell.x, 24 + cell.y}; };
        for (const GridCell& cell : one.doors) {
            Dummy& door = Make("Door").Add<Dummy>();
            door.SetCell(at(cell).x, at(cell).y);
            room.DoorObjs.emplace_back(&door.Host());
        }
        for (const GridCell& cell : one.inside)
            EXPECT_TRUE(stage.CheckIndoor(at(cell).x, at(cell).y, 1)) << cell.ToString();
        for (const GridCell& cell : one.outside)
            EXPECT_FALSE(stage.CheckIndoor(at(cell).x, at(cell).y, 1)) << cell.ToString();
    }
    // The cell lies within the last room, but no room has these ids.
    EXPECT_FALSE(stage.CheckIndoor(15, 30, 2));
    EXPECT_FALSE(stage.CheckIndoor(15, 30, 101));
}

TEST_F(StagePlaces, InThePubAreSharedByUnits) {
    dungeon._type = DungeonDescriptor::DungeonType::PUB;
    Draw({
        "...",
    });
    Unit &one = AddUnit(2101, 1, 0), &other = AddUnit(2101, 1, 0);
    EXPECT_EQ(stage.GetActorOnGrid(1, 0), nullptr);
    EXPECT_EQ(one.Cell(), other.Cell());
}

}  // namespace stage_grid_test
