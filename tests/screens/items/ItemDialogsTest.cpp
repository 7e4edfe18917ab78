/*
 * Opens the count, sale, rarity and preview popups as a signed-in player and checks what they show
 * and what they hand back. The fixture keeps in `dialog` the object name of the popup under test,
 * and its lookups of parts, texts and buttons start there, so that name has to be set before they
 * are used. Count and sale dialogs report through callbacks that append to `answers`, which lets a
 * test check both the values and how often a callback ran. The preview tests count the unit models
 * under the 3D root instead.
 */
#include "account/items/EquippableItem.h"
#include "core/ResourceManager.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Label.h"
#include "screens/items/bag/PreviewPopup.h"
#include "screens/items/dialogs/ItemCountPopup.h"
#include "screens/items/dialogs/ItemMultiSellPopup.h"
#include "screens/items/dialogs/ItemRaritySellPopup.h"
#include "screens/items/sheet/ItemInfoBar.h"
#include "shell/OpenPopup.h"
#include "support/Sight.h"
#include "support/SignedIn.h"
#include "units/Unit.h"

namespace item_dialogs_test {

using Purpose = ItemSlotUI::MultiSelectType;
using Rarity = ItemDescriptor::ItemRarity;

class ItemDialogs : public SignedIn {
protected:
    // A test that opens its popup through OpenPopup has to set `dialog` itself. When a second
    // popup comes up on top, this still searches the one that was named last.
    engine::Object& Part(const std::string& path) { return manager->UIRoot()->Part(dialog + "/Background/" + path); }
    std::string Text(const std::string& path) { return ReadLabel(Part(path)); }
    // The button is looked up again for each tap, so no reference is held while a tap changes the
    // dialog.
    void Press(const std::string& button, int times = 1) {
        while (times-- > 0) Tap(Part(button));
    }
    // The count starts at the whole stack, which is also the maximum, so the first forward press
    // already meets the upper end.
    void AskCount(ItemSlot& slot, Purpose purpose, bool canBeZero = false) {
        dialog = "ItemCountPopup";
        manager->ShowItemCountPopup({.slot = &slot,
                                     .count = slot.Count(),
                                     .maxCount = slot.Count(),
                                     .confirmCallback = [this](int count) { answers.push_back(count); },
                                     .cancelCallback = [this] { answers.push_back(CANCELLED); },
                                     .selectType = purpose,
                                     .canBeZero = canBeZero});
        Settle();
    }
    // Puts its own confirm callback over the one in the options and sets none for cancelling, so a
    // cancelled sale leaves `answers` as it was.
    void AskSale(ItemMultiSellOptions options) {
        dialog = "ItemMultiSellPopup(Clone)";
        options.confirmCallback = [this] { answers.push_back(1); };
        manager->ShowItemMultiSellPopup(std::move(options));
        Settle();
    }
    // The 3D root may hold units of other kinds, so only those whose host bears the preview
    // model's name are kept.
    std::vector<Unit*> Models() const {
        std::vector<Unit*> units = manager->UI3DRoot()->GetAllInChildren<Unit>();
        std::erase_if(units, [](const Unit* unit) { return unit->Host().Name() != "UI Unit Model (3D)"; });
        return units;
    }

