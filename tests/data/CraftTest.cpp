/*
 * Sends recipes, enhancement levels and decompose entries through ExpectRoundTrip, which hands
 * back the record, and then checks the values that are converted, defaulted or easily cut short on
 * the way.
 */
#include <gmock/gmock.h>

#include "data/economy/CraftDescriptor.h"
#include "data/economy/DecomposeDescriptor.h"
#include "data/economy/EquipEnhanceDescriptor.h"
#include "support/Records.h"

namespace craft_test {

using testing::ElementsAre;
using ItemType = ItemDescriptor::ItemType;

TEST(CraftRecords, RecipesArePackedWhole) {
    const auto recipe = ExpectRoundTrip<CraftDescriptor>(R"(<recipe id="1" needGold="2" needRp="3"
        craftItemType="EQUIPPABLE" craftItemId="4" itemCount="5" craftTime="3000000000" randomItemId="6;7">
        <needItems><metal itemType="MATERIAL" itemId="8" itemCount="9"/><wood itemType="ETC" itemId="10"/></needItems>
        </recipe>)");
    EXPECT_EQ(recipe._craftItemType, ItemType::EQUIPPABLE);
    // The time is given in milliseconds and kept in ticks, 10,000 for each: 3,000,000,000 becomes
    // 30,000,000,000,000. Neither number fits into 32 bits, so the whole path has to use 64.
    EXPECT_EQ(recipe._craftTimeTicks, 30'000'000'000'000);
    EXPECT_THAT(recipe._randomItemId, ElementsAre(6, 7));
    ASSERT_EQ(recipe._needItems.size(), 2u);
    EXPECT_EQ(recipe._needItems[0]._itemCount, 9);
    EXPECT_EQ(recipe._needItems[1]._itemType, ItemType::ETC);

    const auto quick = ExpectRoundTrip<CraftDescriptor>(R"(<recipe id="1"/>)");
    // Without a craftTime the default is 600,000 milliseconds, not zero.
    EXPECT_EQ(quick._craftTimeTicks, 6'000'000'000);  // ten minutes
}

TEST(CraftRecords, EnhancementLevelsArePackedWhole) {
    const auto level = ExpectRoundTrip<EquipEnhanceDescriptor>(R"(<level level="2" needGold="3" prob="0.5"
        adjProb="0.01" enAddProb="0.02" AtkMin="4" AtkMax="5" Defense="600" optionCost="7" sellPrice="8"
        slotCount="1"/>)");
    // Numbers above 255, like this one, show that the value isn't packed into a single byte.
    EXPECT_EQ(level._defense, 600);
    EXPECT_EQ(level._enAddProb, 0.02f);
}

TEST(CraftRecords, WhatGivesNothingCannotBeTakenApart) {
    const auto sword = ExpectRoundTrip<DecomposeDescriptor>(
        R"(<sword id="1" useGold="2" rp="3"><items><metal type="MATERIAL" id="4" count="500"/></items></sword>)");
    EXPECT_EQ(sword._items.at(0)._type, ItemType::MATERIAL);
    EXPECT_EQ(sword._items.at(0)._count, 500);
    EXPECT_FALSE(sword.IsEmpty());

    DecomposeDescriptor entry;
    // The gold is what taking apart costs, not what it gives, so an entry with nothing but gold is
    // still empty. A single _rp is enough to change that.
    entry._useGold = 500;
    EXPECT_TRUE(entry.IsEmpty());
    entry._rp = 1;
    EXPECT_FALSE(entry.IsEmpty());
}

}  // namespace craft_test
