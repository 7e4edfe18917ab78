#pragma once

#include "data/GridCell.h"
#include "data/world/BlockPresetDescriptor.h"

// A side of a map block, and what a shape (BlockPresetDescriptor::BlockColumn) says about it.
struct BlockSide {
    Direction direction;
    int link;  // this block goes on here
    int back;  // and the one over there goes on towards this one
    int door;  // a door of a room stands here

    GridCell Neighbour(GridCell block, int distance = 1) const {
        block.Move(direction, distance);
        return block;
    }
    static const BlockSide& Of(Direction direction);  // TOP, RIGHT, BOTTOM or LEFT
};

inline constexpr BlockSide BLOCK_SIDES[] = {
    {Direction::TOP, BlockPresetDescriptor::TOP, BlockPresetDescriptor::BOTTOM, BlockPresetDescriptor::DOOR_T},
    {Direction::RIGHT, BlockPresetDescriptor::RIGHT, BlockPresetDescriptor::LEFT, BlockPresetDescriptor::DOOR_R},
    {Direction::BOTTOM, BlockPresetDescriptor::BOTTOM, BlockPresetDescriptor::TOP, BlockPresetDescriptor::DOOR_B},
    {Direction::LEFT, BlockPresetDescriptor::LEFT, BlockPresetDescriptor::RIGHT, BlockPresetDescriptor::DOOR_L},
};

inline const BlockSide& BlockSide::Of(Direction direction) { return BLOCK_SIDES[static_cast<int>(direction) / 2]; }
