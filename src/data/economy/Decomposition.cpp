/*
 * Totals the cost and yield of taking items apart. Of looks up an item's record and may give null,
 * so test it before passing the record to Add with the number of such items.
 */
#include "data/economy/Decomposition.h"

#include <algorithm>

#include "data/store/TableManager.h"

const DecomposeDescriptor* Decomposition::Of(const TableManager& tables, const ItemDescriptor& item) {
    const DecomposeDescriptor* desc = tables.FindDecomposeData(item._decomposeId);
    return desc && !desc->IsEmpty() ? desc : nullptr;
}

void Decomposition::Add(const DecomposeDescriptor& each, int count) {
    // Widened before the multiplications, so that large totals are computed in 64 bits.
    const std::int64_t times = count;
    gold += each._useGold * times;
    rp += each._rp * times;
    for (const ItemSlotDescriptor& item : each._items) {
        // Type and id must both match, as an id alone may recur under another type. A yield of 2
        // from 3 items raises a known count of 4 to 10.
        const auto known = std::ranges::find_if(
            products, [&](const Product& product) { return product.type == item._type && product.id == item._id; });
        if (known == products.end())
            products.push_back({item._type, item._id, item._count * times});
        else
            known->count += item._count * times;
    }
}
