/*
 * Moves items between bags, heroes and gem sockets, and books on this device what the server has
 * agreed to. Wearing, taking off, dropping and spending a key take effect at once and go to the
 * user log; the other actions send a request and change the bags and the money in its answer.
 * Since the player goes on meanwhile, answers look up items and slots anew, and GrowStack adds
 * what the server has not yet counted. Quest progress is brought up to date after the items have
 * moved.
 */
#include "account/items/InventoryManager.h"

#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/SmithCharges.h"
#include "account/items/EquippableItem.h"
#include "account/items/ItemInstanceInfo.h"
#include "account/items/SpinelItem.h"
#include "account/log/UserlogManager.h"
#include "account/quests/QuestManager.h"
#include "core/GlobalConfiguration.h"
#include "core/JsonHelper.h"
#include "core/Well512.h"
#include "data/economy/CraftDescriptor.h"
#include "data/economy/Decomposition.h"
#include "data/economy/SpinelItemDescriptor.h"
#include "engine/Clock.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "shell/Tell.h"

using engine::log::Error;

namespace {

bool Fail(const char* why) {
    Error(why);
    return false;
}

// No numbers and no passives: whatever the game has made holds.
bool TellsOnlyTheKind(const Json& record) {
    return !record.contains("at") && !record.contains("oc") && !record.contains("pa");
}

// Whether a record is that of this very item, and not of another one like it with other numbers or passives.
bool IsRecordOf(const ItemBase& item, const ItemInstanceInfo& info, const Json& record) {
    // The kind must match first; a record without numbers then fits any item of that kind.
    if (!item.IsA(info._type, info._descId)) return false;
    if (TellsOnlyTheKind(record)) return true;
    Json own = Json::object();
    ItemInstanceInfo::AddOwnFields(own, item);
    const Json none = Json::object();
    // Passives must agree in both directions, a missing list counting as empty: an item with a
    // passive does not match a record that has numbers but no passives.
    return own.value("pa", none) == record.value("pa", none) &&
           std::ranges::all_of(own.items(), [&](const auto& field) {
               // The other fields are compared where the record has them; one that it leaves out
               // is not held against the item.
               return !record.contains(field.key()) || record[field.key()] == field.value();
           });
}

ItemBag* FindBag(const ItemInstanceInfo& info) {
    // Null is logged here, so callers can simply stop.
    ItemBag* bag = EgoPlayer::Instance().GetItemBag(info._location, info._charaterId);
    if (!bag) Error("Location: " + info._location + ", CharacterId: " + std::to_string(info._charaterId));
    return bag;
}

// None when there is no such slot, or no room.
ItemSlot* PutWhereTheServerSays(ItemBag& bag, int index, const std::shared_ptr<ItemBase>& item, int count) {
    ItemSlot* slot = bag.GetSlot(index);
    if (!slot) {
        Error("there is no slot " + std::to_string(index));
        return nullptr;
    }
    if (slot->IsEmpty()) {
        slot->SetItem(item, count);
        return slot;
    }
    // Something was picked up meanwhile. Both stay the player's, and the log tells where this one has gone.
    engine::log::Warning("Slot is occupied!");
    // The bag chooses another slot. If it finds none, the caller gets null and no move is logged.
    slot = bag.PutItemInto(item, count);
    if (!slot) return nullptr;
    UserlogManager::Instance().AddUserlog(Userlog::ItemEquip(*item), false);
    UserlogManager::Instance().SendToSyncUserlog(true);
    return slot;
}

// Not to be sent before all that moves with it has its place.
void LogMove(const ItemBase& item) {
    // Costumes and equipment have log entries of their own. The caller must have put the item in
    // its new slot first.
    const bool isCostume = item.Desc()->_type == ItemDescriptor::ItemType::AVATAR;
    UserlogManager::Instance().AddUserlog(
        isCostume ? Userlog(Userlog::ItemAvatar(item)) : Userlog(Userlog::ItemEquip(item)), false);
}

// The items themselves, not their slots or ids: either may change before the server answers.
using Stacks = std::vector<std::pair<std::shared_ptr<ItemBase>, int>>;

void TakeFromBags(const ItemBase& item, int count) {
    // Looks the slot up by the id that the item has now, and does nothing if the item has left the
    // bags.
    if (ItemSlot* slot = EgoPlayer::Instance().FindSlot(item.Id())) slot->Take(count);
}

void ReturnGems(const std::shared_ptr<ItemBase>& item) {
    EgoPlayer& player = EgoPlayer::Instance();
    const auto equipment = std::dynamic_pointer_cast<EquippableItem>(item);
    if (!equipment) return;
    // Loops over a copy, because DetachSpinel erases from the item's own list.
    for (const std::int64_t id : std::vector(equipment->SpinelItemIds())) {
        if (!player.NormalBag().AddItem(player.Tessaron().PopSpinel(id), 1, true))
            Error("Cannot find the spinel item!");
        // A worn item must come off before its gems change, hence ReworkEquipment rather than a
        // bare DetachSpinel.
        player.ReworkEquipment(equipment, [&] { equipment->DetachSpinel(id); });
    }
}

// In the order of the server, so that both fill the same slots: the gems, the sources, the products.
void BookDecomposition(const Stacks& sources, int gold, int rp, const Json& reply) {
    EgoPlayer& player = EgoPlayer::Instance();
    for (const auto& [item, count] : sources) ReturnGems(item);
    player.Pay({.gold = gold});
    player.Receive({.rp = rp});
    for (const auto& [item, count] : sources) {
        ItemSlot* slot = player.FindSlot(item->Id());
        // A slot with 3 left when 5 were to go is logged and keeps its 3; the remaining sources
        // are still taken.
        if (!slot || slot->Count() < count)
            Error("slot.Count < itemCount");
        else
            slot->Take(count);
    }
    // Comes after the sources have gone, so that the slots they freed can take the products.
    player.Inven().OnHandleResultItems(reply);
    player.Quest().UpdateItemProgress();

    // Only the smith's answer has these.
    SmithCharges& charges = SmithCharges::Instance();
    // A field that is missing from the reply leaves the present charge as it is.
    if (int count; JsonHelper::GetIntField(reply, "decompose_count", count)) charges.ChargedDecomposeCount = count;
    if (std::int64_t tick; JsonHelper::GetLongField(reply, "last_decompose_tick", tick))
        charges.LastDecomposeTick = tick;
}

}  // namespace

