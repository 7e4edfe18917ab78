/*
 * Fills the storage bags from the login reply and carries out what is done with them later: moving
 * stacks in or out, sorting and adding slots. SetupBags has to run before SetupItems, as the bags
 * start with no slots. Later changes are asked of the server first, and the bags change in the
 * handler of its reply or, for sorting, in the caller's callback.
 */
#include "account/items/StorageManager.h"

#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/items/EquippableItem.h"
#include "account/items/InventoryManager.h"
#include "account/items/ItemInstanceInfo.h"
#include "account/items/ItemMarks.h"
#include "account/quests/QuestManager.h"
#include "core/JsonHelper.h"
#include "data/economy/Prices.h"
#include "engine/Clock.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "shell/Tell.h"

void StorageManager::SetupBags(int slotCount) {
    for (ItemBag& bag : _bags) bag.SetMaxSlotNumber(slotCount);
}

void StorageManager::SetupItems(const Json& itemObjList) {
    // The list replaces what the bags held, so a repeated setup leaves no old items behind.
    for (ItemBag& bag : _bags) bag.ClearAllItem();
    const ItemMarks marks;
    for (const Json& itemObj : itemObjList) {
        ItemInstanceInfo info;
        const auto item = info.Setup(itemObj);
        if (!item) continue;
        const Json* spinels;
        if (auto* equipment = dynamic_cast<EquippableItem*>(item.get());
            equipment && JsonHelper::GetArrayField(itemObj, "sp", spinels))
            equipment->SetupSpinels(*spinels);
        marks.Apply(*item);
        auto place = ItemDescriptor::Bag::EB;
        EnumFromName(info._location, place);
        // The enum's value serves as the index, so its order has to match that of the bags. A
        // location past UB has no bag here and goes to the first.
        _bags[place > ItemDescriptor::Bag::UB ? 0 : static_cast<int>(place)].SetItem(info._slotIndex, item,
                                                                                     info._count);
    }
}

void StorageManager::SendToInput(const SelectedItemMaps& selectedItemMaps, ResultDelegate successCallback) {
    SendToMove(true, selectedItemMaps, std::move(successCallback));
}

void StorageManager::SendToOutput(const SelectedItemMaps& selectedItemMaps, ResultDelegate successCallback) {
    SendToMove(false, selectedItemMaps, std::move(successCallback));
}

void StorageManager::SendToMove(bool toStorage, const SelectedItemMaps& selectedItemMaps,
                                ResultDelegate successCallback) {
    Json targets = Json::array();
    // The reply's handler looks the items up again by id, so it doesn't depend on slots that may
    // hold something else by then.
    std::vector<std::pair<int, std::int64_t>> moving;  // bag and item
    for (int i = 0; i < std::ssize(_bags); ++i) {
        for (const auto& [slot, count] : selectedItemMaps[i]) {
            const auto item = slot->Item();
            if (item->NeedUpdate()) {
                engine::log::Error("slot.Item.NeedUpdate is true");
                continue;
            }
            // The location sent follows from the item's type, not from the bag index it was chosen
            // under.
            targets.push_back({{"ud", item->Id()},
                               {"si", slot->Index()},
                               {"lo", EnumName(ItemDescriptor::BagOf(item->Desc()->_type))}});
            moving.emplace_back(i, item->Id());
        }
    }
    const auto moved = [this, toStorage, moving, successCallback](const Json& reply) {
        bool isCorrect;
        // A false flag leads only to the warning: the stacks below are moved all the same. A reply
        // without the flag passes quietly.
        if (JsonHelper::GetBoolField(reply, toStorage ? "correct_inven" : "correct_storage", isCorrect) && !isCorrect) {
            engine::log::Warning(toStorage ? "wrong inven!" : "wrong storage!");
            Tell("Relogin is recommended!");
        }
        for (const auto& [bag, id] : moving) {
            // The source is the side opposite to the target. With toStorage true and bag 1, this
            // searches the account's normal bag, and the next line fills the storage's.
            ItemSlot* slot = GetBag(!toStorage, bag).FindSlot(id);
            // The old slot is cleared only after the item has found a new one. Without room the
            // stack stays where it was, and an item that has left the bag meanwhile is passed
            // over.
            if (slot && GetBag(toStorage, bag).PutItemInto(slot->Item(), slot->Count())) slot->Clear();
        }
        EgoPlayer::Instance().Quest().UpdateItemProgress();
        successCallback(reply);
    };
    SendRequest(toStorage ? "storage_input" : "storage_output", {{"target_items", targets}}, OnResult(moved));
}

ItemBag& StorageManager::GetBag(bool ofStorage, int bagIndex) {
    return ofStorage ? _bags[bagIndex] : *EgoPlayer::Instance().ItemBags()[bagIndex];
}

void StorageManager::SendToSyncStorage(const ItemBag& defaultBag, const ItemBag& normalBag, const ItemBag& useBag,
                                       bool merged, ResultDelegate successCallback) {
    const EgoPlayer& player = EgoPlayer::Instance();
    Json items = Json::array();
    player.AddItemBagToJSON(items, defaultBag, "EB");
    player.AddItemBagToJSON(items, normalBag, "NB");
    player.AddItemBagToJSON(items, useBag, "UB");
    const auto answered = [successCallback](bool succeeded, const Json& reply) {
        // On failure neither the callback nor the sorting time is touched, so the bags keep their
        // old order.
        if (!succeeded) return Tell(engine::Localized("FAIL_SORT"));
        EgoPlayer::Instance().LastStorageSortingTime = static_cast<float>(engine::Clock::Current().Now());
        successCallback(reply);
    };
    SendRequest("storage_sync", {{"foreground", true}, {"all_items", items}, {"merged", merged}}, answered);
}

void StorageManager::SendToExpand(int needCrystal, ResultDelegate successCallback) {
    const auto expanded = [this, needCrystal, successCallback](const Json& reply) {
        EgoPlayer& player = EgoPlayer::Instance();
        // The price is the one given by the caller and sent with the request; the reply isn't
        // asked for it.
        player.Pay({.crystal = needCrystal});
        for (ItemBag& bag : _bags) bag.SetMaxSlotNumber(bag.MaxSlotNumber() + economy::EXPAND_STORAGE_SLOT_COUNT);
        successCallback(reply);
    };
    SendWithoutLog("storage_expand", {{"need_crystal", needCrystal}}, OnResult(expanded));
}
