/*
 * Runs the black market: blackmarket_open sets or refreshes the day's offer, and
 * blackmarket_purchase sells one good from it. The account keeps the item picked for each slot,
 * the slots already bought and the number of refreshes, while goods and prices are looked up in
 * the tables at each purchase. So a purchase needs an offer that was opened before.
 */
#include <algorithm>

#include "data/economy/BlackMarketDescriptor.h"
#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "server/Account.h"
#include "server/Messages.h"
#include "server/Time.h"

namespace server {

namespace {

constexpr int marketId = 1001;

const std::vector<BlackMarketSlotDescriptor>& Slots(const Call& call) {
    const BlackMarketDescriptor* market = call.tables.FindBlackMarket(marketId);
    if (!market) throw Refused("there is no black market");
    return market->_slots;
}

// The game rolls the goods. The first of a day stay until it refreshes them.
void OpenMarket(const Call& call) {
    Json& market = call.account.Daily("market");
    const bool refresh = call.asked.Bool("refresh"), first = market.empty();
    // An empty market has no "refresh" to compare, hence the look at first before it.
    if (refresh && !first && market["refresh"] >= economy::FREE_REFRESH_COUNT) throw Refused("no more today");
    if (refresh || first) {
        const auto goods = call.asked.Ints("item_indices", Slots(call).size());
        // For a slot without items the bound is 1, so index 0 passes here, and BuyOffer then finds
        // the slot empty.
        for (std::size_t i = 0; i < goods.size(); ++i)
            if (goods[i] >= std::max<int>(1, std::ssize(Slots(call)[i]._items))) throw Refused("a wrong item_indices");
        const int count = first ? 0 : market["refresh"].get<int>();
        // A true refresh adds 1: a plain first opening stores 0, a refresh after it 1. The
        // purchases start anew with the goods.
        market = {{"item_indices", goods}, {"purchase_indices", Json::array()}, {"refresh", count + refresh}};
    }
    call.reply.update(market);
}

void BuyOffer(const Call& call) {
    Json& market = call.account.LastOffer("market");
    const int index = call.asked.Int("index");
    if (market.empty() || index >= std::ssize(market["item_indices"])) throw Refused("there is no such offer");
    Json& bought = market["purchase_indices"];
    if (std::find(bought.begin(), bought.end(), index) != bought.end()) throw Refused("it is sold");
    const auto& slots = Slots(call);  // there may have been more when the offer was made
    const std::size_t chosen = market["item_indices"][index];
    if (index >= std::ssize(slots) || chosen >= slots[index]._items.size()) throw Refused("the slot is empty");

    const BlackMarketItemDescriptor& good = slots[index]._items[chosen];
    const Item item = Item::Asked(call.asked.Object("item"), call.tables);
    if (item.type != good._itemType || item.kind != good._itemId || item.count != good._itemCount)
        throw Refused("this isn't what was offered");
    const bool crystal = good._sellPriceType == BlackMarketItemDescriptor::CurrencyType::CRYSTAL;
    // Both are called, one of them with 0, so that the game's price in the other money is checked
    // as well: a good for 30 crystals is paid as gold 0 and crystal 30.
    call.Pay("gold", "gold", crystal ? 0 : good._sellPrice);
    call.Pay("crystal", "crystal", crystal ? good._sellPrice : 0);
    bought.push_back(index);
    call.account.Give(item, call.tables, call.reply);
}

constexpr AccountMessage marketTable[] = {{"blackmarket_open", OpenMarket}, {"blackmarket_purchase", BuyOffer}};

}  // namespace

const std::span<const AccountMessage> marketMessages = marketTable;

}  // namespace server
