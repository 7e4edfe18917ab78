/*
 * Tests the pieces of the interface that stay on the screen: the bar with gold, crystals and RP,
 * the experience bar and the coloured button. Show puts a prefab under the interface's root and
 * lets it settle; then a test changes the player or touches something and reads labels, widths,
 * positions or colours. The bars look at the shared player by themselves, so after a change one
 * frame has to run before the check.
 */
#include "account/EgoPlayer.h"
#include "core/ResourceManager.h"
#include "core/StringHelper.h"
#include "engine/ui/Panel.h"
#include "screens/character/shop/InAppPopup.h"
#include "shell/ExpBar.h"
#include "shell/HudButton.h"
#include "shell/ResourceUI.h"
#include "shell/ShellWorld.h"
#include "support/Tables.h"

namespace hud_test {

using engine::Object;

// The path must lead to an object with a label, as neither lookup is checked.
std::string TextOf(const Object& object, const char* path) { return object.Find(path)->Get<ui::Label>()->Text(); }

class Hud : public ShellWorld {
protected:
    // The prefab gets its parent before it is switched on, so it starts up inside the interface.
    // The short pause lets it fill in its first values.
    Object& Show(const char* path) {
        Object* shown = Open(path);
        shown->SetParent(manager->UIRoot());
        shown->SetActive(true);
        Pass(0.1f);
        return *shown;
    }
    // The one player that the bars read too, so setting a value here is all it takes to change
    // them.
    EgoPlayer& player = EgoPlayer::Instance();
};

TEST_F(Hud, TheResourceBarFollowsThePlayer) {
    player.SetGold(1234567);
    Object& bar = Show("Prefab/UI/ResourceOverlay");
    // The gold is written without separators, unlike the experience further down.
    EXPECT_EQ(TextOf(bar, "Background/Gold/Label"), "1234567");
    EXPECT_EQ(TextOf(bar, "Background/Crystal/Label"), "0");
    player.SetCrystal(12);
    player.SetRp(7);
    runtime.Frame(0.02f);
    EXPECT_EQ(TextOf(bar, "Background/Crystal/Label"), "12");
    EXPECT_EQ(TextOf(bar, "Background/RP/Label"), "7");
}

TEST_F(Hud, TheResourceBarStaysAtTheTopWhereverItIsMoved) {
    Object& bar = Show("Prefab/UI/ResourceOverlay");
    const Object& background = *bar.Find("Background");
    bar.Get<ResourceUI>()->MoveLeft();
    // The bar hangs 27 below the upper edge, counted from the middle of the screen: 720 / 2 - 27 =
    // 333, and with a height of 1280 it is 640 - 27 = 613. Moving it sideways changes only x.
    EXPECT_EQ(background.LocalPosition(), vec3(-360, 333, 0));
    manager->UIRoot()->Get<ui::Root>()->SetSize(720, 1280);
    EXPECT_EQ(background.LocalPosition(), vec3(-360, 613, 0));
    bar.Get<ResourceUI>()->MoveCenter();
    EXPECT_EQ(background.LocalPosition(), vec3(0, 613, 0));
}

TEST_F(Hud, TheResourceBarLeadsToTheShopUnlessThePlayerWaitsOrIsAsked) {
    SampleGame();
    Object& bar = Show("Prefab/UI/ResourceOverlay");
    // Looks anew each time, so it gives null while no shop is open and never a closed one.
    const auto shop = [&] { return manager->UIRoot()->GetInChildren<InAppPopup>(); };
    // Both shops are the same popup, and the icon of the first pack tells which of them is open.
    const auto firstPack = [&] {
        Pass(0.1f);
        return shop()->Part<ui::Sprite>("Background/btn_01/item").Name();
    };
    // Touches the place on the screen whatever lies above it, as here the touch is meant to be
    // caught.
    const auto touchGold = [&] {
        Finger::Down(Finger::MiddleOf(*bar.Find("Background/Gold")));
        Finger::Up();
    };

    // HideWait has to name the same waiter as ShowWait, or the wait would go on.
    manager->ShowWait(*manager);
    touchGold();
    EXPECT_FALSE(shop());
    manager->HideWait(*manager);
    manager->ShowAlertPopup({.confirmStr = "OK"});
    touchGold();
    EXPECT_FALSE(shop());
    manager->PopModal();
    Pass(0.4f);  // or it would be a double tap
    Tap(*bar.Find("Background/Gold"));
    ASSERT_TRUE(shop());
    EXPECT_EQ(firstPack(), "goldshop_icon_lv1");
    // The gold shop is still open, so this tap must not put a second one on top.
    Tap(*bar.Find("Background/Crystal"));
    EXPECT_EQ(manager->PopupCount(), 1) << "one at a time";
    shop()->Close();
    Tap(*bar.Find("Background/Crystal"));
    ASSERT_TRUE(shop());
    EXPECT_EQ(firstPack(), "cashshop_icon_lv1");
}

TEST_F(Hud, TheExperienceBarShowsTheWayToTheNextLevel) {
    const auto& starts = SampleGame().ExpSets();
    const auto& advStarts = TableManager::Instance().AdvExpSets();
    const Object& bar = Show("Prefab/UI/ExpBar");
    const auto& fill = *bar.Find("ExpBar")->Get<ui::Sprite>();
    // Level 5 runs from start to next. With the advanced level at 1, set below, the goal is entry
    // 2 of the other table.
    const int start = starts.Get(5), next = starts.Get(6), needed = advStarts.Get(2);
    struct Case {
        int level, exp, advExp;
        float width;
        std::string text;
    };
    // Halfway through the level fills 356 of 712. Outside the level the bar stops at 0 or 712; the
    // text stops at 100% too, but does go below zero. At level 30 the plain experience no longer
    // counts, and the advanced one is shown as points against the goal.
    const Case cases[] = {
        {5, start, 0, 0, "0.00%"},
        {5, start + (next - start) / 2, 0, 356, "50.00%"},
        {5, start - (next - start), 0, 0, "-100.00%"},
        {5, next * 2, 0, 712, "100.00%"},
        {30, 0, 0, 0, "0 / " + StringHelper::GroupDigits(needed)},
        {30, 0, 1'234'567, 712, "1,234,567 / " + StringHelper::GroupDigits(needed)},
    };
    player.SetAdvLevel(1);
    for (const Case& c : cases) {
        player.SetLevel(c.level);
        player.SetExp(c.exp);
        player.SetAdvExp(c.advExp);
        runtime.Frame(0.02f);
        EXPECT_EQ(fill.Width(), c.width) << c.text;
        EXPECT_EQ(TextOf(bar, "ExpLabel"), c.text);
    }
}

TEST_F(Hud, AButtonColoursItsIconAndItsCaption) {
    const auto source = engine::Template::Parse(R"(
        <panel>
          <hudbutton name="Full" iconPressedColor="ff0000"> <sprite name="Sprite"/> <label name="Label"/> </hudbutton>
          <hudbutton name="Bare"/>
        </panel>)",
                                                "Test");
    const Object& panel = *engine::Scene::Current().Instantiate(source.get(), manager->UIRoot());
    // Bare has neither icon nor caption and must still take the state without stumbling over what
    // isn't there.
    for (const char* name : {"Full", "Bare"}) {
        auto& button = *panel.Find(name)->Get<HudButton>();
        button.SetState(ui::ButtonState::Pressed, true);
        EXPECT_EQ(button.State(), ui::ButtonState::Pressed);
    }
    const auto color = [&](const char* path) { return panel.Find(path)->Get<ui::Widget>()->GetColor(); };
    // No frame has run since the press, so SetState itself must have coloured the icon. The
    // caption has no colour of its own for this and stays white.
    EXPECT_EQ(color("Full/Sprite"), (Color{1, 0, 0}));
    EXPECT_EQ(color("Full/Label"), (Color{1, 1, 1}));
    // Switching off replaces the pressed colour, again at once: half of each channel makes grey.
    panel.Find("Full")->Get<HudButton>()->SetEnabled(false);
    EXPECT_EQ(color("Full/Sprite"), (Color{0.5f, 0.5f, 0.5f}));
}

}  // namespace hud_test
