/*
 * Follows the enhancement of equipment through its popup: choosing a piece to use up, adding dust
 * for a better chance, paying, and watching the effect until the result is told. The player's
 * items change when the server answers, while the screen holds the outcome back until the effect
 * has run, so the tests wait for the answer first and then let time pass in steps. The server's
 * reply can be refused or altered beforehand through Cause, which makes failures repeatable. One
 * test uses no popup and checks the enhancement tables themselves.
 */
#include "data/economy/EquipEnhanceDescriptor.h"
#include "data/store/TableManager.h"
#include "screens/items/Workshop.h"
#include "screens/items/bag/BagActions.h"
#include "screens/items/workshop/ItemEnhancePopup.h"

namespace workshop_enhance_test {

using engine::Localized;

// Attempt stops as soon as the answer is in, with the effect still to run. Verdict reads the
// result popup, so a test must let the effect pass before it asks for that.
class Enhancement : public Workshop {
protected:
    ItemEnhancePopup& OpenOn(ItemSlot& slot) { return Open<ItemEnhancePopup>("ItemEnhancePopup", slot); }
    std::string Verdict() {
        return manager->UIRoot()->Part<ui::Label>("ItemEnhanceResultPopup(Clone)/Background/panel/TitleLabel").Text();
    }
    // The first level is certain.
    void Attempt(const ItemSlot& material) {
        Touch(CellOf(material));
        Tap(At("EnhanceButton"));
        // A precious material brings up a question first, and without this confirmation no answer
        // would ever come.
        if (IsPrecious(*material.Item())) Answer("AlertPopup(Clone)", "ConfirmButton");
        AwaitAnswer();
    }
};

TEST_F(Enhancement, TakesGoldMaterialAndDustAndTellsTheOutcomeAtTheEnd) {
    ItemSlot &sword = Give(Type::EQUIPPABLE, 1131), &first = Give(Type::EQUIPPABLE, 1141),
             &second = Give(Type::EQUIPPABLE, 1121);
    Give(Type::MATERIAL, DUST, 6);
    const int gold = player.Gold();
    OpenOn(sword);
    Look("enhance_empty");
    EXPECT_FALSE(At("RiskLabel").Active());
    // The left text is the piece as it is and the other what the next level promises; later the
    // promise has to become the actual text.
    EXPECT_NE(TextAt("InfoBackground/InfoLabel"), TextAt("InfoBackground/EnhancedLabel"));

    Touch(CellOf(first));
    EXPECT_EQ(TextAt("ProbLabel"), "+1 " + Localized("SUCCESS_PROB") + " 106%");
    EXPECT_FALSE(At("RiskLabel").Active());
    // There is one place for a material, so the second replaces the first, which must survive the
    // attempt. Its chance of 94% is below 100, and that is what brings up the risk label.
    Touch(CellOf(second));  // takes its place
    EXPECT_EQ(TextAt("ProbLabel"), "+1 " + Localized("SUCCESS_PROB") + " 94%");
    EXPECT_TRUE(At("RiskLabel").Active());
    Look("enhance_risk");
    Press("Material/Slots/CashMaterialSlot/ChooseButton");
    // Five steps are tried but the amount stops at four, each worth 5%: 4 * 5 = 20. With 94 + 20 =
    // 114 the success expected below doesn't hang on luck, and 6 - 4 = 2 dust is left.
    for (int i = 0; i < 5; ++i) Answer("ItemCountPopup", "ForwardButton");
    Answer("ItemCountPopup", "ConfirmButton");
    EXPECT_EQ(TextAt("ProbLabel"), "+1 " + Localized("SUCCESS_PROB") + " 94% [657EC0](+20%)[-]") << "four at most";
    EXPECT_EQ(TextAt("EnhanceGoldLabel"), "240");
    Look("enhance_chosen");

    const std::string before = TextAt("InfoBackground/NameLabel"), promised = TextAt("InfoBackground/EnhancedLabel");
    Tap(At("EnhanceButton"));
    AwaitAnswer();
    // At 1.5 s the gauge still runs and the old name must stand, or the outcome would be given
    // away. Success shows by 1.9 s and the result popup by 3.1 s.
    Pass(1.5f);
    Look("enhance_gauge");
    EXPECT_EQ(TextAt("InfoBackground/NameLabel"), before);
    EXPECT_FALSE(manager->IsTopModal(screen, false)) << "nothing can be tapped";
    Pass(0.4f);
    Look("enhance_success");
    Pass(1.2f);
    Look("enhance_result");
    EXPECT_EQ(Verdict(), Localized("ITEM_ENHANCE_SUCCESS"));
    Answer("ItemEnhanceResultPopup(Clone)", "ConfirmButton");
    EXPECT_EQ(TextAt("InfoBackground/InfoLabel"), promised);
    // The chosen dust is cleared along with the material, so the next attempt starts from nothing.
    EXPECT_EQ(TextAt("Material/Slots/CashMaterialSlot/ItemAmountLabel"), "x0");
    EXPECT_EQ(Gear(sword)->EnhanceLevel(), 1);
    EXPECT_TRUE(second.IsEmpty() && !first.IsEmpty());
    EXPECT_EQ(Owned(Type::MATERIAL, DUST), 2);
    EXPECT_EQ(player.Gold(), gold - 240);
    ExpectServerAgrees();
}

TEST_F(Enhancement, ShowsALockThatItsMaterialGetsThere) {
    ItemSlot &sword = Give(Type::EQUIPPABLE, 1111), &material = Give(Type::EQUIPPABLE, 1111);
    OpenOn(sword);
    Touch(CellOf(material));
    Press("Material/Slots/MaterialSlot");
    Answer("ItemPopup", "ItemInfoBar/BtnLock");
    // The lock is set from the sheet of the chosen material, and both views of that one item must
    // show it: its cell in the bag and the material slot.
    for (const engine::Object* cell : {&CellOf(material), &At("Material/Slots/MaterialSlot")})
        EXPECT_TRUE(cell->Part("Icon/Lock").Active());
}

TEST_F(Enhancement, ThatFailsCostsTheSameAndMayBeTriedAgain) {
    ItemSlot &sword = Give(Type::EQUIPPABLE, 1111), &material = Give(Type::EQUIPPABLE, 1111);
    const int gold = player.Gold();
    OpenOn(sword);
    // The first level would succeed by itself, so the failure has to be forced in the reply, and
    // before the attempt is sent.
    server.Cause({.message = "item_enhance", .change = {{"enhance_success", false}}});
    Attempt(material);
    Pass(2);
    Look("enhance_fail");
    Pass(1.6f);
    Look("enhance_failed");
    EXPECT_EQ(Verdict(), Localized("ITEM_ENHANCE_FAIL"));
    EXPECT_EQ(Gear(sword)->EnhanceLevel(), 0);
    EXPECT_TRUE(material.IsEmpty());
    EXPECT_EQ(player.Gold(), gold - 15);

    Answer("ItemEnhanceResultPopup(Clone)", "ConfirmButton");
    // The failed attempt used up the material and emptied its slot, so pressing again asks for a
    // new one instead of sending a request.
    Press("EnhanceButton");
    ExpectNote("ITEM_ENHANCE_NEED_MATERIAL_ITEM");
}

TEST_F(Enhancement, ThatTheServerRefusesCostsNothingAndMayBeTriedAgain) {
    ItemSlot &sword = Give(Type::EQUIPPABLE, 1111), &material = Give(Type::EQUIPPABLE, 1111);
    OpenOn(sword);
    server.Cause({.message = "item_enhance", .refused = true});
    Attempt(material);
    EXPECT_FALSE(material.IsEmpty());
    Settle();
    // No cell is touched again: the choice outlives the refusal, and the same material is used up
    // by the second try.
    Tap(At("EnhanceButton"));
    AwaitAnswer();
    EXPECT_EQ(Gear(sword)->EnhanceLevel(), 1);
    ExpectServerAgrees();
}

// A material passes on part of its own level. One at +5 lifts a fresh piece by three levels at
// once, and the price is the sum of those three.
TEST_F(Enhancement, OfALegendTakesOverMostLevelsOfAnother) {
    Earn({.gold = 50000});
    ItemSlot& material = Give(Type::EQUIPPABLE, 1934);
    // Higher levels can fail, and each try costs a fresh piece of fuel. The bound of thirty keeps
    // bad luck from looping forever.
    for (int tries = 0; tries < 30 && Gear(material)->EnhanceLevel() < 5; ++tries) {  // the server's dice are its own
        const ItemSlot& fuel = Give(Type::EQUIPPABLE, 1954);
        OpenOn(material);
        Attempt(fuel);
        manager->CloseAllPopup();
    }
    ItemSlot& crown = Give(Type::EQUIPPABLE, 1954);
    const auto& levels = *TableManager::Instance().FindEquipEnhanceData(25);
    const int price = levels[0]._needGold + levels[1]._needGold + levels[2]._needGold;
    const int gold = player.Gold();
    OpenOn(crown);

    Touch(CellOf(material));
    Look("enhance_legend");
    EXPECT_TRUE(TextAt("ProbLabel").starts_with("+3 " + Localized("SUCCESS_PROB") + " 100%")) << TextAt("ProbLabel");
    EXPECT_EQ(TextAt("EnhanceGoldLabel"), std::to_string(price));
    const std::string promised = TextAt("InfoBackground/EnhancedLabel");
    Press("EnhanceButton");
    // Cancelling must cost nothing, and the material stays chosen, since the button is pressed
    // again without another touch.
    Answer("AlertPopup(Clone)", "CancelButton");
    EXPECT_FALSE(material.IsEmpty());
    Press("EnhanceButton");
    Answer("AlertPopup(Clone)", "ConfirmButton");
    AwaitAnswer();
    Pass(3.5f);
    Answer("ItemEnhanceResultPopup(Clone)", "ConfirmButton");
    EXPECT_EQ(Gear(crown)->EnhanceLevel(), 3);
    EXPECT_EQ(TextAt("InfoBackground/InfoLabel"), promised);
    EXPECT_TRUE(material.IsEmpty());
    EXPECT_EQ(player.Gold(), gold - price);
    ExpectServerAgrees();
}

TEST_F(Enhancement, AddsSomethingAtEveryLevelThatIsPaidFor) {
    for (const int set : {11, 12, 13, 14, 15, 16, 21, 22, 23, 24, 25, 26})
        for (const EquipEnhanceDescriptor& level : *TableManager::Instance().FindEquipEnhanceData(set))
            EXPECT_GT(level._atkMax + level._defense, 0) << "set " << set << ", for " << level._needGold << " gold";
}

TEST_F(Enhancement, ReachesAWornPieceEvenIfTheScreenGoesDuringTheEffect) {
    Character& hero = *player.Current();
    ItemSlot& worn = *hero.EquipBag().GetSlot(static_cast<int>(AvatarItemDescriptor::EquipPart::R_HAND));
    ItemSlot& material = Give(Type::EQUIPPABLE, 1133);
    OpenOn(worn);
    // Counted before the attempt, so that an effect left behind after the popups close would show
    // as a higher number.
    const int effects = manager->UI3DRoot()->ChildCount();
    Attempt(material);
    // Attempt has returned, so the answer is in but the effect isn't over. Closing now must remove
    // the effect and still leave the worn piece at +1.
    manager->CloseAllPopup();
    Pass(0.1f);
    EXPECT_EQ(manager->PopupCount(), 0) << "the player may go on";
    EXPECT_EQ(manager->UI3DRoot()->ChildCount(), effects);
    EXPECT_EQ(Gear(worn)->EnhanceLevel(), 1);
    ExpectServerAgrees();
}

TEST_F(Enhancement, RefusesWhatMustNotBeMeltedDown) {
    ItemSlot &sword = Give(Type::EQUIPPABLE, 1112), &plain = Give(Type::EQUIPPABLE, 1111),
             &jewelled = Give(Type::EQUIPPABLE, 1153), &dear = Give(Type::EQUIPPABLE, 1113);
    SetGem(jewelled, 1000001);
    OpenOn(sword);

    Touch(CellOf(sword));
    ExpectNote("CANNOT_SELECT_SAME_ITEM");
    Touch(CellOf(plain));
    ExpectNote("REQUIRE_OVER_RARITY");
    Press("Material/Slots/CashMaterialSlot/ChooseButton");
    // No dust was given in this test, so there is none to choose from.
    ExpectNote("ITEM_ENHANCE_NO_CASH_MATERIAL");
    Attempt(jewelled);
    EXPECT_EQ(Note(), GemsAreIn(*jewelled.Item()));

    Touch(CellOf(dear));
    // Locked only after it was chosen, so the button has to check again. The material is taken out
    // of the choice, which empties the chance label.
    dear.Lock(true);
    Press("EnhanceButton");
    ExpectNote("WORKSHOP_ITEM_LOCKED");
    EXPECT_EQ(TextAt("ProbLabel"), "");
    dear.Lock(false);

    Gear(sword)->SetupEnhancement(99);
    Touch(CellOf(dear));
    ExpectNote("NO_MORE_ENHANCE");
    // Back to level 0, or the limit would hide the lack of gold that is tested next.
    Gear(sword)->SetupEnhancement(0);

    // This case comes last because the refusal closes the popup, and nothing more could be touched
    // in it.
    player.SetGold(14);
    Attempt(dear);
    ExpectNote("NOT_ENOUGH_GOLD");
    EXPECT_FALSE(screen) << "it closes";
    EXPECT_FALSE(dear.IsEmpty() || jewelled.IsEmpty());
}

}  // namespace workshop_enhance_test
