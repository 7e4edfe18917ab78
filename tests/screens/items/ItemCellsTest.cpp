/*
 * Checks single item cells and the grid that holds them, apart from the rules of the real bag
 * screens. Put fills a local bag that does not belong to the player, Open shows it in a plain
 * grid, and Cell and Seen read back what is visible. Tests that need another frame, such as the
 * shop, the picker or the pick-up notes, set up their own instead of calling Open. A cell may show
 * a slot of a bag, an item without a slot or a sum of money, and it is reused from page to page,
 * so several tests check that nothing of its earlier content remains.
 */
#include "account/items/EquippableItem.h"
#include "account/items/StorageManager.h"
#include "core/ResourceManager.h"
#include "data/store/TableManager.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Sprite.h"
#include "screens/items/bag/ShopInventoryPopup.h"
#include "screens/items/cells/GetItemOverlay.h"
#include "screens/items/cells/ItemSlotUI.h"
#include "screens/items/cells/MaterialItemSlotUI.h"
#include "screens/items/dialogs/ItemSelectPopup.h"
#include "shell/OpenPopup.h"
#include "support/SignedIn.h"

namespace item_cells_test {

using OpenMode = SlotManagerPopup::OpenMode;

// SOCKETED_KNIFE is 1112 here, while AtTheBags.h uses the same name for 1113.
constexpr int KNIFE = 1111, SOCKETED_KNIFE = 1112, LATE_SWORD = 1133, BOW = 1311, NAILS = 41001, RECIPE = 231113;

// A grid without any rules of its own, which shows what it keeps.
class PlainGrid final : public SlotManagerPopup {
public:
    using SlotManagerPopup::_multiSelectDict;
    using SlotManagerPopup::_slots;
};

class ItemCells : public SignedIn {
protected:
    ItemSlot& Put(int index, Type type, int id, int count = 1) {
        bag.SetItem(index, ItemBase::CreateItem(0, type, id), count);
        return *bag.GetSlot(index);
    }
    // The frame of the picker, with the plain grid in place of its own.
    PlainGrid& Open(OpenMode mode = OpenMode::INVENTORY) {
        engine::Object& popup = *ResourceManager::Create("Prefab/UI/Popup/ItemSelectPopup", manager->UIRoot());
        // The picker's own component has to go first, or two grids would manage the same cells.
        // The mode is set before the bag, so the cells are filled with the mode already known.
        popup.Get<ItemSelectPopup>()->Destroy();
        grid = &popup.Add<PlainGrid>();
        grid->SetupMode(mode);
        grid->Setup(&bag, SlotManagerPopup::ITEM_SLOT);
        manager->PushModal(&popup);
        Settle();
        return *grid;
    }
    // Works only after Open, as there is no grid before that.
    ItemSlotUI& Cell(int index) { return *grid->_slots[index].Get(); }
    // The sprite or the text that is seen there.
    static std::string Seen(const engine::Component& cell, std::string_view path) {
        const engine::Object& part = cell.Part(path);
        // A hidden part reads as an empty string, so a comparison with "" means that nothing is
        // seen there, whatever the part still holds.
        if (!part.ActiveInScene()) return "";
        return part.Get<ui::Label>() ? part.Get<ui::Label>()->Text() : part.Get<ui::Sprite>()->Name();
    }
    bool SheetIsOpen() const { return manager->IsTopModal(manager->ItemPopup()); }