// What holds at once

void InventoryManager::Wear(ItemSlot& bagSlot, ItemSlot& wornSlot) {
    Character& hero = *EgoPlayer::Instance().Current();
    // The bag slot must hold an item. Clearing it first makes it the free place for whatever was
    // worn until now.
    const auto item = bagSlot.Clear();
    if (const auto displaced = wornSlot.SetItem(item, 1)) {
        // The hero loses the old item before getting the new one. By the time the first move is
        // logged, both items lie in their new slots.
        hero.Unequip(displaced, false);
        bagSlot.SetItem(displaced, 1);
        LogMove(*displaced);
    }
    hero.Equip(item);
    LogMove(*item);
    EgoPlayer::Instance().Quest().UpdateItemProgress();
}

void InventoryManager::TakeOff(ItemSlot& wornSlot) {
    EgoPlayer& player = EgoPlayer::Instance();
    const auto item = wornSlot.Clear();
    // Goes into the bag before LogMove, whose entry is to tell the new place.
    player.AddItem(item, 1, false);
    player.Current()->Unequip(item, true);
    LogMove(*item);
    player.Quest().UpdateItemProgress();
}

void InventoryManager::DropItems(const SlotCounts& chosen) {
    UserlogManager& log = UserlogManager::Instance();
    for (const auto& [slot, count] : chosen) {
        // Logged before Take, while the slot still holds the item that the entry names.
        log.AddUserlog(Userlog::ItemDrop(*slot->Item(), count), false);
        slot->Take(count);
    }
    log.SendIfEnough();
    EgoPlayer::Instance().Quest().UpdateItemProgress();
}

