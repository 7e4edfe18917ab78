/*
 * Plays through the popup that breaks items down for materials, from the choice of pieces to the
 * answer of a test server. A test gives the player items, opens the popup at the smith or the
 * miner, touches cells to choose, and reads price, yield and remaining charges from the labels.
 * SmithCharges is one shared instance that the popup reads and some tests also write, so its count
 * decides how much the smith still takes. Where a decomposition goes through, the test ends by
 * comparing the player with the server.
 */
#include "account/SmithCharges.h"
#include "core/TimeHelper.h"
#include "data/battle/PassiveSkill.h"
#include "data/store/TableManager.h"
#include "engine/Clock.h"
#include "engine/ui/Sprite.h"
#include "screens/items/Workshop.h"
#include "screens/items/bag/BagActions.h"
#include "screens/items/workshop/ItemDecomposePopup.h"
#include "units/Unit.h"

namespace workshop_decompose_test {

using engine::Localized;
using Npc = NpcDescriptor::NpcType;

// Equipment is offered at the smith from the default bag, material at the miner from the normal
// bag, so a test picks the opener that fits what it gave.
class Decomposition : public Workshop {
protected:
    void AtTheSmith() { Open<ItemDecomposePopup>("ItemDecomposePopup", Npc::BLACKSMITH, player.DefaultBag(), 10); }
    void AtTheMiner() { Open<ItemDecomposePopup>("ItemDecomposePopup", Npc::MINER, player.NormalBag(), 10); }
};

TEST_F(Decomposition, GivesMaterialsAndGemsBackAndTiresTheSmith) {
    ItemSlot &sword = Give(Type::EQUIPPABLE, 1153), &knife = Give(Type::EQUIPPABLE, 1113);
    SetGem(sword, 1000001);
    SetGem(sword, 1000002);
    const int gold = player.Gold();
    AtTheSmith();
    EXPECT_FALSE(At("TimeLabel").Active()) << "she is rested";
    Touch(CellOf(sword));
    Touch(CellOf(knife));
    Look("decompose_chosen");
    // A choice counts against the ten at once: 10 - 2 = 8. The label still reads 8 after the work,
    // when the two are spent charges and no longer a choice.
    EXPECT_EQ(TextAt("DecomposeLabel"), "8/10");
    EXPECT_EQ(TextAt("GoldLabel"), "489");

    // Two metals, the dust of both on one stack, and two gems.
    Press("ResultItems/ForwardButton");
    // Five results at four to a page leave one for the second page: the last gem in the first
    // cell, then an empty cell and no way further forward.
    const auto products = At("ResultItems/Slots").GetAllInChildren<ItemSlotUI>();
    EXPECT_TRUE(products[0]->Item()->IsA(Type::SPINEL, 1000002));
    EXPECT_FALSE(products[1]->Item());
    EXPECT_FALSE(At("ResultItems/ForwardButton").Active());

    Press("DecomposeButton");
    Look("decompose_question");
    // The request waits for this confirmation, so AwaitAnswer can only come after it.
    Tap("AlertPopup(Clone)/Background/ConfirmButton");
    AwaitAnswer();
    Pass(0.2f);
    Look("decompose_effect");
    Pass(1);
    Look("decompose_done");
    EXPECT_EQ(manager->PopupCount(), 1);
    EXPECT_TRUE(sword.IsEmpty() && knife.IsEmpty());
    EXPECT_EQ(Owned(Type::MATERIAL, DUST), 3);
    EXPECT_EQ(Owned(Type::SPINEL, 1000001) + Owned(Type::SPINEL, 1000002), 2);
    EXPECT_EQ(player.Gold(), gold - 489);
    EXPECT_EQ(TextAt("DecomposeLabel"), "8/10");
    EXPECT_TRUE(At("TimeLabel").Active());
    EXPECT_FALSE(At("ResultItems/BackwardButton").Active());
    ExpectServerAgrees();
}

TEST_F(Decomposition, TellsOfAChosenPieceWhoItIsFor) {
    ItemSlot& bow = Give(Type::EQUIPPABLE, 1311);
    AtTheSmith();
    Touch(CellOf(bow));
    Look("decompose_bow");
    const engine::Object& mark = At("SourceItems/Slots").Child(0)->Part("Icon/Overlay");
    EXPECT_TRUE(mark.ActiveInScene());
    EXPECT_EQ(mark.Get<ui::Sprite>()->Name(), "slot_item_stat_archer");
}

// Each piece has its own reason for a warning, the first its gem and the second its enhancement.
// One question must carry both texts, whichever piece was touched first.
TEST_F(Decomposition, OfAnEnhancedPieceAsksFirstAlsoBesideOneWithGems) {
    ItemSlot &jewelled = Give(Type::EQUIPPABLE, 1113), &plain = Give(Type::EQUIPPABLE, 1111);
    SetGem(jewelled, 1000001);
    Gear(plain)->SetupEnhancement(6);
    AtTheSmith();
    Touch(CellOf(jewelled));
    Touch(CellOf(plain));
    Press("DecomposeButton");
    Look("decompose_enhanced");
    const std::string question = ReadLabel(manager->UIRoot()->Part("AlertPopup(Clone)/Background/Label"));
    EXPECT_NE(question.find(Localized("ITEM_RARITY_WARNING_DESC")), question.npos);
    EXPECT_NE(question.find(GemsAreIn(*jewelled.Item())), question.npos);
}

TEST_F(Decomposition, TakesAPartOfAStackEvenIfTheScreenGoesBeforeTheAnswer) {
    ItemSlot& nails = Give(Type::MATERIAL, 41001, 12);
    const int rp = player.Rp(), charges = SmithCharges::Instance().ChargedDecomposeCount;
    AtTheMiner();
    EXPECT_EQ(TextAt("DecomposeLabel"), Localized("INFINITE"));
    Touch(CellOf(nails));
    // Cancelling the count must also undo the selection, or the stack would stay marked with no
    // amount chosen.
    Answer("ItemCountPopup", "CancelButton");
    EXPECT_FALSE(CellOf(nails).Get<ItemSlotUI>()->IsSelected());

    Touch(CellOf(nails));
    // The count starts at the whole stack: 12 less 7 steps back leaves 5 to break down, so 7 nails
    // remain and rp grows by 5.
    for (int i = 0; i < 7; ++i) Answer("ItemCountPopup", "BackwardButton");
    Answer("ItemCountPopup", "ConfirmButton");
    Look("decompose_miner");
    // The popups are closed before Settle lets the answer be dealt with. The player's items and
    // the Decomposing flag must therefore be updated without the screen.
    screen->Send("OnClickDecomposeButton");
    manager->CloseAllPopup();
    Settle();
    EXPECT_EQ(nails.Count(), 7);
    EXPECT_EQ(player.Rp(), rp + 5);
    EXPECT_EQ(SmithCharges::Instance().ChargedDecomposeCount, charges);
    EXPECT_FALSE(SmithCharges::Instance().Decomposing);
    ExpectServerAgrees();
}

// Halves go to the even neighbour, and the bonus is applied to the total: 5 * 1.5 = 7.5 gives 8,
// and (5 + 2) * 1.5 = 10.5 gives 10. Rounding piece by piece would give 8 + 3 = 11.
TEST_F(Decomposition, RoundsTheHerosBonusToTheEvenNumber) {
    ItemSlot &five = Give(Type::EQUIPPABLE, 1112), &two = Give(Type::EQUIPPABLE, 1111);
    player.Current()->Instance()->AddPassiveSkill(
        std::make_shared<PassiveSkill>(*TableManager::Instance().FindPassiveData(1221), 1.5f));
    AtTheSmith();
    Touch(CellOf(five));
    EXPECT_EQ(TextAt("ResultItems/RpLabel"), "8");
    Touch(CellOf(two));
    EXPECT_EQ(TextAt("ResultItems/RpLabel"), "10");
}

TEST_F(Decomposition, KeepsToItsLimitsAndChangesNothingWhenRefused) {
    std::vector<ItemSlot*> knives;
    while (knives.size() < 9) knives.push_back(&Give(Type::EQUIPPABLE, 1111));
    AtTheSmith();
    // Eight pieces fit into one choice, so the ninth tap is the one that is turned down.
    for (ItemSlot* knife : knives) Tap(CellOf(*knife));
    ExpectNote("MAX_TARGET_ITEM_LIMIT");
    // Taking one knife back leaves seven chosen. With seven charges already used there is no room
    // for another, and the label stops at 0 instead of going below it.
    Tap(CellOf(*knives[0]));
    SmithCharges::Instance().ChargedDecomposeCount = 7;
    Touch(CellOf(*knives[8]));
    ExpectNote("MAX_DECOMPOSE_LIMIT");
    EXPECT_EQ(TextAt("DecomposeLabel"), "0/10");

    const int gold = player.Gold();
    server.Cause({.message = "items_decompose", .refused = true});
    Press("DecomposeButton");
    Settle();
    EXPECT_FALSE(SmithCharges::Instance().Decomposing);
    EXPECT_EQ(player.Gold(), gold);
    EXPECT_EQ(TextAt("GoldLabel"), "21") << "the choice stays";

    // Seven knives cost 3 gold each, 21 in all, so 20 is just too little.
    player.SetGold(20);
    Press("DecomposeButton");
    ExpectNote("NOT_ENOUGH_GOLD");
    player.SetGold(gold);
    FillUp(player.NormalBag());
    Press("DecomposeButton");
    ExpectNote("INVENTORY_IS_FULL");
    // The lock is set after the knife was chosen. It is reported although the bag is still full,
    // and the knife drops out of the choice: 6 * 3 = 18.
    knives[1]->Lock(true);
    Press("DecomposeButton");
    ExpectNote("WORKSHOP_ITEM_LOCKED");
    EXPECT_EQ(TextAt("GoldLabel"), "18");
    EXPECT_EQ(Owned(Type::EQUIPPABLE, 1111), 9);
}

TEST_F(Decomposition, CountsDownToTheSmithsNextPiece) {
    AtTheSmith();
    const std::int64_t now = TimeHelper::GetServerTickNow() - TimeHelper::MakeEpochTime();
    SmithCharges::Instance().ChargedDecomposeCount = 3;
    // With a wait of ten minutes, 54 s and one tick gone leave just under 546 s, which is shown
    // rounded down: 545 s, or 9 min 5 s.
    SmithCharges::Instance().LastDecomposeTick = now - 54 * engine::Clock::TicksPerSecond - 1;
    Pass(0.02f);
    EXPECT_EQ(TextAt("TimeLabel"), "9 min 5 s");
}

}  // namespace workshop_decompose_test
