/*
 * Works the debug popup with taps and drags and checks what comes of them in the settings, the
 * player and the server's copy of the account. Open puts a newly made popup on the screen, and
 * Press and Answer tap a button of it or of the question over it, then let the game settle.
 * Opening it again after closing therefore shows what was stored, not what the old popup still
 * held.
 */
#include <filesystem>
#include <set>

#include "account/log/UserlogManager.h"
#include "account/quests/QuestManager.h"
#include "core/PlayerSettings.h"
#include "core/ResourceManager.h"
#include "engine/ui/Controls.h"
#include "tools/Tester.h"
#include "tools/console/DebugPopup.h"

namespace debug_panel_test {

const std::string panel = "DebugPopup(Clone)/Background/";

class DebugPanel : public Tester {
protected:
    void Open() {
        manager->PushModal(ResourceManager::Create("Prefab/UI/Popup/DebugPopup", manager->UIRoot()));
        Settle();
    }
    void Press(const std::string& button) {
        Tap(panel + button);
        Settle();
    }
    void Answer(const std::string& button) {
        Tap("AlertPopup(Clone)/Background/" + button);
        Settle();
    }
};

TEST_F(DebugPanel, StoresWhatItsSlidersShow) {
    // Read before the popup opens, so that a slider which stores its value merely by being set up
    // would be noticed.
    const float threshold = PlayerSettings::Instance().MoveThreshold();
    Open();
    Look("debug");
    EXPECT_NEAR(manager->UIRoot()->Part<ui::Slider>(panel + "Control/MoveThreshold/Slider").Value(), 0.5f, 1e-5f);
    EXPECT_EQ(TextOf(panel + "Control/RotationTime/ValueLabel"), "0.00sec");
    EXPECT_EQ(PlayerSettings::Instance().MoveThreshold(), threshold) << "looking changes nothing";

    Drag(panel + "Control/MoveThreshold/Slider", {-200, 0});
    Drag(panel + "Control/WalkSpeed/Slider", {200, 0});
    EXPECT_FLOAT_EQ(PlayerSettings::Instance().MoveThreshold(), 0.02f);
    Press("CloseButton");
    Open();
    EXPECT_EQ(TextOf(panel + "Control/MoveThreshold/ValueLabel"), "0.020");
    EXPECT_EQ(TextOf(panel + "Control/WalkSpeed/ValueLabel"), "2.50");
}

TEST_F(DebugPanel, HasATestSetBehindEachOfItsButtons) {
    Open();
    // The cheat button has to stay last: the checks after the loop look at the test set that it
    // applies.
    const std::pair<const char*, int> levels[] = {{"Section1", 4},  {"Section2", 6},  {"Section3", 12},
                                                  {"Section4", 18}, {"Section5", 24}, {"Cheat", 30}};
    for (const auto& [button, level] : levels) {
        Press(std::string(button) + "Button");
        EXPECT_EQ(player.Level(), level) << button;
    }
    EXPECT_EQ(Said(), "TestSet 2804 apply.");
    EXPECT_TRUE(player.Quest().IsCompleteQuest(1060));
    EXPECT_TRUE(player.HasEquipItem(1112));
    ExpectServerAgrees();
}

TEST_F(DebugPanel, ResetsOnlyAfterAYes) {
    Open();
    Press("SkipQuestButton");
    // Cancel comes first, so the skipped quests must still be complete; the same question answered
    // with yes then resets them.
    for (const bool yes : {false, true}) {
        Press("ResetQuestButton");
        Answer(yes ? "ConfirmButton" : "CancelButton");
        EXPECT_EQ(player.Quest().IsCompleteQuest(1001), !yes);
    }
    Press("Section2Button");
    // The client now has 5 gold that the server hasn't heard of. The reset must leave both sides
    // equal in spite of that waiting entry.
    player.SetGold(player.Gold() + 5);
    UserlogManager::Instance().AddUserlog(Userlog::GoldAdd(5), false);  // not yet sent
    Press("ResetButton");
    Answer("ConfirmButton");
    EXPECT_EQ(player.Level(), 1);
    ExpectServerAgrees();
}

TEST_F(DebugPanel, NeedsATestBuildOnlyForWhatTheConsoleDoes) {
    SetTesting(false);
    const int gold = player.Gold(), crystal = player.Crystal();
    Open();
    // Without a test build the cheat button does nothing, so the level stays 1, but gold and
    // crystals still rise by 10000 and 100.
    for (const char* button : {"CheatButton", "GoldButton", "CrystalButton"}) Press(button);
    EXPECT_EQ(std::tuple(player.Level(), player.Gold(), player.Crystal()), std::tuple(1, gold + 10000, crystal + 100));
    // The button goes round: two presses speed the game up, the third brings it back to 1.
    for (const std::string speed : {"1.5", "2", "1"}) {
        Press("HasteButton");
        EXPECT_EQ(Said(), "Haste set timeScale=" + speed);
        EXPECT_EQ(engine::Clock::Current().TimeScale(), std::stof(speed));
    }
}

TEST_F(DebugPanel, TurnsThroughTheWrittenScenesRoundAndRound) {
    // The set sorts the names, so first, second and last follow from the folder's files and new
    // scenes need no change here. At least two are needed.
    std::set<std::string> scenes;
    for (const auto& file : std::filesystem::directory_iterator(PROJECT_ROOT "/content/tables/scenes"))
        scenes.insert(file.path().stem().string().substr(std::string("eventScene_").size()));
    const std::string first = *scenes.begin(), second = *std::next(scenes.begin()), last = *scenes.rbegin();
    Open();
    // Starting at the first scene, a step to the left wraps round to the last and a step to the
    // right wraps back.
    for (const auto& [button, shown] : {std::pair("Left", last), {"Right", first}, {"Right", second}}) {
        Press(std::string("Event") + button + "Button");
        EXPECT_EQ(TextOf(panel + "EventButton/EventId"), shown);
    }
    const engine::log::Capture log;
    Tap(panel + "EventButton");
    EXPECT_TRUE(log.Has(engine::log::Level::Info, "EventScene READY. id=" + second));
}

TEST_F(DebugPanel, TeachesASkillOnce) {
    // True only when the skill is new to the player: a second try and an unknown id both give
    // false.
    EXPECT_TRUE(DebugPopup::AddSkill(12402011));
    EXPECT_FALSE(DebugPopup::AddSkill(12402011));
    EXPECT_FALSE(DebugPopup::AddSkill(7));
}

}  // namespace debug_panel_test