    // Below zero, because 0 is a real answer where a count may be none.
    static constexpr int CANCELLED = -1;
    std::string dialog;
    std::vector<int> answers;
};

TEST_F(ItemDialogs, ACountGoesRoundAndItsPriceFollows) {
    ItemSlot& nails = Give(Type::MATERIAL, 41001, 5);
    AskCount(nails, Purpose::SELL);
    Look("count");
    EXPECT_EQ(Text("TypeLabel"), "Sell") << "as in the player's language";
    EXPECT_EQ(Text("PriceInfo/PriceLabel"), "10");
    // From 5, the maximum, forward goes round to 1. Two steps back then give 5 and 4, and 4 nails
    // at 2 gold each make 8.
    Press("ForwardButton");
    EXPECT_EQ(Text("CountLabel"), "1");
    Press("BackwardButton", 2);
    EXPECT_EQ(Text("PriceInfo/PriceLabel"), "8");
    Press("ConfirmButton");

    // The purpose picks the price: the same 5 nails cost 8 gold each to buy, which makes 40.
    AskCount(nails, Purpose::BUY);
    EXPECT_EQ(Text("PriceInfo/PriceLabel"), "40");
    // Closing the dialog from outside must run the cancel callback, or whoever asked would never
    // get an answer.
    manager->CloseAllPopup();
    EXPECT_EQ(answers, (std::vector{4, CANCELLED})) << "one answer for each opening";

    AskCount(Give(Type::MATERIAL, 50001, 2), Purpose::BUY);
    EXPECT_EQ(Text("PriceInfo/PriceLabel"), "10") << "dust costs crystals";
}

TEST_F(ItemDialogs, ACountThatMayBeNoneStopsAtItsEnds) {
    AskCount(Give(Type::MATERIAL, 41001, 2), Purpose::ENHANCE, true);
    EXPECT_FALSE(Part("PriceInfo").Active());
    // Where zero is allowed the ends do not join: forward leaves 2 at 2, and three steps back go
    // to 1, 0 and 0.
    Press("ForwardButton");
    EXPECT_EQ(Text("CountLabel"), "2");
    Press("BackwardButton", 3);
    Press("ConfirmButton");
    EXPECT_EQ(answers, std::vector{0});
}

TEST_F(ItemDialogs, TheirHeadTellsWhoMayWearAnItem) {
    ItemSlot& bow = Give(Type::EQUIPPABLE, 1333);
    std::dynamic_pointer_cast<EquippableItem>(bow.Item())->SetupEnhancement(3);
    AskCount(bow, Purpose::NONE);
    Look("bar-unmet");
    EXPECT_TRUE(Text("ItemInfoBar/TitleLabel").ends_with("Nightjar +3[-]"));
    // Compares the label's own colour, not a colour code inside its text.
    const auto isRed = [&](const std::string& label) {
        return Part("ItemInfoBar/" + label).Get<ui::Label>()->GetColor() == Color(ItemDescriptor::NEGATIVE_COLOR);
    };
    EXPECT_TRUE(isRed("LimitLevelLabel") && isRed("ClassTypeLabel"));
    EXPECT_TRUE(Part("ItemInfoBar/BtnLock").Active());
    EXPECT_FALSE(Part("ItemInfoBar/BtnVisible").Active());

    // The same bar is filled again, now from a table record with a count. The red left by the bow
    // has to go as well.
    Part("ItemInfoBar").Get<ItemInfoBar>()->Setup(*TableManager::Instance().FindItem(Type::AVATAR, 50103), 5);
    EXPECT_FALSE(isRed("LimitLevelLabel") || isRed("ClassTypeLabel"));
    EXPECT_TRUE(Text("ItemInfoBar/SubTypeLabel").ends_with("costume[-]"));
    EXPECT_EQ(Text("ItemInfoBar/Item/CountLabel"), "5");
    EXPECT_FALSE(Part("ItemInfoBar/BtnLock").Active()) << "nobody owns it";
}

TEST_F(ItemDialogs, TheirHeadLocksAndHidesACapeForGood) {
    ItemSlot& cape = Give(Type::EQUIPPABLE, 2411);
    AskCount(cape, Purpose::NONE);
    Press("ItemInfoBar/BtnLock");
    Press("ItemInfoBar/BtnVisible");
    Look("bar-cape");
    EXPECT_TRUE(cape.Item()->IsLocked());
    EXPECT_FALSE(cape.Item()->IsVisible());
    // Both choices are kept in the preferences under a key of the player's own, in a text that
    // contains the item's id.
    for (const char* setting : {"ItemLockInfo", "ItemVisibleInfo"})
        EXPECT_NE(
            engine::Preferences::Current().GetString(player.OwnKey(setting)).find(std::to_string(cape.Item()->Id())),
            std::string::npos);
}

TEST_F(ItemDialogs, ASaleIsRefusedForGemsAndAskedTwiceForRarities) {
    AskSale({.gold = 120, .confirmRarity = true, .refusal = "It stays."});
    Look("sale");
    // With a refusal set, confirming leaves the dialog on top and runs no callback, which the
    // check for empty `answers` further down relies on.
    Press("ConfirmButton");
    EXPECT_TRUE(manager->IsTopModal(manager->UIRoot()->Find(dialog)));
    Press("CancelButton");

    AskSale({.dumpMode = true, .confirmRarity = true});
    EXPECT_FALSE(Part("PriceInfo").Active());
    EXPECT_EQ(Text("Label"), engine::Localized("CLEAR_ITEMS"));
    EXPECT_EQ(Part("TypeLabel").Get<ui::Label>()->Text(), "Discard");
    // With rarities to confirm, the first press only brings up a second question. The callback has
    // to outlive the first dialog, since it runs when the alert is confirmed.
    Press("ConfirmButton");
    Settle();
    EXPECT_TRUE(answers.empty());
    Tap("AlertPopup(Clone)/Background/ConfirmButton");
    EXPECT_EQ(answers.size(), 1u) << "though the first dialog is gone";

    // With neither a refusal nor rarities to confirm, a single press is enough.
    AskSale({.gold = 120});
    Press("ConfirmButton");
    EXPECT_EQ(answers.size(), 2u);
    EXPECT_EQ(manager->PopupCount(), 0);
}

TEST_F(ItemDialogs, ASaleByRarityLeavesWhatIsLockedOrHoldsGems) {
    for (const int id : {1111, 1112, 1113}) Give(Type::EQUIPPABLE, id);  // for 12, 27 and 60
    // This locked piece and the next one with a gem would add 12 and 27 gold if they counted, so
    // the totals below show that both are left out.
    Give(Type::EQUIPPABLE, 1111).Lock(true);
    // Asserted, because without the gem this piece would be for sale and the totals would differ.
    ASSERT_TRUE(std::dynamic_pointer_cast<EquippableItem>(Give(Type::EQUIPPABLE, 1112).Item())->AttachSpinel(77));
    Rarity chosen{};
    OpenPopup<ItemRaritySellPopup>("ItemRaritySellPopup", player.DefaultBag(), [&](Rarity rarity) { chosen = rarity; });
    dialog = "ItemRaritySellPopup(Clone)";
    Settle();
    Look("rarity");
    // A choice takes in the lower rarities too: 12 + 27 = 39 at first, nothing at Poor, and 12 +
    // 27 + 60 = 99 at the last one.
    EXPECT_EQ(Text("PriceInfo/PriceLabel"), "39");
    Press("RaritySelect/RightArrow", 3);
    EXPECT_EQ(Text("RaritySelect/Label"), "Poor");
    EXPECT_EQ(Text("PriceInfo/PriceLabel"), "0");
    Press("RaritySelect/LeftArrow", 5);
    EXPECT_EQ(Text("PriceInfo/PriceLabel"), "99");
    Press("ConfirmButton");
    EXPECT_EQ(chosen, Rarity::UNIQUE);
}

TEST_F(ItemDialogs, ACostumeIsTriedOnByAHeroWhoMayWearIt) {
    for (const auto& [costume, hero] : {std::pair(50102, 10010), {50104, 20010}}) {
        OpenPopup<PreviewPopup>("PreviewPopup", TableManager::Instance().FindAvatarItem(costume));
        Settle();
        Look("preview-" + std::to_string(costume));
        ASSERT_EQ(Models().size(), 1u);
        EXPECT_EQ(Models()[0]->Desc()->_id, hero);
        Tap("PreviewPopup(Clone)/Background/CloseButton");
        // The model has to go with its popup, or the next round would find two.
        EXPECT_TRUE(Models().empty());
    }
}

TEST_F(ItemDialogs, AnotherPlayersHeroesTakeTurns) {
    // A string stands among the item numbers on purpose: such an entry must not keep the popup
    // from dressing and showing a hero.
    const Json outfits = Json::parse(R"({"fighter": {"equipment": [1133, 2041, "odd", 999999], "avatar": [50102]}})");
    OpenPopup<PreviewPopup>("PreviewPopup", "[ff0000]Mab", outfits, ActorClass::FIGHTER);
    dialog = "PreviewPopup(Clone)";
    Settle();
    // The second press comes round to the other hero again. Exactly one model after each press
    // means that the former hero is removed at once, not later.
    for (const int hero : {20010, 10010}) {
        Press("ChangeButton");
        ASSERT_EQ(Models().size(), 1u);
        EXPECT_EQ(Models()[0]->Desc()->_id, hero);
    }
    Settle();
    Look("preview-player");
}

}  // namespace item_dialogs_test
