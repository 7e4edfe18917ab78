/*
 * Leaves stages in many ways and checks where the hero ends up and that what was done on the floor
 * still counts. The helpers act as a player would: Answer taps a popup's button, Leave presses
 * back, StepOn walks onto an exit. LastBlow strikes down the chosen victim just before the leaving
 * begins, and felled counts them for comparison with the quest. A Ref to the old stage turns false
 * once it is gone, which is what many tests wait for. A server fixture takes part and can be told
 * to refuse.
 */
#include <nlohmann/json.hpp>

#include "account/BossRun.h"
#include "account/RecordManager.h"
#include "account/log/UserlogManager.h"
#include "account/quests/EventQuestTrigger.h"
#include "account/quests/QuestManager.h"
#include "actors/Abnormality.h"
#include "actors/actions/ActorActionDie.h"
#include "actors/actions/ActorActionMove.h"
#include "actors/actions/Walking.h"
#include "core/Well512.h"
#include "data/world/DungeonDescriptor.h"
#include "shell/net/NetworkManager.h"
#include "stage/hud/BossRoomPopup.h"
#include "stage/map/GridRoom.h"
#include "stage/map/StageGrid.h"
#include "stage/play/StageExits.h"
#include "support/GameServerFixture.h"
#include "support/PlayedStage.h"
#include "support/Touch.h"
#include "support/Walker.h"

namespace exit_test {

// A floor of the sample game, with the server that must confirm each exit.
class Exits : public PlayedStage {
public:
    Exits() {
        Well512::Seed(5);
        // Runs after the members are built, so the server already has its address.
        LogIn(server.Url());
    }
    // Makes the class complete without a test; each TEST_F replaces it by its own body. The using
    // line below opens members of the base to the functions that get an Exits from outside.
    void TestBody() override {}
    using PlayedStage::account, PlayedStage::Floor;

    bool Shows(const char* popup) const { return manager->UIRoot()->Find(popup); }
    void Answer(const char* popup, const char* button = "ConfirmButton") {
        ASSERT_TRUE(Until([&] { return Shows(popup); })) << popup;
        Pass(0.4f);
        Look(popup);
        // Once the exit is under way, as with the result popups, nobody is struck down any more.
        if (!Floor()->Exits().IsLeaving()) LastBlow();
        Tap(std::string(popup) + "/Background/" + button);
        EXPECT_FALSE(Shows(popup)) << popup << " has been answered";
    }
    void Leave() {
        CustomEvent back;
        Floor()->OnPressBackButton(back);
        // The second press must not stack another question on the first.
        Floor()->OnPressBackButton(back);
        EXPECT_EQ(manager->PopupCount(), 1) << "asked once";
        Answer("AlertPopup(Clone)");
    }
    // From the cell beside it, with so many hit points.
    void StepOn(int exit, int hp, void (*prepare)(Unit& hero) = nullptr) {
        StageInstance& floor = *Floor();
        const Map& map = *floor.CurrentMap();
        Unit& hero = *floor.Player();
        hero.SetHp(hp);
        if (prepare) prepare(hero);
        for (int y = 0; y < map.Height(); ++y)
            for (int x = 0; x < map.Width(); ++x) {
                if (map.GetCollision(x, y) != exit) continue;
                for (const GridCell from : floor.GetNearEmptyGrids({.x = x, .y = y})) {
                    // Starting on a cell of the exit itself would be no step onto it. A failed
                    // attempt to take the cell just leads to the next one.
                    if (map.GetCollision(from.x, from.y) == exit || !floor.TryAcquireGrid(hero, from)) continue;
                    StandOnCell(hero);
                    LastBlow();
                    return Walker().Step(floor, hero.GetDirectionTo(x, y));
                }
            }
        FAIL() << "no such exit";
    }
    void GoDown() { StepOn(GridCell::END, 7); }
    // Whoever is struck down now, if anybody is to be, still falls when the hero goes.
    void LastBlow() {
        const GridCell hero = Floor()->Player()->Cell();
        if (victim == 0) return;
        ActorActionDie::Kill(*Floor()->AddUnit({.id = victim, .x = hero.x, .y = hero.y}), Floor()->Player());
        ++felled;
    }

    int victim = 0, felled = 0;