// Takes the key by shared pointer, so that it still exists for the log entry after the last one
// has left the bag. While a sort waits for its answer, nothing is spent and the result is false.
bool InventoryManager::SpendKey(std::shared_ptr<ItemBase> key) {
    if (_sorting || !EgoPlayer::Instance().UseItemLikeServer(key->Desc()->_id, key->Desc()->_type, 1)) return false;
    UserlogManager::Instance().AddUserlog(Userlog::ItemDrop(*key, 1), true);
    EgoPlayer::Instance().Quest().UpdateItemProgress();
    return true;
}

// Requests

void InventoryManager::SendToBuyItem(const ItemBase& item, int count, int needGold, int needCrystal,
                                     ResultDelegate successFunc) {
    // Zero or negative counts and negative prices end here, without a request or a callback.
    if (count <= 0 || needGold < 0 || needCrystal < 0) return;
    const auto bought = [=, this](const Json& reply) {
        OnHandleResultItems(reply);
        EgoPlayer::Instance().Pay({.gold = needGold, .crystal = needCrystal});
        EgoPlayer::Instance().Quest().UpdateItemProgress();
        successFunc(reply);
    };
    // The record of the item is written now, so the item need not outlive this call.
    SendRequest("item_buy",
                {{"need_gold", needGold}, {"need_crystal", needCrystal}, {"item", MakeRewardJson(item, count)}},
                OnResult(bought));
}

void InventoryManager::SendToSellItems(const std::vector<ItemSellInfo>& itemSellInfoList, int rewardGold,
                                       ResultDelegate successFunc) {
    Json soldItems = Json::array();
    for (const auto& [item, count, perfect] : itemSellInfoList)
        soldItems.push_back({{"ud", item->Id()},
                             {"c", count},
                             {"p", perfect},
                             {"id", item->Desc()->_id},
                             {"t", ItemDescriptor::ClientToServerType(item->Desc()->_type)}});
    const auto sold = [=](const Json& reply) {
        EgoPlayer::Instance().Receive({.gold = rewardGold});
        // Uses the id that the item has when the answer comes, which may differ from the one sent
        // as "ud".
        for (const ItemSellInfo& entry : itemSellInfoList) TakeFromBags(*entry._item, entry._count);
        EgoPlayer::Instance().Quest().UpdateItemProgress();
        successFunc(reply);
    };
    SendRequest("items_sell", {{"sold_items", soldItems}, {"reward_gold", rewardGold}}, OnResult(sold));
}

void InventoryManager::SendToEnhanceItem(const Enhancement& enhancement, ResultDelegate successFunc,
                                         ResultDelegate failFunc) {
    // Makes the additional chance 1, and does so in a testing configuration alone.
    const bool isLucky = GlobalConfiguration::IsTesting() && GlobalConfiguration::Current().LUCKY_GUY;
    Json materials = Json::array();
    ItemList usedUp;
    // A slot stands for one piece of material: the request lists its id without a count, and the
    // answer takes 1 from it.
    for (const auto& [slot, count] : enhancement.mtrlItemSlotMap) {
        materials.push_back({{"ud", slot->Item()->Id()}});
        usedUp.push_back(slot->Item());
    }
    Json fields = {{"target_item", {{"ud", enhancement.targetItem->Id()}}},
                   {"target_prob", enhancement.targetProb},
                   {"enhance_level", enhancement.enhanceLevel},
                   {"need_gold", enhancement.needGold},
                   {"material_items", materials}};
    const int cashCount = enhancement.selectedCashMtrlCount;
    // Null without such an item or with a count of 0. Then the request does not mention it and the
    // answer takes nothing.
    const ItemDescriptor* cash = enhancement.cashMtrlItem && cashCount > 0 ? enhancement.cashMtrlItem->Desc() : nullptr;
    if (cash) fields["cash_mtrl_item"] = MakeNeedJson(cash->_type, cash->_id, cashCount);
    fields["additional_prob"] = isLucky ? 1 : enhancement.additionalProb;

    // Copies the item, the levels and the gold out of the caller's Enhancement, which may be gone
    // when the answer comes.
    const auto tried = [=, target = enhancement.targetItem, levels = enhancement.enhanceLevel,
                        gold = enhancement.needGold](const Json& reply) {
        EgoPlayer& player = EgoPlayer::Instance();
        bool enhanced;
        JsonHelper::GetBoolField(reply, "enhance_success", enhanced);
        // The levels are added to the level at the time of the answer: 3 with 2 more becomes 5,
        // and SetupEnhancement stops at the last one in the table.
        if (enhanced)
            player.ReworkEquipment(target, [&] { target->SetupEnhancement(target->EnhanceLevel() + levels); });
        // A try costs the same whether it succeeds or not: gold, materials and the cash item go in
        // both cases, before the callback is chosen.
        player.Pay({.gold = gold});
        for (const auto& material : usedUp) TakeFromBags(*material, 1);
        if (cash) player.UseItemLikeServer(cash->_id, cash->_type, cashCount);
        player.Quest().UpdateItemProgress();
        (enhanced ? successFunc : failFunc)(reply);
    };
    SendRequest("item_enhance", fields, OnResult(tried, failFunc));
}

