/*
 * Moves items between the bags and the storage chest through the storage screen and its picker,
 * and checks sorting and the sale of further pages. Storing goes through the picker, opened with
 * InputButton and ended with CommitButton, while OutputButton takes out what is selected in the
 * storage itself. The helpers search the picker while it is open and the storage otherwise, so the
 * same Cell() or Tab() means a different screen before and after a commit. Most moves end with a
 * comparison against the server.
 */
#include "account/items/ItemBase.h"
#include "engine/ui/Label.h"
#include "screens/items/cells/ItemSlotUI.h"
#include "screens/items/storage/StoragePopup.h"
#include "shell/OpenPopup.h"
#include "support/SignedIn.h"

namespace storage_screen_test {

constexpr int KNIFE = 1111, RARE_SWORD = 1113, NAILS = 41001, PIE = 20001;

class StorageScreen : public SignedIn {
protected:
    void Open() {
        OpenPopup<StoragePopup>("StoragePopup");
        Settle();
    }
    // Of the picker while that is open, else of the storage.
    engine::Object& Part(const std::string& path) {
        const engine::Object* picker = manager->UIRoot()->Find("StorageItemPopup(Clone)");
        return (picker ? *picker : manager->UIRoot()->Part("StoragePopup(Clone)")).Part("Background/" + path);
    }
    // Settles after the tap, so that a picker that opens or closes has done so before Part() next
    // decides where to search.
    void Press(const std::string& path) {
        Tap(Part(path));
        Settle();
    }
    void Tab(int number) { Press("InventoryBackground/Tab" + std::to_string(number)); }
    ItemSlotUI& Cell(int index) { return *Part("Slots").Child(index)->Get<ItemSlotUI>(); }
    void Choose(std::initializer_list<int> cells) {
        for (const int index : cells) Tap(Cell(index).Host());
    }
    // The cell numbers are the picker's, on the tab that is current. After the commit, Cell()
    // means the storage again.
    void PutIn(std::initializer_list<int> cells) {
        Press("InputButton");
        Choose(cells);
        Press("CommitButton");
    }
    std::string Page() { return Part("PageLabel").Get<ui::Label>()->Text(); }
    std::string Note() { return manager->UIRoot()->Part<ui::Label>("MessagePopup/Label").Text(); }