    GameServerFixture server;
};

// As the opening has taught: walk to the light.
TEST_F(Exits, TheLightOfTheStairsLiesOnThem) {
    const Map& map = *Enter({.spotId = 1101, .levelId = 10})->CurrentMap();
    const engine::Object* light = map.Host().FindBelow("way_down");
    ASSERT_TRUE(light);
    // The light need not stand exactly in the middle of the cell; the nearest cell decides.
    const GridCell cell = StageGrid::GetNearestGrid(light->Position());
    EXPECT_EQ(map.GetCollision(cell.x, cell.y), GridCell::END);
}

struct Exit {
    const char* name;
    SetupTarget from;
    void (*leave)(Exits& game);
    const char* scene;
    // Zeros mean that the hero is in no dungeon afterwards, as in the town and the world.
    std::vector<int> to = {0, 0, 0};  // dungeon, level and floor
};
class WaysOut : public Exits, public testing::WithParamInterface<Exit> {
public:
    void TestBody() override {}
};

// Must stand above the table of exits, which copies it while the globals are set up in order.
const SetupTarget first{.spotId = 1101, .levelId = 10, .floorId = 1};
void LeaveWithScore(Exits& game) {
    game.Leave();
    game.Answer("DungeonResultPopup(Clone)");
    game.Answer("RankingPopup(Clone)", "CloseButton");
}

void StandInPortal(StageInstance& floor) {
    const GridCell hero = floor.Player()->Cell();
    // The portal is put under the hero, and the turn that is skipped lets it ask.
    floor.AddProp({.id = 100200011, .x = hero.x, .y = hero.y});
    floor.SkipTurn();
}

void LeaveByPortal(Exits& game) {
    StandInPortal(*game.Floor());
    game.Answer("AlertPopup(Clone)");
    game.Answer("DungeonResultPopup(Clone)");
    game.Answer("RankingPopup(Clone)", "CloseButton");
}

// Each entry leads from a place, by a way of leaving, to the scene expected. LastBlow is called by
// hand where neither Answer nor StepOn is used, or nobody would be felled. Leaving 1101 leads to
// the world, but with returnPub to the pub at 8001.
const Exit exits[] = {
    {"TheStairs", first, [](Exits& game) { game.GoDown(); }, "Stage", {1101, 10, 2}},
    {"TheLastStairs",
     {1101, 20, 2},
     [](Exits& game) {
         // Level 30 comes next; the account is given its own level and the cleared ones first, and
         // the popup is then confirmed.
         game.account.SetLevel(10);
         for (const int level : {10, 20}) game.account.Record().OnLevelCleared(1101, level, 1, "BRONZE");
         game.GoDown();
         game.Answer("EnterLevelPopup(Clone)");
     },
     "Stage",
     {1101, 30, 1}},
    {"TheHardPassage",
     first,
     [](Exits& game) { game.LastBlow(), game.Floor()->EnterHardPassage(); },
     "Stage",
     {1101, 10, 11}},
    {"TheExit", {1101, 20, 1}, [](Exits& game) { game.Leave(); }, "World"},
    {"TheExitToThePub", {1101, 10, 11, 0, true}, [](Exits& game) { game.Leave(); }, "Stage", {8001, 10, 1}},
    {"TheGallery", {2001, 1, 1}, [](Exits& game) { game.Leave(); }, "Town"},
    {"ThePubWithoutConnection", {8001, 10, 1}, [](Exits& game) { game.Leave(); }, "Town"},
    {"TheBossRun", {1301, 1, 2}, LeaveWithScore, "World"},
    {"ThePortalOfABossRun", {1301, 1, 2}, LeaveByPortal, "World"},
    {"TheArena", {3001, 1, 1}, LeaveWithScore, "Town"},
};
INSTANTIATE_TEST_SUITE_P(By, WaysOut, testing::ValuesIn(exits),
                         [](const auto& exit) { return std::string(exit.param.name); });

TEST_P(WaysOut, LeadSomewhere) {
    const auto& [name, from, leave, scene, to] = GetParam();
    constexpr int QUEST = 3005, WANTED = 2103;
    account.Trigger().Setup({{"event_switch", {{{"id", 1}, {"count", 1}}}}}, account.Quest());  // the opening is over
    account.Quest().AddQuest(QUEST);
    // The quest counts this kind, so each one felled must raise its progress.
    victim = WANTED;
    // Kept as a Ref because Floor() would name the new stage as soon as there is one.
    const engine::Ref<StageInstance> floor = Enter(from);
    ASSERT_TRUE(floor);
    leave(*this);
    ASSERT_TRUE(Until([&] { return !floor; }));
    // Without this, 0 counted and 0 felled would pass as equal below.
    EXPECT_GT(felled, 0);
    EXPECT_EQ(account.Quest().ProgressDict().Get(QUEST)->Count(1), felled) << "what the last blow has done counts";
    Pass(2);
    EXPECT_EQ(manager->State().ActiveStateName(), scene);
    EXPECT_EQ(manager->CurrentScene()->Host().Name(), scene);
    EXPECT_EQ((std::vector{account.DungeonId(), account.DungeonLevelId(), account.DungeonFloorId()}), to);
    EXPECT_TRUE(Until([&] { return manager->PopupCount() == 0; })) << "once the server has answered";
}

TEST_F(Exits, AskAboutThePlaceToWhichTheyLead) {
    const std::pair<SetupTarget, const char*> cases[] = {
        {first, "EXIT_STAGE"},
        {{.spotId = 1101, .levelId = 10, .floorId = 11, .returnPub = true}, "RETURN_TO_PUB"},
        {{8001, 10, 1}, "RETURN_TO_TOWN"}};
    for (const auto& [from, question] : cases) {
        Enter(from);
        const auto asked = [this] {
            return manager->UIRoot()->Part<ui::Label>("AlertPopup(Clone)/Background/Label").Text();
        };
        CustomEvent back;
        Floor()->OnPressBackButton(back);
        Pass(0.1f);
        EXPECT_EQ(asked(), engine::Localized(question));
        manager->CloseAllPopup();
        if (!from.returnPub) continue;
        StandInPortal(*Floor());
        Pass(0.1f);
        EXPECT_EQ(asked(), engine::Localized(question)) << "and the portal leads there, too";
        manager->CloseAllPopup();
    }
}

TEST_F(Exits, TakeTheHeroAlong) {
    const engine::Ref<StageInstance> floor = Enter(first);
    GoDown();
    // Both are needed: the old stage gone and a new one there to ask.
    ASSERT_TRUE(Until([&] { return !floor && Floor(); }));
    Pass(0.1f);
    // GoDown set 7 hit points, so a hero healed on the way would be noticed.
    EXPECT_LT(Floor()->Player()->Hp(), Floor()->Player()->MaxHp() / 2) << "and their wounds";
}

TEST_F(Exits, AreNotTakenByWhoFallsOnThem) {
    // Static, since the lambda below must capture nothing to become a function pointer, yet passes
    // POISON by reference.
    static constexpr int POISON = 401;
    for (const int exit : {GridCell::END, GridCell::PASSAGE}) {
        const engine::Ref<StageInstance> floor = Enter({.spotId = 1101, .levelId = 10, .floorId = 2});
        // With one hit point and the poison, the hero is to reach the exit and die there instead
        // of leaving.
        StepOn(exit, 1, [](Unit& hero) { hero.AddAbnormality(std::make_shared<Abnormality>(POISON)); });
        Pass(8);
        ASSERT_TRUE(floor) << exit;
        EXPECT_TRUE(Shows("ResurrectionPopup(Clone)")) << exit;
        EXPECT_EQ(manager->PopupCount(), 1) << exit;
        // The base's version by name, since Leave alone would mean the one here, which presses
        // back and answers.
        PlayedStage::Leave();
    }
}

TEST_F(Exits, ThatAreUnderWayEndTheOfferToGetUp) {
    for (const auto& from : {first, SetupTarget{.spotId = 3001, .levelId = 1, .floorId = 1}}) {
        const engine::Ref<StageInstance> floor = Enter(from);
        Unit& hero = *floor->Player();
        hero.HPDiff(-hero.Hp());
        ASSERT_TRUE(Until([&] { return hero.State().IsCurrentState(Unit::States::DEAD); }));
        Leave();
        // 150 frames of 0.02 make three seconds, and the offer must not show up in any of them.
        for (int frames = 0; frames < 150; ++frames, Pass(0.02f)) ASSERT_FALSE(Shows("ResurrectionPopup(Clone)"));
        PlayedStage::Leave();
    }
}

TEST_F(Exits, OfABossRunKeepItForAnotherDay) {
    BossRun& run = BossRun::Instance();
    run.AddScore(100);
    const engine::Ref<StageInstance> floor = Enter({.spotId = 1301, .levelId = 1, .floorId = 1});
    AlertPopup& question = Make("Question").Add<AlertPopup>();
    // The server refuses the first attempt, so the second call below goes the same way again.
    server.Cause({.message = "bossrun_save", .change = {{"is_success", false}}});
    floor->Exits().SaveBossrunAndExit(question);
    ASSERT_TRUE(Until([&] { return !floor->Exits().IsLeaving(); }));
    EXPECT_EQ(run.SavedRun().startFloorId, 0) << "refused: the hero stays";
    EXPECT_TRUE(floor);

    floor->Exits().SaveBossrunAndExit(question);
    ASSERT_TRUE(Until([&] { return !floor; }));
    EXPECT_EQ(run.SavedRun().startFloorId, 2);
    // 100 from before and 30 for the floor. Counted at both attempts, it would be 160.
    EXPECT_EQ(run.SavedRun().score, 130) << "the floor counts once";
    EXPECT_EQ(server.BestScore(), 130) << "who starts anew another day has lost nothing";
}

class Victories : public Exits {
protected:
    Victories() {
        // The floor is a member with an initialiser, so the stage has been entered before this
        // body runs, and after Exits has logged in.
        Walker().GoInto(*floor, *floor->CurrentMap()->RoomOf(floor->BossRoomId()));
        EXPECT_TRUE(Until([&] { return ReadOn(); }));
        ActorActionDie::Kill(*floor->BossList().front(), floor->Player());
        Pass(0.02f);
    }
    // Closes the boss's popup whenever it is up, so waiting with it also keeps the game going. The
    // stage is asked only while it exists.
    bool ReadOn() const {
        if (engine::Object* popup = manager->UIRoot()->Find("BossRoomPopup(Clone)"))
            popup->Get<BossRoomPopup>()->Close();
        return !floor || floor->ClearState() == StageClearState::NOT_CLEAR;
    }
    const engine::Ref<StageInstance> floor = Enter({.spotId = 1101, .levelId = 10, .floorId = 3});
};

TEST_F(Victories, AreTakenAlong) {
    floor->Exits().ExitStage();
    ASSERT_TRUE(Until([&] { return ReadOn() && !floor; }));
    EXPECT_TRUE(Until([&] { return account.Record().IsLevelCleared(1101, 10); }));
}

TEST_F(Victories, CountWhenTheGameIsClosedAtOnce) {
    runtime.Quit();
    // PlayOut brings the scene to its end after the quit, then the rest is sent with a limit of
    // five seconds; so the record is checked without further waiting.
    Scene()->PlayOut();
    NetworkManager::Instance()->SendTheRest(std::chrono::seconds(5));
    EXPECT_TRUE(account.Record().IsLevelCleared(1101, 10));

    ASSERT_TRUE(Until([&] { return Shows("BossRoomPopup(Clone)"); }));
    const auto frame = engine::Clock::Current().Frame();
    Scene()->PlayOut();
    EXPECT_EQ(engine::Clock::Current().Frame(), frame + 1) << "nobody will close the popup";
}

TEST_F(Exits, AreTakenThoughTheGameIsClosedOnTheWay) {
    Enter({.spotId = 1301, .levelId = 1, .floorId = 1});
    victim = 2103;
    LastBlow();
    AlertPopup& question = Make("Question").Add<AlertPopup>();
    Floor()->Exits().SaveBossrunAndExit(question);
    Pass(0.02f);
    // An event scene is called for while the save is still under way; it must not cost the saved
    // run.
    EventManager::Instance().DispatchEvent(
        {QuestManager::EXECUTE_EVENT_SCENE, {{"spotId", 1101}, {"levelId", 10}, {"floorId", 0}, {"eventId", 1011}}});
    runtime.Quit();
    Scene()->PlayOut();
    NetworkManager::Instance()->SendTheRest(std::chrono::seconds(5));
    EXPECT_EQ(BossRun::Instance().SavedRun().startFloorId, 2);
}

TEST_F(Exits, CountTheScoreOfWhoClosesTheGame) {
    Enter({.spotId = 3001, .levelId = 1, .floorId = 1});
    victim = 2103;
    LastBlow();
    runtime.Quit();
    Scene()->PlayOut();
    NetworkManager::Instance()->SendTheRest(std::chrono::seconds(5));
    // Rules out that two zeros are compared below.
    EXPECT_GT(server.BestScore(), 0);
    EXPECT_EQ(server.BestScore(), BossRun::Instance().CurrentScore());
}

TEST_F(Exits, LetAWaveEndThatHasFallen) {
    const StageInstance& floor = *Enter({.spotId = 3001, .levelId = 1, .floorId = 1});
    GridRoom& ring = floor.CurrentMap()->Rooms().front();
    Floor()->SkipTurn();
    ASSERT_TRUE(Until([&] { return ring.IsPlayed() && floor.MayPlayerAct(); }));
    // Marks each wave as having come, without making its units, so that killing those present
    // leaves nothing to wait for.
    for (const SpawnDescriptor& wave :
         TableManager::Instance().FindPlatformingData(ring.PlatformingSetId())->_spawnUnitList)
        ring.AddSpawnCount(SpawnDescriptor::Type::UNIT, wave._id);
    for (const auto& unit : StageInstance::Actors<Unit>(floor.Units()))
        if (unit != floor.Player()) ActorActionDie::Kill(*unit);
    // No frame passes between the kills and pressing back, yet the fallen wave must show in the
    // result.
    Leave();
    ASSERT_TRUE(Until([&] { return Shows("DungeonResultPopup(Clone)"); }));
    EXPECT_EQ(manager->UIRoot()->Part<ui::Label>("DungeonResultPopup(Clone)/Background/FloorValue").Text(), "1");
}

TEST_F(Exits, WaitForWhoIsPoisonedToo) {
    constexpr int POISON = 401, QUEST = 3005, WANTED = 2103;
    account.Trigger().Setup({{"event_switch", {{{"id", 1}, {"count", 1}}}}}, account.Quest());
    account.Quest().AddQuest(QUEST);
    const engine::Ref<StageInstance> floor = Enter(first);
    const GridCell stairs = *floor->CurrentMap()->EndPosition();
    Unit& wanted = *floor->AddUnit({.id = WANTED, .x = stairs.x, .y = stairs.y - 4});
    wanted.AddAbnormality(std::make_shared<Abnormality>(POISON));
    // No victim is set in this test; the poison has to take the last hit point before the stage
    // goes.
    wanted.SetHp(1);
    GoDown();
    ASSERT_TRUE(Until([&] { return !floor; }));
    EXPECT_EQ(account.Quest().ProgressDict().Get(QUEST)->Count(1), 1);
}

// The turn in which the player says yes ends on the stairs.
TEST_F(Exits, LeadWhereThePlayerHasSaid) {
    const engine::Ref<StageInstance> floor = Enter(first);
    const GridCell stairs = *floor->CurrentMap()->EndPosition();
    ASSERT_TRUE(floor->PlaceHero({stairs.x, stairs.y - 1}));
    CustomEvent back;
    floor->OnPressBackButton(back);
    engine::Object& question = manager->UIRoot()->Part("AlertPopup(Clone)");
    auto step = std::make_shared<ActorActionMove>(floor->Player());
    step->Setup(floor->Player()->GetDirectionTo(stairs.x, stairs.y));
    // The step ends on the stairs, which would lead down by themselves; the yes follows one frame
    // later and must win.
    ASSERT_TRUE(floor->PlayerInput(std::move(step)));
    runtime.Frame(0.02f);
    question.Send("OnClickConfirmButton");
    ASSERT_TRUE(Until([&] { return !floor; }));
    Pass(2);
    EXPECT_EQ(manager->State().ActiveStateName(), "World");
}

// "Leave?" below the offer to get up couldn't be answered.
TEST_F(Exits, AskNobodyWhoHasFallen) {
    StageInstance& floor = *Enter(first);
    CustomEvent back;
    floor.OnPressBackButton(back);
    // Asked while alive, and only then struck down: the offer must take the question's place.
    ActorActionDie::Kill(*floor.Player());
    ASSERT_TRUE(Until([&] { return Shows("ResurrectionPopup(Clone)"); }));
    EXPECT_EQ(manager->PopupCount(), 1);
}

TEST_F(Exits, WaitForTheServer) {
    const engine::Ref<StageInstance> floor = Enter(first);
    // Gives the log something to confirm; the server then refuses up to a thousand times, so that
    // no try gets through while the loop runs.
    UserlogManager::Instance().AddUserlog(Userlog::GoldAdd(5), false);
    server.Cause({.message = "userlog_sync", .times = 1000, .change = {{"is_success", false}}});
    AlertPopup& question = Make("Question").Add<AlertPopup>();
    floor->Exits().OnEnterTownPortal(question);
    // Measured in real time, since the server answers in its own, while the frames only advance
    // the game's clock.
    for (const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(2);
         std::chrono::steady_clock::now() < end;)
        runtime.Frame(0.02f);
    EXPECT_TRUE(floor) << "what was done here isn't known there yet";
}

}  // namespace exit_test