void InventoryManager::SendToDecomposeItems(bool blacksmith, const SlotCounts& multiSelectDict,
                                            const Decomposition& outcome, ResultDelegate successFunc,
                                            ResultDelegate failureFunc) {
    Json sources = Json::array(), results = Json::array();
    Stacks usedUp;
    for (const auto& [slot, count] : multiSelectDict) {
        // One such item stops the whole decomposition before anything is sent or marked as under
        // way.
        if (slot->Item()->NeedUpdate()) {
            Error("slot.Item.NeedUpdate is true");
            return failureFunc({});
        }
        sources.push_back({{"ud", slot->Item()->Id()}, {"c", count}});
        // Keeps the item itself, because its slot may hold something else when the answer comes.
        usedUp.emplace_back(slot->Item(), count);
    }
    for (const auto& [type, id, count] : outcome.products) {
        // Made for its record alone, which carries the numbers just rolled. What lands in the bag
        // is built from the server's reply.
        const auto item = MakeNewItem(type, id);
        if (!item) return failureFunc({});
        results.push_back(MakeRewardJson(*item, static_cast<int>(count)));
    }
    const int gold = static_cast<int>(outcome.gold), rp = static_cast<int>(outcome.rp);
    // Set after the last early return, so that it cannot stay set without a request under way.
    SmithCharges::Instance().Decomposing = true;
    // Handles both outcomes itself, since the mark has to go after a failure too. It goes before
    // the callbacks, which may thus look at it or start again.
    const auto answered = [=](bool succeeded, const Json& reply) {
        SmithCharges::Instance().Decomposing = false;
        if (succeeded) BookDecomposition(usedUp, gold, rp, reply);
        (succeeded ? successFunc : failureFunc)(reply);
    };
    SendRequest("items_decompose",
                {{"blacksmith", blacksmith},
                 {"src_items", sources},
                 {"result_items", results},
                 {"need_gold", gold},
                 {"reward_rp", rp}},
                answered);
}

void InventoryManager::SendToCraftItem(const CraftDescriptor& craftDesc, int craftCount, CraftDelegate successFunc) {
    const auto& random = craftDesc._randomItemId;
    // A list of random ids takes precedence over the fixed one. One is picked per request, so a
    // craft count of 4 gives four of the same id.
    const auto item =
        MakeNewItem(craftDesc._craftItemType, random.empty() ? craftDesc._craftItemId : Well512::Pick(random));
    if (!item) return;
    Json fields = {{"craft_item", MakeRewardJson(*item, craftDesc._itemCount * craftCount)}};
    if (craftDesc._needGold > 0) fields["need_gold"] = craftDesc._needGold * craftCount;
    if (craftDesc._needRp > 0) fields["need_rp"] = craftDesc._needRp * craftCount;
    Json& materials = fields["material_items"] = Json::array();
    // Amounts are for the whole batch: 3 of a material at a craft count of 4 makes 12. The answer
    // takes the same product.
    for (const CraftMaterialDescriptor& need : craftDesc._needItems)
        materials.push_back(MakeNeedJson(need._itemType, need._itemId, need._itemCount * craftCount));

    // Holds the descriptor by reference, so it must outlast the request.
    const auto crafted = [this, item, &craftDesc, craftCount, successFunc](const Json& reply) {
        EgoPlayer& player = EgoPlayer::Instance();
        player.AddLeaderboardCraft();
        for (const CraftMaterialDescriptor& need : craftDesc._needItems)
            player.UseItemLikeServer(need._itemId, need._itemType, need._itemCount * craftCount);
        // Hands over the item whose numbers were sent, so that this very object gets the server's
        // id and goes into the bag. The materials have left by then, and their slots are free.
        OnHandleResultItems(reply, {item});
        if (craftDesc.IsPaidInRp())
            player.Pay({.rp = craftDesc._needRp * craftCount});
        else
            player.Pay({.gold = craftDesc._needGold * craftCount});
        player.Quest().UpdateItemProgress();
        successFunc(reply, item);
    };
    SendRequest("item_craft", fields, OnResult(crafted));
}

