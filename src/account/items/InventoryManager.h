#pragma once

#include <memory>
#include <vector>

#include "account/MessageAgentBase.h"
#include "account/items/ItemSlotManager.h"

class CraftDescriptor;
class Decomposition;
class EquippableItem;
class ItemBag;
class ItemBase;

// All that changes the account's items. To wear, drop and spend holds at once, and the log tells the server later. To
// buy, sell, enhance, take apart, craft, sort and to set gems, the server is asked. Also everybody whose request brings
// items has them put into the bags here.
//
// What the server confirms is booked here, with its price, before the callback: that has only to show it.
class InventoryManager final : public MessageAgentBase {
public:
    using ItemType = ItemDescriptor::ItemType;
    using SlotCounts = ItemSlotManager::SlotCounts;
    using ItemList = std::vector<std::shared_ptr<ItemBase>>;

    // For the current hero. Two of these may belong together: the caller sends the log afterwards.
    void Wear(ItemSlot& bagSlot, ItemSlot& wornSlot);  // what was worn takes its place in the bag
    void TakeOff(ItemSlot& wornSlot);                  // into its bag, which must have room

    void DropItems(const SlotCounts& chosen);
    bool SpendKey(std::shared_ptr<ItemBase> key);  // false when it can't be had now

    void SendToBuyItem(const ItemBase& item, int count, int needGold, int needCrystal, ResultDelegate successFunc);

    struct ItemSellInfo {
        std::shared_ptr<ItemBase> _item;
        int _count = 0;
        bool _perfect = false;  // all that lies in the slot
    };
    void SendToSellItems(const std::vector<ItemSellInfo>& itemSellInfoList, int rewardGold, ResultDelegate successFunc);

    struct Enhancement {
        std::shared_ptr<EquippableItem> targetItem;
        float targetProb = 0;
        int enhanceLevel = 1;  // so many more, when it succeeds
        int needGold = 0;
        const SlotCounts& mtrlItemSlotMap;  // one of each is used up
        const ItemBase* cashMtrlItem = nullptr;
        int selectedCashMtrlCount = 0;
        float additionalProb = 0;
    };
    // `failFunc` hears of an attempt that failed, which has its price as well, and of one that the server refused.
    void SendToEnhanceItem(const Enhancement& enhancement, ResultDelegate successFunc, ResultDelegate failFunc);

    // An item that has no id of the server's yet can't be taken apart: then nothing is sent, and `failureFunc` is
    // called. So wait for the log's answer first (UserlogManager).
    void SendToDecomposeItems(bool blacksmith, const SlotCounts& multiSelectDict, const Decomposition& outcome,
                              ResultDelegate successFunc, ResultDelegate failureFunc);

    using CraftDelegate = engine::Handler<void(const Json& reply, const std::shared_ptr<ItemBase>& made)>;
    void SendToCraftItem(const CraftDescriptor& craftDesc, int craftCount, CraftDelegate successFunc);

    // Sorted copies of the account's bags. The callback copies them back.
    void SendToSyncInven(const ItemBag& defaultBag, const ItemBag& normalBag, const ItemBag& useBag,
                         const ItemBag& avatarBag, bool merged, ResultDelegate successCallback);
    // Until that answer nothing may come into the bags or leave them: the copies would undo it.
    bool IsSorting() const { return _sorting; }

    // Something was won that the player hasn't opened the bag for.
    bool HasNews() const { return _hasNews; }
    void SetHasNews(bool hasNews) { _hasNews = hasNews; }

    // Gems: they leave their bag for the Tessaron, or come back.
    void SendToPushSpinel(std::int64_t equipableItemId, std::int64_t spinelItemId, ResultDelegate successCallback,
                          ResultDelegate failureCallback);
    void SendToPopSpinel(std::int64_t equipableItemId, std::int64_t spinelItemId, ResultDelegate successCallback,
                         ResultDelegate failureCallback);

    // Puts what a reply brings into the bags: whole new items, and stacks that have grown. Items that were made here
    // for the request, with all that was rolled for them, are those that come back.
    void OnHandleResultItems(const Json& respObj, ItemList preItemList = {});

    // So many of an item that the server shall give: one that was made here, or stands in a shop.
    static Json MakeRewardJson(const ItemBase& item, int count);
    // So many of an item that the player must have: the server finds out which.
    static Json MakeNeedJson(ItemType type, int id, int count);
    // A new item, with all that is rolled for one. None when the tables lack it.
    static std::shared_ptr<ItemBase> MakeNewItem(ItemType type, int id);
    // The end of the record of an item to give: the bag, and what this very item has of its own.
    static void SetItemEtcInfo(const ItemBase& item, Json& jsonObj);

private:
    void PutNewItem(const Json& record, ItemList& preItemList);
    void GrowStack(const Json& record);
    bool PushSpinel(const std::shared_ptr<ItemBase>& item, const std::shared_ptr<ItemBase>& gem);
    bool PopSpinel(const std::shared_ptr<ItemBase>& item, std::int64_t spinelItemId, int slotIndex);

    bool _sorting = false, _hasNews = false;
};
