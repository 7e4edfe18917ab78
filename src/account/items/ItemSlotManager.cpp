/*
 * Keeps items in a row of slots and adds, takes out, stacks, sorts and copies them. AddItem puts a
 * whole count on one stack or in one empty slot, while AddItemLikeServer spreads it over as many
 * as it needs. MergeItems relies on SortItems to bring equal items side by side. Sorting leaves a
 * pointer to a slot valid, but CopyFrom replaces all the slots.
 */
#include "account/items/ItemSlotManager.h"

#include <tuple>

#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "account/items/ItemBase.h"
#include "account/quests/EventQuestTrigger.h"
#include "engine/base/Log.h"

namespace {

bool HoldsSame(const ItemSlot& slot, const ItemBase& item) { return !slot.IsEmpty() && slot.Item()->StacksWith(item); }

// Filled slots go first, and two empty ones count as equal, as a sort needs. Otherwise the greater
// tuple wins: higher rarity first and, among equal items, the fuller stack before the other. The
// id settles what is left.
bool ComesBefore(const std::unique_ptr<ItemSlot>& a, const std::unique_ptr<ItemSlot>& b) {
    if (a->IsEmpty() || b->IsEmpty()) return !a->IsEmpty();
    const auto rank = [](const ItemSlot& slot) {
        const auto item = slot.Item();
        const ItemDescriptor& desc = *item->Desc();
        return std::tuple(desc._rarity, desc._limitLevel, desc._kind, desc._id, slot.Count(), item->Id());
    };
    return rank(*a) > rank(*b);
}

void TellQuests(const ItemDescriptor& gained) {
    EgoPlayer::Instance().Trigger().UpdateGetItem(gained._type, gained._id);
}

}  // namespace

ItemSlotManager::ItemSlotManager(int maxSlotNumber) { SetMaxSlotNumber(maxSlotNumber); }

ItemSlot* ItemSlotManager::GetSlot(int slotIndex) const {
    return slotIndex >= 0 && slotIndex < static_cast<int>(_slots.size()) ? _slots[slotIndex].get() : nullptr;
}

void ItemSlotManager::SetMaxSlotNumber(int newMaxSlotNum) {
    _maxSlotNumber = std::max(_maxSlotNumber, newMaxSlotNum);
    for (int i = static_cast<int>(_slots.size()); i < _maxSlotNumber; ++i)
        _slots.push_back(std::make_unique<ItemSlot>(i, this));
}

// The slots stay, but CopyFrom takes only this many from the front. With items in slots 0, 1 and 5
// that is 3, and slot 5 would be left out, so sort first.
void ItemSlotManager::AdjustMaxSlotNumber() { _maxSlotNumber = GetUsedSlotCount(); }

int ItemSlotManager::GetUsedSlotCount() const {
    return static_cast<int>(std::ranges::count_if(_slots, [](const auto& slot) { return !slot->IsEmpty(); }));
}

std::shared_ptr<ItemBase> ItemSlotManager::FindItem(std::int64_t uid) const {
    const ItemSlot* slot = FindSlot(uid);
    return slot ? slot->Item() : nullptr;
}

std::shared_ptr<ItemBase> ItemSlotManager::FindItem(ItemType type, int id) const {
    for (const auto& slot : _slots)
        if (!slot->IsEmpty() && slot->Item()->IsA(type, id)) return slot->Item();
    return nullptr;
}

ItemSlot* ItemSlotManager::FindSlot(std::int64_t uid) const {
    for (const auto& slot : _slots)
        if (!slot->IsEmpty() && slot->Item()->Id() == uid) return slot.get();
    return nullptr;
}

std::shared_ptr<ItemBase> ItemSlotManager::SetItem(int slotIndex, std::shared_ptr<ItemBase> item, int count) {
    ItemSlot* slot = GetSlot(slotIndex);
    return slot ? slot->SetItem(std::move(item), count) : nullptr;
}

std::shared_ptr<ItemBase> ItemSlotManager::ClearItem(int slotIndex) { return SetItem(slotIndex, nullptr, 0); }

void ItemSlotManager::ClearAllItem() {
    for (const auto& slot : _slots) slot->Clear();
}

// True when a slot is empty or one stack has room for the whole count: two stacks with room for 3
// each don't take 5. The sum is made in 64 bits so that a huge count can't overflow.
bool ItemSlotManager::CanAddItem(ItemType itemType, int itemId, int count) const {
    return std::ranges::any_of(_slots, [&](const auto& slot) {
        if (slot->IsEmpty()) return true;
        const auto item = slot->Item();
        return item->IsA(itemType, itemId) && std::int64_t{slot->Count()} + count <= item->StackCount();
    });
}

