/*
 * Tests two shops through their popups: the black market, whose rows sell once each, and the cash
 * shop with its tabs and pages. Both open the shared item sheet from a tapped row or card, pay
 * there and then compare purse, bag and marks with what was shown. Several tests change the data
 * tables or the server's answer before opening, because the popups must cope with odd data when
 * they fill their rows. Own sets the purse, and where a price matters it is read from the screen.
 */
#include "account/BlackMarket.h"
#include "account/items/SpinelItem.h"
#include "actors/actions/ActorActionMove.h"
#include "core/EventManager.h"
#include "data/economy/BlackMarketDescriptor.h"
#include "engine/ui/Layout.h"
#include "screens/character/Shopping.h"
#include "screens/character/shop/BlackMarketPopup.h"
#include "screens/character/shop/BlackMarketSlot.h"
#include "screens/character/shop/CashShopItemSlot.h"
#include "screens/character/shop/CashShopPopup.h"
#include "screens/items/bag/InventoryPopup.h"
#include "screens/items/sheet/ItemPopup.h"
#include "shell/OpenPopup.h"
#include "stage/Stage.h"
#include "stage/StageInstance.h"
#include "units/Unit.h"

using engine::Localized;

namespace shop_goods_test {

const std::string BUY = "ItemPopup/Background/UseButton";
const std::string MARKET = "BlackMarketPopup(Clone)/Background/", CASH = "CashShopPopup(Clone)/Background/";

class BlackMarket : public Shopping {
protected:
    static constexpr int ID = 1001, FOR_GOLD = 0, FOR_CRYSTALS = 4;  // rows, as long as they show their first goods

