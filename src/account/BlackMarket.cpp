/*
 * Asks the server for the black market's offer and buys from it. Both methods only send a request;
 * what this object and the player hold changes in the callback, once the reply is there. After a
 * purchase the offer isn't asked for again: the index is added to the sold ones here.
 */
#include "account/BlackMarket.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "account/quests/QuestManager.h"
#include "core/JsonHelper.h"
#include "engine/Runtime.h"

BlackMarket& BlackMarket::Instance() { return engine::Runtime::Current().Single<BlackMarket>(); }

void BlackMarket::SendToBlackMarketOpen(const std::vector<int>& itemIndices, bool refresh, ResultDelegate successFunc) {
    // The callback keeps its own copy of successFunc, since it may run after this method has
    // returned.
    const auto opened = [this, successFunc](const Json& reply) {
        JsonHelper::GetIntArrayField(reply, "item_indices", _blackMarketItemIndices);
        JsonHelper::GetIntArrayField(reply, "purchase_indices", _blackMarketPurchaseIndices);
        JsonHelper::GetIntField(reply, "refresh", _blackMarketRefresh);
        successFunc(reply);
    };
    SendRequest("blackmarket_open", {{"item_indices", itemIndices}, {"refresh", refresh}}, OnResult(opened));
}

void BlackMarket::SendToBlackMarketPurchase(const std::shared_ptr<ItemBase>& item, int count, int needGold,
                                            int needCrystal, int index, ResultDelegate successFunc) {
    const auto bought = [=, this](const Json& reply) {
        EgoPlayer& player = EgoPlayer::Instance();
        // A negative price costs nothing here: with a needGold of -1, 0 is paid, though the
        // request carries the -1.
        player.Pay({.gold = std::max(needGold, 0), .crystal = std::max(needCrystal, 0)});
        player.Inven().OnHandleResultItems(reply);
        _blackMarketPurchaseIndices.push_back(index);
        // The quests are updated after the items have been booked, so that they count the new
        // ones.
        player.Quest().UpdateItemProgress();
        successFunc(reply);
    };
    SendRequest("blackmarket_purchase",
                {{"gold", needGold},
                 {"crystal", needCrystal},
                 {"index", index},
                 {"item", InventoryManager::MakeRewardJson(*item, count)}},
                OnResult(bought));
}
