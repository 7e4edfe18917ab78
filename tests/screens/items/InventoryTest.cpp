/*
 * Plays through the bag and the hero's sheet by taps and compares what the screen shows with what
 * the player's bags hold and, through ExpectServerAgrees, with what the server holds. A test gives
 * its items first, so the order of the gifts decides which cell holds what. Using, sorting,
 * selling and dropping then move things, and later steps rely on where they ended up. HeroSheet
 * builds on Inventory because one of its tests dresses the hero in the bag before it reads the
 * numbers.
 */
#include <nlohmann/json.hpp>

#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/Prices.h"
#include "engine/draw/Model.h"
#include "screens/character/hud/CharacterPopup.h"
#include "screens/items/AtTheBags.h"
#include "stage/Stage.h"
#include "stage/StageInstance.h"
#include "support/Tables.h"
#include "units/Prop.h"
#include "units/Unit.h"

namespace inventory_test {

using IdList = std::vector<int>;

class Inventory : public AtTheBags {
protected:
    // A place on the panel with nothing in it has a null item and counts as 0, which matches the
    // way Ids reports an empty slot.
    int Worn(const std::string& part, const std::string& panel = "EquipmentPanel") {
        const auto item = Bag(panel + "/Slots/" + part).Get<ItemSlotUI>()->Item();
        return item ? item->Desc()->_id : 0;
    }
    // A long press opens the sheet even while things are being chosen, when a tap would change the
    // choice instead. The sheet is closed again so that the bag lies on top for the next step.
    void Lock(int cell) {
        Hold(Cell(cell).Path());
        Settle();
        Press(Sheet("ItemInfoBar/BtnLock"));
        Press(Sheet("CloseButton"));
    }
    engine::Object& SortButton() { return Bag("InventoryBackground/SortButton"); }