ItemSlot* ItemSlotManager::AddItem(std::shared_ptr<ItemBase> item, int count, bool isNew) {
    if (!item || !item->Desc()) return nullptr;
    ItemSlot* taken = nullptr;
    for (const auto& slot : _slots) {
        if (!HoldsSame(*slot, *item)) continue;
        const std::int64_t total = std::int64_t{slot->Count()} + count;
        // The whole count goes on one stack or none: a stack at 95 of 99 is passed over for 10
        // more. A negative count takes away, and needs a slot that holds enough.
        if (total < 0 || total > item->StackCount()) continue;
        if (total == 0) {
            // Nothing is left in the slot: its item moves to one outside the bag, so the caller
            // still gets it, with a count of 0. The next item taken out this way replaces that
            // slot, and the pointer doesn't outlast it.
            _takenOut = std::make_unique<ItemSlot>(slot->Index(), this);
            _takenOut->SetItem(slot->Clear(), 0);
            return _takenOut.get();
        }
        slot->SetCount(static_cast<int>(total));
        taken = slot.get();
        break;
    }
    if (!taken && count > 0) taken = PutItemInto(item, count);
    if (!taken) return nullptr;
    taken->SetIsNew(isNew);
    if (EgoPlayer::Instance().IsBag(*this)) TellQuests(*item->Desc());
    return taken;
}

// Tops up the stacks already begun, then opens new ones. With stacks of 99, one at 90 and 120 to
// add, it puts in 9, 99 and 12. What finds no room is dropped; the result tells what went in.
ItemSlotManager::SlotCounts ItemSlotManager::AddItemLikeServer(const ItemBase& item, int count) {
    const ItemDescriptor& desc = *item.Desc();
    const int stack = item.StackCount();
    SlotCounts added;
    const auto fill = [&](ItemSlot& slot) {
        const int more = std::min(stack - slot.Count(), count);
        slot.SetCount(slot.Count() + more);
        slot.SetIsNew(true);
        added.Add(&slot, more);
        count -= more;
    };
    for (const auto& slot : _slots)
        if (count > 0 && HoldsSame(*slot, item) && slot->Count() < stack) fill(*slot);
    for (const auto& slot : _slots) {
        if (count <= 0 || !slot->IsEmpty()) continue;
        const auto another = InventoryManager::MakeNewItem(desc._type, desc._id);
        if (!another) break;
        slot->SetItem(another, 0);
        fill(*slot);
    }
    if (added.empty())
        engine::log::Error("itemAddingMap.Count == 0");
    else
        TellQuests(desc);
    return added;
}

ItemSlot* ItemSlotManager::PutItemInto(std::shared_ptr<ItemBase> item, int count) {
    const auto empty = std::ranges::find_if(_slots, [](const auto& slot) { return slot->IsEmpty(); });
    if (!item || empty == _slots.end()) return nullptr;
    // An item never lies in two slots. What its stack can't take becomes another; what doesn't stack stays one.
    if (std::ranges::any_of(_slots, [&](const auto& slot) { return slot->Item() == item; })) {
        if (item->StackCount() == 1) return nullptr;
        item = ItemBase::CreateItem(0, item->Desc()->_type, item->Desc()->_id);
    }
    (*empty)->SetItem(std::move(item), count);
    return empty->get();
}

void ItemSlotManager::SortItems(bool updateIndex) {
    std::ranges::stable_sort(_slots, ComesBefore);
    // Without new indices each slot keeps the number of the place it had before.
    if (!updateIndex) return;
    int index = 0;
    for (const auto& slot : _slots) slot->SetIndex(index++);
}

// Sets merged to true but never to false, so one flag can serve several bags in turn.
void ItemSlotManager::MergeItems(bool& merged) {
    SortItems(true);  // what belongs together now lies side by side
    for (std::size_t i = 0; i < _slots.size(); ++i) {
        ItemSlot& stack = *_slots[i];
        if (stack.IsEmpty()) continue;
        const auto item = stack.Item();
        for (std::size_t j = i + 1; j < _slots.size() && HoldsSame(*_slots[j], *item); ++j) {
            ItemSlot& other = *_slots[j];
            const int room = item->StackCount() - stack.Count();
            if (room <= 0) break;
            // With stacks of 99, slots of 50, 40 and 30 become 99, 0 and 21; the last sort then
            // closes the gap.
            const int moved = std::min(room, other.Count());
            stack.SetCount(stack.Count() + moved);
            other.Take(moved);
            merged = true;
        }
    }
    SortItems(true);
}

void ItemSlotManager::CopyFrom(const ItemSlotManager& other) {
    // Built aside first, so that the old slots last until the copy is done. The new ones still
    // name the manager that the other bag's slots had.
    std::vector<std::unique_ptr<ItemSlot>> slots;
    for (int i = 0; i < other._maxSlotNumber; ++i) {
        slots.push_back(std::make_unique<ItemSlot>(i));
        slots.back()->CopyFrom(*other._slots[i]);
    }
    _maxSlotNumber = other._maxSlotNumber;
    _slots = std::move(slots);
}