void InventoryManager::SendToSyncInven(const ItemBag& defaultBag, const ItemBag& normalBag, const ItemBag& useBag,
                                       const ItemBag& avatarBag, bool merged, ResultDelegate successCallback) {
    EgoPlayer& player = EgoPlayer::Instance();
    // One flat list for the whole account: the code given with a bag tells where its items lie,
    // and worn items also carry the id of their hero.
    Json items = Json::array();
    player.AddItemBagToJSON(items, defaultBag, "EB");
    player.AddItemBagToJSON(items, normalBag, "NB");
    player.AddItemBagToJSON(items, useBag, "UB");
    player.AddItemBagToJSON(items, avatarBag, "AB");
    for (const auto& hero : player.Heroes()) {
        player.AddItemBagToJSON(items, hero->EquipBag(), "ES", hero->CharId());
        player.AddItemBagToJSON(items, hero->AvatarEquipBag(), "AS", hero->CharId());
    }
    // Holds until the answer, good or bad. SpendKey refuses meanwhile, so that no key is taken
    // from bags that are being sorted.
    _sorting = true;
    const auto answered = [this, successCallback](bool succeeded, const Json& reply) {
        _sorting = false;
        // After a failure the player is told, the sorting time stays as it was, and the callback
        // does not run.
        if (!succeeded) return Tell(engine::Localized("FAIL_SORT"));
        EgoPlayer::Instance().LastInvenSortingTime = static_cast<float>(engine::Clock::Current().Now());
        successCallback(reply);
    };
    SendRequest("inven_sync", {{"foreground", true}, {"all_items", items}, {"merged", merged}}, answered);
}

// Gems

void InventoryManager::SendToPushSpinel(std::int64_t equipableItemId, std::int64_t spinelItemId,
                                        ResultDelegate successCallback, ResultDelegate failureCallback) {
    // The items themselves: what was just found gets the server's id before the answer comes.
    const auto item = EgoPlayer::Instance().FindItem(equipableItemId);
    const auto gem = EgoPlayer::Instance().FindItem(spinelItemId);
    const auto pushed = [=, this](const Json& reply) {
        // The callback depends on the booking here as well: if PushSpinel finds the item or the
        // gem missing, it logs that and neither callback is called from here.
        if (PushSpinel(item, gem)) successCallback(reply);
    };
    SendRequest("spinel_push", {{"equipable_item_id", equipableItemId}, {"spinel_item_id", spinelItemId}},
                OnResult(pushed, std::move(failureCallback)));
}

void InventoryManager::SendToPopSpinel(std::int64_t equipableItemId, std::int64_t spinelItemId,
                                       ResultDelegate successCallback, ResultDelegate failureCallback) {
    const auto item = EgoPlayer::Instance().FindItem(equipableItemId);
    const auto popped = [=, this](const Json& reply) {
        int slotIndex;
        // The server chooses the slot of the normal bag to which the gem returns. Without it, the
        // gem stays in its socket on this device.
        if (JsonHelper::GetIntField(reply, "nb_index", slotIndex) && PopSpinel(item, spinelItemId, slotIndex))
            successCallback(reply);
    };
    SendRequest("spinel_pop", {{"equipable_item_id", equipableItemId}, {"spinel_item_id", spinelItemId}},
                OnResult(popped, std::move(failureCallback)));
}

