/*
 * Computes prices and free amounts from an item's record, a formula or the tables. Named prices go
 * through the two Usage helpers, which fall back on a constant when the tables give no amount.
 * Nothing is booked or remembered here: a result depends only on the arguments, so counts such as
 * the refreshes of today must come from the caller.
 */
#include "data/economy/Prices.h"

#include <algorithm>

#include "data/economy/InitDescriptor.h"
#include "data/economy/ShopLevelDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/ShopDescriptor.h"

namespace economy {

namespace {

// Unless the tables say otherwise.
constexpr int BAGS = 10, STORAGE = 20, PORTAL = 20, QUEST_BOARD = 1, CHAIN_SLOT = 50'000, MOST_FOR_RESURRECTION = 5;
constexpr int RESTED_SMITH = 10;

// The default applies both when the usage is missing and when its amount is zero. The overload
// with a number treats its entries the same way.
int Usage(const TableManager& tables, const char* name, int otherwise) {
    const CrystalUsageDescriptor* usage = tables.InitData().GetCrystalUsage(name);
    return usage ? usage->GetAmount(otherwise) : otherwise;
}

int Usage(const TableManager& tables, const char* name, int number, int otherwise) {
    const CrystalUsageDescriptor* usage = tables.InitData().GetCrystalUsage(name);
    return usage ? usage->GetSubAmount(number, otherwise) : otherwise;
}

}  // namespace

Price ShopPrice(const ItemDescriptor& item, int count) {
    // A crystal price wins even if the item has a gold price too. Widening comes before
    // multiplying: 50'000 times 50'000 wouldn't fit an int.
    if (item._crystal > 0) return {.crystal = std::int64_t{item._crystal} * count};
    return {.gold = std::int64_t{item._value} * count};
}

int RestPrice(int playerLevel) { return playerLevel * 500; }

int ChainSlotPrice(const TableManager& tables, int slots) {
    return Usage(tables, "unlock_skill_slot", slots, CHAIN_SLOT);
}

int BagsPrice(const TableManager& tables) { return Usage(tables, "expand_inven_slot", BAGS); }
int StoragePrice(const TableManager& tables) { return Usage(tables, "expand_storage", STORAGE); }
int PortalPrice(const TableManager& tables) { return Usage(tables, "purchase_portal", PORTAL); }

int QuestBoardPrice(const TableManager& tables, int refreshesToday) {
    constexpr int free = 3;
    // The count is of refreshes already made, so 0, 1 and 2 are free and the fourth refresh is the
    // first to cost crystals.
    return refreshesToday < free ? 0 : Usage(tables, "questboard_refresh", QUEST_BOARD);
}

int TreasureBoxPrice(const TableManager& tables, int passageLevel) {
    return Usage(tables, "open_treasure_box", passageLevel, USUAL_TREASURE_BOX_PRICE);
}

bool IsTreasureBoxPrice(const TableManager& tables, int crystal) {
    const CrystalUsageDescriptor* usage = tables.InitData().GetCrystalUsage("open_treasure_box");
    // The usual price is accepted even if no passage lists it, because TreasureBoxPrice falls back
    // on it for levels without an entry.
    return crystal == USUAL_TREASURE_BOX_PRICE ||
           (usage && std::any_of(usage->_numberSubUsages.begin(), usage->_numberSubUsages.end(),
                                 [crystal](const auto& passage) { return passage.second == crystal; }));
}

Price ResurrectionPrice(const TableManager& tables, int playerLevel, int times) {
    constexpr int goldOfALevel = 50, timesForGold = 2;
    if (times <= 0) return {};
    if (times <= timesForGold) return {.gold = times * goldOfALevel * playerLevel};
    // The steps at level 10: 500 gold for 1, 1000 gold for 2, then 1 crystal for 3, 2 for 4, and
    // so on. With the default limit of 5 the price stops rising at 7.
    return {.crystal = std::min(times - timesForGold, Usage(tables, "resurrect", MOST_FOR_RESURRECTION))};
}

int RestedDecompositions(const TableManager& tables, int smithLevel) {
    // Two lookups, first the shop and then its level; if either finds nothing, the default number
    // applies.
    const auto* levels = tables.ShopLevelData().Find(ShopDescriptor::BLACKSMITH_ID);
    const ShopLevelDescriptor* smith = levels ? levels->Find(smithLevel) : nullptr;
    return smith ? smith->_decompose : RESTED_SMITH;
}

}  // namespace economy
