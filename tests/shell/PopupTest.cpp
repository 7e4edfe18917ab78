/*
 * Tests how the scene manager stacks popups and who gets the touches and the back key. A popup is
 * either opened by hand and given to PushModal, or made and pushed in one go by ShowAlertPopup;
 * from then on PopupCount, the panels' depths and the callbacks tell what became of it. Waits,
 * reservations and categories change whether it shows or can be answered. Opening and closing take
 * time, so most tests let some pass between a step and the next touch.
 */
#include "engine/Input.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "shell/MenuSelectPopup.h"
#include "shell/SceneBase.h"
#include "shell/ShellWorld.h"
#include "shell/SpinePopupBase.h"
#include "support/Sight.h"

namespace popup_test {

using engine::Object;

class Popups : public ShellWorld {
protected:
    // Finds a popup by its instance name, which is the prefab's with (Clone) behind it.
    static constexpr const char* Confirm = "AlertPopup(Clone)/Background/ConfirmButton";

    // Only opens and fills the popup; it isn't on the stack until a test pushes it. This way the
    // test holds the object and can choose how it is pushed.
    Object* Alert(AlertPopup::Options options = {}) {
        Object* popup = Open("Prefab/UI/AlertPopup");
        popup->Get<AlertPopup>()->Setup(std::move(options));
        return popup;
    }
    static int DepthOf(const Object* popup) { return popup->Get<ui::Panel>()->Depth(); }
    // Escape stands for the back key. The pause gives the popup time to go before anybody counts.
    void PressBack() {
        engine::Input::Current().Press(engine::Key::Escape, true);
        engine::Input::Current().Press(engine::Key::Escape, false);
        Pass(0.1f);
    }
};

TEST_F(Popups, LieAboveEachOther) {
    Object* first = Alert();
    Object* second = Alert();
    manager->PushModal(first);
    manager->PushModal(second);
    EXPECT_EQ(DepthOf(first), 100);
    EXPECT_EQ(DepthOf(second), 200);
    // A new popup goes 100 above the highest panel, not 100 for each one open: after 450 comes
    // 550, where counting would give 300.
    second->Get<ui::Panel>()->SetDepth(450);
    Object* third = Alert();
    manager->PushModal(third);
    EXPECT_EQ(DepthOf(third), 550);

    engine::log::Capture log;
    // The same object can't be on the stack twice: the second push is turned down and leaves a
    // warning.
    EXPECT_FALSE(manager->PushModal(first));
    EXPECT_TRUE(log.Has(engine::log::Level::Warning, "[SceneManager] AlertPopup(Clone) DUPLICATED."));
}

TEST_F(Popups, StayOpenUntilTheAnswerIsAccepted) {
    int asked = 0;
    // The callback's result decides whether the popup closes. The first tap makes asked 1 and
    // returns false, the second makes it 2 and returns true.
    manager->ShowAlertPopup(
        {.title = "Name", .confirmStr = "OK", .confirmCallback = [&](AlertPopup&) { return ++asked == 2; }});
    Pass(0.3f);
    Tap(Confirm);
    EXPECT_EQ(manager->PopupCount(), 1);
    Tap(Confirm);
    EXPECT_EQ(manager->PopupCount(), 0);
    EXPECT_EQ(asked, 2);
}

TEST_F(Popups, TwoFingersThatZoomAnswerNothing) {
    manager->ShowAlertPopup({.title = "Leave?", .confirmStr = "OK"});
    Pass(0.3f);
    const vec2 answer = Finger::MiddleOf(*engine::Scene::Current().Find(Confirm));
    engine::Input& input = engine::Input::Current();
    // The first finger rests on the button and is lifted there, which alone would be a tap. The
    // second one comes and goes in between, and that has to spoil it.
    Finger::Down(answer);
    input.Touch(2, answer + vec2(200, 100), true);
    Pass(0.1f);
    input.Touch(2, answer + vec2(260, 130), false);
    Pass(0.1f);
    Finger::Up();
    EXPECT_EQ(manager->PopupCount(), 1);
}

TEST_F(Popups, ATapBesideThemClosesThemOnlyWhenTheyAllowIt) {
    for (const bool smartClose : {false, true}) {
        manager->ShowAlertPopup({.confirmStr = "OK", .smartClose = smartClose});
        Pass(0.3f);
        // Far from the popup, near a corner of the screen.
        Finger::Down({20, 20});
        Finger::Up();
        Pass(0.1f);
        EXPECT_EQ(manager->PopupCount(), smartClose ? 0 : 1);
        // The round without smartClose leaves its popup open, and it would be counted in the next.
        manager->CloseAllPopup();
    }
}

TEST_F(Popups, ReservedOnesWaitForTheirTurn) {
    Object* open = Alert();
    Object* waiting = Alert();
    Object* later = Alert();
    manager->PushModal(open);
    // A reservation counts as accepted, though the popup stays hidden and out of PopupCount until
    // its turn.
    EXPECT_TRUE(manager->PushModal(waiting, {.reserved = true}));
    EXPECT_TRUE(manager->PushModal(later, {.reserved = true}));
    Pass(0.3f);
    EXPECT_EQ(manager->PopupCount(), 1);
    EXPECT_FALSE(waiting->Active());
    open->Get<PopupBase>()->Close();
    Pass(0.1f);
    // Only the first in line moves up; the later one goes on waiting, so the count stays at 1.
    EXPECT_TRUE(manager->IsTopModal(waiting));
    EXPECT_EQ(manager->PopupCount(), 1);
}

TEST_F(Popups, OfACategoryOneIsOpen) {
    manager->ShowAlertPopup({.confirmStr = "OK", .categoryId = SceneManagerGame::PORTAL_CATEGORY});
    // While one of the category is open, a second is dropped and not kept for later.
    manager->ShowAlertPopup({.confirmStr = "OK", .categoryId = SceneManagerGame::PORTAL_CATEGORY});
    EXPECT_EQ(manager->PopupCount(), 1);
}

TEST_F(Popups, TheBackKeyClosesTheTopOneOrAsksWhetherToLeave) {
    Pass(0.3f);
    manager->ShowAlertPopup({.title = "stubborn", .confirmStr = "OK", .useBackButton = false});
    PressBack();
    EXPECT_EQ(manager->PopupCount(), 1);
    // The back key can't close this one, so it is taken off the stack directly.
    manager->PopModal(manager->UIRoot()->Find("AlertPopup(Clone)"));
    // With nothing open the key brings up the question whether to leave, and pressed once more it
    // closes that question.
    PressBack();
    EXPECT_EQ(manager->PopupCount(), 1) << "the question whether to leave";
    PressBack();
    EXPECT_EQ(manager->PopupCount(), 0);
}

TEST_F(Popups, NoneTakesATouchUntilTheLastWaiterIsDone) {
    // The wait is kept for each waiter by itself, so it lasts until both of these are gone.
    const auto& brief = Make("Brief").Add<SceneBase>();
    auto& mortal = Make("Mortal").Add<SceneBase>();
    manager->ShowWait(brief);
    manager->ShowWait(mortal);
    int answers = 0;
    manager->ShowAlertPopup({.confirmStr = "OK", .confirmCallback = [&] { ++answers; }});
    manager->HideWait(brief);
    // One waiter has finished, yet the other still holds the wait. After this pause its background
    // is in sight too.
    Pass(0.6f);
    EXPECT_TRUE(manager->UIRoot()->Part("WaitPopup/Background").ActiveInScene());
    // Touched directly at the button's place, because the wait is supposed to catch it. The back
    // key mustn't get through either.
    Finger::Down(Finger::MiddleOf(*engine::Scene::Current().Find(Confirm)));
    Finger::Up();
    PressBack();
    EXPECT_EQ(answers, 0);

    // Mortal never calls HideWait. A waiter that is destroyed has to count as done, or the game
    // would stay locked.
    mortal.Host().Destroy();
    Tap(Confirm);
    EXPECT_EQ(answers, 1);
    EXPECT_FALSE(manager->UIRoot()->Part("WaitPopup").Active());
}

TEST_F(Popups, AnUrgentAlertStaysAboveTheWaitAndAllThatOpensLater) {
    manager->ShowWait(*manager);
    // Pushed during a wait and closed to the back key, it must remain answerable, so the usual
    // rule that the newest lies on top doesn't hold here.
    Object* urgent = Alert({.confirmStr = "RETRY", .useBackButton = false});
    Object* later = Alert();
    manager->PushModal(urgent);
    manager->PushModal(later);
    Pass(0.3f);
    EXPECT_GT(DepthOf(urgent), DepthOf(later));
    PressBack();
    EXPECT_EQ(manager->PopupCount(), 2);
    // Its button works in the middle of the wait, and answering it doesn't end the wait.
    Tap(urgent->Part("Background/ConfirmButton"));
    EXPECT_TRUE(manager->IsTopModal(later));
    EXPECT_TRUE(manager->IsWaiting());
}

TEST_F(Popups, ANoteGoesByItself) {
    manager->ShowMessage("Hello", 1);
    // Looked up once and used to the end, as the second message reuses the same object.
    Object* note = engine::Scene::Current().FindAnywhere("MessagePopup");
    Pass(0.9f);
    EXPECT_TRUE(note->Active());
    manager->ShowMessage("again", 1);
    // By now 1.8 have passed since the first note but only 0.9 since the second, so it must still
    // be there. The next 0.5 make it 1.4, which is past its time of 1.
    Pass(0.9f);
    EXPECT_TRUE(note->Active()) << "a new note starts the time anew";
    Pass(0.5f);
    EXPECT_FALSE(note->Active());
}

// Adds nothing of its own, so what is tested is the behaviour of the base class alone.
class Beside final : public SpinePopupBase {};  // with the hero's figure beside it

TEST_F(Popups, TheHeroesFigureComesAndGoesWithThem) {
    // The object stays inactive while its components are added and is complete when PushModal
    // brings it up. The panel is needed because the manager gives popups their depth through it.
    const auto open = [&] {
        Object& popup = Make("Popup");
        popup.SetActive(false);
        popup.Add<ui::Panel>();
        popup.Add<Beside>();
        manager->PushModal(&popup);
        Pass(0.1f);
        return &popup;
    };
    // Hidden or gone altogether is the same to the test, as it is to the player.
    const auto isThere = [&] {
        const Object* figure = manager->UIRoot()->Find("fighter_pc(Clone)");
        return figure && figure->Active();
    };
    open();
    EXPECT_TRUE(isThere());
    manager->ShowAlertPopup({.confirmStr = "OK"});
    Pass(0.1f);
    EXPECT_FALSE(isThere()) << "something else lies above";
    manager->CloseAllPopup();

    // Done twice, since a figure that was put away by one popup has to come back for the next.
    for (const char* next : {"takes over the figure", "and once more"}) {
        Object* popup = open();
        EXPECT_TRUE(isThere()) << next;
        popup->Get<PopupBase>()->Close();
        Pass(0.1f);
        EXPECT_FALSE(isThere()) << next;
    }
}

TEST_F(Popups, ARegionIsChosenTwice) {
    // No entry has the index -1, so it shows that nothing was chosen yet.
    int chosen = -1;
    Object* menu = Open("Prefab/UI/Popup/MenuSelectPopup");
    // The confirmText makes the menu ask again in an AlertPopup before it calls back. Entries
    // count from 0, so Entity1 is NORTH_AMERICA.
    menu->Get<MenuSelectPopup>()->Setup({.title = "SELECT_SERVER",
                                         .entities = {"ASIA_PACIFIC", "NORTH_AMERICA"},
                                         .confirmCallback = [&](int selected) { chosen = selected; },
                                         .confirmText = "SELECT_SERVER_CONFIRM_DESC"});
    manager->PushModal(menu);
    Pass(0.3f);
    Tap("MenuSelectPopup(Clone)/Background/List/Entity1/Row");
    Tap("MenuSelectPopup(Clone)/Background/ConfirmButton");
    Pass(0.3f);
    // The menu's own button has only raised the second question. Its confirmation then calls back
    // with 1 and closes both popups.
    EXPECT_EQ(chosen, -1);
    Tap(Confirm);
    EXPECT_EQ(chosen, 1);
    EXPECT_EQ(manager->PopupCount(), 0);
}

TEST_F(Popups, AMenuHasRoomForMoreEntries) {
    int chosen = -1;
    Object* menu = Open("Prefab/UI/Popup/MenuSelectPopup");
    // Without a confirmText the menu's button calls back straight away, with no second question.
    menu->Get<MenuSelectPopup>()->Setup({.title = "SELECT_LANGUAGE",
                                         .entities = std::vector<std::string>(8, "KOREAN"),
                                         .confirmCallback = [&](int selected) { chosen = selected; }});
    manager->PushModal(menu);
    Pass(0.3f);
    const Rect title = OnScreen(menu->Part("Background/Headline"));
    // Heights on the screen count upwards, so y plus height is the upper edge of the title. Eight
    // rows make the menu grow, and this is how far it may.
    EXPECT_LT(title.y + title.height, 315) << "it mustn't slide below the money";
    // The last of the eight rows must still be within reach of a finger.
    Tap("MenuSelectPopup(Clone)/Background/List/Entity7/Row");
    Tap("MenuSelectPopup(Clone)/Background/ConfirmButton");
    EXPECT_EQ(chosen, 7);
}

}  // namespace popup_test
