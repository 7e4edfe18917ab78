/*
 * Checks what the shops sell and how their settings are read: the black market, the cash shop,
 * town shops by level and the start settings. Records are parsed straight from small XML texts.
 * Town shops take their recipes from the TableManager, so the recipe table is loaded before they
 * are parsed. Tests with a log Capture also check which problems are reported as errors.
 */
#include <gmock/gmock.h>

#include "core/Well512.h"
#include "data/WeightedPick.h"
#include "data/economy/BlackMarketDescriptor.h"
#include "data/economy/CashShopTabDescriptor.h"
#include "data/economy/CraftDescriptor.h"
#include "data/economy/InitDescriptor.h"
#include "data/economy/ShopLevelDescriptor.h"
#include "support/FreshWorld.h"
#include "support/Tables.h"

namespace shop_test {

using engine::log::Level;
using testing::ElementsAre;
using testing::Field;

using Shop = ResourceShopDescriptor;

class Shops : public FreshWorld {};

TEST_F(Shops, TheBlackMarketDrawsOnceForEachSlotWithGoods) {
    const auto markets = BlackMarketDescriptor::Parse(R"(<markets><market id="1001">
        <slot id="1"><good itemType="ETC" itemId="50001" itemCount="2" sellPriceType="CRYSTAL" prob="1"/>
                     <good itemId="50002" prob="3"/></slot>
        <slot id="2"/>
        <slot id="3"><good itemId="1"/><good itemId="2"/></slot>
        <slot id="4"><good itemId="1" prob="5"/><good itemId="2" prob="5"/></slot></market></markets>)");
    const BlackMarketDescriptor& market = *markets.Find(1001);
    EXPECT_EQ(market._slots[0]._items[0]._sellPriceType, BlackMarketItemDescriptor::CurrencyType::CRYSTAL);

    for (int seed = 0; seed < 50; ++seed) {
        Well512::Seed(seed);
        // Slot 1 draws from 1 + 3 = 4 and slot 4 from 5 + 5 = 10. Slots 2 and 3 have no chances to
        // add up and draw nothing, so only two numbers are used.
        const float first = Well512::Next(0.f, 4.f), last = Well512::Next(0.f, 10.f);
        const auto next = Well512::Next();
        Well512::Seed(seed);
        // These are positions within each slot, with the bool as 0 or 1: a first roll of 2.5 is
        // above 1 and gives position 1. A slot without goods gives 0 as well.
        EXPECT_THAT(market.PickupItems(), ElementsAre(first > 1, 0, 0, last > 5)) << first << " " << last;
        EXPECT_EQ(Well512::Next(), next);
    }
}

TEST_F(Shops, TheCashShopHasEachTabOnce) {
    const engine::log::Capture log;
    const auto tabs = CashShopTabDescriptor::Parse(R"(<tabs><tab tabType="package"/><tab tabType="special">
        <offer desc="3" sellPrice="100"><item itemType="AVATAR" itemId="4" count="1"/></offer></tab></tabs>)");
    const auto& offer = tabs.Find(CashShopTabDescriptor::TabType::SPECIAL)->_slotDescriptors.at(0);
    EXPECT_EQ(offer.SellPrice, 100);
    EXPECT_EQ(offer._itemDescriptors.at(0).ItemId, 4);

    // Tab names are read without regard to case, so these two are the same tab.
    EXPECT_THROW(CashShopTabDescriptor::Parse("<tabs><tab tabType='COSTUME'/><tab tabType='costume'/></tabs>"),
                 DataError);
    EXPECT_TRUE(log.Has(Level::Error, "Parsing Error has same ID : COSTUME"));
}

TEST_F(Shops, ATownShopGrowsByLevels) {
    TableManager::Instance().LoadTable("craftData",
                                       PackedAsset<CraftDescriptor>("<recipes><r id='5'/><r id='6'/></recipes>"));
    const auto shops = ShopLevelDescriptor::Parse(R"(<shops><shop id="1001011">
        <level id="1" levelUpPlyerLv="5" levelUpGold="300" decompose="2">
          <needItems><item itemType="MATERIAL" itemId="60041" itemCount="3"/></needItems>
          <itemList><good type="USE" id="7" stack="9" limit="1"/><good type="potion" id="8"/></itemList>
          <recipes><recipe id="6"/><recipe id="999"/><recipe id="5"/></recipes></level>
        <level id="2"/></shop></shops>)");
    const ShopLevelDescriptor& first = *shops.Find(1001011)->Find(1);
    EXPECT_EQ(first._limitLevel, 5);
    EXPECT_EQ(first._needItems.at(0)._itemCount, 3);
    EXPECT_EQ(first._itemList.at(0)._stack, 9);
    // A type that is not known keeps its place in the list as UNKNOWN.
    EXPECT_EQ(first._itemList.at(1).Type, ItemDescriptor::ItemType::UNKNOWN);
    // The order is that of the shop, 6 before 5, not that of the recipe table.
    EXPECT_THAT(first._recipeList, ElementsAre(Field(&CraftDescriptor::_id, 6), Field(&CraftDescriptor::_id, 5)))
        << "there is no recipe 999";
    EXPECT_TRUE(shops.Find(1001011)->Has(2));
}

TEST_F(Shops, PricesHaveNamesAndFallBacks) {
    const engine::log::Capture log;
    const auto init = InitDescriptor::Parse(R"(<initData crystal="5"><crystalUsages>
        <usage name="resurrect" amount="0"/><usage name="expand_storage" amount="25"/>
        <usage name="unlock_skill_slot"><slot id="x" amount="1"/><slot id="03" amount="900"/><slot id="4"/></usage>
        </crystalUsages></initData>)");
    EXPECT_EQ(init._gold, 0);
    EXPECT_EQ(init._crystal, 5);
    // The argument is the fallback, unused while the usage has an amount.
    EXPECT_EQ(init.GetCrystalUsage("expand_storage")->GetAmount(20), 25);
    const auto& slots = *init.GetCrystalUsage("unlock_skill_slot");
    // The slot x is left out because its id is no number, and 03 is read as 3; that leaves 3 and
    // 4.
    EXPECT_EQ(slots._numberSubUsages.size(), 2u);
    EXPECT_EQ(slots.GetSubAmount(3, 50000), 900);
    EXPECT_TRUE(log.Lines().empty());

    // An amount of 0 counts as not set: the caller's fallback comes back and an error is logged.
    // An unknown slot number does the same, while an unknown usage gives a null pointer.
    EXPECT_EQ(init.GetCrystalUsage("resurrect")->GetAmount(5), 5);
    EXPECT_EQ(slots.GetSubAmount(4, 50000), 50000);
    EXPECT_EQ(slots.GetSubAmount(7, 50000), 50000);
    EXPECT_EQ(init.GetCrystalUsage("Resurrect"), nullptr);
    EXPECT_TRUE(log.Has(Level::Error, "[resurrect] amount == 0"));
    EXPECT_TRUE(log.Has(Level::Error, "[unlock_skill_slot] subAmount == 0"));
    EXPECT_TRUE(log.Has(Level::Error, "[unlock_skill_slot] _numberSubUsages dosen't contain 7"));
    EXPECT_TRUE(log.Has(Level::Error, "can't find usage Resurrect"));
    EXPECT_EQ(log.Lines().size(), 4u);
}

TEST_F(Shops, StartSettingsHaveHeroesTaxesAndCatalogues) {
    const auto init = InitDescriptor::Parse(R"(<initData>
        <character class="ARCHER"><equips><equip id="9"/></equips>
          <skills><skill id="11" equipIndex="2"/><skill id="12"/><skill id="13" equipIndex="4"/></skills></character>
        <taxes><tax country="kr" value="0.1"/><tax value="9"/></taxes>
        <crystalShop platform="ANDROID" currency="USD"/>
        <crystalShop platform="ANDROID" currency="KRW" label="CRYSTALS"><tier id="pack_1" price="1.99" event="1"/></crystalShop>
        <goldShop currency="CRYSTAL"/></initData>)");
    EXPECT_EQ(init._heroes.at(0)._class, ActorClass::ARCHER);
    EXPECT_THAT(init._heroes[0]._skills, ElementsAre(11, 12, 13));
    // Four places, with -1 where nothing is equipped. Skill 11 goes to place 2, 12 names no place,
    // and 13 asks for 4, past the last one; those two are learned but not equipped.
    EXPECT_THAT(init._heroes[0]._equipSkills, ElementsAre(-1, -1, 11, -1));
    // The tax without a country is dropped.
    EXPECT_EQ(init._taxes, (OrderedMap<std::string, float>{{"kr", 0.1f}}));

    const Shop* won = init.FindCrystalShop(Shop::PlatformType::ANDROID, Shop::CurrencyType::KRW);
    // Platform and currency must both match, so the USD shop before it is passed over.
    ASSERT_EQ(won, &init._crystalShops[1]);
    EXPECT_EQ(won->_tiers.at(0)._id, "pack_1");
    EXPECT_EQ(init.FindCrystalShop(Shop::PlatformType::IOS, Shop::CurrencyType::KRW), nullptr);
    // This shop names no platform and is found under ALL.
    EXPECT_EQ(init.FindGoldShop(Shop::PlatformType::ALL), &init._goldShops[0]);

    // A country listed twice is refused, not overwritten.
    EXPECT_THROW(InitDescriptor::Parse("<i><taxes><a country='kr'/><b country='kr'/></taxes></i>"), DataError);
}

}  // namespace shop_test
