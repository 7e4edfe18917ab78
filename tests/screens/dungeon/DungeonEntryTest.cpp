/*
 * Follows the hero's way into a dungeon, from the markers on the map through the level sheet to
 * the floor, and for boss runs out and in again. A test first sets up the player's level, records,
 * quests or saved run, then brings up the sheet with Offer, answers it with Press, and compares
 * Where with the expected dungeon, level and floor. The player, the popup manager, the test server
 * and the BossRun singleton carry state from one step to the next, so the order of steps within a
 * test counts.
 */
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>
#include <set>

#include "account/BossRun.h"
#include "account/RecordManager.h"
#include "account/heroes/Character.h"
#include "core/EventManager.h"
#include "data/store/TableManager.h"
#include "data/world/WorldDescriptor.h"
#include "engine/files/Localization.h"
#include "screens/dungeon/run/BootyInfoPopup.h"
#include "screens/dungeon/run/EnterLevelPopup.h"
#include "screens/dungeon/run/EnterPopup.h"
#include "screens/dungeon/run/PortalPopup.h"
#include "shell/OpenPopup.h"
#include "shell/net/GameServer.h"
#include "shell/net/NetworkManager.h"
#include "stage/Stage.h"
#include "stage/StageInstance.h"
#include "stage/StageSetup.h"
#include "stage/map/Map.h"
#include "stage/play/StageExits.h"
#include "support/OnTheMap.h"
#include "units/Unit.h"