bool InventoryManager::PushSpinel(const std::shared_ptr<ItemBase>& item, const std::shared_ptr<ItemBase>& gem) {
    EgoPlayer& player = EgoPlayer::Instance();
    const auto equipment = std::dynamic_pointer_cast<EquippableItem>(item);
    if (!equipment) return Fail("Cannot find the equipable item!");
    // The gem must lie in the normal bag. This and the other checks come before the first change,
    // so a refusal leaves everything as it was.
    ItemSlot* slot = gem ? player.NormalBag().FindSlot(gem->Id()) : nullptr;
    if (!slot) return Fail("Cannot find the spinel item!");
    const auto spinel = std::dynamic_pointer_cast<SpinelItem>(gem);
    if (!spinel) return Fail("spinelItem is null");

    player.ReworkEquipment(equipment, [&] {
        // The gem moves into the Tessaron before its id is attached, because the item finds the
        // passives of its gems there when it is worn again.
        player.Tessaron().AddSpinel(slot->Clear());
        equipment->AttachSpinel(spinel->Id());
    });
    player.Pay({.gold = spinel->SpinelDesc()->_mountPrice});
    player.Quest().UpdateItemProgress();
    Tell(engine::Localized("SPINEL_ATTACH_SUCCESS"));
    return true;
}

bool InventoryManager::PopSpinel(const std::shared_ptr<ItemBase>& item, std::int64_t spinelItemId, int slotIndex) {
    EgoPlayer& player = EgoPlayer::Instance();
    const auto equipment = std::dynamic_pointer_cast<EquippableItem>(item);
    if (!equipment) return Fail("Cannot find the equipable item!");
    // The reverse order of PushSpinel: the id goes first, then the gem leaves the Tessaron, so
    // that the item does not look for a gem that is no longer there.
    player.ReworkEquipment(equipment, [&] { equipment->DetachSpinel(spinelItemId); });
    const auto spinel = std::dynamic_pointer_cast<SpinelItem>(player.Tessaron().PopSpinel(spinelItemId));
    if (!spinel) return Fail("Cannot find the spinel item!");
    // If the slot has been filled in the meantime, the gem goes elsewhere in the bag and the log
    // reports it.
    PutWhereTheServerSays(player.NormalBag(), slotIndex, spinel, 1);
    player.Pay({.gold = spinel->SpinelDesc()->_removePrice});
    player.Quest().UpdateItemProgress();
    Tell(engine::Localized("SPINEL_DETACH_SUCCESS"));
    return true;
}

// What the server gives

void InventoryManager::OnHandleResultItems(const Json& respObj, ItemList preItemList) {
    // New items are placed before stacks grow. The list of items made beforehand is this call's
    // own copy, from which PutNewItem strikes those it has matched.
    const Json* records;
    if (JsonHelper::GetArrayField(respObj, "new_items", records))
        for (const Json& record : *records) PutNewItem(record, preItemList);
    if (JsonHelper::GetArrayField(respObj, "merged_items", records))
        for (const Json& record : *records) GrowStack(record);
}

void InventoryManager::PutNewItem(const Json& record, ItemList& preItemList) {
    ItemInstanceInfo info;
    auto item = info.Setup(record);
    // Prefers an object that the game has already made, so that those who hold it see the item
    // that is now in the bag.
    const auto made =
        std::ranges::find_if(preItemList, [&](const auto& each) { return IsRecordOf(*each, info, record); });
    if (made != preItemList.end()) {
        item = std::move(*made);
        // Struck off so that it is used once: two equal rings and two equal records make one pair
        // each.
        preItemList.erase(made);
        // Replaces the id 0 that MakeNewItem gave it, before the item is placed and can be looked
        // up.
        item->UpdateUniqueId(info._instanceId);
    } else if (auto* unique = dynamic_cast<IPassiveItem*>(item.get()); unique && TellsOnlyTheKind(record)) {
        // The record has no numbers of its own and nothing made beforehand fits, so they are
        // rolled here. A record with numbers keeps them as Setup read them.
        unique->ConvertUnique();
    }
    ItemBag* bag = FindBag(info);
    if (!item || !bag) return;

    ItemSlot* slot = PutWhereTheServerSays(*bag, info._slotIndex, item, info._count);
    if (!slot) return;
    slot->SetIsNew(true);
    EgoPlayer::Instance().Quest().UpdateGetItem(info._type, info._descId);
}

