/*
 * Puts gems into the sockets of a piece and takes them out again, by touch and by direct calls to
 * the popup. A gem has to fit the kind of piece, find a free socket, differ in category from those
 * already set, and stay within the piece's cost limit; gold is needed for either direction, and a
 * free place in the bag for a removal. The tests raise one obstacle after another and read the
 * rows, the cost label and the bag.
 */
#include "account/items/SpinelItem.h"
#include "screens/items/Workshop.h"
#include "screens/items/workshop/SpinelPopup.h"

namespace workshop_gems_test {

class Sockets : public Workshop {
protected:
    static constexpr int GARNET = 1000001, EYE = 1000002, ADDER = 1000003, FOR_ARMOUR = 2000001;

    SpinelPopup& OpenOn(ItemSlot& slot) { return Open<SpinelPopup>("SpinelPopup", slot); }
    // Shares the item that lies in the slot, so a cost set through the pointer is the one the
    // popup sees. For an item of another type the cast gives null.
    static std::shared_ptr<SpinelItem> Gem(const ItemSlot& slot) {
        return std::dynamic_pointer_cast<SpinelItem>(slot.Item());
    }
    std::vector<engine::Object*> Rows() { return At("ScrollView/Grid").Get<ui::Grid>()->GetChildList(); }
};

TEST_F(Sockets, TakeTheGemThatTheSheetShowsAndGiveItBack) {
    ItemSlot& sword = Give(Type::EQUIPPABLE, 1153);
    ItemSlot &garnet = Give(Type::SPINEL, GARNET), &eye = Give(Type::SPINEL, EYE),
             &unfit = Give(Type::SPINEL, FOR_ARMOUR);
    const int gold = player.Gold(), cost = Gem(eye)->OptionCost();
    OpenOn(sword);
    Touch(CellOf(unfit));
    // Only the gem popup is open: an unfit gem doesn't even bring up its sheet.
    EXPECT_EQ(manager->PopupCount(), 1);

    Touch(CellOf(garnet));
    // The first step goes from garnet to eye and the second has no effect. The sheet was opened on
    // garnet but shows eye, and that is the gem that must be used.
    for (int i = 0; i < 2; ++i) Answer("ItemPopup", "PageButtons/ForwardButton");  // it stops before the unfit one
    Answer("ItemPopup", "UseButton");
    Settle();
    Look("gems");
    EXPECT_TRUE(eye.IsEmpty() && !garnet.IsEmpty());
    EXPECT_EQ(TextAt("CostValue"), std::to_string(cost) + "/14");
    ASSERT_EQ(Rows().size(), 3u);
    EXPECT_FALSE(Rows()[1]->Part("RemoveButton").Active());

    Touch(Rows()[0]->Part("RemoveButton"));
    // A touch outside the question closes it like a cancel, so the removal has to be asked for
    // again.
    Finger::Down({20, 20});  // beside the question
    Finger::Up();
    EXPECT_FALSE(manager->UIRoot()->Find("AlertPopup(Clone)"));
    Touch(Rows()[0]->Part("RemoveButton"));
    Answer("AlertPopup(Clone)", "ConfirmButton");
    Settle();
    EXPECT_EQ(TextAt("CostValue"), "0/14");
    EXPECT_EQ(Owned(Type::SPINEL, EYE), 1);
    // Setting a gem costs 200 gold and taking it out costs 500.
    EXPECT_EQ(player.Gold(), gold - 200 - 500);
    ExpectServerAgrees();
}

TEST_F(Sockets, RefuseWhatThePieceOrThePurseCannotCarry) {
    ItemSlot& sword = Give(Type::EQUIPPABLE, 1113);  // one socket, and a second one from +4 on
    SetGem(sword, GARNET);
    Gear(sword)->Spinels()[0]->SetOptionCost(4);
    const auto twin = Gem(Give(Type::SPINEL, GARNET)), eye = Gem(Give(Type::SPINEL, EYE));
    SpinelPopup& popup = OpenOn(sword);
    popup.OnClickSpinelAttach(eye);
    ExpectNote("SPINEL_ATTACH_NOT_ENOUGH_SLOT");

    Gear(sword)->SetupEnhancement(4);
    // The level was changed behind the popup's back, so it must be told to read the piece again
    // before the second socket counts.
    popup.Sync();
    EXPECT_EQ(Rows().size(), 2u);
    EXPECT_EQ(TextAt("CostValue"), "4/8");
    popup.OnClickSpinelAttach(twin);
    ExpectNote("SPINEL_ATTACH_CATEGORY_DUPLICATED");
    // 4 + 5 = 9 exceeds the limit of 8. With a cost of 4 the sum is exactly 8, which is allowed,
    // so the next refusal is about gold: 199 of 200.
    eye->SetOptionCost(5);
    popup.OnClickSpinelAttach(eye);
    ExpectNote("SPINEL_ATTACH_NOT_ENOUGH_COST");
    eye->SetOptionCost(4);
    player.SetGold(199);
    popup.OnClickSpinelAttach(eye);
    ExpectNote("NOT_ENOUGH_GOLD");

    Touch(Rows()[0]->Part("RemoveButton"));
    Answer("AlertPopup(Clone)", "ConfirmButton");
    ExpectNote("NOT_ENOUGH_GOLD");
    player.SetGold(500);
    FillUp(player.NormalBag());
    // The question is still open after the first refusal and is simply answered again, now with
    // enough gold but no room.
    Answer("AlertPopup(Clone)", "ConfirmButton");
    ExpectNote("INVENTORY_IS_FULL");
    EXPECT_EQ(Gear(sword)->Spinels().size(), 1u);
}

TEST_F(Sockets, GetAnotherPageForAGemThatComesBackToAFullOne) {
    ItemSlot& sword = Give(Type::EQUIPPABLE, 1153);
    SetGem(sword, GARNET);
    // Fifteen gems fill the one page exactly, so the gem that comes back is the sixteenth and must
    // open a second page, where it lies first.
    for (int i = 0; i < 15; ++i) Give(Type::SPINEL, ADDER);
    OpenOn(sword);
    EXPECT_EQ(TextAt("Inventory/PageLabel"), "1/1");
    Touch(Rows()[0]->Part("RemoveButton"));
    Answer("AlertPopup(Clone)", "ConfirmButton");
    Settle();
    Press("Inventory/ForwardButton");
    EXPECT_EQ(TextAt("Inventory/PageLabel"), "2/2");
    const auto cells = At("Slots").GetAllInChildren<ItemSlotUI>();
    EXPECT_TRUE(cells[0]->Item()->IsA(Type::SPINEL, GARNET));
    EXPECT_FALSE(cells[1]->Item());
}

}  // namespace workshop_gems_test
