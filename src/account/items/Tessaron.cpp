/*
 * Keeps the gems in a plain list and searches it from the front by id; PopSpinel uses the same
 * search to find what it takes out.
 */
#include "account/items/Tessaron.h"

#include <nlohmann/json.hpp>

#include "account/items/ItemBase.h"
#include "account/items/ItemInstanceInfo.h"

bool Tessaron::Setup(const Json& itemObjList) {
    for (const Json& itemObj : itemObjList) {
        auto item = ItemInstanceInfo().Setup(itemObj);
        // Gems added before the failure stay: if the third of five fails, two are kept.
        if (!item) return false;
        AddSpinel(std::move(item));
    }
    return true;
}

void Tessaron::AddSpinel(std::shared_ptr<ItemBase> spinelItem) { _items.push_back(std::move(spinelItem)); }

std::shared_ptr<ItemBase> Tessaron::PopSpinel(std::int64_t instanceId) {
    auto spinel = FindSpinel(instanceId);
    if (spinel) _items.erase(std::ranges::find(_items, spinel));
    return spinel;
}

std::shared_ptr<ItemBase> Tessaron::FindSpinel(std::int64_t spinelItemId) const {
    const auto found = std::ranges::find(_items, spinelItemId, &ItemBase::Id);
    return found == _items.end() ? nullptr : *found;
}
