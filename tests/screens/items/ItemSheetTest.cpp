/*
 * Checks the item sheet as it is opened from the bag, from a shop and on its own: its lines of
 * numbers, its comparison with worn gear, and which buttons it offers. Pieces are built with given
 * numbers instead of rolled ones, so the expected lines can be written out exactly. Trades run
 * from a cell through the sheet to a count or confirm popup, and then the gold, the crystals and
 * the bag are checked. Several tests end by comparing the player with the server, because a change
 * on the device alone would otherwise pass.
 */
#include <nlohmann/json.hpp>

#include "account/items/SpinelItem.h"
#include "core/ResourceManager.h"
#include "data/store/TableManager.h"
#include "screens/items/AtTheBags.h"
#include "screens/items/bag/BagActions.h"
#include "screens/items/bag/ShopInventoryPopup.h"
#include "support/Tables.h"

namespace item_sheet_test {

using Lines = std::vector<std::string>;

class ItemSheet : public AtTheBags {
protected:
    // Builds a piece in memory without any request. The numbers come as "Name+value;" entries, so
    // a negative one is written "MaxHp+-2;".
    static std::shared_ptr<EquippableItem> Made(int id, const char* numbers, int enhanceLevel = 0) {
        auto item = std::make_shared<EquippableItem>(0, id);
        item->SetupInfluences(numbers);
        item->SetupEnhancement(enhanceLevel);
        return item;
    }
    // Dereferences what the table finds, so the id must exist for that type.
    static const ItemDescriptor& Record(Type type, int id) { return *TableManager::Instance().FindItem(type, id); }
    // Counts the grid's children from 0. On a piece of equipment the first one is a heading, so
    // its numbers begin at 1.
    std::string Line(int index) { return TextOf(Sheet("ScrollView/Grid").Child(index)->Part("Label")); }
    std::string Price() { return TextOf(Sheet("PriceInfo/PriceLabel")); }
    // Searches for the name instead of comparing the whole title, which can hold colour codes and
    // an enhancement level as well.
    bool Shows(int id, Type type = Type::EQUIPPABLE) {
        const std::string name = engine::Localized(Record(type, id).GetLocalNameKey());
        return TextOf(Sheet("ItemInfoBar/TitleLabel")).find(name) != std::string::npos;
    }
    // Zero presses confirm the count that the popup starts with.
    void Count(const std::string& button, int times) {
        for (int i = 0; i < times; ++i) Tap("ItemCountPopup/Background/" + button);
        Confirm("ItemCountPopup");
    }
    engine::Object& Goods(int index) { return *Bag("ShopInventoryPanel/Slots").Child(index); }
    // Each offer goes in with a count of 1, and Goods() then finds the offers by position. The
    // panel is given the bag's address, which is why `goods` belongs to the fixture: a local bag
    // would be gone when this method returns.
    void OpenShop(const std::vector<std::pair<Type, int>>& offers) {
        for (const auto& [type, id] : offers) goods.PutItemInto(InventoryManager::MakeNewItem(type, id), 1);
        InventoryPopup::Open(Mode::TRADE_SELL)->ShopPanel().Setup(&goods);
        Settle();
    }

