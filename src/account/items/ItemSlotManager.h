#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "account/items/ItemSlot.h"
#include "core/OrderedMap.h"
#include "data/economy/ItemDescriptor.h"

// A row of numbered slots: what all bags are. Slots come into it and stay, until it is copied over; a Ref to one tells.
class ItemSlotManager : public engine::Target {
public:
    using ItemType = ItemDescriptor::ItemType;
    using SlotCounts = OrderedMap<ItemSlot*, int>;  // so many of what lies in each slot

    explicit ItemSlotManager(int maxSlotNumber);

    const std::vector<std::unique_ptr<ItemSlot>>& Slots() const { return _slots; }
    ItemSlot* GetSlot(int slotIndex) const;  // none for a place that there isn't
    int MaxSlotNumber() const { return _maxSlotNumber; }
    void SetMaxSlotNumber(int newMaxSlotNum);  // a bag never gets smaller
    void AdjustMaxSlotNumber();                // to the slots in use: for lists that are only shown
    int GetUsedSlotCount() const;

    std::shared_ptr<ItemBase> FindItem(std::int64_t uid) const;
    std::shared_ptr<ItemBase> FindItem(ItemType type, int id) const;
    ItemSlot* FindSlot(std::int64_t uid) const;

    // These two give back the item that was there before.
    std::shared_ptr<ItemBase> SetItem(int slotIndex, std::shared_ptr<ItemBase> item, int count);
    std::shared_ptr<ItemBase> ClearItem(int slotIndex);
    void ClearAllItem();

    // Whether so many fit on one stack, or into an empty slot.
    bool CanAddItem(ItemType itemType, int itemId, int count) const;
    // Puts them on the first stack that takes them all, or else into the first empty slot. Gives the slot, or none when
    // there is no room. A negative count takes so many from a stack; the slot that this empties comes back as a copy
    // with the item in it, which holds until the next one.
    ItemSlot* AddItem(std::shared_ptr<ItemBase> item, int count, bool isNew);
    // Adds new items of the same kind where the server will add them: first it fills up the stacks, then empty slots.
    // What doesn't fit is left out.
    SlotCounts AddItemLikeServer(const ItemBase& item, int count);
    // Into the first empty slot, which it gives. None when there is no room: the item is still the caller's.
    ItemSlot* PutItemInto(std::shared_ptr<ItemBase> item, int count);

    // The best first, the empty slots last.
    void SortItems(bool updateIndex);
    void MergeItems(bool& merged);  // puts stacks together and sorts; `merged` becomes true when there were any

    // Its slots show the same items, and name the other's bag as theirs.
    void CopyFrom(const ItemSlotManager& other);

private:
    std::vector<std::unique_ptr<ItemSlot>> _slots;
    int _maxSlotNumber = 0;
    std::unique_ptr<ItemSlot> _takenOut;
};
