#pragma once

#include <cstdint>
#include <vector>

#include "data/economy/DecomposeDescriptor.h"

class TableManager;

// What taking several things apart costs and gives. The game shows it, and its server insists on it.
class Decomposition {
public:
    struct Product {
        ItemDescriptor::ItemType type;
        int id;
        std::int64_t count;
    };

    // None for what can't be taken apart.
    static const DecomposeDescriptor* Of(const TableManager& tables, const ItemDescriptor& item);
    void Add(const DecomposeDescriptor& each, int count);

    std::int64_t gold = 0;          // its price
    std::int64_t rp = 0;            // what the hero wears may get more out of it, and raise this
    std::vector<Product> products;  // each kind once
};