    ItemBag goods{12};
};

TEST_F(ItemSheet, TellsTheNumbersOfAPiece) {
    const auto enhanced = Made(KNIFE, "AttackMin+10;AttackMax+20;", 7);
    // Cuts the bonus down to a whole number, as the sheet prints it. Index 0 belongs to the lowest
    // attack and 1 to the highest.
    const auto bonus = [&](int i) {
        return std::to_string(static_cast<int>(enhanced->EnhanceInfluences()[i]->_bendingValue));
    };
    // The lowest and highest attack share one line, each followed by its enhancement bonus in
    // colour. In the second case Defense comes first although the attack is named before it, so
    // the order of lines is the sheet's own.
    const std::pair<std::shared_ptr<EquippableItem>, std::string> cases[] = {
        {enhanced, "Attack 10([99D9EA]+" + bonus(0) + "[-])~20([99D9EA]+" + bonus(1) + "[-])"},
        {Made(KNIFE, "AttackMin+1;AttackMax+2;Defense+7;"), "Defense 7"},
        {Made(KNIFE, "Attack+5;"), "Attack [F12B11]+5[-]"},
        {Made(KNIFE, "MaxHp+-2;"), "Life [1175F1]-2[-]"}};
    ItemPopup& sheet = *ItemPopup::Open();
    for (const auto& [item, line] : cases) {
        sheet.Setup(item, Mode::NONE);
        EXPECT_EQ(Line(1), line);
    }
    EXPECT_EQ(Line(0), "What it does");
    // A table record has no rolled numbers, so the heading announces an example instead. In this
    // mode there is nothing to use, yet the preview still opens.
    sheet.Setup(Record(Type::EQUIPPABLE, SOCKETED_KNIFE), 1, Mode::NONE);
    EXPECT_TRUE(Line(1).starts_with("An example of what it does (options: ")) << Line(1);
    EXPECT_FALSE(Sheet("UseButton").Active());
    Settle();
    Press(Sheet("PreviewButton"));
    EXPECT_TRUE(manager->UIRoot()->Find("PreviewPopup(Clone)"));
}

TEST_F(ItemSheet, ComparesWithWhatIsWornInItsPlace) {
    // Puts the knife straight into equipment slot 4, the place that the knife and the spade are
    // compared with below.
    player.Current()->EquipBag().SetItem(4, Made(KNIFE, "AttackMin+4;AttackMax+9;Defense+8;"), 1);
    // Each line is the new value minus the worn one. For the spade that is 6 - 4 = +2, 8 - 9 = -1,
    // 0 - 8 = -8 and 1 - 0 = +1, in a fixed order whatever the order in the text. With nothing
    // worn in its place, the hat's whole 3 is a gain, and a piece for another class gets one line
    // in place of numbers.
    const std::pair<std::shared_ptr<EquippableItem>, Lines> cases[] = {
        {Made(KNIFE, "AttackMin+4;AttackMax+9;Defense+8;"), {"No difference"}},
        {Made(SPADE, "Dodge+1;AttackMin+6;AttackMax+8;"),
         {"Lowest attack [7796E7]+2[-]", engine::Localized("AttackMax") + " [A02E2E]-1[-]", "Defense [A02E2E]-8[-]",
          "Dodge [7796E7]+1[-]"}},
        {Made(HAT, "Defense+3;"), {"Defense [7796E7]+3[-]"}},
        {Made(BOW, "AttackMin+4;"), {"[A02E2E]" + engine::Localized("INVALID_CLASS") + "[-]"}}};
    for (const auto& [item, lines] : cases) EXPECT_EQ(ItemPopup::DiffStatus(*item), lines);
    // The same numbers with an enhancement must not count as equal.
    EXPECT_NE(ItemPopup::DiffStatus(*Made(KNIFE, "AttackMin+4;AttackMax+9;Defense+8;", 7)), Lines{"No difference"});

    // Of two rings, with the one that goes.
    Equipment& worn = player.Current()->EquipBag();
    // The slot is asked for again before each ring, since the first ring changes which one is due.
    for (const char* numbers : {"Defense+1;", "Defense+9;"})
        worn.SetItem(worn.SlotFor(Equipment::EquipPart::L_FINGER).Index(), Made(RING, numbers), 1);
    // 4 against the 9 of the second ring gives -5; against the first ring it would have been +3.
    EXPECT_EQ(ItemPopup::DiffStatus(*Made(RING, "Defense+4;")), Lines{"Defense [A02E2E]-5[-]"});
}

TEST_F(ItemSheet, ComparesOptionsToo) {
    // Defense is the same on every ring, so just the options can make a difference.
    const auto ring = [](const Json& options) {
        auto item = Made(RING, "Defense+1;");
        item->SetupPassives(options);
        return item;
    };
    Equipment& worn = player.Current()->EquipBag();
    worn.SetItem(worn.SlotFor(Equipment::EquipPart::L_FINGER).Index(), ring({{"1011", 1.08}}), 1);
    worn.SetItem(worn.SlotFor(Equipment::EquipPart::L_FINGER).Index(), ring({{"1011", 1.05}, {"1211", 1.13}}), 1);
    // Options are matched whatever their order, and a factor of 1.13 reads as +13%. An option
    // whose value changed is not netted: going from 1.05 to 1.07 shows as a gain of 7% and a loss
    // of 5%.
    const std::pair<Json, Lines> cases[] = {
        {{{"1211", 1.13}, {"1011", 1.05}}, {"No difference"}},
        {{{"1011", 1.05}}, {"[A02E2E]You lose: +13% gold[-]"}},
        {{{"1011", 1.07}, {"1211", 1.13}}, {"[7796E7]You gain: Attack +7%[-]", "[A02E2E]You lose: Attack +5%[-]"}}};
    for (const auto& [options, lines] : cases) EXPECT_EQ(ItemPopup::DiffStatus(*ring(options)), lines) << options;

    ItemPopup::Open()->Setup(ring({}), Mode::NONE);
    Settle();
    EXPECT_NE(Line(5).find(engine::Localized(Record(Type::EQUIPPABLE, RING).GetLocalNameKey())), std::string::npos)
        << "the piece that goes";
    Look("sheet-ring");
}

TEST_F(ItemSheet, OffersToUseWhatFitsTheHero) {
    constexpr int BOOT = 20002, LETTER = 24001, NEW_BOOK = 21003, HARD_BOOK = 21004, ARCHERS_BOOK = 21013;
    constexpr int OWN_BOOK = 21001, RECIPE = 231113, HARD_RECIPE = 231523;
    // Raises the hero's level far enough for the new book and the first recipe, but not up to the
    // 6 that the hard recipe asks for.
    Earn({.exp = TableManager::Instance().ExpSets().Get(3)});
    Open();
    Press(Tab(3));
    for (const auto& [type, id, fits] : {std::tuple(Type::USE, BOOT, false),  // it is there to be sold
                                         {Type::QUEST, LETTER, true},
                                         {Type::SKILL, NEW_BOOK, true},
                                         {Type::SKILL, HARD_BOOK, false},
                                         {Type::SKILL, ARCHERS_BOOK, false},
                                         {Type::RECIPE, RECIPE, true},
                                         {Type::RECIPE, HARD_RECIPE, false}}) {
        const int cell = Give(type, id).Index();
        // The item is given while the bag is already open, so its cell shows it only after this.
        InventoryPopup::Shared()->Sync();
        Press(Cell(cell));
        EXPECT_EQ(Offered(Sheet("UseButton")), fits) << id;
        Look("sheet-use-" + std::to_string(id));
        // A refusal for the level is explained in the sheet's first line.
        if (id == HARD_RECIPE) EXPECT_EQ(Line(0), "[A02E2E]Level needed 6[-]");
        Press(Sheet("CloseButton"));
    }

    // A book for a skill the hero already has is refused when used, and it must not be used up.
    const ItemSlot& book = Give(Type::SKILL, OWN_BOOK);
    InventoryPopup::Shared()->Sync();
    UseFrom(book.Index());
    EXPECT_TRUE(Says("HAS_SKILL"));
    EXPECT_FALSE(book.IsEmpty());
}

TEST_F(ItemSheet, NeverOffersToPartWithGemsOrWithWhatIsLocked) {
    const EquippableItem& knife = Piece(GiveWithGem());
    Give(Type::EQUIPPABLE, HAT);
    player.Current()->EquipBag().SetItem(4, Made(SPADE, "AttackMin+6;AttackMax+10;"), 1);
    Open();
    Press(Cell(0));
    EXPECT_EQ(TextOf(Sheet("ScrollView/Grid").Child(0)->Part("CostValue")),
              std::to_string(knife.Spinels()[0]->OptionCost()) + "/6");
    Look("sheet-equipment");
    // The first press locks the knife and the second unlocks it again, so it is the gem alone that
    // keeps Delete from being offered.
    for (int i = 0; i < 2; ++i) Press(Sheet("ItemInfoBar/BtnLock"));
    EXPECT_FALSE(Offered(Sheet("DeleteButton")));
    manager->CloseAllPopup();

    Open(Mode::TRADE_SELL);
    Press(Cell(0));
    // Pressing the button for a piece with a gem gives a message that names what is in it, instead
    // of selling.
    Press(Sheet("UseButton"));
    EXPECT_EQ(TextOf(manager->UIRoot()->Part("MessagePopup/Label")), GemsAreIn(knife));
    Press(Sheet("CloseButton"));
    // The hat holds no gem, so it can be sold until it is locked, and the open sheet has to follow
    // that change.
    Press(Cell(1));
    EXPECT_TRUE(Offered(Sheet("UseButton")));
    Press(Sheet("ItemInfoBar/BtnLock"));
    EXPECT_FALSE(Offered(Sheet("UseButton")));
    Look("sheet-locked");
}

TEST_F(ItemSheet, StepsThroughTheBagAndStaysAtItsEnds) {
    ItemBag& bag = player.DefaultBag();
    // Slots are set directly to leave gaps. Slots 3 and 14 lie on page 0, 16 and 29 on page 1.
    for (const auto& [slot, id] : {std::pair(3, KNIFE), {14, SHIELD}, {16, HAT}, {29, RING}})
        bag.SetItem(slot, InventoryManager::MakeNewItem(Type::EQUIPPABLE, id), 1);
    Open();
    Press(Cell(3));
    // Stepping skips the empty slots and turns the bag's page along with it. At the first and the
    // last item a further step stays put, hence the knife at the start and the ring twice.
    for (const auto& [way, id, page] : {std::tuple("Backward", KNIFE, 0),
                                        {"Forward", SHIELD, 0},
                                        {"Forward", HAT, 1},
                                        {"Forward", RING, 1},
                                        {"Forward", RING, 1},
                                        {"Backward", HAT, 1},
                                        {"Backward", SHIELD, 0}}) {
        Tap(Sheet(std::string("PageButtons/") + way + "Button"));
        EXPECT_TRUE(Shows(id)) << way << " to " << id;
        EXPECT_EQ(InventoryPopup::Shared()->PageIndex(), page);
    }
}

TEST_F(ItemSheet, MountsTheGemThatItShowsAfterStepping) {
    for (const int id : {GARNET, GARNET + 1}) Give(Type::SPINEL, id);
    Open();
    Press(Tab(2));
    std::vector<int> mounted;
    for (const int i : {0, 1}) {
        // Each cell carries its own mode and callback, and the sheet must take both from the cell
        // it has stepped to. If it kept those of the cell that opened it, the list below would
        // hold 0 and the wrong gem would be mounted.
        Cell(i).Get<ItemSlotUI>()->ForcedOpenMode = Mode::SPINEL_ATTACH;
        Cell(i).Get<ItemSlotUI>()->ForcedCallback = [&, i] { mounted.push_back(i); };
    }
    Press(Cell(0));
    EXPECT_EQ(Price(), "200");
    Look("sheet-gem");
    Press(Sheet("PageButtons/ForwardButton"));
    Press(Sheet("UseButton"));
    EXPECT_EQ(mounted, std::vector{1});
    // The callback must not linger, or the next item opened in the shared sheet could set it off.
    EXPECT_FALSE(ItemPopup::Shared()->SuccessCallback);
}

TEST_F(ItemSheet, ThrowsAwayAWholeStackAndUsesARecipe) {
    Give(Type::MATERIAL, NAILS, 7);
    Give(Type::RECIPE, 231113);
    Give(Type::RECIPE, 231523);
    Open();
    Press(Tab(2));
    Press(Cell(0));
    EXPECT_FALSE(Offered(Sheet("UseButton")));
    Look("sheet-material");
    // Throwing away asks for a confirmation but for no count, and all 7 go.
    Press(Sheet("DeleteButton"));
    Confirm();
    EXPECT_FALSE(Cell(0).Get<ItemSlotUI>()->IsAssigned());

    Press(Tab(3));
    UseFrom(0);
    // The recipe item 231113 teaches the recipe 1113, and using it takes the item out of the bag.
    EXPECT_EQ(std::ranges::count(player.Recipes(), 1113), 1);
    EXPECT_FALSE(Cell(0).Get<ItemSlotUI>()->IsAssigned());
    // The emptied cell is not closed up, so the second recipe is still in cell 1.
    Press(Cell(1));
    EXPECT_FALSE(Offered(Sheet("UseButton"))) << "it is for level 6";
    ExpectServerAgrees();
}

TEST_F(ItemSheet, SellsPartOfAStackAndWarnsOfWhatIsPrecious) {
    const ItemSlot& nails = Give(Type::MATERIAL, NAILS, 5);
    const ItemSlot& coat = Give(Type::EQUIPPABLE, PRECIOUS_COAT);
    // Worked out before the sale, because the coat's slot is empty afterwards and has no price to
    // ask for.
    const int gold = player.Gold() + coat.SellGoldValue();
    Open(Mode::TRADE_SELL);
    UseFrom(0);
    EXPECT_TRUE(TextOf(manager->UIRoot()->Part("AlertPopup(Clone)/Background/Label"))
                    .starts_with(engine::Localized("ITEM_RARITY_WARNING_DESC")));
    Confirm();
    EXPECT_TRUE(coat.IsEmpty());

    Press(Tab(2));
    UseFrom(0);
    // The count starts at all 5, so two steps back sell 3 and leave 2, and 3 nails at 2 gold each
    // bring 6.
    Count("BackwardButton", 2);
    EXPECT_EQ(nails.Count(), 2);
    EXPECT_EQ(player.Gold(), gold + 3 * 2);
    EXPECT_FALSE(SheetIsOpen());
    ExpectServerAgrees();

    UseFrom(0);
    // Makes the server's reply to the sale a failure. The stack and the gold must then stay as
    // they are, and the sheet stays open.
    server.Cause({.message = "items_sell", .change = {{"is_success", false}}});
    Count("BackwardButton", 0);
    EXPECT_EQ(nails.Count(), 2);
    EXPECT_EQ(player.Gold(), gold + 3 * 2);
    EXPECT_TRUE(SheetIsOpen());
}

TEST_F(ItemSheet, BuysForGoldAtOnceAndForCrystalsAfterAQuestion) {
    OpenShop({{Type::MATERIAL, NAILS},
              {Type::MATERIAL, DUST},
              {Type::EQUIPPABLE, SWORD_OF_LEVEL_6},
              {Type::EQUIPPABLE, KNIFE},
              {Type::EQUIPPABLE, BOW},
              {Type::EQUIPPABLE, HAT},
              {Type::EQUIPPABLE, RING}});
    Press(Tab(2));
    Press(Goods(0));
    Press(Sheet("UseButton"));
    // A purchase starts at 1, so three steps forward buy 4 nails for 4 * 8 = 32 of the 150 gold.
    Count("ForwardButton", 3);
    EXPECT_EQ(player.Gold(), 150 - 4 * 8);
    EXPECT_EQ(Cell(0).Get<ItemSlotUI>()->Desc(), &Record(Type::MATERIAL, NAILS));

    Press(Goods(1));
    Press(Sheet("UseButton"));
    Count("ForwardButton", 1);
    // Confirming the count has not paid yet: crystals go only after a second question, 2 * 5 for
    // two dust, and the gold is left alone.
    EXPECT_EQ(player.Crystal(), 50);
    Confirm();
    EXPECT_EQ(player.Crystal(), 50 - 2 * 5);
    EXPECT_EQ(player.Gold(), 150 - 4 * 8);
    Press(Bag("ShopInventoryPanel/SellButton"));
    Press(Cell(0));
    Look("bag-trade");

    // 450 is more than the 118 gold left, so the purchase is refused and the sheet stays open.
    Press(Goods(2));
    EXPECT_EQ(Price(), "450");
    EXPECT_FALSE(Sheet("ItemInfoBar/BtnLock").Active()) << "it isn't the player's yet";
    Look("sheet-buy");
    Press(Sheet("UseButton"));
    EXPECT_TRUE(Says("NOT_ENOUGH_GOLD"));
    EXPECT_TRUE(SheetIsOpen());
    ExpectServerAgrees();
}

TEST_F(ItemSheet, AsksTheSalePriceForAWholeOfferAndNeedsRoomForIt) {
    OpenShop({{Type::AVATAR, FROG_HAT}});
    // A price set on the slot goes before the item's own, both on the sheet and in the question
    // that follows.
    goods.GetSlot(0)->ForcedCrystal = 7;
    ItemPopup::Open()->Setup(*Goods(0).Get<ItemSlotUI>(), nullptr, Mode::CASHSHOP_BUY);
    Settle();
    EXPECT_EQ(Price(), "7");
    Press(Sheet("UseButton"));
    EXPECT_EQ(TextOf(manager->UIRoot()->Part("AlertPopup(Clone)/Background/PriceLabel")), "7");
    Press(manager->UIRoot()->Part("AlertPopup(Clone)/Background/CancelButton"));

    // Fills the costume bag until nothing more goes in. With no room left, the purchase must end
    // in a message.
    while (player.AvatarBag().PutItemInto(InventoryManager::MakeNewItem(Type::AVATAR, FROG_HAT + 1), 1)) {
    }
    Press(Sheet("UseButton"));
    EXPECT_TRUE(Says("INVENTORY_IS_FULL"));
}

// As the model viewers have it.
class ItemSheetAlone : public FreshWorld {};

// There is no signed-in player and no popup manager in use here: the prefab is created by hand and
// filled from a table record. The preview button, which the same mode shows with a player present,
// has to be hidden.
TEST_F(ItemSheetAlone, NeedsNeitherTheGameNorAHero) {
    SampleGame();
    engine::Object& root = Make("UI Root");
    engine::Object& sheet = *ResourceManager::Create("Prefab/UI/ItemPopup", &root);
    sheet.SetActive(true);
    sheet.Get<ItemPopup>()->Setup(*TableManager::Instance().FindItem(ItemDescriptor::ItemType::EQUIPPABLE, 1113), 1,
                                  ItemPopup::OpenMode::NONE);
    Pass(0.3f);
    EXPECT_GT(sheet.Part("Background/ScrollView/Grid").ChildCount(), 5);
    EXPECT_FALSE(sheet.Part("Background/UseButton").Active());
    EXPECT_FALSE(sheet.Part("Background/PreviewButton").Active());
}

}  // namespace item_sheet_test
