/*
 * Checks the popup that sells gold for crystals and crystals for real money. Gold is bought on the
 * spot and must match the server's books, while crystals are only asked of the device's store and
 * never credited here. Price texts are tested alone, without opening the popup.
 */
#include "screens/character/Shopping.h"
#include "screens/character/shop/InAppPopup.h"
#include "shell/native/DeviceServices.h"

using engine::Localized;

namespace shop_currency_test {

const std::string PACKS = "InAppPopup(Clone)/Background/";

class CurrencyShop : public Shopping {
protected:
    void Open(InAppPopup::ProductType page) {
        manager->ShowInAppPopup(page);
        Settle();
    }
};

TEST_F(CurrencyShop, SellsGoldForCrystalsAndLeadsOnWhenTheyRunOut) {
    // Twenty crystals are exactly the price of the second pack, so one purchase empties the purse
    // and the next press meets the case without crystals.
    Own(0, 20);
    Open(InAppPopup::GOLD);
    Look("gold");
    EXPECT_EQ(TextAt(PACKS + "btn_02/Label_name"), "2,000 gold");
    EXPECT_EQ(TextAt(PACKS + "btn_02/Bonus/Label_Bonus"), "+200 gold");
    EXPECT_TRUE(Shown(PACKS + "btn_05/event"));
    Press(PACKS + "btn_02");
    Confirm();
    EXPECT_EQ(player.Gold(), 2200);
    EXPECT_EQ(player.Crystal(), 0);
    Confirm();

    Press(PACKS + "btn_01");
    // The same popup turns to its crystal page; no second one is stacked on it.
    EXPECT_EQ(manager->PopupCount(), 1);
    EXPECT_EQ(TextAt(PACKS + "btn_01/Label_price"), "USD 0.99");
    EXPECT_FALSE(Shown(PACKS + "btn_01/Bonus"));
    EXPECT_EQ(TextAt(PACKS + "btn_02/Bonus/Label_Bonus"), "+10 crystals");
    Look("crystals");

    manager->CloseAllPopup();
    Settle();
    EXPECT_FALSE(Shown("inn_npc2(Clone)"));
    ExpectServerAgrees();
}

TEST_F(CurrencyShop, LeavesCrystalsToTheStoreOfTheDevice) {
    struct Till final : NativeGroup::Store {
        // Only notes the product id and reports no payment, so the crystals must stay as they
        // were.
        void Purchase(std::string_view productId) override { asked += productId; }
        std::string asked;
    };
    const int crystals = player.Crystal();
    Open(InAppPopup::CRYSTAL);
    Press(PACKS + "btn_03");
    EXPECT_EQ(Note(), Localized("NO_STORE_ON_DEVICE"));

    auto& store = NativeGroup::DeviceServices::Current().store = std::make_unique<Till>();
    Press(PACKS + "btn_04");
    EXPECT_EQ(static_cast<Till&>(*store).asked, "harrowfen.crystal.4");
    EXPECT_EQ(player.Crystal(), crystals);
}

TEST_F(CurrencyShop, WritesPricesWithTheirTax) {
    using enum ResourceShopDescriptor::CurrencyType;
    EXPECT_EQ(InAppPopup::PriceText(KRW, 1000, 0.1f), "1,100 won");
    EXPECT_EQ(InAppPopup::PriceText(KRW, 2.5f, 0), "2 won");
    EXPECT_EQ(InAppPopup::PriceText(USD, 5, 0), "USD 5");
    EXPECT_EQ(InAppPopup::PriceText(USD, 1, 0.1f), "USD 1.1");
    // Tax is added before rounding to cents: 49.99 times 1.19 is 59.4881, written as 59.49.
    EXPECT_EQ(InAppPopup::PriceText(USD, 49.99f, 0.19f), "USD 59.49");
    EXPECT_EQ(InAppPopup::PriceText(USD, 12345.67f, 0), "USD 12345.67");
    EXPECT_EQ(InAppPopup::PriceText(EUR, 5, 0), "");
}

}  // namespace shop_currency_test
