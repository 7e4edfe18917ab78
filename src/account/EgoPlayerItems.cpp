/*
 * Finds, counts, adds and removes items across the bags and what the heroes wear. An item's type
 * picks its bag through GetItemBag, while a search by uid walks the bags first and then the
 * heroes. The slots themselves do the adding and taking; this code decides which of them are asked
 * and in what order, and keeps the log and the quests in step when an item is used up.
 */
#include <algorithm>
#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/items/EquippableItem.h"
#include "account/items/ItemInstanceInfo.h"
#include "account/items/ItemMarks.h"
#include "account/items/StorageManager.h"
#include "account/log/UserlogManager.h"
#include "account/quests/QuestManager.h"
#include "data/economy/ItemSlotDescriptor.h"
#include "engine/base/Log.h"

bool EgoPlayer::IsBag(const ItemSlotManager& slotManager) const {
    // Compares addresses, so a bag is recognised by being that very object. The avatar bag and
    // what heroes wear give false.
    return &slotManager == &DefaultBag() || &slotManager == &NormalBag() || &slotManager == &UseBag();
}

// The first match wins: the bags, then the equipment of the heroes, then their avatar equipment.
// The storage isn't searched, and null means that no slot has the uid.
ItemSlot* EgoPlayer::FindSlot(std::int64_t uid) const {
    for (const auto& bag : ItemBags())
        if (ItemSlot* slot = bag->FindSlot(uid)) return slot;
    for (const auto& hero : Heroes())
        if (ItemSlot* slot = hero->EquipBag().FindSlot(uid)) return slot;
    for (const auto& hero : Heroes())
        if (ItemSlot* slot = hero->AvatarEquipBag().FindSlot(uid)) return slot;
    return nullptr;
}

std::shared_ptr<ItemBase> EgoPlayer::FindItem(std::int64_t uid) const {
    const ItemSlot* slot = FindSlot(uid);
    return slot ? slot->Item() : nullptr;
}

bool EgoPlayer::HasEquipItem(int equipItemId) const {
    const auto has = [&](const ItemBag& bag) { return bag.FindItem(ItemType::EQUIPPABLE, equipItemId) != nullptr; };
    return std::ranges::any_of(Heroes(), [&](const auto& hero) { return has(hero->EquipBag()); }) ||
           has(DefaultBag()) || has(Storage().Default());
}

bool EgoPlayer::CanAddItems(const std::vector<ItemSlotDescriptor>& items) const {
    // A slot for each, even where there is a stack: never too few.
    return std::ranges::all_of(ItemBags(), [&](const auto& bag) {
        // Every bag is checked against the items of its own type. With 28 of 30 slots used, two
        // more items fit, and a third makes 31 and the answer false.
        const auto needed =
            std::ranges::count_if(items, [&](const auto& item) { return &GetItemBag(item._type) == bag.get(); });
        return bag->GetUsedSlotCount() + needed <= bag->MaxSlotNumber();
    });
}

bool EgoPlayer::CanAddItem(ItemType itemType, int itemId, int count) const {
    return GetItemBag(itemType).CanAddItem(itemType, itemId, count);
}

ItemSlot* EgoPlayer::AddItem(const std::shared_ptr<ItemBase>& item, int count, bool isNew) {
    if (!item || !item->Desc()) return nullptr;
    return GetItemBag(item->Desc()->_type).AddItem(item, count, isNew);
}

EgoPlayer::SlotCounts EgoPlayer::AddItemLikeServer(const std::shared_ptr<ItemBase>& item, int count) {
    if (!item || !item->Desc()) {
        engine::log::Error("item == null || item.Desc == null");
        return {};
    }
    return GetItemBag(item->Desc()->_type).AddItemLikeServer(*item, count);
}