    ItemBag bag{15};
    PlainGrid* grid = nullptr;
};

TEST_F(ItemCells, TellWhatTheHeroCannotUse) {
    // The recipe for 1113 is learned beforehand. RECIPE teaches that one and is marked as of no
    // use, while 231313 is still unknown to the player and gets no mark.
    player.SendToAddRecipe(1113, {});
    Settle();
    const std::tuple<Type, int, std::string> cases[] = {{Type::EQUIPPABLE, KNIFE, ""},
                                                        {Type::EQUIPPABLE, BOW, "slot_item_stat_archer"},
                                                        {Type::EQUIPPABLE, LATE_SWORD, "slot_item_stat_notuse"},
                                                        {Type::RECIPE, RECIPE, "slot_item_stat_notuse"},
                                                        {Type::RECIPE, 231313, ""}};
    // Case and cell share their number, here and in the check below, so the order of the table
    // must be the order in the bag.
    for (int i = 0; const auto& [type, id, mark] : cases) Put(i++, type, id);
    Put(5, Type::MATERIAL, NAILS, 99).SetIsNew(true);
    Put(6, Type::EQUIPPABLE, 1113).Lock(true);
    Put(7, Type::AVATAR, 50102);
    Put(8, Type::EQUIPPABLE, SOCKETED_KNIFE);
    Open();
    for (int i = 0; const auto& [type, id, mark] : cases) EXPECT_EQ(Seen(Cell(i++), "Icon/Overlay"), mark) << id;
    Cell(5).SetNewIcon(true);
    Cell(8).Select(true, 1);
    Cell(9).Setup(ItemSlotUI::Type::CRYSTAL, 12000);
    Settle();
    Look("cells");
}

TEST_F(ItemCells, KeepNothingOfWhatTheyShowedBefore) {
    // Chosen to fill the layers: two pieces give a count, the lock its sign, the archer's weapon
    // an overlay, and Select below adds the check mark. Turning the cell into a sum of gold has to
    // clear them.
    Put(0, Type::EQUIPPABLE, BOW, 2).Lock(true);
    Open();
    ItemSlotUI& cell = Cell(0);
    EXPECT_EQ(Seen(cell, "Icon/CountLabel"), "2");
    EXPECT_NE(Seen(cell, "Icon/Lock"), "");

    cell.Select(true, 1);
    cell.Setup(ItemSlotUI::Type::GOLD, 1);
    EXPECT_EQ(Seen(cell, "Icon"), "icon_money_gold_64");
    for (const char* layer : {"CountLabel", "Lock", "UnderCover", "Overlay", "Check"})
        EXPECT_EQ(Seen(cell, std::string("Icon/") + layer), "") << layer;

    // An empty slot has a frame and a cover of its own, so these change instead of disappearing.
    cell.Setup(bag.GetSlot(1));
    EXPECT_EQ(cell.Host().Get<ui::Sprite>()->Name(), "borderempty_01");
    EXPECT_EQ(Seen(cell, "Cover"), "coverempty_01");
    EXPECT_EQ(Seen(cell, "Icon"), "");
}

TEST_F(ItemCells, OpenTheSheetForWhatLiesInThem) {
    ItemSlot& slot = Put(0, Type::EQUIPPABLE, KNIFE);
    slot.SetIsNew(true);
    Open();
    Tap(Cell(1).Host());
    EXPECT_FALSE(SheetIsOpen());
    Tap(Cell(0).Host());
    EXPECT_TRUE(SheetIsOpen());
    // Looking at the sheet is what takes away the mark of a new thing.
    EXPECT_FALSE(slot.IsNew());
    manager->PopModal();

    // The cell now shows an item that lies in no bag, and a tap must open the sheet for it all the
    // same.
    Cell(1).Setup(*TableManager::Instance().FindItem(Type::MATERIAL, NAILS), 4);
    Tap(Cell(1).Host());
    Settle();
    ASSERT_TRUE(SheetIsOpen());
    EXPECT_NE(manager->ItemPopup()->Part<ui::Label>("Background/ItemInfoBar/TitleLabel").Text().find("Rusty Nails"),
              std::string::npos);
}

TEST_F(ItemCells, OfferOnlyWhatHasSocketsForGems) {
    Put(0, Type::EQUIPPABLE, KNIFE);
    Put(1, Type::MATERIAL, NAILS);
    Put(2, Type::EQUIPPABLE, SOCKETED_KNIFE);
    Open(OpenMode::SPINEL_ENCHANT);
    // The one knife with sockets comes last, since its sheet stays on top and would spoil the
    // check for a cell after it.
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(Seen(Cell(i), "Icon/Overlay"), i < 2 ? "slot_item_stat_notuse" : "");
        Tap(Cell(i).Host());
        EXPECT_EQ(SheetIsOpen(), i == 2);
    }
}

