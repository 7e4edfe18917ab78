/*
 * Plays on the world map and in the town through taps and drags, beside a test server. It checks
 * quest marks, arrows, scrolling, the change of heroes, and what happens when a change of scene
 * crosses with the answer to a request. Tests begin on the map; EnterTown leads into the town, and
 * the exit button, the back key or an EXIT_TOWN event leads out again. Helpers such as Pass,
 * Settle and Arrive give the game time between an action and its check.
 */
#include <gmock/gmock.h>

#include <set>

#include "account/heroes/Character.h"
#include "core/EventManager.h"
#include "core/GlobalConfiguration.h"
#include "core/Well512.h"
#include "data/economy/QuestDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/Input.h"
#include "engine/ui/Layout.h"
#include "shell/net/GameServer.h"
#include "shell/net/NetworkManager.h"
#include "support/OnTheMap.h"

namespace hubs_test {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr int TOWN = 1001, PRIORY = 1101, CELLAR = 1301, GUILD = 1001016, FORGE = 1001011;
const std::string WORLD_HUD = "WorldUI(Clone)/ControlPanel/", TOWN_HUD = "TownUI(Clone)/ControlPanel/";

class Hubs : public OnTheMap {
protected:
    // The assertion leaves only this helper, so a test goes on even when the town was not reached.
    void EnterTown() {
        Tap(Spot(TOWN));
        Arrive();
        ASSERT_EQ(Place(), "Town");
    }
    void ScrollBy(vec2 way) {
        Ui("WorldUI(Clone)/Scroll View").Get<ui::ScrollView>()->MoveBy(way);
        Pass(0.1f);
    }
    // Lists the active arrows alone, so ElementsAre with one name also proves that the others are
    // off.
    std::vector<std::string> Arrows() const {
        std::vector<std::string> lit;
        for (const auto& arrow : Ui("WorldUI(Clone)/NavigationPanel").Children())
            if (arrow->Active()) lit.push_back(arrow->Name());
        return lit;
    }
    bool HasMark(int spot) const { return Spot(spot).Part("QuestIcon").Active(); }
    bool Chats() const { return manager->GameServerObj()->Get<GameServer>()->IsConnected(); }
};

TEST_F(Hubs, TheFirstQuestLeadsThroughTheTownToTheDungeon) {
    Look("map");
    EXPECT_TRUE(HasMark(TOWN));
    EXPECT_FALSE(HasMark(PRIORY));
    EXPECT_THAT(TextOf(WORLD_HUD + "QuestInfo/QuestLabel"), testing::EndsWith("Lamplighters' Guild"));

    EnterTown();
    Look("town");
    EXPECT_EQ(TextOf(TOWN_HUD + "TitleLabel"), "Emberwick");
    EXPECT_TRUE(HasMark(GUILD));
    EXPECT_FALSE(HasMark(FORGE));
    EXPECT_FALSE(Shows(TOWN_HUD + "MainHud/ExitButton/Quest"));
    EXPECT_TRUE(Until([this] { return Chats(); }));
    Pass(6);
    EXPECT_FALSE(Shows(TOWN_HUD + "TitleLabel"));

    Tap(Spot(GUILD));
    Arrive();
    EXPECT_TRUE(manager->UIRoot()->Find("ShopPopup(Clone)"));
    // Coming to the guild clears the step, so the mark passes from the shop to the exit button
    // and, back on the map, from the town to the priory.
    EXPECT_FALSE(HasMark(GUILD));
    EXPECT_TRUE(Ui(TOWN_HUD + "MainHud/ExitButton/Quest").Active());

    while (manager->PopModal(manager->UIRoot()->Find("ShopPopup(Clone)")) || manager->PopModal()) Pass(0.1f);
    // The loop above closes the shop first, then whatever else is open, as the exit button lies in
    // the town's own panel.
    Tap(TOWN_HUD + "MainHud/ExitButton");
    Arrive();
    EXPECT_EQ(Place(), "World");
    EXPECT_FALSE(manager->IsPlayingEventScene()) << "one arrives only once";
    EXPECT_FALSE(HasMark(TOWN));
    EXPECT_TRUE(HasMark(PRIORY));
    EXPECT_FALSE(Chats());
}

TEST_F(Hubs, ArrowsPointToTheMainQuestWhileItIsOutOfSight) {
    EXPECT_THAT(Arrows(), IsEmpty());
    // The moves add up: after the second the view is (0, -1000) from its start, after the third
    // (-800, 0).
    ScrollBy({-1200, -300});
    Look("arrow");
    EXPECT_THAT(Arrows(), ElementsAre("Quest_nav_left"));
    ScrollBy({1200, -700});
    EXPECT_THAT(Arrows(), ElementsAre("Quest_nav_down"));

    ScrollBy({-800, 1000});
    EXPECT_THAT(Arrows(), ElementsAre("Quest_nav_left"));
    player.Quest().ClearQuest(1001, 1);
    Pass(0.1f);
    EXPECT_THAT(Arrows(), IsEmpty()) << "the quest has left the town, for a dungeon that is in sight";
}

TEST_F(Hubs, AnArrowPointsToTheTownAlsoForAHerosOwnQuest) {
    constexpr int PRACTICE = 1102;
    Complete(1060);
    // These are cleared so that they can't light the arrow in place of PRACTICE.
    for (const int other : {1101, 1103, 1104, 1105}) player.Quest().ClearQuest(other);
    player.Quest().ClearQuest(PRACTICE, 1);
    ScrollBy({-1200, -300});
    EXPECT_THAT(Arrows(), ElementsAre("Quest_nav_left"));
}

TEST_F(Hubs, WhoIsAwaitedInTheRingFindsItInTheTown) {
    constexpr int RING_FEVER = 1105, RING = 1001018;
    Complete(1001);
    EnterTown();
    for (const int step : {1, 2}) {
        // Checked before each step is cleared: the mark must last through step 2 and go only after
        // it.
        EXPECT_TRUE(HasMark(RING)) << step;
        player.Quest().ClearQuest(RING_FEVER, step);
        Pass(0.1f);
    }
    EXPECT_FALSE(HasMark(RING));
}

TEST_F(Hubs, NothingBehindABagIsInReachOnTheWidestScreens) {
    engine::Screen::Current().Resize(5120, 1440);
    Pass(0.5f);
    Tap(WORLD_HUD + "MainHud/InventoryButton");
    Settle();
    // At the left edge, 20 pixels in, a popup made for narrower screens might not reach; whatever
    // is hit there must not belong to the map.
    Finger::Down({20, 720});
    EXPECT_FALSE(ui::Pointer::Current().HitObject()->IsInside(Ui("WorldUI(Clone)")));
    Finger::Up();
    Settle();
    EXPECT_FALSE(Shows("InventoryPopup")) << "a tap beside it closes it";
}

TEST_F(Hubs, TheMapStaysWhereItWasLeft) {
    const auto scrolled = [this] { return vec2(Ui("WorldUI(Clone)/Scroll View").LocalPosition()); };
    EXPECT_EQ(scrolled(), vec2(700, 700));
    engine::Screen::Current().Resize(3440, 1440);
    Pass(1);
    EXPECT_LT(scrolled().x, 700) << "the map ends there";
    // The wide screen pushes the map to its limit, but the place it had before is kept, so x is
    // 700 again once the screen is narrow.
    engine::Screen::Current().Resize(1280, 720);
    Pass(1);
    EXPECT_EQ(scrolled(), vec2(700, 700));
    Drag("WorldUI(Clone)/Scroll View/Map/Spots/1101", {-120, 60});
    // Time for the map to come to rest, so that left is the final place, which the preference must
    // equal exactly.
    Pass(3);
    EXPECT_EQ(manager->PopupCount(), 0) << "a drag is no tap";
    const vec2 left = scrolled();
    EXPECT_LT(left.x, 620);
    EXPECT_EQ(engine::Preferences::Current().GetFloat("WORLD_SCROLL_X"), left.x);
    EnterTown();
    Go("EXIT_TOWN");
    EXPECT_EQ(scrolled(), left);
}

TEST_F(Hubs, QuestsOpenDungeonsAndLevelsUnlockThem) {
    // The changes are made directly on the player, so the map is told by hand. Its spots are
    // checked right after, without a frame in between.
    const auto addQuest = [] { EventManager::Instance().DispatchEvent({Character::NEW_QUEST_ADDED}); };
    EXPECT_FALSE(Spot(CELLAR).Active());
    EXPECT_FALSE(Spot(PRIORY).Part("Lock").Active());
    EXPECT_EQ(Spot(TOWN).Parent()->Find("3001"), nullptr) << "the ring has no size";

    ASSERT_TRUE(player.Quest().AddQuest(1104));
    addQuest();
    EXPECT_TRUE(Spot(CELLAR).Active());
    EXPECT_TRUE(HasMark(CELLAR));
    EXPECT_TRUE(Spot(CELLAR).Part("Lock").Active());

    player.SetLevel(6);
    addQuest();
    EXPECT_FALSE(Spot(CELLAR).Part("Lock").Active());
}

TEST_F(Hubs, ALongNameLeadsToItsOwnPlaceThoughItReachesOverAnother) {
    Spot(CELLAR).SetActive(true);
    Pass(0.1f);
    const engine::Object& name = Spot(CELLAR).Part("Plate");
    // 0.45 of the width from the middle is 5 percent short of the right end: at a width of 200, 90
    // to the right with 10 left over.
    const vec2 end = Finger::MiddleOf(name) + vec2(name.Get<ui::Widget>()->Width() * 0.45f, 0);
    // Without this overlap the tap would prove nothing about which of the two spots wins.
    EXPECT_GT(ui::Overlap(OnScreen(name), OnScreen(Spot(TOWN))), 0);
    Finger::Down(end);
    Finger::Up();
    Settle();
    EXPECT_TRUE(Shows("EnterLevelPopup(Clone)"));
    EXPECT_EQ(Place(), "World");
}

TEST_F(Hubs, HeroesChangePlacesOnceTheArcherHasJoined) {
    EXPECT_FALSE(Shows(WORLD_HUD + "ArcherSelectButton"));
    engine::Object& fighter = Ui(WORLD_HUD + "FighterSelectButton");
    const auto expectStill = [&](const char* when) {
        EXPECT_EQ(fighter.Get<ui::Widget>()->tint, Color()) << when;
        EXPECT_EQ(manager->PopupCount(), 0) << when;
    };
    expectStill("alone");
    Finger::Down(Finger::MiddleOf(fighter));
    Pass(0.3f);
    expectStill("under a finger");
    Finger::Up();
    Pass(1);
    expectStill("after a tap");
    EXPECT_EQ(player.CurrentClass(), ActorClass::FIGHTER);

    player.SetLevel(7);
    Complete(1040);
    EnterTown();
    Go("EXIT_TOWN");
    EXPECT_TRUE(Shows("NoticePopup(Clone)")) << "after the first quest, the news come by themselves";
    manager->CloseAllPopup();
    // The place of the chosen hero; whoever is tapped must end up exactly there. Archer goes
    // first, as the fighter already has it.
    const vec3 front = Ui(WORLD_HUD + "FighterSelectButton").LocalPosition();
    for (const char* hero : {"Archer", "Fighter"}) {
        Tap(WORLD_HUD + hero + "SelectButton");
        Pass(1);
        Look(std::string("map-") + hero);
        EXPECT_EQ(TextOf(WORLD_HUD + "CharacterLabel"), std::string("LV 7 ") + hero);
        EXPECT_EQ(Ui(WORLD_HUD + hero + "SelectButton").LocalPosition(), front);
    }
    for (const auto& [width, height] : {std::pair(720, 1280), {1280, 720}}) {
        // The screen turns 0.1 seconds into the change, while the buttons are on their way; both
        // must still end inside the left edge, which lies at minus half the width.
        Tap(WORLD_HUD + "FighterSelectButton");
        Pass(0.1f);
        engine::Screen::Current().Resize(width, height);
        Pass(0.5f);
        Look("map-turned-" + std::to_string(width));
        for (const char* hero : {"Archer", "Fighter"})
            EXPECT_GT(OnScreen(Ui(WORLD_HUD + hero + "SelectButton")).x, -float(manager->AdjustWidth()) / 2) << width;
    }
}

TEST_F(Hubs, AScreenThatOpensWhileTheHeroesChangePlacesKeepsItsHero) {
    Complete(1040);
    Tap(WORLD_HUD + "FighterSelectButton");
    Tap(WORLD_HUD + "MainHud/SkillButton");
    // Taken once the skill screen is asked for: the change that was under way must not swap the
    // hero under it.
    const Character* shown = player.Current();
    Pass(0.1f);
    Tap("SkillPopup/Background/SkillEquip/EquipSlots/Slot1");
    Pass(1);
    EXPECT_EQ(player.Current(), shown);
    // The tap on Slot1 acts on slot 0 of that same hero, which holds no skill afterwards.
    EXPECT_EQ(shown->GetSkillBagIndexBySlotIndex(0), -1);
    Tap("SkillPopup/Background/CloseButton");
    ExpectServerAgrees();
}

TEST_F(Hubs, ButtonsOpenTheirScreens) {
    const std::pair<const char*, const char*> buttons[] = {
        {"MainHud/InventoryButton", "InventoryPopup"}, {"MainHud/CharacterButton", "CharacterPopup"},
        {"MainHud/SkillButton", "SkillPopup"},         {"MainHud/OptionButton", "OptionPopup(Clone)"},
        {"MainHud/MailButton", "MailPopup(Clone)"},    {"LeaderBoardButton", "RankingPopup(Clone)"},
        {"ShopButton", "CashShopPopup(Clone)"}};
    for (const auto& [button, screen] : buttons) {
        Tap(WORLD_HUD + button);
        Settle();
        EXPECT_TRUE(manager->IsTopModal(manager->UIRoot()->Find(screen))) << button;
        manager->CloseAllPopup();
        Settle();
    }
    EXPECT_FALSE(Shows(WORLD_HUD + "AchieveButton")) << "a guest has no achievements";
    player.SetLoginType(LoginType::GOOGLEPLAY);
    Pass(0.1f);
    EXPECT_TRUE(Shows(WORLD_HUD + "AchieveButton"));
}

TEST_F(Hubs, TheTownHasDaysAndNightsAndTheBackKeyLeavesIt) {
    if (pictures) GlobalConfiguration::SetLocalization("Korean");
    std::set<std::string> seen;
    // Day or night is drawn by chance on entering, so the seed is set first, and up to 19 are
    // tried until both have been seen.
    for (std::uint32_t seed = 1; seed < 20 && seen.size() < 2; ++seed) {
        Well512::Seed(seed);
        EnterTown();
        const std::string atlas = Ui("TownUI(Clone)/Scroll View/Map").Get<ui::Sprite>()->Atlas();
        const bool night = atlas == "UI/townmap_night_atlas";
        if (seen.insert(atlas).second) Look(night ? "town-night" : "town-day");
        EXPECT_EQ(Spot(FORGE).Get<ui::Sprite>()->Atlas(), atlas);
        const auto* lights = Spot(FORGE).Find<ui::Sprite>("Effect");
        EXPECT_EQ(lights ? lights->Name() : "", night ? "shop_forge_effect" : "");
        for (const bool down : {true, false}) {
            engine::Input::Current().Press(engine::Key::Escape, down);
            Pass(0.02f);
        }
        Arrive();
        ASSERT_EQ(Place(), "World");
    }
    EXPECT_EQ(seen.size(), 2u);
}

TEST_F(Hubs, WhoLeavesTheTownFromAShopDoesNotComeToItsStreets) {
    EnterTown();
    Tap(Spot(FORGE));
    Settle();
    // A reference into the shared quest table: with 0 as the goal, a moment in the streets on the
    // way out would count as reaching it. It is put back before the checks.
    int& goal = TableManager::Instance().FindQuest(1001)->_objectives.front()._condition->_shopId;
    goal = 0;
    Go("EXIT_TOWN");
    goal = GUILD;
    EXPECT_TRUE(player.Quest().IsCurrentQuest(1001, 1));
    EXPECT_EQ(manager->PopupCount(), 0);
}

TEST_F(Hubs, TheTownsMenuStaysAwayWhileAShopIsOpen) {
    EnterTown();
    Tap(Spot(FORGE));
    Settle();
    Tap("ShopPopup(Clone)/Controls/CraftButton");
    Settle();
    // Closes only the window opened over the shop; the menu must not take that for the end of the
    // shop.
    manager->PopModal();
    Settle();
    EXPECT_FALSE(Shows(TOWN_HUD + "MainHud"));
    Tap("ShopPopup(Clone)/Controls/ExitButton");
    Settle();
    EXPECT_TRUE(Shows(TOWN_HUD + "MainHud"));
}

TEST_F(Hubs, AnAnswerDoesNotLetTouchesThroughToASceneThatFades) {
    bool answered = false;
    player.Quest().SendToSyncQuest([&] { answered = true; });
    // Names the spot for the event that follows, so it has to be set first.
    manager->SetSetupJson(R"({"spotId": 1001})");
    manager->State().SendEvent("ENTER_TOWN");
    ASSERT_TRUE(Until([&] { return answered; }));
    // The answer ends the wait for the request while the scene still fades; touches must stay
    // blocked until the map is gone.
    EXPECT_TRUE(manager->IsWaiting() || !Shows("WorldUI(Clone)")) << "as long as the map is there";
    Arrive();
    EXPECT_EQ(manager->PopupCount(), 0);
}

TEST_F(Hubs, TheEndOfAFadeDoesNotEndTheWaitForAnAnswer) {
    server.Cause({.message = "quest_sync", .late = std::chrono::milliseconds(500)});
    player.Quest().SendToSyncQuest([] {});
    manager->SetSetupJson(R"({"spotId": 1001})");
    manager->State().SendEvent("ENTER_TOWN");
    Pass(2.2f);
    // Whether the late answer is in by now is left open, so the popup is compared with the state
    // of the queue.
    EXPECT_EQ(Shows("WaitPopup"), NetworkManager::Instance()->HasRequests());
    Settle();
    EXPECT_FALSE(Shows("WaitPopup"));
}

TEST_F(Hubs, TheOfferToTryAgainOutlastsAChangeOfScene) {
    bool answered = false;
    // An answer with exiting holds the request back, so the callback stays silent until
    // ConfirmButton sends it again.
    server.Cause({.message = "quest_sync", .change = {{"exiting", true}}});
    player.Quest().SendToSyncQuest([&] { answered = true; });
    ASSERT_TRUE(Until([this] { return Shows("AlertPopup(Clone)"); }));
    manager->SetSetupJson(R"({"spotId": 1101, "levelId": 10})");
    manager->State().SendEvent("ENTER_STAGE");
    Pass(2.2f);
    ASSERT_TRUE(Shows("AlertPopup(Clone)")) << "nothing else would ever set the requests going again";
    Tap("AlertPopup(Clone)/Background/ConfirmButton");
    Settle();
    EXPECT_TRUE(answered);
    EXPECT_FALSE(Shows("AlertPopup(Clone)"));
}

TEST_F(Hubs, AWayToNoTownLeadsBackToTheMap) {
    // An id that belongs to no town: the way must end on the map without a popup, and the real
    // town must still open afterwards.
    manager->SetSetupJson(R"({"spotId": 77})");
    Go("ENTER_TOWN");
    Arrive();
    EXPECT_EQ(Place(), "World");
    EXPECT_EQ(manager->PopupCount(), 0);
    EnterTown();
}

}  // namespace hubs_test
