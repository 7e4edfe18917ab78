#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/Grid.h"
#include "core/OrderedMap.h"
#include "data/world/BlockPresetDescriptor.h"

// A square piece of which dungeon maps are built: its model, and what can be walked on.
class BlockDescriptor {
public:
    MEMBER_ENUM(BlockType, int, NONE = 0, ROAD, ROOM, ROOMSET)

    BlockDescriptor() = default;
    explicit BlockDescriptor(const XmlElement& element);
    // The blocks of a "Block" table. The first one of a run brings the presets as well.
    static OrderedMap<int, BlockDescriptor> Parse(std::string_view text);
    static const OrderedMap<int, BlockPresetDescriptor>& PresetDict();

    int _id = 0;
    std::string _name;
    BlockType _type = BlockType::ROAD;
    std::string _prefab;
    std::vector<int> _idSet;  // of a room set: its blocks, the top row first. It has no model and no grids of its own
    int _width = 0, _height = 0;  // in cells; of a room set, in blocks
    int _preset = 0;
    Grid<int> _collision;  // GridCell::Code
    Grid<int> _occlusion;
    Grid<float> _heights;           // of the floor; empty when the block gives none
    std::vector<int> _rotBlockIds;  // this block turned by 90, 180 and 270 degrees; 0: there is none
    bool _showGrid = true;

private:
    void ReadCollision(const XmlElement& element);
};