    // Popups are closed first, so calling this again closes the old market and opens a new one.
    // The popup is opened by the callback of the request, after the server's answer.
    void Open() {
        manager->CloseAllPopup();
        ::BlackMarket::Instance().SendToBlackMarketOpen({0, 0, 0, 0, 0}, false,
                                                        [] { OpenPopup<BlackMarketPopup>("BlackMarketPopup", ID); });
        Settle();
    }
    BlackMarketSlot& Row(int index) { return *At(MARKET + "ScrollView/Grid").Child(index)->Get<BlackMarketSlot>(); }
    bool Sold(int index) { return Row(index).Part("PurchaseDone").Active(); }
    void Buy(int index) {
        Tap(Row(index).Host());
        Settle();
        // The sheet must ask the same price as the row, checked before paying.
        EXPECT_EQ(TextAt("ItemPopup/Background/PriceInfo/PriceLabel"), Row(index).Cost().Text());
        Press(BUY);
    }
};

TEST_F(BlackMarket, SellsEachRowOnce) {
    int refreshes = 0;
    EventManager::Instance().AddEventListener(InventoryPopup::REFRESH_ITEM_SLOT, [&] { ++refreshes; });
    Open();
    const int gold = Row(FOR_GOLD).Cost().amount, crystals = Row(FOR_CRYSTALS).Cost().amount;
    // One short of each price, so both purchases must fail at the nearest possible miss and leave
    // a note.
    Own(gold - 1, crystals - 1);
    Buy(FOR_GOLD);
    EXPECT_EQ(Note(), Localized("NOT_ENOUGH_GOLD"));
    Buy(FOR_CRYSTALS);
    EXPECT_EQ(Note(), Localized("NOT_ENOUGH_CRYSTAL"));

    // Now exactly enough for both, so a sum of zero further down proves that each price was taken
    // in full and once.
    Own(gold, crystals);
    Buy(FOR_GOLD);
    EXPECT_TRUE(Sold(FOR_GOLD));
    Buy(FOR_CRYSTALS);
    EXPECT_EQ(player.Crystal(), crystals) << "not without a second yes";
    Confirm();
    EXPECT_EQ(player.Gold() + player.Crystal(), 0);
    // A sold row no longer opens its sheet, so the market stays the only popup.
    Tap(Row(FOR_GOLD).Host());
    EXPECT_EQ(manager->PopupCount(), 1);
    Pass(3);
    Look("black_market");

    refreshes = 0;
    Open();
    EXPECT_EQ(refreshes, 1) << "the bags are read again when it closes";
    EXPECT_TRUE(Sold(FOR_GOLD) && Sold(FOR_CRYSTALS) && !Sold(1));
    ExpectServerAgrees();
}

TEST_F(BlackMarket, SellsWhatItsSheetHasShown) {
    // Joins the level limit and the first two lines of the sheet into one text, so that two sheets
    // can be compared at once.
    const auto onSheet = [this] {
        std::string text = TextAt("ItemPopup/Background/ItemInfoBar/LimitLevelLabel");
        for (const int line : {0, 1})
            text += ReadLabel(At("ItemPopup/Background/ScrollView/Grid").Child(line)->Part("Label"));
        return text;
    };
    std::string shown[2];
    // The market is opened anew for each reading. Equal texts show that the goods keep their
    // values from one opening to the next.
    for (std::string& text : shown) {
        Open();
        Finger::Down(Finger::MiddleOf(Row(FOR_CRYSTALS).Part("ItemSlot")));
        Finger::Up();
        Settle();
        text = onSheet();
    }
    EXPECT_EQ(shown[0], shown[1]);

    // The sheet of the second round is still open, and this purchase is made from it.
    Own(0, 100);
    Press(BUY);
    Confirm();
    const auto isGem = [](const auto& slot) { return std::dynamic_pointer_cast<SpinelItem>(slot->Item()) != nullptr; };
    const auto& bag = player.NormalBag().Slots();
    const auto bought = std::ranges::find_if(bag, isGem);
    // Must stop here when no gem is found, since the next line reads through the iterator.
    ASSERT_NE(bought, bag.end());
    // The bought gem is shown on the same kind of sheet, so onSheet can read it by the same paths
    // and compare it with what was offered.
    ItemPopup::Open()->Setup((*bought)->Item(), ItemPopup::OpenMode::INFORMATION);
    EXPECT_EQ(onSheet(), shown[0]);
    ExpectServerAgrees();
}

TEST_F(BlackMarket, OpensWhenTheHeroStepsUpToTheSmuggler) {
    // The setup has to be in place before the event, which starts the change to the stage.
    manager->SetSetupJson(StageInstance::MakeSetupJson({.spotId = 3001, .levelId = 1, .floorId = 1}));
    manager->State().SendEvent("ENTER_STAGE");
    ASSERT_TRUE(Until([&] { return player.DungeonId() == 3001; }));
    Pass(3);
    StageInstance& floor = *static_cast<Stage*>(manager->CurrentScene())->CurrentStageInstance();
    Unit& hero = *floor.Player();
    // The prop stands two cells ahead and the hero takes one step: from y 5 he goes to 6, next to
    // the prop at 7. The market must open by that step alone, without any use of the prop.
    ASSERT_TRUE(floor.AddProp({.id = 100200102, .x = hero.x(), .y = hero.y() + 2}));
    const auto step = std::make_shared<ActorActionMove>(&hero);
    step->Setup(Direction::TOP);
    ASSERT_TRUE(floor.PlayerInput(step));
    ASSERT_TRUE(Until([&] { return Shown("BlackMarketPopup(Clone)"); }));
    Settle();
    EXPECT_TRUE(Shown("ResourceOverlay"));
    Look("smuggler");

    Press(MARKET + "CloseButton");
    Pass(1);
    EXPECT_EQ(manager->PopupCount(), 0);
    EXPECT_FALSE(Shown("ResourceOverlay"));
}

TEST_F(BlackMarket, HasOtherWaresTwice) {
    Own(10'000);
    Open();
    Buy(FOR_GOLD);
    // A double tap must use up just one of the two refreshes, so the button has to be there still.
    // The new wares also clear the sold mark.
    TapTwice(At(MARKET + "RefreshButton"));
    EXPECT_FALSE(Sold(FOR_GOLD));
    EXPECT_TRUE(Shown(MARKET + "RefreshButton")) << "once by a double tap";
    Press(MARKET + "RefreshButton");
    EXPECT_FALSE(Shown(MARKET + "RefreshButton"));
    // Opening the market again doesn't bring the spent refreshes back.
    Open();
    EXPECT_FALSE(Shown(MARKET + "RefreshButton"));
}

TEST_F(BlackMarket, BearsNumbersThatNameNoGoods) {
    auto& slots = Edit(*tables.FindBlackMarket(ID))._slots;
    // The third row has no goods at all, so no number could pick one and the row must stay hidden.
    slots[2]._items.clear();
    // The answer names -1 and 99, which lie outside the lists, and has three numbers for five
    // rows. Rows 0, 1, 3 and 4 must still show something from their own lists; the addresses are
    // compared, so an equal item from elsewhere doesn't count.
    server.Cause({.message = "blackmarket_open", .change = {{"item_indices", {-1, 99, 0}}}});
    Open();
    for (const int i : {0, 1, 3, 4})
        EXPECT_TRUE(std::ranges::any_of(slots[i]._items, [&](auto& good) { return &good == Row(i).MarketDesc(); }))
            << i;
    EXPECT_FALSE(Row(2).Host().Active());
}

class CashShop : public Shopping {
protected:
    void Open() {
        OpenPopup<CashShopPopup>("CashShopPopup");
        Settle();
    }
    std::vector<engine::Object*> Offers() { return At(CASH + "SingleItemGrid").Get<ui::Grid>()->GetChildList(); }
    std::string Page() { return TextAt(CASH + "Page/PageLabel"); }
};

TEST_F(CashShop, ShowsItsTabsPageByPage) {
    Open();
    Look("cash_shop");
    EXPECT_EQ(Offers().size(), 10u);
    // The tab has eleven offers, ten on the first page and one on the second. The second press
    // finds no further page, and pressing Tab1 leaves the page at 2/2.
    for (int i = 0; i < 2; ++i) Press(CASH + "Page/ForwardButton");
    Press(CASH + "Tab1");
    EXPECT_EQ(Page(), "2/2");
    EXPECT_EQ(Offers().size(), 1u);
    Press(CASH + "Tab2");
    EXPECT_EQ(Page(), "1/1");
    EXPECT_EQ(Offers().size(), 6u);
    Look("cash_shop_costumes");
    Press(CASH + "Tab3");
    EXPECT_EQ(Offers().size(), 5u);
    Look("cash_shop_bundles");

    auto& mixed = Edit(*tables.CashShopTabs().Find(CashShopTabDescriptor::TabType::COSTUME))._slotDescriptors[0];
    // Doubling the item turns one costume into an offer of two things, so five of the six cards
    // remain.
    mixed._itemDescriptors.push_back(mixed._itemDescriptors.front());
    Press(CASH + "Tab2");
    EXPECT_EQ(Offers().size(), 5u) << "an offer of several things can't be sold, and nothing stays behind in its cell";
}

TEST_F(CashShop, SellsEveryOfferAtThePriceOnItsCard) {
    Own(0, 1000);
    Open();
    for (engine::Object* offer : Offers()) {
        // The price is taken from the card before the purchase, so a card that shows one price and
        // charges another fails. The label must begin with a number, or stoi throws.
        const int left = player.Crystal() - std::stoi(offer->Part<ui::Label>("PriceLabel").Text());
        Tap(offer->Part("bg"));
        Settle();
        Press(BUY);
        if (Shown("AlertPopup(Clone)")) Confirm();
        EXPECT_EQ(player.Crystal(), left) << offer->Part<ui::Label>("NameLabel").Text();
    }
    ExpectServerAgrees();
}

TEST_F(CashShop, AnOfferHoldsOneItemAtLeastAndAStackAtMost) {
    // The first two offers must hold the same item, because the second one's price is reckoned
    // from the first one's stack size. A count of 0 becomes 1, and one above the stack is cut to
    // the stack. Without a price of its own the offer costs the item's crystals times the count: a
    // stack of 99 would give 7 times 99, or 693.
    auto& offers = Edit(*tables.CashShopTabs().Find(CashShopTabDescriptor::TabType::SPECIAL))._slotDescriptors;
    const ItemDescriptor& dust = *tables.FindItem(Type::MATERIAL, offers[0]._itemDescriptors[0].ItemId);
    Edit(dust)._crystal = 7;
    offers[0]._itemDescriptors[0].Count = 0;
    offers[1]._itemDescriptors[0].Count = dust._stackCount + 1;
    offers[1].SellPrice = 0;
    Open();
    EXPECT_EQ(Offers()[0]->Get<CashShopItemSlot>()->Slot()->Count(), 1);
    EXPECT_EQ(Offers()[1]->Part<ui::Label>("PriceLabel").Text(), std::to_string(7 * dust._stackCount));
}

}  // namespace shop_goods_test
