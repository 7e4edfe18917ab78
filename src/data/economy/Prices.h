#pragma once

#include <cstddef>
#include <cstdint>

class ItemDescriptor;
class TableManager;

// What the player pays, and how much there is to get for it. The game shows and books these prices, and its server
// insists on them: one rule for both.
namespace economy {

struct Price {
    std::int64_t gold = 0, crystal = 0;
    bool operator==(const Price&) const = default;
};

Price ShopPrice(const ItemDescriptor& item, int count = 1);  // in crystals if it has such a price, else in gold

// In gold.
int RestPrice(int playerLevel);
int ChainSlotPrice(const TableManager& tables, int slots);  // of the next one, for who has so many

// In crystals.
int BagsPrice(const TableManager& tables);
int StoragePrice(const TableManager& tables);
int PortalPrice(const TableManager& tables);
int QuestBoardPrice(const TableManager& tables, int refreshesToday);  // the first ones are free
int TreasureBoxPrice(const TableManager& tables, int passageLevel);   // of the boss's floor
bool IsTreasureBoxPrice(const TableManager& tables, int crystal);     // of any box
constexpr int USUAL_TREASURE_BOX_PRICE = 10;                          // where the tables say nothing

// Of getting up on the spot, for a hero who has done so before on this floor: nothing, then gold, then crystals, up to
// a price that stays.
Price ResurrectionPrice(const TableManager& tables, int playerLevel, int times);

// The free work of the smith after a rest, without a shop at level 0; and how long it takes until there is one more.
int RestedDecompositions(const TableManager& tables, int smithLevel);
constexpr std::int64_t DECOMPOSE_CHARGE_UNIT_TIME = 6'000'000'000;  // in ticks: ten minutes

constexpr int EXPAND_INVENTORY_SLOT_COUNT = 15, LARGEST_BAG = 150;  // in slots
constexpr int EXPAND_STORAGE_SLOT_COUNT = 25, LARGEST_STORAGE = 250;
constexpr int FREE_REFRESH_COUNT = 2;          // of the smuggler's goods, a day
constexpr std::size_t MAX_MATERIAL_COUNT = 5;  // a shop's next level takes no more kinds

// Levels, the adventure levels behind the last one, and the experience that research points turn into.
constexpr int MAX_LEVEL = 30, MAX_ADV_LEVEL = 700;
constexpr std::int64_t EXP_PER_RP = 134, MAX_ADV_EXP = 2'000'000'000;
constexpr int SCORE_PER_ADV_LEVEL = 1'000'000;  // in the ranking; the rest tells equal levels apart

}  // namespace economy