TEST_F(ItemCells, AreChosenAsWholeStacksUnlessLocked) {
    ItemSlot& nails = Put(0, Type::MATERIAL, NAILS, 7);
    Put(1, Type::EQUIPPABLE, KNIFE).Lock(true);
    Open();
    for (const auto& cell : grid->_slots) cell->SetMultiSelectMode(true);
    Tap(Cell(0).Host());
    Tap(Cell(1).Host());
    // One tap takes the whole stack of 7. The locked knife was tapped as well and must not appear.
    EXPECT_EQ(grid->_multiSelectDict, (ItemBag::SlotCounts{{&nails, 7}}));
    EXPECT_NE(Seen(Cell(0), "Icon/Check"), "");

    Hold(Cell(0).Host().Path());
    EXPECT_TRUE(SheetIsOpen());
    manager->PopModal();
    EXPECT_EQ(grid->_multiSelectDict.size(), 1u) << "a long press is no tap";
    Tap(Cell(0).Host());
    EXPECT_TRUE(grid->_multiSelectDict.empty());
}

TEST_F(ItemCells, FindTheirFilledNeighbours) {
    for (const int index : {1, 3, 4}) Put(index, Type::MATERIAL, NAILS);
    Open();
    // Starting from nothing gives the first or the last cell, even if it is empty, as 0 and 14 are
    // here. Starting from a cell skips the empty ones: 1 leads to 3, and 4 leads nowhere.
    EXPECT_EQ(grid->GetNextSlot(nullptr), &Cell(0));
    EXPECT_EQ(grid->GetNextSlot(&Cell(1)), &Cell(3));
    EXPECT_EQ(grid->GetNextSlot(&Cell(4)), nullptr);
    EXPECT_EQ(grid->GetPrevSlot(nullptr), &Cell(14));
    EXPECT_EQ(grid->GetPrevSlot(&Cell(3)), &Cell(1));
    EXPECT_EQ(grid->GetPrevSlot(&Cell(1)), nullptr);

    // The grid keeps its 15 cells for a bag of 2 and hides the rest. If cell 3 still held its old
    // slot, the search from cell 0 would find it.
    ItemBag smaller(2);
    grid->Setup(&smaller, SlotManagerPopup::ITEM_SLOT);
    EXPECT_EQ(grid->_slots.size(), 15u);
    EXPECT_FALSE(Cell(3).Host().Active());
    EXPECT_EQ(grid->GetNextSlot(&Cell(0)), nullptr) << "hidden cells have let go of the other bag";
}

TEST_F(ItemCells, OfAShortLastPageLetGoOfThePageBefore) {
    // With 15 to a page, 17 slots leave two for the last page: slot 15 has nails and slot 16 is
    // empty. Cells further on showed filled slots a page earlier and must not be found any more.
    bag.SetMaxSlotNumber(17);
    for (int i = 0; i < 16; ++i) Put(i, Type::MATERIAL, NAILS);
    auto* picker = OpenPopup<ItemSelectPopup>("ItemSelectPopup", &bag);
    Settle();
    // One tap reaches the last page; the second shows that there is nothing beyond it.
    for (int taps = 0; taps < 2; ++taps) Tap(picker->Part("Background/ForwardButton"));
    EXPECT_EQ(Seen(*picker, "Background/PageLabel"), "2/2");
    ItemSlotUI* first = picker->GetNextSlot(nullptr);
    EXPECT_EQ(first->Slot(), bag.GetSlot(15));
    EXPECT_EQ(picker->GetNextSlot(first), nullptr);
}

