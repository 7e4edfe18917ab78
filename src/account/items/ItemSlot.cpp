/*
 * Holds an item with its count and prices the two together; Take and Clear both empty a slot
 * through SetItem, which then sets the count to 0.
 */
#include "account/items/ItemSlot.h"

#include <limits>

#include "account/items/ItemBase.h"
#include "account/items/ItemSlotManager.h"

namespace {

// What is dear in great numbers doesn't become cheap, or a debt.
int Sum(int price, int count) {
    constexpr std::int64_t most = std::numeric_limits<int>::max();
    // Multiplied in 64 bits and then clamped: 3,000,000 times 1,000 gives 2,147,483,647 and not a
    // wrapped, negative number.
    return static_cast<int>(std::clamp(std::int64_t{price} * count, -most, most));
}

}  // namespace

ItemSlot::ItemSlot(int index, ItemSlotManager* manager) : _manager(manager), _index(index) {}

std::shared_ptr<ItemBase> ItemSlot::SetItem(std::shared_ptr<ItemBase> item, int count) {
    _count = item ? count : 0;
    return std::exchange(_item, std::move(item));
}

void ItemSlot::Take(int count) {
    _count -= count;
    if (_count <= 0) Clear();
}

// Shares the item and doesn't clone it: a lock set through the copy shows in the original. Manager
// and index still name the original place.
void ItemSlot::CopyFrom(const ItemSlot& slot) {
    _manager = slot._manager;
    _item = slot._item;
    _count = slot._count;
    _index = slot._index;
    _isNew = slot._isNew;
}

void ItemSlot::Lock(bool isLocked) {
    if (_item) _item->Lock(isLocked);
}

void ItemSlot::SetVisible(bool isVisible) {
    if (_item) _item->SetVisible(isVisible);
}

int ItemSlot::CrystalValue() const {
    if (!_item) return 0;
    return ForcedCrystal > 0 ? ForcedCrystal : Sum(_item->Desc()->_crystal, _count);
}
int ItemSlot::GoldValue() const { return _item ? Sum(_item->Desc()->_value, _count) : 0; }
int ItemSlot::SellGoldValue() const { return _item ? Sum(_item->Desc()->_sellValue, _count) : 0; }
