/*
 * Setup lists the doors that a room of the given size can have, none of them connected yet, and
 * UpdateAttr, once the shapes of the roads are in the grid, opens those that a road leads to.
 */
#include "stage/map/GridRoom.h"

#include "engine/base/Log.h"
#include "stage/map/BlockSide.h"

void GridRoom::Setup(int blockX, int blockY, int width, int height) {
    GridRoad::Setup(blockX, blockY);
    Width = width, Height = height;
    Doors.clear();
    if (width == 1 && height == 2) {
        Doors = {{Direction::BOTTOM, {0, -1}, {4, 3}}, {Direction::TOP, {0, 2}, {4, 20}}};
    } else if (width == 2 && height == 1) {
        Doors = {{Direction::LEFT, {-1, 0}, {3, 4}}, {Direction::RIGHT, {2, 0}, {20, 4}}};
    } else if (width + height > 4) {
        // On each side, but not at the corners.
        for (int i = 1; i <= width - 2; ++i) {
            // In a room of 3 by 3 blocks i is just 1, so these two doors look at the blocks {1,
            // -1} and {1, 3}.
            Doors.push_back({Direction::BOTTOM, {i, -1}, {16, 2}});
            Doors.push_back({Direction::TOP, {i, height}, {16, 21}});
        }
        for (int i = 1; i <= height - 2; ++i) {
            Doors.push_back({Direction::LEFT, {-1, i}, {2, 16}});
            Doors.push_back({Direction::RIGHT, {width, i}, {21, 16}});
        }
    } else {
        // 2 by 2 adds up to 4 and ends here: the room keeps its size but has no doors.
        engine::log::Error("UNSUPPORTED ROOM TYPE. width=" + std::to_string(width) +
                           ", height=" + std::to_string(height));
    }
}

void GridRoom::UpdateAttr(Grid<int>& attr) {
    for (Door& door : Doors) {
        const BlockSide& side = BlockSide::Of(door.Side);
        const GridCell outside{x + door.Block.x, y + door.Block.y}, inside = side.Neighbour(outside, -1);
        // For a room at (5, 2) the door with block {0, -1} looks at (5, 1). Only if that shape has
        // TOP set does (5, 2) get DOOR_B.
        if (!attr.Contains(outside.x, outside.y) || !(attr(outside.x, outside.y) & side.back)) continue;
        door.Connected = true;
        attr(inside.x, inside.y) |= side.door;
    }
}
