/*
 * Drives the two popups around crystal boxes with simulated taps: one asks before a box is opened,
 * the other shows what was in it. Each test opens a prefab, hands it its data with Setup, pushes
 * it as a modal, and lets 0.3 seconds pass before it reads or taps. The manager's popup count then
 * tells whether a tap has closed the popup.
 */
#include "account/items/ItemBase.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "screens/dungeon/run/CrystalBoxOpenPopup.h"
#include "screens/dungeon/run/CrystalBoxPopup.h"
#include "shell/ShellWorld.h"
#include "support/Sight.h"
#include "support/Tables.h"

namespace crystal_box_test {

class CrystalBoxes : public ShellWorld {
protected:
    CrystalBoxes() { SampleGame(); }

    std::string TextOf(engine::Object& popup, const char* path) { return ReadLabel(popup.Part(path)); }
};

TEST_F(CrystalBoxes, AreOpenedOnlyIfThePlayerAgrees) {
    int asked = 0;
    engine::Object& popup = *Open("Prefab/UI/Popup/CrystalBoxOpenPopup");
    // What the callback returns decides whether the popup closes. The first tap raises asked to 1,
    // which gives false, and the popup stays; the second raises it to 2 and the popup goes.
    popup.Get<CrystalBoxOpenPopup>()->Setup({.type = CrystalBoxOpenPopup::Type::LEGENDARY,
                                             .confirmCallback = [&](CrystalBoxOpenPopup&) { return ++asked == 2; },
                                             .needCrystal = 20});
    manager->PushModal(&popup);
    Pass(0.3f);
    EXPECT_EQ(TextOf(popup, "Background/PriceLabel"), "20");
    EXPECT_TRUE(popup.Part("Background/DropTable/Type3").Active());
    EXPECT_FALSE(popup.Part("Background/DropTable/Type1").Active());

    Tap(popup.Part("Background/ConfirmButton"));
    EXPECT_EQ(manager->PopupCount(), 1) << "refused";
    Tap(popup.Part("Background/ConfirmButton"));
    EXPECT_EQ(manager->PopupCount(), 0);

    engine::Object& next = *Open("Prefab/UI/Popup/CrystalBoxOpenPopup");
    // There is no confirmCallback here, so the popup is left by the cancel button. showFree takes
    // precedence over the price of 10.
    next.Get<CrystalBoxOpenPopup>()->Setup({.needCrystal = 10, .showFree = true});
    manager->PushModal(&next);
    Pass(0.3f);
    EXPECT_EQ(TextOf(next, "Background/PriceLabel"), engine::Localized("FREE"));
    Tap(next.Part("Background/CancelButton"));
    EXPECT_EQ(manager->PopupCount(), 0);
}

TEST_F(CrystalBoxes, ShowWhatWasInThemInTwoColumns) {
    using enum ItemDescriptor::ItemType;
    CrystalBoxPopup::Reward reward{.gold = 250};
    // Only 1311 comes twice, so only its slot has a count to show. The gold takes the first slot
    // and shifts the items by one: 1111 is child 1 and 1311 is child 2.
    for (const int id : {1111, 1311, 1811})
        reward.items.Add(ItemBase::CreateItem(0, EQUIPPABLE, id), id == 1311 ? 2 : 1);
    engine::Object& popup = *Open("Prefab/UI/Popup/CrystalBoxPopup");
    popup.Get<CrystalBoxPopup>()->Setup(std::move(reward));
    manager->PushModal(&popup);
    Pass(0.3f);

    const engine::Object& slots = popup.Part("Background/Slots");
    // The slots fill row by row: slot i stands in column i % 2 and row i / 2, so slot 3 is at
    // (364, -108).
    constexpr vec3 places[] = {{0, 0, 0}, {364, 0, 0}, {0, -108, 0}, {364, -108, 0}};
    ASSERT_EQ(slots.ChildCount(), 4);
    for (int i = 0; i < 4; ++i) EXPECT_EQ(slots.Child(i)->LocalPosition(), places[i]) << i;
    EXPECT_EQ(slots.Child(0)->Part<ui::Label>("Label").Text(), "250 G");
    EXPECT_FALSE(slots.Child(1)->Part("Icon/CountLabel").Active());
    EXPECT_TRUE(slots.Child(2)->Part("Icon/CountLabel").Active());
    Tap(popup.Part("Background/ConfirmButton"));
    EXPECT_EQ(manager->PopupCount(), 0);
}

}  // namespace crystal_box_test
