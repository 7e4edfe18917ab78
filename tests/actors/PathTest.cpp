/*
 * Checks the routes that CellGroup finds on small floors drawn as rows of text. Floor turns the
 * rows into a grid, and Way runs one search and writes the route down as a string to compare. One
 * CellGroup may serve several searches: the actors are handed over anew each time, while a portal
 * that was reached stays open, so some cases depend on those before them.
 */
#include <gtest/gtest.h>

#include "actors/CellGroup.h"
#include "data/battle/GimmickDescriptor.h"

namespace path_test {

using AStarAlgorithm::CellGroup;
using AStarAlgorithm::Occupant;

// Row 0 is the first one. '#' is a wall, 'P' a portal's destination.
Grid<int> Floor(const std::vector<std::string>& rows) {
    // The first row sets the width, so there must be one, and no later row may be shorter.
    Grid<int> floor(rows[0].size(), rows.size());
    for (int y = 0; y < floor.Height(); ++y)
        for (int x = 0; x < floor.Width(); ++x)
            floor(x, y) = rows[y][x] == '#'   ? GridCell::BLOCK
                          : rows[y][x] == 'P' ? GridCell::PORTAL_DESTINATION
                                              : GridCell::EMPTY;
    return floor;
}

// The cells from the first step on, or "none".
std::string Way(CellGroup& cells, GridCell from, GridCell to, int size = 1, bool ignoreLimit = true,
                const std::vector<Occupant>& others = {}, int threshold = CellGroup::DEFAULT_OBSTACLE_THRESHOLD) {
    // The actors go in before the end points are set and the search runs. A route without steps
    // gives an empty string, which is not the same as "none".
    cells.Erase(others, threshold);
    cells.SetStartEndPoint(from.x, from.y, to.x, to.y);
    if (!cells.Solve(size, ignoreLimit)) return "none";
    std::string way;
    for (const GridCell& cell : cells.Route())
        way += (way.empty() ? "" : " ") + std::to_string(cell.x) + "," + std::to_string(cell.y);
    return way;
}

TEST(Paths, LeadAroundWalls) {
    const std::vector<std::string> open(12, std::string(12, '.'));
    // A diagonal step counts as one: (1,1) to (6,5) is 5 across and 4 up and takes 5 steps. A goal
    // off the floor is approached up to the edge, but a start off the floor finds nothing.
    const struct {
        std::vector<std::string> floor;
        GridCell from, to;
        int size;
        const char* way;
    } cases[] = {
        {open, {2, 2}, {5, 2}, 1, "3,2 4,2 5,2"},
        {open, {2, 2}, {2, 2}, 1, ""},
        {open, {1, 1}, {6, 5}, 2, "2,2 3,3 4,4 5,5 6,5"},
        {open, {1, 1}, {9, 8}, 3, "2,2 3,3 4,4 5,5 6,6 7,7 8,7 9,8"},
        {open, {5, 7}, {-3, 7}, 1, "4,7 3,7 2,7 1,7 0,7"},
        {open, {12, 0}, {3, 3}, 1, "none"},
        {{".#", "#."}, {0, 0}, {1, 1}, 1, "1,1"},
        {{"...", ".#.", "..."}, {0, 1}, {2, 1}, 1, "1,2 2,1"},
        {{"..#..", "..#..", "....."}, {0, 0}, {4, 0}, 1, "1,1 2,2 3,1 4,0"},
        {{"..#..", "..#..", "....."}, {0, 0}, {4, 0}, 2, "none"},
        {{"....."}, {0, 0}, {4, 0}, 2, "none"},
    };
    for (const auto& [floor, from, to, size, way] : cases) {
        CellGroup cells(Floor(floor));
        EXPECT_EQ(Way(cells, from, to, size), way);
    }
}

TEST(Paths, AreGivenUpEarlyWhenLimited) {
    CellGroup cells(Grid<int>(40, 40));
    EXPECT_EQ(Way(cells, {2, 2}, {22, 2}, 1, false), "none");
    EXPECT_NE(Way(cells, {2, 2}, {22, 2}, 1, true), "none");
    EXPECT_NE(Way(cells, {2, 2}, {5, 2}, 1, false), "none");
}

TEST(Paths, DoNotStrayFar) {
    for (const auto& [gap, found] : {std::pair{43, true}, {44, false}, {16, true}, {15, false}}) {
        Grid<int> floor(60, 60);
        // True is 1 and blocks the cell. From row 30, a gap 13 rows up or 14 rows down is found,
        // and one row further is not.
        for (int y = 0; y < 60; ++y) floor(10, y) = y != gap;
        CellGroup cells(floor);
        EXPECT_EQ(Way(cells, {5, 30}, {15, 30}) != "none", found) << gap;
    }
}

TEST(Paths, AvoidOtherActors) {
    using enum ActorDescriptor::ActorType;
    ActorDescriptor unit, prop, carpet, post;
    unit._type = UNIT;
    unit._blockable = false;
    prop._type = carpet._type = post._type = PROP;
    carpet._blockable = post._destroyable = false;
    GimmickDescriptor door, box;
    door._gimmickType = GimmickDescriptor::GimmickTypeEnum::DOOR;
    const struct {
        const ActorDescriptor& desc;
        int hp, threshold;
        bool passes;
    } cases[] = {
        {unit, 0, 50, false},  {prop, 30, 20, false}, {prop, 30, 50, true},
        {prop, 60, 50, false}, {prop, 60, 80, true},  {carpet, 99, 50, true},
        {door, 99, 50, true},  {box, 99, 50, false},  {post, 1, 50, false},
    };
    // One corridor serves all cases, so an open case after a blocked one also shows that Erase
    // forgets the earlier actor.
    CellGroup corridor(Floor({"....."}));
    for (const auto& [desc, hp, threshold, passes] : cases)
        EXPECT_EQ(Way(corridor, {0, 0}, {4, 0}, 1, true, {{{2, 0}, desc, hp}}, threshold) != "none", passes)
            << hp << " hp against " << threshold;

    // A large one blocks all of its cells, as far as they are on the floor.
    unit._width = unit._height = 2;
    // The unit at (2,1) covers columns 2 and 3 in rows 1 and 2, which leaves only row 0.
    CellGroup hall(Floor({".....", ".....", "....."}));
    EXPECT_EQ(Way(hall, {0, 1}, {4, 1}, 1, true, {{{2, 1}, unit, 1}}), "1,1 2,0 3,0 4,1");
}

// Ways may end on a wall, and actors may stand on one. It is a wall all the same.
TEST(Paths, LeaveWallsStanding) {
    ActorDescriptor unit;
    unit._type = ActorDescriptor::ActorType::UNIT;
    CellGroup corridor(Floor({"..#.."}));
    EXPECT_EQ(Way(corridor, {0, 0}, {2, 0}), "1,0 2,0");
    EXPECT_EQ(Way(corridor, {0, 0}, {4, 0}, 1, true, {{{2, 0}, unit, 1}}), "none");
    // Searched last, after the wall has been a goal and has held an actor: neither may open it.
    EXPECT_EQ(Way(corridor, {0, 0}, {4, 0}), "none");

    CellGroup portal(Floor({"..P.."}));
    // The order matters: closed at first, then reached as a goal, then open for the same
    // CellGroup.
    EXPECT_EQ(Way(portal, {0, 0}, {4, 0}), "none");
    EXPECT_EQ(Way(portal, {0, 0}, {2, 0}), "1,0 2,0");
    EXPECT_EQ(Way(portal, {0, 0}, {4, 0}), "1,0 2,0 3,0 4,0") << "a portal that was reached is open";
}

}  // namespace path_test
