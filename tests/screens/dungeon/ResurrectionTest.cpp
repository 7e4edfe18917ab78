/*
 * Checks what the offer to resurrect costs, when it asks first and what it reports back. Offer
 * puts up the popup with callbacks that append "up " or "home " to heard; Confirm presses its main
 * button and Agree answers the question that may follow. The tests then compare the messages sent,
 * the player's gold or crystals, and whether the popup is still there.
 */
#include <gmock/gmock.h>

#include "account/AccountWorld.h"
#include "engine/ui/Label.h"
#include "screens/dungeon/run/ResurrectionPopup.h"

namespace resurrection_test {

class Resurrections : public AccountWorld {
protected:
    // The offer after so many resurrections, on the screen.
    engine::Object& Offer(int count, bool enable = true) {
        popup = Open("Prefab/UI/ResurrectionPopup");
        popup->Get<ResurrectionPopup>()->Setup({.cancel = [this] { heard += "home "; },
                                                .confirm = [this] { heard += "up "; },
                                                .resurrectionCount = count,
                                                .enable = enable});
        manager->PushModal(popup, {.smartClose = false});
        Pass(0.3f);
        return *popup;
    }
    void Confirm() { Tap(popup->Part("Background/ConfirmButton")); }
    void Agree() {
        // The question needs a moment on the screen before its button is tapped.
        Pass(0.3f);
        Tap("AlertPopup(Clone)/Background/ConfirmButton");
    }

    // Turns false once the popup is gone, so the tests use it to tell whether the offer was
    // closed.
    engine::Ref<engine::Object> popup;
};

TEST_F(Resurrections, CostMoreEachTime) {
    player.SetLevel(3);
    // Costs at level 3 as pairs of gold and crystals, indexed by the resurrections so far. The
    // first is free, the next two cost gold, and from the fourth on the price is 1 crystal, rising
    // by one to a limit of 5.
    constexpr std::pair<int, int> costs[] = {{0, 0}, {150, 0}, {300, 0}, {0, 1}, {0, 2},
                                             {0, 3}, {0, 4},   {0, 5},   {0, 5}};
    for (int count = 0; count < static_cast<int>(std::size(costs)); ++count) {
        const auto [gold, crystal] = ResurrectionPopup::GetResurrectionCost(count);
        EXPECT_EQ(std::pair(gold, crystal), costs[count]) << count;
    }
}

TEST_F(Resurrections, AreFreeTheFirstTime) {
    EXPECT_FALSE(Offer(0).Part("Background/ConfirmButton/Crystal").Active());
    Confirm();
    EXPECT_FALSE(popup);
    EXPECT_EQ(heard, "up ");
    EXPECT_THAT(Sent(), testing::IsEmpty());
}

TEST_F(Resurrections, SayWhatTheyCostAfterANewLevel) {
    // The label is held across the change of level, so the popup must update its price while open:
    // 50 becomes 150 at level 3.
    const auto& price = Offer(1).Part<ui::Label>("Background/ConfirmButton/Crystal/Label");
    EXPECT_EQ(price.Text(), "50");
    player.SetLevel(3);
    Pass(0.1f);
    EXPECT_EQ(price.Text(), "150");
}

TEST_F(Resurrections, CostGoldWithoutAQuestion) {
    EXPECT_EQ(Offer(2).Part<ui::Label>("Background/ConfirmButton/Crystal/Label").Text(), "100");
    // One short of the price of 100.
    player.SetGold(99);
    Confirm();
    EXPECT_TRUE(popup) << "too poor";
    player.SetGold(130);
    reply = {{"is_success", false}};
    Confirm();
    Settle();
    EXPECT_TRUE(popup) << "refused";
    // Gold is taken after the server has agreed, not when the button is pressed: it stays at 130
    // through the refusal and falls to 30 afterwards.
    EXPECT_EQ(player.Gold(), 130);
    reply = {{"is_success", true}};
    Pass(0.3f);
    Confirm();
    EXPECT_EQ(Settle()["need_gold"], 100);
    EXPECT_FALSE(popup);
    EXPECT_EQ(player.Gold(), 30);
    // Three presses, but one callback, for the one that succeeded.
    EXPECT_EQ(heard, "up ");
}

TEST_F(Resurrections, CostCrystalsIfThePlayerAgrees) {
    // After four resurrections the price is 2 crystals. With 1 the player is sent to the shop
    // popup; with 5 nothing is sent until the question is answered, and 3 are left.
    Offer(4);
    player.SetCrystal(1);
    Confirm();
    Pass(0.4f);
    EXPECT_TRUE(manager->IsTopModal(manager->UIRoot()->Find("InAppPopup(Clone)"))) << "too poor";
    manager->PopModal();
    EXPECT_EQ(manager->PopupCount(), 1) << "the offer stands";
    player.SetCrystal(5);
    Confirm();
    EXPECT_THAT(Sent(), testing::IsEmpty());
    Agree();
    EXPECT_EQ(Settle()["need_crystal"], 2);
    EXPECT_EQ(player.Crystal(), 3);
    EXPECT_EQ(heard, "up ");
}

TEST_F(Resurrections, AreNotOfferedEverywhere) {
    engine::Object& offer = Offer(1, false);
    EXPECT_FALSE(offer.Part("Background/ConfirmButton").Active());
    EXPECT_FALSE(offer.FindBelow("CrystalButton")->ActiveInScene()) << "crystals won't help";
    // With the confirm button hidden, the cancel button moves to the middle. Giving up asks for
    // agreement too before "home " is reported.
    EXPECT_EQ(offer.Part("Background/CancelButton").LocalPosition().x, 0);
    Tap(offer.Part("Background/CancelButton"));
    Agree();
    EXPECT_FALSE(popup);
    EXPECT_EQ(heard, "home ");
}

}  // namespace resurrection_test