TEST_F(ItemCells, OfMaterialsTellWhatIsMissing) {
    engine::Object& ground = Open().Part("Background");
    // The grid's own cells make room, and the material cells stand on the same background.
    ground.Part("Slots").SetActive(false);
    // Too few gives one colour and enough gives the other; a need of 0 shows no count at all.
    const std::tuple<std::string, int, int, std::string> cases[] = {
        {"", 3, 2, "[A02E2E]2 / 3[-]"}, {"Large", 3, 3, "[FFFFFF]3 / 3[-]"}, {"Small", 0, 5, ""}};
    for (float y = 140; const auto& [size, needs, has, text] : cases) {
        engine::Object& cell = *ResourceManager::Create("Prefab/UI/Inventory/MaterialItemSlot" + size, &ground);
        // exchange hands over the old height and lowers it for the next turn, so the cells stand
        // at 140, 44 and -52.
        cell.SetLocalPosition({0, std::exchange(y, y - 96), 0});
        cell.Get<MaterialItemSlotUI>()->Setup(Type::MATERIAL, NAILS, needs, has);
        EXPECT_EQ(Seen(*cell.Get<MaterialItemSlotUI>(), "CountLabel"), text);
    }
    Settle();
    Look("materials");
    Tap(ground.Part("MaterialItemSlot(Clone)"));
    EXPECT_TRUE(SheetIsOpen());
}

TEST_F(ItemCells, OfAShopShowThePriceOfOne) {
    for (int i = 0; i < 4; ++i) Put(i, Type::EQUIPPABLE, KNIFE);
    Put(4, Type::AVATAR, 50102);
    Put(5, Type::USE, 20001);
    Put(6, Type::MATERIAL, NAILS, 30);
    auto& goods = *manager->InventoryPopup()->GetInChildren<ShopInventoryPopup>();
    goods.Setup(&bag);
    // The same cells serve both pages, so this list stays valid after turning the page.
    const auto cells = goods.Host().GetAllInChildren<ShopItemSlotUI>();
    const auto price = [&](int cell) {
        return cells[cell]->Part<ui::Label>("PriceLabel").Text() + " " +
               cells[cell]->Part<ui::Sprite>("PriceLabel/Sprite").Name();
    };
    EXPECT_EQ(price(0), "80 money_gold");
    EXPECT_EQ(price(4), "50 money_crystal");
    EXPECT_EQ(price(5), "Free money_gold");

    goods.OnClickForwardButton();
    EXPECT_EQ(goods.Part<ui::Label>("PageSets/PageLabel").Text(), "2/2");
    // Seven things are for sale and six fit on a page, so the nails are alone on the second. Their
    // value is 8 although 30 of them lie there, as it is for one.
    EXPECT_EQ(std::ranges::count_if(cells, [](const auto* cell) { return cell->Host().Active(); }), 1);
    EXPECT_EQ(cells[0]->Slot()->GoldValue(), 8);
}

TEST_F(ItemCells, OfWhatWasPickedUpStayThreeSecondsAfterTheLastAndCanBeTapped) {
    engine::Object& edge = manager->UIRoot()->AddChild("GetItemOverlay");
    edge.Add<ui::Panel>();
    auto& rows = edge.AddChild("Grid").Add<ui::Grid>();
    rows.perLine = 1;
    // The overlay is added last, when the panel and the grid it works with are already in place.
    auto& toast = edge.Add<GetItemOverlay>();
    const auto pass = [&](int tenths) {
        while (tenths-- > 0) runtime.Frame(0.1f);
    };
    for (int count = 1; count <= 3; ++count)
        toast.Setup(*TableManager::Instance().FindItem(Type::MATERIAL, NAILS), count);
    const engine::Object* oldest = rows.GetChild(0);
    // After 2.8 seconds a fourth thing arrives. There are no more than three rows, so the oldest
    // is used again and moves to the end.
    pass(28);
    toast.Setup(Put(0, Type::EQUIPPABLE, KNIFE));
    ASSERT_EQ(rows.Host().ChildCount(), 3);
    EXPECT_EQ(rows.GetChild(2), oldest);
    EXPECT_EQ(rows.GetChild(2)->Part<ui::Label>("ItemName").Text(), "Reed Knife");
    // The first rows are 4.8 seconds old by now and still there, because the new arrival started
    // the time again. With the 1.1 seconds below, 3.1 have passed since the last one, and the
    // overlay is gone.
    pass(20);
    Tap(*rows.GetChild(2));
    EXPECT_TRUE(SheetIsOpen());
    pass(11);
    EXPECT_FALSE(edge.Active());
    EXPECT_EQ(rows.Host().ChildCount(), 0);
}

}  // namespace item_cells_test