    // The player belongs to the base class, which is built first, so the reference can be bound
    // here.
    StorageManager& storage = player.Storage();
};

TEST_F(StorageScreen, MovesWhatIsChosenInSeveralTabsBothWays) {
    Give(Type::EQUIPPABLE, KNIFE);
    Give(Type::EQUIPPABLE, RARE_SWORD).Lock(true);
    Give(Type::USE, PIE, 6);
    Open();
    Press("OutputButton");
    EXPECT_EQ(Note(), "Nothing is selected.");

    Press("InputButton");
    Choose({0, 1});
    Tab(3);
    Choose({0});
    Tab(1);
    EXPECT_TRUE(Cell(1).IsSelected()) << "locked things may be stored, and every tab keeps its choice";
    Look("picker");
    Tab(3);
    Press("CommitButton");
    // One commit stores the choices of both tabs: two pieces of equipment here and the pies in the
    // storage's own part for such things.
    EXPECT_EQ(storage.Default().GetUsedSlotCount(), 2);
    EXPECT_EQ(Cell(0).Slot(), storage.Use().GetSlot(0)) << "on the picker's last tab";
    EXPECT_EQ(Cell(0).Slot()->Count(), 6);
    ExpectServerAgrees();

    Choose({0});
    Tab(1);
    Choose({1});
    Look("storage");
    // Sorting would move the cells under a selection, so its button is away until nothing is
    // chosen.
    EXPECT_FALSE(Part("InventoryBackground/SortButton").Active());
    Press("OutputButton");
    EXPECT_TRUE(player.DefaultBag().FindItem(Type::EQUIPPABLE, RARE_SWORD));
    EXPECT_TRUE(player.UseBag().FindItem(Type::USE, PIE));
    EXPECT_FALSE(Cell(1).IsAssigned());
    EXPECT_TRUE(Part("InventoryBackground/SortButton").Active());
    ExpectServerAgrees();

    Press("CloseButton");
    // Closing the screen must clear this flag.
    EXPECT_FALSE(storage.Using);
}

TEST_F(StorageScreen, TakesNoMoreThanTheOtherSideHasRoomFor) {
    for (int i = 0; i < 2; ++i) Give(Type::EQUIPPABLE, KNIFE);
    // Fills the chest from slot 1 on, which leaves exactly one free place. The first choice takes
    // it, so the second is refused while still in the picker.
    for (int i = 1; i < storage.Default().MaxSlotNumber(); ++i)
        storage.Default().SetItem(i, ItemBase::CreateItem(0, Type::EQUIPPABLE, KNIFE), 1);
    Open();
    Press("InputButton");
    Choose({0, 1});
    EXPECT_FALSE(Cell(1).IsSelected());
    EXPECT_EQ(Note(), "The chest is full.");
    Press("CloseButton");

    while (player.DefaultBag().PutItemInto(ItemBase::CreateItem(0, Type::EQUIPPABLE, KNIFE), 1)) continue;
    // With the bag full as well, not even one thing can be chosen for the way back.
    Choose({1});
    EXPECT_FALSE(Cell(1).IsSelected());
    EXPECT_EQ(Note(), "Your bag is full.");
}

TEST_F(StorageScreen, SortsAndJoinsStacksButNotTwiceInARow) {
    for (const int id : {KNIFE, RARE_SWORD}) Give(Type::EQUIPPABLE, id);
    Open();
    PutIn({0, 1});
    Tab(2);
    // The stacks of 3 and 4 go in one after the other and stay apart until the sort joins them to
    // 7.
    for (const int count : {3, 4}) {
        Give(Type::MATERIAL, NAILS, count);
        PutIn({0});
    }
    Press("InventoryBackground/SortButton");
    EXPECT_EQ(Cell(0).Part<ui::Label>("Icon/CountLabel").Text(), "7");
    EXPECT_FALSE(Cell(1).IsAssigned());
    // The sort was pressed on another tab, yet the equipment is in order too: the sword went in
    // after the knife and now comes first.
    EXPECT_TRUE(storage.Default().GetSlot(0)->Item()->IsA(Type::EQUIPPABLE, RARE_SWORD));
    ExpectServerAgrees();

    // Half a second is left of a wait of 20, and the note shows that as 1 s.
    player.LastStorageSortingTime = static_cast<float>(engine::Clock::Current().Now()) - 19.5f;
    Press("InventoryBackground/SortButton");
    EXPECT_EQ(Note(), "Just tidied. Again in 1 s.");
}

TEST_F(StorageScreen, SellsMoreRoomUpToTenPages) {
    // Earn adds to what is there, so the difference leaves exactly 180 crystals: nine pages, from
    // the 2nd to the 10th, at 20 each.
    Earn({.crystal = 9 * 20 - player.Crystal()});
    Open();
    EXPECT_FALSE(Part("Expand").Active());
    for (int page = 2; page <= StoragePopup::MAX_PAGE; ++page) {
        // Forward leads one page beyond those owned, and that page offers the expansion. Once it
        // is bought it is an ordinary page, so the offer goes.
        Press("ForwardButton");
        EXPECT_EQ(Page(), std::to_string(page) + "/" + std::to_string(page));
        if (page == 2) Look("storage-expand");
        Press("Expand");
        Tap("AlertPopup(Clone)/Background/ConfirmButton");
        Settle();
        EXPECT_FALSE(Part("Expand").Active());
    }
    EXPECT_EQ(Page(), "10/10");
    EXPECT_EQ(player.Crystal(), 0);
    ExpectServerAgrees();

    // The number of pages is common to the tabs, while each tab remembers the page it was on.
    Tab(2);
    EXPECT_EQ(Page(), "1/10");
    Tab(1);
    EXPECT_EQ(Page(), "10/10");
}

TEST_F(StorageScreen, SellsNoRoomOnCredit) {
    // One crystal short of the price of 20. The chest keeps its 25 places, and the shop for
    // crystals opens instead.
    player.SetCrystal(19);
    Open();
    Press("ForwardButton");
    Press("Expand");
    Tap("AlertPopup(Clone)/Background/ConfirmButton");
    Settle();
    EXPECT_EQ(storage.Default().MaxSlotNumber(), 25);
    EXPECT_TRUE(manager->UIRoot()->Find("InAppPopup(Clone)"));
}

}  // namespace storage_screen_test