// The server has counted without what was picked up, used or dropped while the request was on its way.
void InventoryManager::GrowStack(const Json& record) {
    ItemInstanceInfo info;
    const auto item = info.Setup(record);
    ItemBag* bag = FindBag(info);
    if (!item || !bag) return;
    UserlogManager& log = UserlogManager::Instance();
    // The record has the whole stack, not its growth. If it says 12 and two were used meanwhile,
    // the unconfirmed count is -2 and 10 remain.
    const int meanwhile = log.UnconfirmedCount(info._instanceId), count = info._count + meanwhile;
    ItemSlot* slot = bag->FindSlot(info._instanceId);
    // Items used or dropped meanwhile explain a missing stack; without them it is an error. If the
    // server says 5 and 3 went meanwhile, the 2 that are left are picked up below as a new stack.
    if (!slot && meanwhile >= 0)
        return Error("DescId: " + std::to_string(info._descId) + ", InstanceId: " + std::to_string(info._instanceId) +
                     ", Location: " + info._location + ", CharacterId: " + std::to_string(info._charaterId));
    // With room for 99, a record of 95 and 10 picked up meanwhile make 105, too many for one slot.
    // Without such pickups the server's count is taken as it is.
    if (!slot || (meanwhile > 0 && count > item->StackCount())) {
        // The stack is gone, or would run over: it is given up on both sides, and all of it is picked up anew.
        if (slot) slot->Clear();
        // The drop is logged before the additions, so that the old stack is gone when the new ones
        // are counted. Together the entries leave the total unchanged.
        log.AddUserlog(Userlog::ItemDrop(*item, count), false);
        for (const auto& [filled, more] : bag->AddItemLikeServer(*item, count))
            log.AddUserlog(Userlog::ItemAdd(*filled->Item(), more), false);
        return;
    }
    slot->SetCount(count);
    slot->SetIsNew(true);
    EgoPlayer::Instance().Quest().UpdateGetItem(info._type, info._descId);
}

// Records

std::shared_ptr<ItemBase> InventoryManager::MakeNewItem(ItemType type, int id) {
    // The id stays 0 until the server gives one, which PutNewItem sets. Callers must be ready for
    // null.
    auto item = ItemBase::CreateItem(0, type, id);
    if (auto* unique = dynamic_cast<IPassiveItem*>(item.get())) unique->ConvertUnique();
    return item;
}

// Describes an item to be given, with the numbers rolled for it, so that the server can store them
// and send them back for IsRecordOf to compare.
Json InventoryManager::MakeRewardJson(const ItemBase& item, int count) {
    Json record = {{"id", item.Desc()->_id},
                   {"t", ItemDescriptor::ClientToServerType(item.Desc()->_type)},
                   {"c", count},
                   {"sc", item.StackCount()}};
    SetItemEtcInfo(item, record);
    return record;
}

// For what is to be used up, kind and count are enough: no id of an item, no bag and no numbers.
Json InventoryManager::MakeNeedJson(ItemType type, int id, int count) {
    return {{"id", id}, {"t", ItemDescriptor::ClientToServerType(type)}, {"c", count}};
}

void InventoryManager::SetItemEtcInfo(const ItemBase& item, Json& jsonObj) {
    // The bag follows from the type of the item, not from where it lies now, so this also works
    // for one that is in no slot yet.
    jsonObj["lo"] = EnumName(ItemDescriptor::BagOf(item.Desc()->_type));
    ItemInstanceInfo::AddOwnFields(jsonObj, item);
}