namespace dungeon_entry_test {

using engine::Localized;
using testing::ElementsAre;

constexpr int PRIORY = 1101, CELLAR = 1301, HALL = 2001, PUB = 8001;
const std::string SHEET = "EnterLevelPopup(Clone)/Background/", BOOTY = "BootyInfoPopup(Clone)/Background/";

class DungeonEntry : public OnTheMap {
protected:
    static const DungeonDescriptor& Dungeon(int id) { return *TableManager::Instance().World()._dungeons.Find(id); }
    // Closes what earlier steps have left open, so that paths starting with SHEET lead to the new
    // sheet. The dungeon's id must be in the tables, as Dungeon dereferences what Find gives.
    void Offer(int dungeonId, int levelId) {
        manager->CloseAllPopup();
        EnterLevelPopup::Open({&Dungeon(dungeonId), Dungeon(dungeonId)._levelDict.Find(levelId)});
        Settle();
    }
    // For buttons that lead into a stage, because it waits for the arrival. Where the sheet is
    // expected to refuse, the tests call Tap on their own, since no stage would come.
    void Press(const char* button) {
        Tap(SHEET + button);
        Settle();
        Arrive();
    }
    std::vector<int> Where() const { return {player.DungeonId(), player.DungeonLevelId(), player.DungeonFloorId()}; }
    // Valid only while the current scene is a Stage, as the cast isn't checked.
    StageInstance* Floor() const { return static_cast<Stage*>(manager->CurrentScene())->CurrentStageInstance(); }
    const std::string& Toast() const { return TextOf("MessagePopup/Label"); }
    // Leaves a run that goes on at floor 3 with a score of 450. charId says whose run it is, so a
    // test can also save one for another hero.
    void SaveRun(int charId) {
        player.SetLevel(6);
        run.Save({.startFloorId = 3, .charId = charId, .score = 450});
    }
    BossRun& run = BossRun::Instance();
};

TEST_F(DungeonEntry, MarkersTellWhichLevelsAreClearedOpenAndLocked) {
    player.SetLevel(6);
    player.Record().OnLevelCleared(PRIORY, 10, 1, "GOLD");
    player.Quest().ClearQuest(1001, 1);
    // A modal that is still open would catch the tap meant for the map, so they are popped one by
    // one until PopModal finds no more.
    Settle();
    while (manager->PopModal()) Pass(0.1f);
    Tap(Spot(PRIORY));
    Settle();
    Look("dungeon");
    engine::Object& picture = Ui("EnterPopup(Clone)/Background/DungeonImage");
    std::vector<std::string> looks;
    for (const auto& marker : picture.Children())
        looks.push_back(marker->Get<ui::Sprite>()->Name() + (marker->Part("QuestIcon").Active() ? "!" : ""));
    // The sprite's name gives the state and the "!" added above stands for a visible quest icon.
    // The marker in the middle is level 20, which is open because level 10 before it is cleared.
    EXPECT_THAT(looks, ElementsAre("btn_spot_name_cleared!", "btn_spot_name", "btn_spot_name_closed"));

    Finger::Down(Finger::MiddleOf(*picture.Child(1)) + vec2(0, 60));  // on the choir itself
    Finger::Up();
    Settle();
    EXPECT_EQ(TextOf(SHEET + "TitleLabel"), "The Sinking Choir");
    EXPECT_EQ(TextOf(SHEET + "DescSkillLabel"), Localized("Section_skill_fighter_110120"));
    EXPECT_FALSE(Shows(SHEET + "Slots/BossInfoSlot(Clone)/DifficultyHard")) << "no harder floor is there";
    EXPECT_FALSE(Shows(SHEET + "BootyInfoButton"));
    Press("ConfirmButton");
    EXPECT_THAT(Where(), ElementsAre(PRIORY, 20, 1));
}

TEST_F(DungeonEntry, ALevelOfAQuestTakesThePlaceOfAnotherWhileItsObjectiveIsOpen) {
    const auto offered = [] {
        std::vector<int> ids;
        for (const auto* level : EnterPopup::OfferedLevels(Dungeon(PRIORY))) ids.push_back(level->_id);
        return ids;
    };
    player.SetLevel(4);
    Complete(1001);
    EXPECT_THAT(offered(), ElementsAre(10, 20, 30));
    // With objective 1 of quest 1040 cleared, level 15 stands in for 10; once the whole quest is
    // cleared, 10 comes back. Levels 20 and 30 keep their places throughout.
    player.Quest().ClearQuest(1040, 1);
    EXPECT_THAT(offered(), ElementsAre(15, 20, 30));
    player.Quest().ClearQuest(1040);
    EXPECT_THAT(offered(), ElementsAre(10, 20, 30));
}

TEST_F(DungeonEntry, TheSheetTellsWhyTheHeroMayNotGo) {
    // The reasons are met one after the other: the uncleared level before this one hides the level
    // limit, which is told only after level 10 has been recorded. The sheet isn't opened anew in
    // between, so it has to judge afresh at each tap.
    Offer(PRIORY, 20);
    Tap(SHEET + "ConfirmButton");
    EXPECT_EQ(Toast(), Localized("CANNOT_ENTER_NOT_CLEAR_PREV_LEVEL"));
    player.Record().OnLevelCleared(PRIORY, 10, 1, "GOLD");
    Tap(SHEET + "ConfirmButton");
    EXPECT_EQ(Toast(), Localized("CANNOT_ENTER_LEVEL_LIMIT"));

    // A descriptor with nothing set but its class, so that the class is what gets refused. No
    // level is passed either, and the answer has to come without one.
    DungeonDescriptor forArchers;
    forArchers._class = ActorClass::ARCHER;
    manager->CloseAllPopup();
    EnterLevelPopup::Open({.desc = &forArchers});
    Settle();
    Tap(SHEET + "ConfirmButton");
    EXPECT_EQ(Toast(), Localized("CANNOT_ENTER_INVALID_CLASS"));
    EXPECT_EQ(Place(), "World");
}

TEST_F(DungeonEntry, ABossRunGoesOnWhereItsHeroHasSavedIt) {
    // An id one above that of the current hero makes this the run of somebody else. Continuing is
    // refused and the sheet closes as well.
    SaveRun(player.Current()->CharId() + 1);
    Offer(CELLAR, 1);
    Look("level-continue");
    EXPECT_FALSE(Shows(SHEET + "Slots/BossInfoSlot(Clone)/DifficultyHard")) << "there are three bosses, in one mood";
    Tap(SHEET + "ContinueButton");
    Settle();
    EXPECT_EQ(Toast(), Localized("CANNOT_ENTER_BOSSRUN_WRONG_CLASS"));
    EXPECT_EQ(manager->PopupCount(), 0);

    SaveRun(player.Current()->CharId());
    Offer(CELLAR, 1);
    Press("ContinueButton");
    // Floor 3 is the saved start floor. The floors before it count as cleared, 3 - 1 = 2, and the
    // score is carried over.
    EXPECT_THAT(Where(), ElementsAre(CELLAR, 1, 3));
    EXPECT_EQ(run.CurrentScore(), 450);
    EXPECT_EQ(run.ClearFloor(), 2);
}

TEST_F(DungeonEntry, ANewBossRunForgetsTheSavedOneOnlyWhenTheServerAgrees) {
    SaveRun(player.Current()->CharId());
    // Holds for a single request: the first attempt uses it up, and the second one below gets in.
    server.Cause({.message = "enter_level", .refused = true});
    Offer(CELLAR, 1);
    Tap(SHEET + "ConfirmButton");
    Settle();
    EXPECT_EQ(Toast(), Localized("CANNOT_ENTER_BOSSRUN"));
    // The refusal must leave the saved run as it was. Only the entry that succeeds below sets the
    // start floor and the score to 0.
    EXPECT_EQ(run.SavedRun().startFloorId, 3);

    Offer(CELLAR, 1);
    // As long as a run can be continued, the confirm button says what it would throw away, and it
    // no longer looks like the main button.
    EXPECT_EQ(TextOf(SHEET + "ConfirmButton/Label"), "Start anew");
    EXPECT_NE(Ui(SHEET + "ConfirmButton").Get<ui::Sprite>()->Name(), "button_main");
    Press("ConfirmButton");
    EXPECT_THAT(Where(), ElementsAre(CELLAR, 1, 1));
    EXPECT_EQ(run.SavedRun().startFloorId, 0);
    EXPECT_EQ(run.CurrentScore(), 0);
}

TEST_F(DungeonEntry, ABossRunIsOfferedAgainAfterItsSavingUntilItHasEnded) {
    const auto saved = [this] {  // what the next login would find
        // Starts at -1 so that a missing reply can't pass for 0, which means that no run is saved.
        // The reply writes into this local, so Settle has to come before the return.
        int floor = -1;
        NetworkManager::Instance()->SendApi(
            {{"name", "data_all_get"},
             {"player_id", player.PlayerLongId()},
             {"player_instance_id", player.PlayerInstanceId()}},
            [&](const Json& reply) { floor = reply["player_info"]["bossrun_start_floor_id"]; });
        Settle();
        return floor;
    };
    const auto saveAndGoOn = [this] {
        AlertPopup& question = Make("Question").Add<AlertPopup>();
        // The Ref turns null when the floor is destroyed, which is how the wait below knows that
        // the stage has been left.
        const engine::Ref<StageInstance> floor = Floor();
        floor->Exits().SaveBossrunAndExit(question);
        // A failed ASSERT_TRUE leaves only this lambda; the test itself goes on.
        ASSERT_TRUE(Until([&] { return !floor; }));
        Arrive();
        Offer(CELLAR, 1);
        Press("ContinueButton");
    };
    player.SetLevel(6);
    Offer(CELLAR, 1);
    Press("ConfirmButton");
    saveAndGoOn();
    // Saving on floor 1 makes floor 2 the next start. The same step from floor 2 gives 3 further
    // down.
    ASSERT_THAT(Where(), ElementsAre(CELLAR, 1, 2));

    // Reports a room without a boss as won, in place of a fight. The result of find_if is
    // dereferenced at once, so the floor must have such a room.
    const GridRoom& room = *std::ranges::find_if(Floor()->CurrentMap()->Rooms(),
                                                 [](const GridRoom& each) { return !each.Desc()->_isBoss; });
    EventManager::Instance().DispatchEvent({StageInstance::LEVEL_CLEAR,
                                            {{"ClearType", "CLEAR"},
                                             {"ClearState", room.ClearState()},
                                             {"blockId", room.BlockInstanceId},
                                             {"ClearScore", 10}}});
    Settle();
    EXPECT_EQ(saved(), 2) << "a room is won, and the game may be killed";

    saveAndGoOn();
    EXPECT_EQ(saved(), 3);
    // Unlike SaveBossrunAndExit, this ends the run: the server has to hold 0 while the result
    // popup is still waiting for its tap.
    Floor()->Exits().ExitStage();
    Settle();
    EXPECT_EQ(saved(), 0) << "whoever closes the game now has seen the score";
    Tap("DungeonResultPopup(Clone)/Background/ConfirmButton");
    Settle();
    Tap("RankingPopup(Clone)/Background/CloseButton");
    Arrive();

    Offer(CELLAR, 1);
    // An ended run leaves nothing to continue. A fresh one is begun to try the other ending, the
    // hero's death.
    EXPECT_FALSE(Shows(SHEET + "ContinueButton"));
    Press("ConfirmButton");
    saveAndGoOn();
    // Takes exactly the hit points that are left. The run must be gone from the server as soon as
    // the resurrection is offered, before the player has answered.
    Floor()->Player()->HPDiff(-Floor()->Player()->Hp());
    ASSERT_TRUE(Until([this] { return Shows("ResurrectionPopup(Clone)"); }));
    EXPECT_EQ(saved(), 0) << "nor does it help to close the game instead of giving up";
}

TEST_F(DungeonEntry, TheHallGetsTheBestPlayersFromTheServer) {
    player.SetLevel(8);
    const Json best = Json::parse(
        R"([{"name": "Odo", "fighter": {"equipment": [], "avatar": []}, "archer": {"equipment": [], "avatar": []}}])");
    // The names travel in the reply to enter_level: best_ranking is added to it, and the nicknames
    // are then looked up in what the stage was entered with.
    server.Cause({.message = "enter_level", .change = {{"best_ranking", best}}});
    Offer(HALL, 1);
    Press("ConfirmButton");
    EXPECT_THAT(Where(), ElementsAre(HALL, 1, 1));
    std::set<std::string> opponents;
    for (const auto& unit : Floor()->Units()) opponents.insert(Floor()->EnteredWith().GetUnitNickName(*unit, false));
    EXPECT_THAT(opponents, testing::Contains("Odo"));
}

TEST_F(DungeonEntry, TheBootyOfAClearedLevelIsListedByKindAndDifficulty) {
    player.Record().OnLevelCleared(PRIORY, 30, 4, "GOLD");
    Offer(PRIORY, 30);
    Look("level");
    EXPECT_TRUE(Shows(SHEET + "Slots/BossInfoSlot(Clone)/DifficultyHard"));
    EXPECT_TRUE(Shows(SHEET + "Slots/BossInfoSlot(Clone)/DifficultyNightmare"));
    Tap(SHEET + "BootyInfoButton");
    Settle();
    Look("booty");
    // Reads the grid anew at each call, so it follows the tab and the difficulty that were chosen
    // last.
    const auto listed = [this] {
        std::vector<const ItemDescriptor*> items;
        for (const BootySlot* cell : Ui(BOOTY + "ScrollView/Grid").GetAllInChildren<BootySlot>())
            items.push_back(cell->Desc());
        return items;
    };
    const auto ordinary = listed();
    ASSERT_FALSE(ordinary.empty());
    // A set as large as the list means that no item is listed twice.
    EXPECT_EQ(std::set(ordinary.begin(), ordinary.end()).size(), ordinary.size());
    for (const ItemDescriptor* item : ordinary) EXPECT_EQ(item->_type, Type::EQUIPPABLE);

    // Two taps lead to nightmare and a third back to the first list, so the button goes round in a
    // circle of three.
    Tap(BOOTY + "RefreshButton");
    Tap(BOOTY + "RefreshButton");
    EXPECT_TRUE(Shows(BOOTY + "RefreshButton/DifficultyNightmare"));
    EXPECT_NE(listed(), ordinary);
    Tap(BOOTY + "RefreshButton");
    EXPECT_EQ(listed(), ordinary);

    Tap(BOOTY + "Tabs/Tab3");
    ASSERT_FALSE(listed().empty());
    // Relies on the order of the enumerators: a type moved into or out of the span from USE to
    // QUEST changes what this accepts.
    for (const ItemDescriptor* item : listed()) EXPECT_TRUE(item->_type >= Type::USE && item->_type <= Type::QUEST);
    Tap(*Ui(BOOTY + "ScrollView/Grid").Child(0));
    EXPECT_TRUE(manager->IsTopModal(manager->ItemPopup()));
}

TEST_F(DungeonEntry, TheBootySuitsTheHeroWhoGoesIn) {
    const DungeonTreasureInfoDescriptor& chests = Dungeon(PRIORY)._levelDict.Find(30)->_treasureInfos.front();
    // Pairs of the hero's level and the highest item level to be found: a hero of level 13 gets
    // items up to 12, and one of level 30 gets no further than 24. The first pair is spelled out
    // so that the type of the list can be deduced.
    for (const auto& [level, best] : {std::pair(1, 1), {13, 12}, {30, 24}}) {
        player.SetLevel(level);
        const BootyInfoPopup::Booty booty = BootyInfoPopup::Collect(chests);
        std::set<int> levels;
        for (const ItemDescriptor* item : booty.front()) levels.insert(item->_limitLevel);
        ASSERT_FALSE(levels.empty());
        // The set is sorted, so its last element is the highest limit. It must not be empty, hence
        // the assertion before.
        EXPECT_EQ(*levels.rbegin(), best) << "at level " << level;
    }
}

TEST_F(DungeonEntry, APortalLeadsOutOfThePubWithOrWithoutItsServer) {
    // The same way out is taken twice, the second time with the connection cut before the popup
    // opens. Each round has to enter the pub afresh, as the one before ended in the priory.
    for (const bool connected : {true, false}) {
        manager->SetSetupJson(StageInstance::MakeSetupJson({.spotId = PUB, .levelId = 10}));
        Go("ENTER_STAGE");
        GameServer& pub = *manager->GameServerObj()->Get<GameServer>();
        // Both rounds wait for the connection, so that the second one cuts a connection that
        // really stood.
        ASSERT_TRUE(Until([&] { return pub.IsConnected(); }));
        if (!connected) pub.Disconnect(true);
        OpenPopup<PortalPopup>("PortalPopup", PortalPopup::Request{Floor(), DungeonBossInfoDescriptor::BossType::HARD,
                                                                   1, Localized("MOVE_HARD_DUNGEON")});
        Settle();
        Look("portal");
        engine::Object& rows = Ui("PortalPopup(Clone)/Background/Slots");
        ASSERT_EQ(rows.ChildCount(), 2);
        Tap(rows.Child(1)->Part("MoveButton"));
        EXPECT_TRUE(Until([this] { return player.DungeonId() == PRIORY; }));
        // The request asks for HARD, and the second row leads to level 30 on floor 31 instead of
        // floor 1.
        EXPECT_THAT(Where(), ElementsAre(PRIORY, 30, 31));
        Arrive();
    }
}

}  // namespace dungeon_entry_test
