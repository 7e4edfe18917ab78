/*
 * Answers the messages about the shop's level, recipes, resting, chain slots, portals and packs of
 * gold. The table at the end pairs each message's name with its function, which gets everything
 * through a Call: the account, the tables, what was asked and the reply. What doesn't fit the
 * account or the tables is refused by an exception, and prices are worked out here rather than
 * taken from the message.
 */
#include <algorithm>

#include "data/economy/InitDescriptor.h"
#include "data/economy/Prices.h"
#include "data/economy/ShopLevelDescriptor.h"
#include "data/store/TableManager.h"
#include "server/Account.h"
#include "server/Messages.h"
#include "server/Time.h"

namespace server {

namespace {

void UpgradeShop(const Call& call) {
    Account& account = call.account;
    const int shop = call.asked.Int("shop_id");
    Json& level = account.info["shop_levels"][std::to_string(shop)];
    // Asking for a missing entry has just made it, as null; such a shop counts as level 1.
    if (level.is_null()) level = 1;
    const auto* levels = call.tables.ShopLevelData().Find(shop);
    const auto* now = levels ? levels->Find(level) : nullptr;
    // A row holds the price of leaving its level, so going from 2 to 3 is paid by row 2, but row 3
    // must exist too.
    if (!now || !levels->Has(level.get<int>() + 1)) throw Refused("the shop can't get better");
    if (account.Level(call.tables) < now->_limitLevel) throw Refused("the player's level is too low");
    call.Pay("need_gold", "gold", now->_levelUpGold);
    for (std::size_t i = 0; i < std::min(now->_needItems.size(), economy::MAX_MATERIAL_COUNT); ++i) {
        const CraftMaterialDescriptor& material = now->_needItems[i];
        account.Take(material._itemType, material._itemId, material._itemCount);
    }
    level = level.get<int>() + 1;
}

// Its scroll is used up, as a skill's book is.
void LearnRecipe(const Call& call) {
    const int recipe = call.asked.Int("recipe_id", 1);
    // Null on an account without recipes: the search then finds nothing, and push_back makes an
    // array of it.
    Json& recipes = call.account.info["recipe_ids"];
    if (std::find(recipes.begin(), recipes.end(), recipe) != recipes.end()) throw Refused("it is known already");
    if (!call.tables.FindCraftData(recipe)) throw Refused("there is no such recipe");
    recipes.push_back(recipe);
}

void Rest(const Call& call) {
    call.Owe("need_gold", economy::RestPrice(call.account.Level(call.tables)));
    Json& info = call.account.info;
    call.reply["decompose_count"] = info["decompose_count"] = call.account.MostDecompositions(call.tables);
    // The clock is read once, so that the account and the reply hold the same tick.
    call.reply["last_decompose_tick"] = info["last_decompose_tick"] = Ticks();
}

void OpenChainSlot(const Call& call) {
    constexpr int most = 4;
    const int slots = call.account.Amount("chain_slot");
    // The message must name the number of slots that the account has now. So with 2 slots, a
    // request with 2 makes them 3, and the same request sent again is refused.
    if (slots >= most || call.asked.Int("chain_slot") != slots) throw Refused("a wrong chain_slot");
    call.Owe("need_gold", economy::ChainSlotPrice(call.tables, slots));
    call.account.Add("chain_slot", 1);
}

void BuyPortal(const Call& call) {
    const int kind = call.asked.Int("kind", 1, 2);  // to the hard dungeons, and to the worst
    Json& portals = call.account.info["portal_ids"];
    if (std::find(portals.begin(), portals.end(), kind) != portals.end()) throw Refused("it is there already");
    call.Pay("need_crystal", "crystal", economy::PortalPrice(call.tables));
    portals.push_back(kind);
}

void BuyGold(const Call& call) {
    using Shop = ResourceShopDescriptor;
    const int level = call.asked.Int("level");
    for (const Shop::PlatformType platform :
         {Shop::PlatformType::ALL, Shop::PlatformType::ANDROID, Shop::PlatformType::IOS}) {
        const Shop* shop = call.tables.InitData().FindGoldShop(platform);
        if (!shop) continue;
        for (const Shop::ResourceTier& tier : shop->_tiers) {
            // The gold asked for includes the bonus: a tier of 1000 with a bonus of 100 is found
            // by 1100, not by 1000. The first tier that fits, in the order of platforms above, is
            // paid for.
            if (tier._level != level || tier._gold + tier._bonus != call.asked.Int("gold")) continue;
            call.Pay("crystal", "crystal", tier._crystal);
            call.account.Earn(tier._gold + tier._bonus);
            return;
        }
    }
    throw Refused("there is no such pack");
}

constexpr AccountMessage shopTable[] = {
    {"shop_upgrade", UpgradeShop},        {"recipe_add", LearnRecipe},    {"rest", Rest},
    {"unlock_chain_slot", OpenChainSlot}, {"purchase_portal", BuyPortal}, {"gold_buy", BuyGold},
};

}  // namespace

const std::span<const AccountMessage> shopMessages = shopTable;

}  // namespace server