    const std::string ASKS_ABOUT_MANY = "ItemMultiSellPopup(Clone)";
};

TEST_F(Inventory, KeepsThePageOfEachTabAndMarksWhatIsNew) {
    Give(Type::EQUIPPABLE, KNIFE).SetIsNew(true);
    Give(Type::MATERIAL, NAILS, 5).SetIsNew(true);
    Open();
    EXPECT_EQ(TextOf(Bag("PageLabel")), "1/4");
    EXPECT_TRUE(Cell(0).Part("Icon/NewIcon").Active());
    EXPECT_FALSE(Tab(3).Part("NewIcon").Active());
    EXPECT_FALSE(Bag("Expand").Active());

    // Two steps lead to the third page, which is cut short: cells 0 to 9 are there and cell 10 is
    // hidden. This is also where the button for more room shows up.
    for (int i = 0; i < 2; ++i) Press(Bag("ForwardButton"));
    EXPECT_TRUE(Cell(9).Active());
    EXPECT_FALSE(Cell(10).Active());
    EXPECT_TRUE(Bag("Expand").Active());
    Look("bag-short-page");
    Press(Tab(2));
    EXPECT_EQ(TextOf(Bag("PageLabel")), "1/4");
    // The second tab opened on its own first page, and coming back to the first tab finds the
    // third page again. The page is thus kept per tab, and below it also outlives closing the bag.
    Press(Tab(1));
    EXPECT_EQ(TextOf(Bag("PageLabel")), "3/4");

    Press(Bag("CloseButton"));
    EXPECT_FALSE(player.Current()->BaseInstance()->Host().Active());
    Open();
    EXPECT_EQ(TextOf(Bag("PageLabel")), "3/4");
    EXPECT_FALSE(Tab(1).Part("NewIcon").Active()) << "it has been seen";
    // The bag was closed with the first tab in front, and that tab lost its mark. The second was
    // opened in between and still has its own.
    EXPECT_TRUE(Tab(2).Part("NewIcon").Active());
}

TEST_F(Inventory, GrowsForCrystalsUpToTenPages) {
    Earn({.crystal = 30 - 1});
    Open();
    const auto expand = [&] {
        while (!Bag("Expand").Active()) Press(Bag("ForwardButton"));
        Press(Bag("Expand"));
        Confirm();
    };
    for (int i = 0; i < 7; ++i) expand();
    EXPECT_EQ(player.UseBag().MaxSlotNumber(), 145);
    EXPECT_EQ(InventoryPopup::Shared()->PageCount(), 10);
    EXPECT_EQ(player.Crystal(), 9);
    // The eighth step is refused with 9 crystals and goes through with 10, so it costs exactly 10.
    // It takes the bag from 145 slots to 160.
    expand();
    EXPECT_EQ(player.UseBag().MaxSlotNumber(), 145) << "a crystal is missing";
    // Clears away whatever the refusal left open, so that the next attempt starts from a bag
    // opened afresh.
    manager->CloseAllPopup();
    Earn({.crystal = 1});
    Open();
    expand();
    EXPECT_EQ(player.UseBag().MaxSlotNumber(), 160);
    for (int page = 0; page < InventoryPopup::Shared()->PageCount(); ++page) {
        EXPECT_FALSE(Bag("Expand").Active()) << "there are no larger bags";
        Press(Bag("ForwardButton"));
    }
    ExpectServerAgrees();
}

TEST_F(Inventory, DressesTheHeroAndFreesTheHandsThatAreNeeded) {
    for (const int id : {SHIELD, SPADE, RING, RING, SWORD_OF_LEVEL_6}) Give(Type::EQUIPPABLE, id);
    const Unit& hero = *player.Current()->Instance();
    const float bare = hero.GetValue(ActorParameterType::Defense);
    Open();
    // The hero already holds a knife, so the shield and the two rings leave cells 0, 2 and 3
    // empty. The spade stays in cell 1 and the sword in cell 4.
    for (const int cell : {0, 2, 3}) UseFrom(cell);
    EXPECT_EQ((IdList{Worn("R_HAND"), Worn("L_HAND"), Worn("L_FINGER"), Worn("R_FINGER")}),
              (IdList{KNIFE, SHIELD, RING, RING}));
    EXPECT_GT(hero.GetValue(ActorParameterType::Defense), bare);
    Look("bag-dressed");

    UseFrom(4);
    EXPECT_TRUE(Says("CANNOT_EQUIP_LIMIT_LEVEL"));
    // The spade needs both hands. The knife takes the cell the spade came from, 1, and the shield
    // goes to the first free one, 0, so the bag reads shield, knife, nothing.
    UseFrom(1);
    EXPECT_EQ((IdList{Worn("R_HAND"), Worn("L_HAND")}), (IdList{SPADE, 0}));
    EXPECT_EQ(Ids(player.DefaultBag(), 3), (IdList{SHIELD, KNIFE, 0}));
    ExpectServerAgrees();

    // The same the other way round: the shield pushes the spade out of both hands and into cell 0.
    // The right hand stays empty, as the knife does not come back by itself.
    UseFrom(0);
    EXPECT_EQ((IdList{Worn("R_HAND"), Worn("L_HAND")}), (IdList{0, SHIELD}));
    EXPECT_TRUE(Bag("EquipmentPanel/Slots/R_HAND/Deco").Active());
    Press(Bag("EquipmentPanel/Slots/L_HAND"));
    EXPECT_FALSE(Offered(Sheet("DeleteButton")));
    // For a thing that is worn the same button takes it off. Cells 0 and 1 are filled by now, so
    // the shield lands in cell 2.
    Press(Sheet("UseButton"));
    EXPECT_EQ(Ids(player.DefaultBag(), 3), (IdList{SPADE, KNIFE, SHIELD}));
    EXPECT_TRUE(Cell(2).Get<ItemSlotUI>()->IsAssigned());
    ExpectServerAgrees();
}

TEST_F(Inventory, LeavesOnTheHeroWhatAFullBagCannotTake) {
    for (const int id : {SHIELD, SPADE}) Give(Type::EQUIPPABLE, id);
    Open();
    UseFrom(0);
    // Wearing the shield has freed a cell, so hats are added until the bag takes no more. A fixed
    // number of them would depend on the size of the bag.
    while (player.CanAddItem(Type::EQUIPPABLE, 0, 1))
        player.AddItem(InventoryManager::MakeNewItem(Type::EQUIPPABLE, HAT), 1, false);
    // The spade would free one cell but send back two things, the knife and the shield, and taking
    // off the shield needs a cell where there is none. Both have to be refused as a whole, with
    // nothing half undressed.
    for (engine::Object* cell : {&Cell(1), &Bag("EquipmentPanel/Slots/L_HAND")}) {
        Press(*cell);
        Press(Sheet("UseButton"));
        EXPECT_TRUE(Says("INVENTORY_IS_FULL"));
        EXPECT_EQ((IdList{Worn("R_HAND"), Worn("L_HAND")}), (IdList{KNIFE, SHIELD}));
        Press(Sheet("CloseButton"));
        // Without the wait, a note still standing from the first refusal could satisfy the check
        // of the second.
        Pass(3);
    }
}

TEST_F(Inventory, HasCostumesOnTheirOwnPanelAndFollowsTheHero) {
    Give(Type::AVATAR, FROG_HAT);
    Open();
    EXPECT_FALSE(Bag("EquipmentPanel/ChangeButton").Active()) << "the archer is yet to be met";
    Press(Tab(4));
    UseFrom(0);
    EXPECT_EQ(Worn("HEAD", "AvatarPanel"), FROG_HAT);
    EXPECT_FALSE(Bag("EquipmentPanel").Active());
    EXPECT_FALSE(Bag("AvatarPanel/Slots/NECK").Active());
    Look("bag-costumes");
    ExpectServerAgrees();

    // Taken before the change of hero, because Current() leads to the other one afterwards and the
    // first one's model could no longer be checked through it.
    const Unit& fighter = *player.Current()->BaseInstance();
    // The button is hidden while there is no second hero to change to, so the test brings it up by
    // hand.
    Bag("AvatarPanel/ChangeButton").SetActive(true);
    Press(Bag("AvatarPanel/ChangeButton"));
    EXPECT_EQ(Worn("HEAD", "AvatarPanel"), 0);
    EXPECT_FALSE(fighter.Host().Active());
    EXPECT_TRUE(player.Current()->BaseInstance()->Host().Active());
    Look("bag-archer");
}

TEST_F(Inventory, HidesAndShowsACapeThatIsWorn) {
    constexpr int CAPE = 2411;
    Earn({.exp = 3000});
    Give(Type::EQUIPPABLE, CAPE);
    Open();
    // Counts the models below the hero, so that the cape can be noticed by the difference alone,
    // whatever else the hero is made of.
    const auto models = [&] {
        return player.Current()->BaseInstance()->Host().GetAllInChildren<engine::Model>(false).size();
    };
    const auto without = models();
    UseFrom(0);
    ASSERT_EQ(models(), without + 1);
    Press(Bag("EquipmentPanel/Slots/CAPE"));
    // The sheet stays open between the two presses: the first takes the cape's model away and the
    // second brings it back, while the cape is worn throughout.
    for (const auto shown : {without, without + 1}) {
        Press(*manager->ItemPopup()->FindBelow("BtnVisible"));
        EXPECT_EQ(models(), shown);
    }
}

TEST_F(Inventory, SortsOnlyWhenTheServerAgrees) {
    for (const int id : {KNIFE, PRECIOUS_COAT}) Give(Type::EQUIPPABLE, id);
    Open();
    // Spoils one answer: the first sort comes back as failed and must leave the order alone, while
    // the second press gets a proper answer and puts the coat before the knife.
    server.Cause({.message = "inven_sync", .change = {{"is_success", false}}});
    Press(SortButton());
    EXPECT_EQ(Ids(player.DefaultBag(), 2), (IdList{KNIFE, PRECIOUS_COAT}));
    Press(SortButton());
    EXPECT_EQ(Ids(player.DefaultBag(), 2), (IdList{PRECIOUS_COAT, KNIFE}));
    // The cell must still point at the first slot of the bag after the sort, or a tap on it would
    // reach some other thing than the one it shows.
    EXPECT_EQ(Cell(0).Get<ItemSlotUI>()->Slot(), player.DefaultBag().GetSlot(0));
    ExpectServerAgrees();
}

TEST_F(Inventory, ThrowsAwayWhatWasChosenUnlessItWasLockedSince) {
    for (const int id : {KNIFE, SHIELD, HAT}) Give(Type::EQUIPPABLE, id);
    Open();
    Press(Bag("DropButton"));
    for (const int cell : {0, 1}) Press(Cell(cell));
    EXPECT_FALSE(SortButton().Active()) << "it would move other things under the marks";
    // Another tab is tried while things are being chosen. The shield has to be under cell 1 still,
    // since Lock goes there next.
    Press(Tab(2));
    Look("bag-dropping");
    // Hold goes by path and not by object, so the cell gets a name of its own; otherwise the path
    // might lead to a neighbour.
    Cell(1).SetName("Second");
    Lock(1);
    Press(Bag("DropButton"));
    Look("bag-drop-question");
    // Knife and shield were both chosen, but the shield was locked after that. The lock is
    // respected at the moment of dropping, so just the knife goes.
    Confirm(ASKS_ABOUT_MANY);
    EXPECT_EQ(Ids(player.DefaultBag(), 3), (IdList{0, SHIELD, HAT}));
    EXPECT_FALSE(Bag("DropButton/Overlay").Active());
    ExpectServerAgrees();
}

TEST_F(Inventory, SellsWhatWasChosenOrAllUpToARarityButNoGems) {
    Give(Type::EQUIPPABLE, KNIFE);
    Give(Type::EQUIPPABLE, SPADE);
    GiveWithGem();
    Give(Type::EQUIPPABLE, PRECIOUS_COAT);
    // Read after GiveWithGem, which changes the gold itself.
    const int gold = player.Gold();
    Open(Mode::TRADE_SELL);
    EXPECT_FALSE(Bag("DropButton").Active());
    engine::Object& sell = Bag("ShopInventoryPanel/SellButton");
    // The first press starts the choosing and the second, further down, asks whether to sell what
    // was chosen.
    Press(sell);
    Press(Cell(0));
    EXPECT_EQ(TextOf(Bag("ShopInventoryPanel/TotalValue/GoldLabel")), "12");
    Press(sell);
    Confirm(ASKS_ABOUT_MANY);
    EXPECT_EQ(player.Gold(), gold + 12);
    EXPECT_FALSE(sell.Part("Overlay").Active());

    Press(sell);
    Press(Bag("ShopInventoryPanel/TotalValue/AllSell"));
    manager->UIRoot()->Part("ItemRaritySellPopup(Clone)").Send("OnClickLeftArrow");  // up to rare ones
    Confirm("ItemRaritySellPopup(Clone)");
    // The knife went for 12 by hand and the spade now goes for 16, which makes 28 in all. The
    // knife with the gem and the precious coat stay where they were.
    EXPECT_EQ(Ids(player.DefaultBag(), 4), (IdList{0, 0, SOCKETED_KNIFE, PRECIOUS_COAT}));
    EXPECT_EQ(player.Gold(), gold + 12 + 16);
    ExpectServerAgrees();
}

TEST_F(Inventory, SellsTheOthersWhenTheServerDoesNotKnowOneOfThem) {
    // The server loses the hat from its table while the player's side still knows it, so the two
    // disagree about that one item.
    server.ChangeTables({{"equippableItem", Without<EquippableItemDescriptor>("equippableItem", {HAT})}});
    for (const int id : {KNIFE, HAT}) Give(Type::EQUIPPABLE, id);
    const int gold = player.Gold();
    Open(Mode::TRADE_SELL);
    engine::Object& sell = Bag("ShopInventoryPanel/SellButton");
    // First the knife and the hat are sold together, then the hat alone. The knife brings 12 once,
    // the hat stays both times, and the choosing ends even when nothing could be sold, so the
    // second round can start with the same press.
    for (const IdList& cells : {IdList{0, 1}, IdList{1}}) {
        Press(sell);
        for (const int cell : cells) Press(Cell(cell));
        Press(sell);
        Confirm(ASKS_ABOUT_MANY);
        EXPECT_EQ(Ids(player.DefaultBag(), 2), (IdList{0, HAT}));
        EXPECT_EQ(player.Gold(), gold + 12);
        EXPECT_FALSE(sell.Part("Overlay").Active());
    }
    // The hat exists on the player's side alone and would count as a difference, so it is thrown
    // away before the comparison.
    player.Inven().DropItems({{player.DefaultBag().GetSlot(1), 1}});
    ExpectServerAgrees();
}

TEST_F(Inventory, ShowsWhatIsEnhancedAndSellsItOnlyAfterAWarning) {
    ItemSlot& knife = Give(Type::EQUIPPABLE, KNIFE);
    Piece(knife).SetupEnhancement(6);
    Open(Mode::TRADE_SELL);
    EXPECT_EQ(TextOf(Cell(0).Part("Icon/CountLabel")), "+6");
    Look("bag-enhanced");
    const auto sellByRarity = [&] {
        Press(Bag("ShopInventoryPanel/TotalValue/AllSell"));
        Confirm("ItemRaritySellPopup(Clone)");
    };
    Press(Bag("ShopInventoryPanel/SellButton"));
    sellByRarity();
    // Declining the warning keeps the knife and does not end the choosing, which is why the sale
    // can be tried again without another press on the sell button.
    Press(manager->UIRoot()->Part("AlertPopup(Clone)/Background/CancelButton"));
    EXPECT_FALSE(knife.IsEmpty());
    sellByRarity();
    Confirm();
    EXPECT_TRUE(knife.IsEmpty());
}

TEST_F(Inventory, HandsWhatIsPickedToTheWorkshops) {
    Open();
    // Leaves the bag on its second tab. The workshop must not come back to it, as the knife has to
    // be found in cell 0.
    Press(Tab(2));
    Press(Bag("CloseButton"));
    const ItemSlot& knife = Give(Type::EQUIPPABLE, SOCKETED_KNIFE);
    Open(Mode::SPINEL_ENCHANT);
    EXPECT_FALSE(Tab(2).Active());
    EXPECT_FALSE(SortButton().Active());
    Look("bag-for-gems");
    UseFrom(0);
    EXPECT_TRUE(manager->IsTopModal(manager->UIRoot()->Find("SpinelPopup(Clone)")));
    EXPECT_FALSE(SheetIsOpen());
    manager->CloseAllPopup();

    // At 7 there is no further step, so the knife in the bag is turned down, while the one in the
    // hero's hand is still accepted.
    Piece(knife).SetupEnhancement(7);
    Open(Mode::ITEM_ENHANCE);
    UseFrom(0);
    EXPECT_TRUE(Says("NO_MORE_ENHANCE"));
    Press(Bag("EquipmentPanel/Slots/R_HAND"));
    Press(Sheet("UseButton"));
    EXPECT_TRUE(manager->IsTopModal(manager->UIRoot()->Find("ItemEnhancePopup(Clone)")));
}

TEST_F(Inventory, OpensInADungeonWhereNothingIsPickedUpIntoBagsThatAreBeingSorted) {
    for (const int id : {KNIFE, PRECIOUS_COAT}) Give(Type::EQUIPPABLE, id);
    // The place has to be set before the event is sent, because the stage is built from it.
    manager->SetSetupJson(StageInstance::MakeSetupJson({.spotId = 1101, .levelId = 10, .floorId = 1}));
    manager->State().SendEvent("ENTER_STAGE");
    Pass(3);
    Settle();
    manager->CloseAllPopup();
    StageInstance& floor = *dynamic_cast<Stage&>(*manager->CurrentScene()).CurrentStageInstance();
    Unit& hero = *floor.Player();
    // The hat lies on the hero's own cell, so it can be picked up without a walk.
    Prop& hat = *floor.AddItemProp(Type::EQUIPPABLE, HAT, 1, hero.Cell().x, hero.Cell().y, Direction::NONE, 1);
    const auto fromMenu = [&](const char* entry) {
        Press(*manager->UIRoot()->FindBelow("MenuButton"));
        Press(manager->UIRoot()->FindBelow("MenuButton")->Parent()->Part(std::string("Buttons/") + entry));
    };
    fromMenu("CharacterButton");
    Look("hero-in-dungeon");
    Press(manager->CharacterPopup()->Part("Background/CloseButton"));
    fromMenu("InventoryButton");
    Look("bag-in-dungeon");

    // Press would let the sort finish before the hat is touched. Calling the button directly keeps
    // the request on its way.
    SortButton().Get<ui::Button>()->OnClick();  // and no frame passes
    ASSERT_TRUE(player.Inven().IsSorting());
    // The first touch comes during the sort and must do nothing; the second comes after it and
    // works. One hat in the third slot shows both, and that the sorted order was not disturbed.
    hat.Interact(&hero);
    Settle();
    hat.Interact(&hero);
    EXPECT_EQ(Ids(player.DefaultBag(), 4), (IdList{PRECIOUS_COAT, KNIFE, HAT, 0}));
    ExpectServerAgrees();
}

class HeroSheet : public Inventory {
protected:
    engine::Object& Hero(const std::string& path) { return manager->CharacterPopup()->Part("Background/" + path); }
    std::string Value(const std::string& row) { return TextOf(Hero("Parameters/" + row + "Value")); }
};

TEST_F(HeroSheet, TellsApartWhatIsWornAndWhatElseChangesANumber) {
    using enum ActorParameterType;
    for (const char* numbers : {"Defense+4;", "Defense+6;"})
        Piece(Give(Type::EQUIPPABLE, RING)).SetupInfluences(numbers);
    Piece(Give(Type::EQUIPPABLE, KNIFE)).SetupInfluences("AttackMin+4;AttackMax+4;");
    // Empties the passives of the two rings and the knife, so that the numbers written above are
    // all they add.
    for (int i = 0; i < 3; ++i) Piece(*player.DefaultBag().GetSlot(i)).SetupPassives(Json::object());
    Open();
    for (const int cell : {0, 1, 2}) UseFrom(cell);
    Press(Bag("CloseButton"));
    ActorParameter& numbers = *player.Current()->Instance()->Parameter();
    // The number under everything else, cut to a whole one, plus what the test expects on top.
    const auto base = [&](ActorParameterType type, int more) {
        return std::to_string(static_cast<int>(numbers.GetBaseValue(type)) + more);
    };
    // These come from no item, so they are what the sheet puts in brackets. Defense gets 4 + 6
    // from the rings and 5 from here: 15 in all, with (+5) beside it. Restoration gets 1.7, which
    // is shown as 2.
    for (const auto& change :
         Influence::CreateListFromString("Defense+5;MaxHp-3;AttackMax+6;Critical+10;Restoration+1.7"))
        numbers.AddInfluence(change);

    CharacterPopup::Open();
    Settle();
    EXPECT_EQ(Value("Defense"), base(Defense, 15) + "(+5)");
    EXPECT_EQ(Value("MaxHp"), base(MaxHp, -3) + "(-3)");
    EXPECT_EQ(Value("Restoration"), base(Restoration, 2) + "(+2)") << "so much comes back each turn";
    // The range has no brackets: the lower end has 4 from the knife, the upper end 4 from the
    // knife and 6 from the list.
    EXPECT_EQ(Value("Attack"), base(AttackMin, 4) + "~" + base(AttackMax, 4 + 6));
    EXPECT_EQ(Value("Critical"), base(Critical, 10) + "(+10) [" + base(Critical, 10) + "%]");
    EXPECT_EQ(Value("Exp"), "0 / " + std::to_string(player.NextLevelExp()));
    Look("hero");
    Press(Hero("DetailButton"));
    Look("hero-detail");

    Press(Hero("EquipmentPanel/Slots/L_FINGER"));
    EXPECT_FALSE(Sheet("UseButton").Active()) << "here things are only looked at";
}

TEST_F(HeroSheet, ShowsTheAdventureLevelAtTheLastLevelAndTakesItsModelAlong) {
    player.SetLevel(economy::MAX_LEVEL);
    player.SetAdvExp(77);
    const engine::Object& model = player.Current()->BaseInstance()->Host();
    CharacterPopup::Open();
    Settle();
    EXPECT_EQ(TextOf(Hero("Parameters/LevelLabel")), engine::Localized("ADV_LEVEL"));
    // At the last level there is no next one to count towards, so the number stands alone, without
    // the slash.
    EXPECT_EQ(Value("Exp"), "77");
    EXPECT_TRUE(model.Active());
    Press(Hero("SkillButton"));
    EXPECT_FALSE(model.Active());

    manager->CloseAllPopup();
    CharacterPopup::Open();
    Settle();
    Press(Hero("InventoryButton"));
    // The bag takes the place of the hero's sheet and does not lie on top of it, yet the model has
    // to stay visible through the change.
    EXPECT_EQ(manager->PopupCount(), 1);
    EXPECT_TRUE(manager->InventoryPopup()->Active());
    EXPECT_TRUE(model.Active());
}

}  // namespace inventory_test
