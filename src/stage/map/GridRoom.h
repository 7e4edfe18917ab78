#pragma once

#include <optional>
#include <vector>

#include "core/Grid.h"
#include "data/GridCell.h"
#include "engine/scene/Object.h"
#include "stage/map/GridRoad.h"

// A room of several blocks; x and y are its lower left one.
class GridRoom : public GridRoad {
public:
    struct Door {
        Direction Side;          // of the room
        GridCell Block;          // just outside, counted from the lower left block
        GridCell Location;       // of the door itself, counted from the lower left cell
        bool Connected = false;  // a road leads here
    };

    // Also tells where doors can be.
    void Setup(int blockX, int blockY, int width, int height);
    // Opens the doors that a road leads to: in the room, and in the shapes of its blocks.
    void UpdateAttr(Grid<int>& attr);

    int Width = 0, Height = 0;  // in blocks
    std::vector<Door> Doors;
    std::optional<GridCell> RoomEnterIndex;  // the cell from which the hero came in
    std::vector<engine::Ref<engine::Object>> DoorObjs;
};
