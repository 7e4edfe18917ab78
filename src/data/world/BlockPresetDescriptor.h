#pragma once

#include <map>
#include <string>

#include "core/OrderedMap.h"
#include "data/economy/ItemDescriptor.h"
#include "engine/base/Xml.h"

// The art set of a dungeon: which of its blocks has which shape, and what its doors look like.
class BlockPresetDescriptor {
public:
    // The shape of a block is the sum of these: the sides on which it is open, its doors, and what it is for.
    enum BlockColumn : int {
        EMPTY = 0,
        MARK = 1 << 0,
        TOP = 1 << 1,
        RIGHT = 1 << 2,
        BOTTOM = 1 << 3,
        LEFT = 1 << 4,
        ROOM = 1 << 5,
        START = 1 << 6,
        END = 1 << 7,
        DOOR_L = 1 << 8,
        DOOR_R = 1 << 9,
        DOOR_T = 1 << 10,
        DOOR_B = 1 << 11,
        PASSAGE = 1 << 12,
    };

    BlockPresetDescriptor() = default;
    explicit BlockPresetDescriptor(const XmlElement& element);

    int _id = 0;
    std::string _name;
    std::map<int, int> _blockDict;                          // shape → block; generators walk it by shape
    OrderedMap<ItemDescriptor::ItemRarity, int> _doorDict;  // rarity of a door → its gimmick
    OrderedMap<int, int> _revisedBlockDict;                 // block → the one whose model and cells are used instead
};