bool EgoPlayer::HasItemLikeServer(int descId, ItemType type, int needCount, int& hasCount,
                                  bool includeEquipmentBag) const {
    // The total is set even when the answer is false, and counting doesn't stop at needCount, so
    // the caller learns how many there are. Avatar equipment on heroes isn't counted.
    hasCount = 0;
    const auto count = [&](const ItemBag& bag) {
        for (const auto& slot : bag.Slots())
            if (!slot->IsEmpty() && slot->Item()->IsA(type, descId)) hasCount += slot->Count();
    };
    for (const auto& bag : ItemBags()) count(*bag);
    if (includeEquipmentBag)
        for (const auto& hero : Heroes()) count(hero->EquipBag());
    return hasCount >= needCount;
}

// Takes from slot after slot until enough is gone. For 5 out of slots with 3 and 4, the first
// gives 3, rest falls to 2, and the second gives 2 and keeps 2. What heroes wear isn't touched,
// and a count of 0 or less takes nothing and succeeds.
bool EgoPlayer::UseItemLikeServer(int descId, ItemType type, int count) {
    int rest = count;
    for (const auto& bag : ItemBags()) {
        for (const auto& slot : bag->Slots()) {
            if (rest <= 0) return true;
            if (slot->IsEmpty() || !slot->Item()->IsA(type, descId)) continue;
            const int taken = std::min(rest, slot->Count());
            rest -= taken;
            slot->Take(taken);
        }
    }
    // Needed when the very last slot gave the final piece: the loops then end without reaching
    // their own check.
    if (rest <= 0) return true;
    engine::log::Error("descId: " + std::to_string(descId) + ", type: " + EnumName(type) +
                       ", start count: " + std::to_string(count) + ", rest count: " + std::to_string(rest));
    return false;
}

bool EgoPlayer::UseUp(const ItemBase& item) {
    ItemSlot* slot = FindSlot(item.Id());
    if (!slot) {
        engine::log::Error("itemSlot is null");
        return false;
    }
    // Logged before the slot gives the item up, as the reference may point to an item that this
    // slot keeps alive.
    UserlogManager::Instance().AddUserlog(Userlog::ItemDrop(item, 1), true);
    slot->Take(1);
    UserlogManager::Instance().SendToSyncUserlog(false);
    // Comes after the taking, so that quests count what is left.
    Quest().UpdateItemProgress();
    return true;
}

void EgoPlayer::AddItemBagToJSON(Json& itemArray, const ItemBag& itemBag, const std::string& location,
                                 int characterId) const {
    for (const auto& slot : itemBag.Slots()) {
        const auto item = slot->Item();
        if (!item) continue;
        const ItemDescriptor& desc = *item->Desc();
        // A missing log entry for such an item is merely reported; its record is written all the
        // same.
        if (item->NeedUpdate() && !UserlogManager::Instance().HasAddedItem(desc._id, desc._type, item->Id()))
            engine::log::Error("[TODO] Make new item zero. - instanceId: " + std::to_string(item->Id()) +
                               ", descId: " + std::to_string(desc._id) + ", type: " + EnumName(desc._type) +
                               ", count: " + std::to_string(slot->Count()) + ", location: " + location);
        itemArray.push_back(ItemInstanceInfo::MakeRecord(*slot, location, characterId));
    }
}

void EgoPlayer::ReworkEquipment(const std::shared_ptr<EquippableItem>& item, const std::function<void()>& rework) {
    for (const auto& hero : Heroes())
        if (hero->EquipBag().FindSlot(item->Id())) return hero->TakeOffDuring(item, rework);
    rework();
}

// Both kinds of marks are stored from this one list, so they cover the same bags: equipment that
// is carried, worn or stored. Marks in other bags aren't handed over.
std::vector<const ItemSlotManager*> EgoPlayer::MarkedBags() const {
    std::vector<const ItemSlotManager*> bags{&DefaultBag()};
    for (const auto& hero : Heroes()) bags.push_back(&hero->EquipBag());
    bags.push_back(&Storage().Default());
    return bags;
}

void EgoPlayer::UpdateLockState() const { ItemMarks::StoreLocked(MarkedBags()); }
void EgoPlayer::UpdateVisibleState() const { ItemMarks::StoreHidden(MarkedBags()); }
