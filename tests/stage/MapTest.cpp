/*
 * Draws a floor of four by three cells as text and checks how the map reads it. The last string is
 * row y = 0, so S in its second column becomes cell (1, 0).
 */
#include "stage/Map.h"

#include <gmock/gmock.h>

#include "support/SmallFloor.h"

namespace {

using testing::ElementsAre;

class Cells : public SmallFloor {};

TEST_F(Cells, AreAsDrawnAndWallsAllAround) {
    Draw({"#..E",
          "#..#",
          "#S.#"});
    EXPECT_EQ(map().StartPosition(), (GridCell{1, 0}));
    EXPECT_EQ(map().EndPosition(), (GridCell{3, 2}));
    EXPECT_EQ(map().PortalPosition(), (GridCell{3, 1}));  // in front of the way down
    EXPECT_EQ(map().StartDirection(), Direction::TOP);    // a wall is below
    EXPECT_FALSE(map().IsCollision(1, 1));
    EXPECT_TRUE(map().IsCollision(0, 1));
    EXPECT_TRUE(map().IsCollision(5, 1));
    EXPECT_TRUE(map().IsCollision(-1, 0));
}

}  // namespace
