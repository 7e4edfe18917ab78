#pragma once

#include <cstdint>
#include <vector>

class ItemBase;
class ItemSlotManager;

// The marks that the player sets on items: locked, and hidden on the hero. The server doesn't know of them; the device
// remembers them for each account, by the items' ids. A stored list that can't be read counts as empty.
class ItemMarks {
public:
    static constexpr const char *LOCKED = "ItemLockInfo", *HIDDEN = "ItemVisibleInfo";  // where they are stored

    ItemMarks();  // as stored
    void Apply(ItemBase& item) const;

    // Stores anew which of the items in these bags are marked.
    static void StoreLocked(const std::vector<const ItemSlotManager*>& bags);
    static void StoreHidden(const std::vector<const ItemSlotManager*>& bags);

private:
    std::vector<std::int64_t> _locked, _hidden;
};
