/*
 * Checks grid steps in eight directions, both ways of measuring distance, and areas merged without
 * repeats.
 */
#include "data/GridCell.h"

#include <gmock/gmock.h>

namespace grid_cell_test {

using testing::ElementsAre;

TEST(GridCellTest, MovesTheEightWays) {
    GridCell cell{5, 5};
    // The eight moves close a loop at [5, 5]; the ninth and last member of Direction leaves the
    // cell there.
    const char* path = "[5, 7][7, 9][9, 9][11, 7][11, 5][9, 3][7, 3][5, 5][5, 5]";
    std::string walked;
    for (const auto& direction : EnumMembers<Direction>()) {
        cell.Move(direction.value, 2);
        walked += cell.ToString();
    }
    EXPECT_EQ(walked, path);
}

TEST(GridCellTest, FindsTheWayToAnother) {
    const GridCell from{3, 3}, to{1, 6};
    // The cells differ by 2 and 3: 2 + 3 = 5 steps with the flag off, max(2, 3) = 3 with it on.
    EXPECT_EQ(GridCell::GetDistance(from, to, false), 5);
    EXPECT_EQ(GridCell::GetDistance(from, to, true), 3);
    std::vector<GridCell> area = GridCell::GetArea(from, to, false);
    EXPECT_THAT(area, ElementsAre(GridCell{2, 4}, GridCell{1, 5}, GridCell{1, 6}));
    GridCell::AddRange(area, GridCell::GetArea(from, {2, 4}, true), false);
    EXPECT_EQ(area.size(), 4u) << "one of the two is there already";
}

}  // namespace grid_cell_test
