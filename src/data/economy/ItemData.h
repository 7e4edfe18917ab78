#pragma once

#include <cstdint>

#include "data/economy/ItemDescriptor.h"

// An item that was dropped or is for sale, and isn't yet anybody's.
struct ItemData {
    std::int64_t UId = 0;  // of an item that an account holds; 0 for a new one
    ItemDescriptor::ItemType Type = ItemDescriptor::ItemType::UNKNOWN;
    int Id = 0;
    bool IsGold = false;  // stands for gold, whose amount travels beside it
};
