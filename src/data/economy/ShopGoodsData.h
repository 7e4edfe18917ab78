#pragma once

#include "data/economy/ItemData.h"

// A good on the shelf of a town shop.
struct ShopGoodsData : ItemData {
    ShopGoodsData(ItemDescriptor::ItemType type, int id, int stack, int limit)
        : ItemData{0, type, id}, _stack(stack), _limit(limit) {}

    int _stack;  // how many there are
    int _limit;
};
