/*
 * Types commands into the console of a running game and compares its answers with the state of the
 * player, the floor and the server. Enter gives back the console's answer, while Hand passes a
 * line on without the key that opens the console; several tests rest on that difference. The later
 * tests leave the logged-in fixture: one tries the commands before there is an account, one
 * compares their names with the docs, and one sets up the request recorder by itself.
 */
#include <fstream>
#include <nlohmann/json.hpp>
#include <set>

#include "account/RecordManager.h"
#include "account/heroes/SkillItem.h"
#include "account/quests/QuestManager.h"
#include "core/GlobalConfiguration.h"
#include "core/PlayerSettings.h"
#include "core/ResourceManager.h"
#include "core/StringHelper.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/files/Resources.h"
#include "stage/Stage.h"
#include "stage/StageInstance.h"
#include "support/Folder.h"
#include "tools/Tester.h"
#include "tools/console/Command.h"
#include "tools/console/ConsolePopup.h"
#include "tools/viewers/RequestRecorder.h"
#include "units/Unit.h"

namespace console_test {

class Console : public Tester {
protected:
    // The number comes back through the fourth argument; the call's own result isn't looked at.
    int Owned(Type type, int id) const {
        int count;
        player.HasItemLikeServer(id, type, 0, count, true);
        return count;
    }
    // Null when the current scene isn't a Stage. It has to be asked again after a change of floor,
    // as a pointer from before belongs to the old one.
    StageInstance* Floor() const {
        const auto* stage = dynamic_cast<Stage*>(manager->CurrentScene());
        return stage ? stage->CurrentStageInstance() : nullptr;
    }
    // Of the first dungeon, without the scenes of its story.
    StageInstance& EnterFirstFloor() {
        // The quest is cleared before the spot is entered, which keeps the story's scenes away;
        // the three seconds give the floor time to appear.
        Enter("/clearquest 1060");
        Enter("/enterspot 1101 10");
        Pass(3);
        manager->CloseAllPopup();
        // Throws instead of using ASSERT, which can't be used in a function that returns a value.
        // The test framework reports the exception as a failure.
        if (!Floor()) throw std::runtime_error("no floor was entered");
        return *Floor();
    }
};

TEST_F(Console, OpensAndClosesWithTheReturnKeyInTestBuildsAlone) {
    const engine::Object& console = *manager->ConsolePopup();
    PressReturn();
    EXPECT_TRUE(console.Active());
    engine::Input::Current().Type("/setgold 100");
    PressReturn();
    EXPECT_FALSE(console.Active());
    EXPECT_EQ(player.Gold(), 100);
    Settle();
    // Opened again, the field must be empty: the line that was run may not be left over. The next
    // press then closes the console with nothing to run.
    PressReturn();
    EXPECT_EQ(console.Get<ConsolePopup>()->InputText(), "");
    PressReturn();

    SetTesting(false);
    PressReturn();
    EXPECT_FALSE(console.Active());
    // With testing off, not only the key is dead: a line that reaches the console without it is
    // ignored too, so the gold stays at 100.
    Hand("/setgold 200");
    EXPECT_EQ(player.Gold(), 100);
}

TEST_F(Console, IgnoresLinesThatDontFit) {
    const int gold = player.Gold();
    // Each line breaks the form in its own way: a missing or extra argument, a doubled or leading
    // space, a tab, a capital, a letter after the number, an unknown name, a number too big for an
    // int. The last two are well formed but need a floor, and there is none here.
    for (const char* line : {"", "/setgold", "/setgold  7", " /setgold 7", "/setgold 7 8", "/Setgold 7", "/setgold 7x",
                             "/set 7", "/setgold\t7", "/setgold 99999999999", "/msg", "/aidebug", "/cu 2101"}) {
        // Wipes the last message, so an answer to an earlier line can't be taken for one to this
        // line.
        manager->ShowMessage("");
        Hand(line);
        EXPECT_EQ(Said(), "") << line;
        EXPECT_EQ(player.Gold(), gold) << line;
    }
}

TEST_F(Console, MakesItemsThatTheServerKnows) {
    // The gain isn't always the number typed: "/ci 1122 3 4", with its further argument, makes one
    // item, and a count of -2 also gives one.
    const struct {
        const char* line;
        Type type;
        int id, gained;
    } cases[] = {{"/ci 1121 3", Type::EQUIPPABLE, 1121, 3},    {"/ci 1122 3 4", Type::EQUIPPABLE, 1122, 1},
                 {"/ci 1131 -2", Type::EQUIPPABLE, 1131, 1},   {"/csi 1000001 2", Type::SPINEL, 1000001, 2},
                 {"/createbook 21001", Type::SKILL, 21001, 1}, {"/cti MATERIAL 41001 12", Type::MATERIAL, 41001, 12},
                 {"/createquest 24001", Type::QUEST, 24001, 1}};
    for (const auto& [line, type, id, gained] : cases) {
        const int before = Owned(type, id);
        EXPECT_EQ(Enter(line), std::to_string(id) + " item is added.");
        EXPECT_EQ(Owned(type, id), before + gained) << line;
    }
    EXPECT_EQ(Enter("/ci 7"), "");
    ExpectServerAgrees();
}

TEST_F(Console, EmptiesTheBagsButLeavesWhatIsWorn) {
    Give(Type::EQUIPPABLE, 1121);
    Give(Type::MATERIAL, 41001, 3);
    // Counted beforehand, so the test doesn't depend on what a new hero wears.
    const int worn = player.Current()->EquipBag().GetUsedSlotCount();
    EXPECT_EQ(Enter("/clearinventory"), "Clear All Items");
    EXPECT_EQ(player.DefaultBag().GetUsedSlotCount() + player.NormalBag().GetUsedSlotCount(), 0);
    EXPECT_EQ(player.Current()->EquipBag().GetUsedSlotCount(), worn);
    ExpectServerAgrees();
}

TEST_F(Console, SetsThePlayersValuesOnBothSides) {
    // The level is kept between 1 and 30, and the answer names the level that was set, not the one
    // typed.
    EXPECT_EQ(Enter("/setlevel -3"), "player Level has been changed. Level=1");
    EXPECT_EQ(Enter("/setlevel 45"), "player Level has been changed. Level=30");
    // This answer repeats the 50 typed, but the player holds 40 when the values are compared
    // below.
    EXPECT_EQ(Enter("/setrp 50"), "player rp has been changed. rp=50");
    EXPECT_EQ(Enter("/setrp -5"), "rp can't be below 0.");
    Enter("/setcrystal 60");
    Enter("/setadvlevel 2");
    Enter("/setadvexp 5");
    // The 10 isn't added as it stands: it yields 1340, which with the 5 set before makes 1345.
    EXPECT_EQ(Enter("/advexpup 10"), "player AdvExp has been changed. AdvExp += 1340");
    EXPECT_EQ(std::tuple(player.Level(), player.Rp(), player.Crystal(), player.AdvLevel(), player.AdvExp()),
              std::tuple(30, 40, 60, 2, 1345));
    // A skill's level is kept between 1 and 5, so -1 becomes 1 and 9 becomes 5.
    for (const auto& [wanted, level] : {std::pair("-1", 1), {"9", 5}, {"3", 3}}) {
        EXPECT_EQ(Enter(std::string("/ssl ") + wanted), "Skill Level has been changed. Level=" + std::to_string(level));
        // The cast to a reference throws if the first slot holds anything but a skill, so a wrong
        // item fails the test.
        EXPECT_EQ(dynamic_cast<SkillItem&>(*player.Current()->SkillBag().GetSlot(0)->Item()).Level(), level);
        ExpectServerAgrees();
    }
    EXPECT_EQ(Enter("/testset 5"), "TestSetId 5 not found");
    ExpectServerAgrees();
}

TEST_F(Console, MovesQuestsAndRecordsAbout) {
    const QuestManager& quests = player.Quest();
    // Clearing a quest clears earlier ones with it, here 1001.
    Enter("/clearquest 1040");
    EXPECT_TRUE(quests.IsCompleteQuest(1001) && quests.IsCompleteQuest(1040));
    Enter("/clearquest all");
    // The word "all" must not be read as the number 0 and entered as a quest of that id.
    EXPECT_FALSE(quests.IsCompleteQuest(0));
    Enter("/unclearquest 1040");
    EXPECT_FALSE(quests.IsCompleteQuest(1040));
    Enter("/addsubquest 2001");
    // Deleting twice shows both answers: the first finds the quest, the second no longer does.
    EXPECT_EQ(Enter("/deletequest 2001"), "2001 Quest Info Delete.");
    EXPECT_EQ(Enter("/deletequest 2001"), "2001 Quest not contain.");
    Enter("/resetquest");
    EXPECT_TRUE(quests.IsCurrentQuest(1001));

    // One crystal pays for one refresh: three are free, the fourth takes the crystal and the fifth
    // is refused without an answer.
    Enter("/setcrystal 1");
    for (int refresh = 1; refresh <= 4; ++refresh) EXPECT_NE(Enter("/rq"), "") << refresh;
    EXPECT_EQ(player.Crystal(), 0) << "three a day are free";
    EXPECT_EQ(Enter("/rq"), "");

    EXPECT_EQ(Enter("/clearallstage"), "CLEAR_ALL_STAGE");
    EXPECT_TRUE(player.Record().IsLevelCleared(1101, 30));
    EXPECT_EQ(Enter("/resetrecord"), "RESET_ALL_STAGE");
    EXPECT_FALSE(player.Record().IsLevelCleared(1101, 30));
    ExpectServerAgrees();
}

TEST_F(Console, SpawnsAndHurtsOnTheFloor) {
    Enter("/setlevel 10");
    StageInstance& floor = EnterFirstFloor();
    Unit& hero = *floor.Player();
    // The cell where a new unit is expected, reckoned from the hero's place before anything is
    // spawned.
    const GridCell below{hero.x(), hero.y() - 1};
    EXPECT_EQ(Enter("/cu 2101"), "2101 unit is added.");
    // Kept as a Ref, since the unit may be gone by the time it is looked at again below.
    const engine::Ref<Unit> jelly = floor.Units().back();
    EXPECT_EQ(std::tuple(jelly->Desc()->_id, jelly->Level(), jelly->Team()), std::tuple(2101, 8, ActorTeam::ENEMY));
    EXPECT_EQ(jelly->Cell(), below);
    for (const char* line : {"/cu 7", "/createplayer 7", "/cp 7", "/cg 7", "/cp 100200111"})
        EXPECT_EQ(Enter(line), "") << line << ": there is no such thing, or no room beside the jelly";
    // The same command is given twice. The first time it spares the jelly, which hasn't begun to
    // fight; after a skipped turn it fells it.
    Enter("/pwk");
    EXPECT_TRUE(jelly && jelly->IsAlive()) << "it hasn't begun to fight";
    floor.SkipTurn();
    Pass(2);
    Enter("/pwk");
    // Either the unit has already been removed and the Ref is empty, or it is still there but
    // fallen.
    EXPECT_TRUE(!jelly || jelly->IsFallen());

    Enter("/sethp 3");
    EXPECT_EQ(hero.Hp(), 3);
    Enter("/restore");
    EXPECT_EQ(hero.Hp(), hero.MaxHp());
    EXPECT_EQ(Enter("/ab 7"), "not matched abstate.");
    EXPECT_EQ(Enter("/ab 301"), "player abnormality 301 add.");
    EXPECT_EQ(hero.Condition().AbnormalityList().size(), 1u);
    // A word where a number belongs is read as 0, and the answer says so.
    EXPECT_EQ(Enter("/cg door"), "0is not gimmick ID.");
    Enter("/addchat Who  goes there?");
    PressReturn();
    engine::Input::Current().Type("/creategimmick 511");
    Pass(0.2f);
    Look("console");
}

TEST_F(Console, ActsOnTheFloorWhereTheKeyOpenedItWhileThatLasts) {
    EnterFirstFloor();
    // The floor is there, but the console wasn't opened on it with the key, so the command has
    // nothing to act on. Enter on the next line does open it that way.
    Hand("/aidebug");
    EXPECT_FALSE(Floor()->AIDebug()) << "the key hasn't been pressed here";
    EXPECT_EQ(Enter("/aidebug"), "Set AI Debug mode True");

    Enter("/n");
    Pass(3);
    EXPECT_EQ(Floor()->FloorDesc()->_id, 2);
    // The console was last opened on the floor before this one. The command must not reach the new
    // floor until the key is pressed here.
    Hand("/aidebug");
    EXPECT_FALSE(Floor()->AIDebug());
    Enter("/g 3");
    Pass(3);
    const GridCell before = Floor()->Player()->Cell();
    Enter("/ttb");
    // A jump has to change three things: the hero's own cell, the grid's entry at the new cell,
    // and the entry at the old one, which must be empty.
    EXPECT_EQ(Floor()->Player()->Cell(), Floor()->BossRoomPos());
    EXPECT_TRUE(Floor()->GetActorOnGrid(*Floor()->BossRoomPos()) == Floor()->Player()) << "where monsters look for him";
    EXPECT_FALSE(Floor()->GetActorOnGrid(before));
}

TEST_F(Console, FlipsSwitches) {
    // "/mv" comes twice, on and then off, so the last message tells of switching off and MovieMode
    // ends false.
    for (const char* line : {"/haste", "/haste", "/slow", "/immortal", "/luckyguy", "/mv", "/mv"}) Hand(line);
    EXPECT_EQ(Said(), "movie mode off.");
    EXPECT_EQ(engine::Clock::Current().TimeScale(), 2);
    EXPECT_TRUE(!GlobalConfiguration::Current().IsMortal && !GlobalConfiguration::Current().MovieMode &&
                GlobalConfiguration::Current().LUCKY_GUY);
    // One command serves both ways: the first call switches the minimap on, the second off.
    for (const bool on : {true, false}) {
        Hand("/allminimap");
        EXPECT_EQ(PlayerSettings::Instance().ClearMinimapAlways(), on);
    }
}

TEST_F(Console, ChangesTheLanguage) {
    EXPECT_EQ(Enter("/kr"), "한국어");
    Enter("/localization");
    Tap("MenuSelectPopup(Clone)/Background/List/Entity1/Row");
    Tap("MenuSelectPopup(Clone)/Background/ConfirmButton");
    EXPECT_EQ(Enter("/locale"), "English");
}

TEST_F(Console, OpensScreens) {
    const std::pair<const char*, const char*> cases[] = {
        {"/bm", "BlackMarketPopup"}, {"/q", "QuestBoardPopup"},        {"/mailbox", "MailPopup"},
        {"/rule", "RulePopup"},      {"/tut 2001 0", "TutorialPopup"}, {"/location", "MenuSelectPopup"},
        {"/name", "AlertPopup"},     {"/blacklist 77", "AlertPopup"}};
    for (const auto& [line, popup] : cases) {
        Enter(line);
        EXPECT_TRUE(IsOpen(popup)) << line;
        // Pops until nothing is left, as a popup that stayed open could satisfy the check for a
        // later line.
        while (manager->PopModal()) {
        }
    }
}

TEST_F(Console, BeginsARecordingWithANewAccountUnlessItCantRecord) {
    const Folder temporary;
    RequestRecorder& recorder = RequestRecorder::Instance();
    // Gold tells the accounts apart: the old one keeps at least 5000, while a new one starts with
    // 1000.
    Earn({.gold = 5000});
    std::ofstream(temporary.path / "file");
    // A plain file lies where a folder is needed, so the recording can't begin, and the account
    // must survive the attempt.
    recorder.folder = temporary.path / "file/Request";
    EXPECT_EQ(Enter("/recordrequests"), "");
    EXPECT_GE(player.Gold(), 5000);

    recorder.folder = temporary.path / "Temp/Request";
    EXPECT_EQ(Enter("/recordrequests"), "Start new request recording...");
    EXPECT_EQ(player.Gold(), 1000);
    EXPECT_TRUE(recorder.CanContinue());
    EXPECT_EQ(Enter("/recordrequests -n"), "") << "it records already";
}

TEST_F(Console, BearsNonsenseOnAFloor) {
    EnterFirstFloor();
    Enter("/p");
    TryAllCommands(*manager->ConsolePopup());
    // Gives what the commands have set off some frames to run, so trouble that comes late still
    // falls within the test.
    Pass(1);
}

class ConsoleAtTheStart : public FreshWorld {};

// Built on FreshWorld rather than Tester, so nobody has logged in. Testing is switched on before
// the game is created, as the console ignores commands without it.
TEST_F(ConsoleAtTheStart, BearsEveryCommandBeforeThereIsAnAccount) {
    engine::Settings::Current().Set("testing", "1");
    ResourceManager::Create("Prefab/Game");
    Pass(0.04f);
    TryAllCommands(*SceneManagerGame::Instance()->ConsolePopup());
    EXPECT_EQ(EgoPlayer::Instance().Gold(), 0);
}

TEST(ConsoleCommands, HaveNamesOfTheirOwnThatTheDocsTell) {
    const std::string docs = engine::ReadFile(PROJECT_ROOT "/docs/tools.md");
    // Splitting at backticks as well as at spaces and line ends lets a name written as code count
    // as a word of its own.
    const auto words = StringHelper::Split(docs, " `\n");
    std::set<std::string_view> taken;
    for (const console::Command* command : console::AllCommands()) {
        // One command may have several names, parted by spaces; insert reports a name that any
        // command has already taken.
        for (const std::string_view name : StringHelper::Split(command->names, " ")) {
            EXPECT_TRUE(taken.insert(name).second) << name;
            EXPECT_NE(std::ranges::find(words, name), words.end()) << name;
        }
    }
}

class Recorder : public FreshWorld {};

TEST_F(Recorder, GoesOnWithWhatIsThereOrBeginsEmpty) {
    const Folder temporary;
    // The second id doesn't fit into 32 bits, so it also shows that ids are read at full width.
    engine::Preferences::Current().SetString("new_item_ids", "[5, 9000000000]");
    for (const char* file : {"scenario.txt", "scenario.resp"}) std::ofstream(temporary.path / file) << "earlier";
    // Going on comes first, because it leaves files and ids as they are; beginning anew then still
    // has something to empty.
    for (const bool isNew : {false, true}) {
        RequestRecorder recorder;
        recorder.folder = temporary.path;
        recorder.Setup(isNew);
        EXPECT_TRUE(recorder.isRecording());
        for (const char* file : {"scenario.txt", "scenario.resp"})
            EXPECT_EQ(engine::ReadFile(temporary.path / file), isNew ? "" : "earlier");
        using Ids = std::vector<std::int64_t>;
        EXPECT_EQ(recorder.NewItemIds(), isNew ? Ids() : Ids({5, 9000000000}));
        EXPECT_EQ(engine::Preferences::Current().Has("new_item_ids"), !isNew);
    }
}

}  // namespace console_test
