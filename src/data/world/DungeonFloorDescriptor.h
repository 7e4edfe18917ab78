#pragma once

#include <memory>
#include <vector>

#include "core/Grid.h"
#include "data/Kinds.h"
#include "data/world/DungeonFloorBlockDescriptor.h"

// One map of a level: the blocks that a generator may use, or a fixed layout of them.
class DungeonFloorDescriptor final : public DescriptorBase {
public:
    DungeonFloorDescriptor() = default;
    DungeonFloorDescriptor(int id, const XmlElement& element);

    bool IsFixedStage() const { return !_blocks.Empty(); }

    int _id = 0;
    int _width = 6, _height = 6;                                    // of the grids below
    int _level = 0;                                                 // of what stands on a PVE floor; 0: the player's
    int _propId = 0, _unitId = 0, _treasureId = 0, _gimmickId = 0;  // the groups of a PVE floor in its block template
    std::vector<int> _passage;                                      // the floors that its passages lead to
    int _passageLevel = 0;                                  // above 0: a side floor behind a passage, so much harder
    MapGeneratorType _genType = MapGeneratorType::UNKNOWN;  // UNKNOWN: as the level says
    std::unique_ptr<DungeonFloorBlockDescriptor> _road;
    std::vector<DungeonFloorBlockDescriptor> _endRoads, _rooms;

    // By block of the layout, upwards from the lower left; a floor may lack each of them.
    Grid<int> _blocks;  // block ids; 0: nothing
    Grid<int> _props;   // groups of props for a floor without a road block
    Grid<int> _units, _treasures, _gimmicks;

protected:
    void Fields(BinaryHelper& packed) override;
};
