/*
 * Plays whole dungeon floors frame by frame and checks what a victory, a defeat or a resurrection
 * leaves behind in the clear state, the popups and the hero. Start fills in floor and hero, so a
 * scenario goes through it, or through MeetBoss, before it uses the other helpers. Watch lets time
 * run while it closes popups and accepts resurrections, adding to the shared counters; Pass lets
 * time run without touching those counters. Ways checks a table of short scripts against expected
 * states and counts, and the tests after it play longer stories step by step.
 */
#include <nlohmann/json.hpp>

#include "account/BossRun.h"
#include "account/quests/QuestManager.h"
#include "actors/Abnormality.h"
#include "actors/actions/ActorActionDie.h"
#include "core/EventManager.h"
#include "core/SoundManager.h"
#include "core/Well512.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "stage/hud/BossRoomPopup.h"
#include "stage/play/BlockClearState.h"
#include "support/GameServerFixture.h"
#include "support/PlayedStage.h"
#include "support/RestServer.h"
#include "support/Touch.h"
#include "support/Walker.h"
#include "units/Gimmick.h"
#include "units/Prop.h"

namespace outcome_test {

using enum StageClearState;

constexpr int SLIME = 2101, TAM = 1331, EXIT_PORTAL = 100200011, POISON = 401;
constexpr int LEVERS = 102, TWO_FIGHTS = 3001;  // rooms

// Floors of the sample game, to win and to lose.
class Outcomes : public PlayedStage {
public:
    // A fixed seed, set before a floor is entered, so that the random draws start from the same
    // point in each test.
    Outcomes() { Well512::Seed(5); }
    // Overrides gtest's pure virtual body so that the class is concrete; the classes made by
    // TEST_F override it once more.
    void TestBody() override {}
    using PlayedStage::Floor, PlayedStage::Pass, PlayedStage::Scene, PlayedStage::Until;

    // A failed assertion leaves just this method, not the test that called it: hero then keeps its
    // former value, which is null on the first call. A second call moves both pointers to the new
    // floor.
    void Start(const SetupTarget& target) {
        floor = Enter(target);
        ASSERT_TRUE(floor && floor->Player());
        hero = floor->Player();
    }
    // Looked up anew on the current map at each call, so floor has to be set and its map must have
    // a boss room.
    GridRoom& BossRoom() const { return *floor->CurrentMap()->RoomOf(floor->BossRoomId()); }
    // Takes the id from the room's description, not the BlockInstanceId that units and gimmicks
    // are matched with. The result of the search is dereferenced at once, so the id has to exist
    // on the current map.
    GridRoom& Room(int id) const {
        return *std::ranges::find(floor->CurrentMap()->Rooms(), id,
                                  [](const GridRoom& room) { return room.Desc()->_id; });
    }
    void GoInto(const GridRoom& room) const { Walker().GoInto(*floor, room); }
    // Waits until the floor is back in Control, for 500 frames of 0.02 at most, which is 10
    // seconds of game time. The limit keeps a stuck floor from hanging the test, but reaching it
    // fails nothing here.
    void EndTurn() {
        floor->SkipTurn();
        for (int frames = 0; frames < 500 && !floor->Phase().IsCurrentState(StageInstance::States::Control); ++frames)
            runtime.Frame(0.02f);
    }
    // Returns without letting the entrance play out, which is why TheBossShowsItself still finds
    // BOSS_CINEMA. Scripts that want the fight itself call Watch(8) next.
    void MeetBoss() {
        Start({.spotId = 1101, .levelId = 10, .floorId = 3});
        GoInto(BossRoom());
    }
    // Names the hero as the killer, even where he has fallen himself. The single frame afterwards
    // is enough for the floor to notice the death and short enough to find it still in PRE_CLEAR.
    void KillBoss() {
        ASSERT_FALSE(floor->BossList().empty());
        for (const auto& boss : floor->BossList()) ActorActionDie::Kill(*boss, hero);
        Pass(0.02f);
    }
    // Lays another stage instance over the floor for half a second and takes it off again. The
    // floor member keeps pointing to the one below, whose sequence is what gets interrupted.
    void PlayScene() {
        Scene()->PushInstance(StageInstance::MakeSetupJson({.spotId = 1101, .levelId = 10, .eventId = 1011}));
        Pass(0.5f);
        Scene()->PopInstance();
    }

    // The turn ends before the killing, so units that came in during that turn die as well. The
    // loop runs over a copy of the unit list, which stays whole whatever the deaths do to the
    // floor's own.
    void WinWave() {
        EndTurn();
        for (const auto& unit : StageInstance::Actors<Unit>(floor->Units()))
            if (unit != hero) ActorActionDie::Kill(*unit);
        Pass(2);
    }

    bool IsOffered() const { return manager->UIRoot()->Find("ResurrectionPopup(Clone)"); }
    // Removes the units instead of killing them, so no death is played through ActorActionDie.
    // Units with another block id stay, and the turn at the end lets the room take note that it is
    // empty.
    void Empty(const GridRoom& room) {
        for (const auto& unit : StageInstance::Actors<Unit>(floor->Units()))
            if (unit != hero && unit->BlockId() == room.BlockInstanceId) floor->RemoveUnit(unit);
        EndTurn();
    }

    // Frames, in which the player closes all that is said about the boss, and gets up again.
    void Watch(float seconds) {
        // Watch(0.02f) is exactly one frame, since the remainder is then zero; Watch(8) is about
        // 400.
        for (; seconds > 0; seconds -= 0.02f) {
            runtime.Frame(0.02f);
            // Counted in the frame it is found and closed at once. It has to be gone by the next
            // frame, or the same popup would count twice.
            if (engine::Object* popup = manager->UIRoot()->Find("BossRoomPopup(Clone)"))
                ++popups, popup->Get<BossRoomPopup>()->Close();
            if (engine::Object* help = manager->UIRoot()->Find("TutorialPopup(Clone)")) help->Get<PopupBase>()->Close();
            // Accepting an offer takes an extra 0.3 that isn't taken off the seconds, so a Watch
            // with an offer in it lasts longer than its argument says.
            if (engine::Object* offer = manager->UIRoot()->Find("ResurrectionPopup(Clone)")) {
                ++offers;
                Pass(0.3f);
                Look("Resurrection");
                EXPECT_TRUE(hero->Hp() == 0 || !hero->IsFallen()) << "as the bar shows";
                // Read before the confirmation is sent, while the popup that holds the label is
                // still there; tests compare it afterwards to tell the two kinds of resurrection
                // apart.
                asked = offer->Part<ui::Label>("Background/QuestionLabel").Text();
                offer->Send("OnClickConfirm");
            }
        }
    }
    bool HasBossPopup() const { return manager->UIRoot()->Find("BossRoomPopup(Clone)"); }
    bool Shows(const char* part) const { return floor->StageUI()->Part(part).Active(); }
    static std::string Music() { return SoundManager::Instance()->CurrentBGM(); }
    // Leaves the banner open and doesn't count it. A Watch between the kill and this call could
    // close the banner first, and the title would be lost.
    std::string Victory() {
        Until([&] { return manager->UIRoot()->Find("BossRoomPopup(Clone)"); });
        Pass(1);
        Look("Victory");
        return manager->UIRoot()->Part<ui::Label>("BossRoomPopup(Clone)/Background/ClearPanel/TitleLabel").Text();
    }
    auto Portals() const {
        return std::ranges::count_if(floor->Props(), [](const auto& prop) { return prop->Desc()->_id == EXIT_PORTAL; });
    }

    StageInstance* floor = nullptr;
    Unit* hero = nullptr;
    // Totals since the fixture was made: Watch adds to them and nothing sets them back, so
    // expectations include what was closed earlier in the test, such as the banner at the
    // entrance.
    int popups = 0, offers = 0;
    std::string asked;  // before the hero got up
};

// The ways through the clear states. Whatever happens, in the end the hero can be steered again.
struct Way {
    // Becomes part of the gtest name, so it must be unique in the table and made of characters
    // gtest accepts there.
    const char* name;
    // A plain function pointer, so the lambdas in the table can't capture and get at the test
    // through their argument.
    void (*play)(Outcomes& floor);
    // The clear state right after play returns, and the one after 15 more seconds of Watch.
    StageClearState now, end;
    // Compared with the totals at the end, so what play itself has watched is included. A number
    // left out means that none may appear.
    int popups = 0, portals = 0, offers = 0;
};
class Ways : public Outcomes, public testing::WithParamInterface<Way> {
public:
    void TestBody() override {}
};

// TheBossFalls reads: PRE_CLEAR right after the kill, POST_CLEAR in the end, 2 popups (one at the
// entrance, closed during Watch(8), and one for the victory), 1 exit portal and, by default, 0
// offers.
const Way ways[] = {
    {"TheBossShowsItself", [](Outcomes& game) { game.MeetBoss(); }, BOSS_CINEMA, NOT_CLEAR, 1},
    {"TheBossFalls", [](Outcomes& game) { game.MeetBoss(), game.Watch(8), game.KillBoss(); }, PRE_CLEAR, POST_CLEAR, 2,
     1},
    {"TheBossFallsInTheLastTurn",
     [](Outcomes& game) {
         game.MeetBoss();
         game.Watch(8);
         // One turn is left, and EndTurn uses it up while the victory is already under way. The
         // victory has to hold: the state moves on to CLEAR_POPUP instead of FAIL.
         game.BossRoom().ClearState()->SetTurnCount(1);
         game.KillBoss();
         game.EndTurn();
         EXPECT_TRUE(game.floor->BossList().front()->IsFallen());
         EXPECT_FALSE(game.HasBossPopup()) << "in the middle of that";
     },
     CLEAR_POPUP, POST_CLEAR, 2, 1},
    {"TheBossFallsToPoison",
     [](Outcomes& game) {
         game.MeetBoss();
         game.Watch(8);
         Unit& boss = *game.floor->BossList().front();
         // Stands in the boss's room and is never struck by the script. It is expected to fall all
         // the same, together with the boss.
         Unit& helper = *game.floor->AddUnit({.id = SLIME, .x = boss.x(), .y = boss.y()});
         helper.SetBlockId(boss.BlockId());
         // With 1 HP left, the poison is enough to kill him as the turn ends, so the victory
         // begins without a killing blow from the hero.
         boss.SetHp(1);
         boss.AddAbnormality(std::make_shared<Abnormality>(POISON));
         game.EndTurn();
         game.Pass(0.02f);
         EXPECT_TRUE(helper.IsFallen());
     },
     PRE_CLEAR, POST_CLEAR, 2, 1},
    {"TheBossFallsToAnArrowFromOutside",
     [](Outcomes& game) { game.Start({.spotId = 1101, .levelId = 10, .floorId = 3}), game.KillBoss(); }, PRE_CLEAR,
     NOT_CLEAR},
    {"TheLastChampionFalls",
     [](Outcomes& game) {
         game.Start({.spotId = 2001, .levelId = 1, .floorId = 1});
         game.KillBoss();
     },
     PRE_CLEAR, NOT_CLEAR},
    {"TheRoomAsksForMoreThanItsBoss",
     [](Outcomes& game) {
         game.MeetBoss();
         game.Watch(8);
         // Somebody lives on in there.
         Unit* other = game.floor->AddUnit({.id = SLIME, .x = game.hero->x(), .y = game.hero->y()});
         game.KillBoss();
         // Put into the room only after the boss is dead: a slime that belongs to it beforehand
         // falls along with him, as TheBossFallsToPoison shows. The victory that has begun is then
         // dropped, with no second banner and no portal.
         other->SetBlockId(game.BossRoom().BlockInstanceId);
     },
     PRE_CLEAR, NOT_CLEAR, 1},
    {"ASceneFollowsTheVictory",
     [](Outcomes& game) {
         game.MeetBoss();
         game.Watch(8);
         game.KillBoss();
         EventManager::Instance().DispatchEvent(
             {"EXECUTE_EVENT_SCENE", {{"spotId", 1101}, {"levelId", 10}, {"floorId", 1}, {"eventId", 1011}}});
         // Goes one frame at a time to stop right where the scene takes over. The banner of the
         // victory is closed and counted on the way.
         for (int i = 0; i < 500 && game.floor->ClearState() != CLEAR_EVENT; ++i) game.Watch(0.02f);
         game.Pass(0.5f);
         // The scene is now the floor on top, while the member still means the one below, which
         // waits in CLEAR_EVENT until the scene is popped.
         EXPECT_NE(game.Floor(), game.floor);
         EXPECT_EQ(game.floor->ClearState(), CLEAR_EVENT);
         game.Scene()->PopInstance();
     },
     POST_CLEAR, POST_CLEAR, 2, 1},
    {"ASceneBreaksIntoTheEntrance", [](Outcomes& game) { game.MeetBoss(), game.PlayScene(); }, NOT_CLEAR, NOT_CLEAR},
    {"ASceneBreaksIntoTheVictory",
     [](Outcomes& game) { game.MeetBoss(), game.Watch(8), game.KillBoss(), game.PlayScene(); }, PRE_CLEAR, POST_CLEAR,
     2, 1},
    {"TheCeilingComesDown",
     [](Outcomes& game) {
         game.Start({.spotId = 1101, .levelId = 20, .floorId = 1});
         GridRoom& room = game.floor->CurrentMap()->Rooms().front();
         game.GoInto(room);
         room.ClearState()->ForceFail();
     },
     FAIL, NOT_CLEAR, 0, 0, 1},
    {"TheHeroIsUpAgainBeforeTheCeilingComesDown",
     [](Outcomes& game) {
         game.Start({.spotId = 1101, .levelId = 20, .floorId = 1});
         GridRoom& room = game.floor->CurrentMap()->Rooms().front();
         game.GoInto(room);
         ActorActionDie::Kill(*game.hero);
         EXPECT_TRUE(game.Until([&] { return game.IsOffered(); }));
         // The room fails while the offer for the hero's death is open. Both losses must end in
         // one offer, not two.
         room.ClearState()->ForceFail();
     },
     FAIL, NOT_CLEAR, 0, 0, 1},
    {"TheHeroFallsWhenTheRoomIsLost",
     [](Outcomes& game) {
         game.Start({.spotId = 1101, .levelId = 15, .floorId = 1});
         game.GoInto(game.BossRoom());
         game.Watch(1);
         game.BossRoom().ClearState()->ForceFail();
         // Long enough for the failure to have left FAIL, so the death comes late in the same
         // loss. The row still expects a single offer.
         game.Pass(0.9f);
         ActorActionDie::Kill(*game.hero);
     },
     NOT_CLEAR, NOT_CLEAR, 1, 0, 1},
    {"TheHeroGetsUpWhileTheBossFalls",
     [](Outcomes& game) {
         game.MeetBoss();
         game.Watch(8);
         ActorActionDie::Kill(*game.hero);
         EXPECT_TRUE(game.Until([&] { return game.IsOffered(); }));
         // The boss dies while the hero lies there with the offer open. The victory goes its whole
         // way, and accepting the offer must not break it off.
         game.KillBoss();
     },
     PRE_CLEAR, POST_CLEAR, 2, 1, 1},
    {"TheHeroAndTheBossFallTogether",
     [](Outcomes& game) { game.MeetBoss(), game.Watch(8), game.KillBoss(), ActorActionDie::Kill(*game.hero); },
     PRE_CLEAR, POST_CLEAR, 2, 1, 1},
};
// Tests are named after the rows, for example Out/Ways.LeadBackToTheHero/TheBossFalls.
INSTANTIATE_TEST_SUITE_P(Out, Ways, testing::ValuesIn(ways),
                         [](const auto& way) { return std::string(way.param.name); });

// The state is read before Watch runs another frame, so a row's first state depends on exactly how
// many frames its script lets pass.
TEST_P(Ways, LeadBackToTheHero) {
    GetParam().play(*this);
    EXPECT_EQ(floor->ClearState(), GetParam().now);
    Watch(15);
    EXPECT_EQ(floor->ClearState(), GetParam().end);
    EXPECT_TRUE(floor->IsCalm());
    EXPECT_TRUE(hero->IsAlive());
    EXPECT_EQ(popups, GetParam().popups);
    EXPECT_EQ(Portals(), GetParam().portals);
    EXPECT_EQ(offers, GetParam().offers);
    // A sequence that changes the speed of time has to give it back, or the game would go on at
    // the wrong pace.
    EXPECT_EQ(engine::Clock::Current().TimeScale(), 1);
    // Music is compared only where nothing is won: the fight's tune while the hero plays a room,
    // the floor's own otherwise.
    if (floor->ClearState() == NOT_CLEAR)
        EXPECT_EQ(Music(), hero->IsPlayingRoomBlock() ? "BGM/Ruthless Encounter" : "BGM/" + floor->Desc()->_bgm);
}

// Rooms

TEST_F(Outcomes, ResurrectionStartsARoomAnewIfItSaysSo) {
    const GameServerFixture server;
    LogIn(server.Url());
    Start({.spotId = 1101, .levelId = 20, .floorId = 1});
    GridRoom& room = floor->CurrentMap()->Rooms().front();
    // Asks the floor afresh at each call, so the lists from before and after the resurrection can
    // be compared by pointer.
    const auto guards = [&] {
        StageInstance::Actors<Unit> found = floor->Units();
        std::erase_if(found, [&](const auto& unit) { return unit->BlockId() != room.BlockInstanceId; });
        return found;
    };
    const auto before = guards();
    GoInto(room);
    ASSERT_EQ(room.ClearState()->CurrentBlockCondition(), BlockConditionState::PLAYING);
    for (int turns = 0; turns < 10 && !floor->IsPlayerEngaged(); ++turns) Walker().Step(*floor, hero->Dir());
    ASSERT_TRUE(floor->IsPlayerEngaged());
    // One guard is dead before the hero falls. The later check that none of the old guards is left
    // tells a room set up anew from one that merely went on.
    ActorActionDie::Kill(*before.front());
    ActorActionDie::Kill(*hero);
    Watch(8);
    EXPECT_EQ(offers, 1);
    EXPECT_EQ(asked, engine::Localized("RESURRECT_ANEW_DESC"));
    EXPECT_EQ(hero->Hp(), hero->MaxHp());
    EXPECT_FALSE(floor->CheckIndoor(*hero));
    EXPECT_FALSE(guards().empty());
    for (const auto& guard : guards()) EXPECT_EQ(std::ranges::count(before, guard), 0) << "fresh ones";
    EXPECT_EQ(room.ClearState()->CurrentBlockCondition(), BlockConditionState::IDLE);
    // The turns already spent are given back: the count stands at the limit again.
    EXPECT_EQ(room.ClearState()->TurnCount(), room.ClearState()->ClearTurnLimit());
    EXPECT_FALSE(Shows("TurnCountLabel"));
    EXPECT_TRUE(Shows("Minimap"));

    Walker().Step(*floor, Walker::WayIn(*floor, Walker::DoorOf(room)));
    EXPECT_TRUE(hero->IsPlayingRoomBlock()) << "nobody is after the hero any more, so the door opens at the first kick";
    EXPECT_TRUE(Shows("TurnCountLabel"));
}

// Those in a room that hasn't begun don't defend themselves.
TEST_F(Outcomes, ARoomThatStartsAnewWaitsForTheHeroAndForHisMoth) {
    constexpr int MOTH = 10000;
    MeetBoss();
    Watch(8);
    Unit& moth = *floor->AddUnit({.id = MOTH, .team = ActorTeam::PLAYER, .x = hero->x(), .y = hero->y(), .level = 5});
    // The moth gets the hero's block id, so that it belongs to the fight and has to be put out of
    // the room with him.
    moth.SetBlockId(hero->BlockId());
    ActorActionDie::Kill(*hero);
    Watch(5);
    const int room = BossRoom().BlockInstanceId;
    EXPECT_FALSE(floor->CheckIndoor(*hero, room));
    EXPECT_FALSE(floor->CheckIndoor(moth, room));

    const Unit& boss = *floor->BossList().front();
    // Sets the moth right beside the boss although the room is idle. After five turns neither may
    // have struck: the boss has full HP and the moth lives.
    ASSERT_TRUE(floor->TryAcquireGrid(moth, floor->GetNearEmptyGrids({.x = boss.x(), .y = boss.y()}).front()));
    for (int turns = 0; turns < 5; ++turns) EndTurn();
    EXPECT_EQ(boss.Hp(), boss.MaxHp());
    EXPECT_TRUE(moth.IsAlive());
}

TEST_F(Outcomes, TheButtonToGiveUpHasTheMinimapsPlaceWhileThereIsSomethingToGiveUp) {
    Start({.spotId = 1101, .levelId = 10, .floorId = 1});
    // Puts both widgets into one word, so a single comparison also catches the wrong cases:
    // "buttonmap" when both show, an empty string when neither does.
    const auto shown = [&] {
        return std::string(Shows("FailButton") ? "button" : "") + (Shows("Minimap") ? "map" : "");
    };
    GoInto(Room(LEVERS));
    EXPECT_EQ(shown(), "button");
    Look("GiveUp");
    ActorActionDie::Kill(*hero);
    Pass(0.1f);
    EXPECT_EQ(shown(), "map");
    Watch(8);
    EXPECT_EQ(shown(), "button") << "this room goes on";
    EXPECT_EQ(asked, engine::Localized("RESURRECT_CONFIRM_DESC"));

    // Kept to show that giving up ends the room without a turn going by, so no enemy gets to act.
    const int turn = floor->TurnCount();
    Tap("StageUI(Clone)/FailButton");
    Pass(0.4f);
    Tap("AlertPopup(Clone)/Background/ConfirmButton");
    Pass(0.4f);
    EXPECT_EQ(floor->TurnCount(), turn) << "nobody strikes any more";
    EXPECT_EQ(shown(), "map");
    EXPECT_FALSE(Shows("TurnCountLabel"));
    EXPECT_TRUE(Walker::DoorOf(Room(LEVERS)).IsIn(Gimmick::States::ACTIVE));
}

TEST_F(Outcomes, NobodyCanGiveUpWhatIsWon) {
    Start({.spotId = 1101, .levelId = 10, .floorId = 1});
    GoInto(Room(LEVERS));
    // Opens the question and leaves it unanswered. The room is then won underneath it, and the
    // popup has to vanish by itself.
    Tap("StageUI(Clone)/FailButton");
    Pass(0.4f);
    EXPECT_EQ(manager->PopupCount(), 1);
    // Sets off the gimmicks of this room first; with its units removed as well, the turn that
    // Empty ends finds the task done.
    for (const auto& gimmick : floor->Gimmicks())
        if (gimmick->BlockId() == Room(LEVERS).BlockInstanceId) gimmick->State().SendEvent("ACTIVATE");
    Empty(Room(LEVERS));
    ASSERT_EQ(Room(LEVERS).ClearState()->CurrentBlockCondition(), BlockConditionState::CLEAR);
    EXPECT_EQ(manager->PopupCount(), 0);
}

// Closing the game now wouldn't bring it back.
TEST_F(Outcomes, ARunForPointsEndsAsTheHeroFalls) {
    const RestServer server{[](const Json&) { return RestServer::Reply{}; }};
    NetworkManager::Instance()->SetApiServerUrl(server.Url());
    for (const int dungeon : {1301, 3001}) {
        Start({.spotId = dungeon, .levelId = 1, .floorId = 1});
        // The server keeps the requests of both dungeons, so only those after this point belong to
        // the death that follows.
        const auto before = server.Requests().size();
        ActorActionDie::Kill(*hero);
        Pass(0.1f);
        // Gives requests still waiting up to two seconds to go out before they are counted.
        NetworkManager::Instance()->SendTheRest(std::chrono::seconds(2));
        const auto requests = server.Requests();
        const auto handsIn = [](const std::string& request) { return request.starts_with("submit_ranking"); };
        EXPECT_EQ(std::count_if(requests.begin() + before, requests.end(), handsIn), 1) << dungeon;
        // Leaves the floor so that the next dungeon is entered from outside; Start then replaces
        // floor and hero.
        Leave();
    }
}

// The overlay goes away by itself, and opening the quest panel later must not bring it back.
TEST_F(Outcomes, ARoomTellsItsTaskOnce) {
    Start({.spotId = 1101, .levelId = 10, .floorId = 1});
    GoInto(Room(LEVERS));
    Pass(0.5f);
    Look("Task");
    EXPECT_EQ(floor->StageUI()->Part<ui::Label>("ObjectiveOverlay/Background/ObjectLabel").Text(),
              engine::Localized("ClearCondition_name_4"));
    Watch(5);
    EXPECT_FALSE(Shows("ObjectiveOverlay"));
    EXPECT_FALSE(Shows("UIPanel-Common/QuestInfo"));
    Tap("StageUI(Clone)/UIPanel-Common/inv_bg/QuestButton");
    EXPECT_TRUE(Shows("UIPanel-Common/QuestInfo"));
    EXPECT_FALSE(Shows("ObjectiveOverlay"));
}

TEST_F(Outcomes, WhoHasLostARoomForGoodWaitsForTheOffer) {
    Start({.spotId = 1101, .levelId = 15, .floorId = 1});
    GoInto(BossRoom());
    Watch(1);
    // The death of these units loses the room for good; the assertion below waits until the hero
    // no longer counts as playing it.
    for (const auto& unit : StageInstance::Actors<Unit>(floor->Units()))
        if (unit->Desc()->_id == TAM) ActorActionDie::Kill(*unit);
    ASSERT_TRUE(Until([&] { return !hero->IsPlayingRoomBlock(); }));
    const GridCell cell = hero->Cell();
    const Direction in = hero->Dir();
    // Tries to walk back out the way he came. He has to stay on his cell until the offer is made.
    Walker().Step(*floor, Walker::Opposite(in));
    EXPECT_EQ(hero->Cell(), cell) << "outside, the room wouldn't start anew";
    Watch(5);
    EXPECT_EQ(offers, 1);
    EXPECT_EQ(BossRoom().ClearState()->CurrentBlockCondition(), BlockConditionState::IDLE);
    EXPECT_EQ(Music(), "BGM/" + floor->Desc()->_bgm);
}

TEST_F(Outcomes, ARoomMayHaveMoreThanOneChallenge) {
    Start({.spotId = 1101, .levelId = 30, .floorId = 1});
    GridRoom& room = Room(TWO_FIGHTS);
    GoInto(room);
    // Held to recognise the change: the next challenge brings another clear state object, while
    // the finished one stays CLEAR.
    const auto first = room.ClearState();
    const auto doors = room.DoorObjs.size();
    Empty(room);
    EXPECT_EQ(first->CurrentBlockCondition(), BlockConditionState::CLEAR);
    for (int turns = 0; turns < 3 && room.ClearState() == first; ++turns) EndTurn();
    ASSERT_NE(room.ClearState(), first);
    EXPECT_EQ(room.ClearState()->BlockId(), room.BlockInstanceId);
    EXPECT_GT(std::ranges::count_if(floor->Units(),
                                    [&](const auto& unit) { return unit->BlockId() == room.BlockInstanceId; }),
              0);
    // Counts the door gimmicks on the floor itself against the room's own list, so a door set up
    // twice for the second challenge would show.
    EXPECT_EQ(std::ranges::count_if(floor->Gimmicks(),
                                    [&](const auto& gimmick) {
                                        return gimmick->BlockId() == room.BlockInstanceId &&
                                               gimmick->IsA(Gimmick::GimmickTypeEnum::DOOR);
                                    }),
              std::ssize(room.DoorObjs))
        << "its " << doors << " doors stay";

    const Gimmick& door = Walker::DoorOf(room);
    const GridCell doorway = Walker::DoorwayOf(door);
    // Stands in the open doorway as the second fight begins. The door needs that cell, so the unit
    // must be moved indoors and be registered on its new cell.
    const Unit& follower = *floor->AddUnit({.id = SLIME, .x = doorway.x, .y = doorway.y});
    ASSERT_EQ(follower.Cell(), doorway);
    // The floor's own EndTurn, not the helper above: no frames run before the checks.
    floor->EndTurn();
    EXPECT_EQ(room.ClearState()->CurrentBlockCondition(), BlockConditionState::PLAYING);
    EXPECT_EQ(floor->GetActorOnGrid(doorway), &door) << "shut again";
    EXPECT_TRUE(floor->CheckIndoor(follower));
    EXPECT_EQ(floor->GetActorOnGrid(follower.Cell()), &follower);
}

TEST_F(Outcomes, WhoFallsInTheSecondFightHasWonTheFirst) {
    Start({.spotId = 1101, .levelId = 30, .floorId = 1});
    GridRoom& room = Room(TWO_FIGHTS);
    GoInto(room);
    while (room.PlatformingIndex == 0) Empty(room);
    EndTurn();
    // Compared again after the resurrection. If the room went back to its first fight, the clear
    // state at the end would be another object.
    const auto second = room.ClearState();
    ASSERT_EQ(second->CurrentBlockCondition(), BlockConditionState::PLAYING);
    ActorActionDie::Kill(*hero);
    Watch(5);
    GoInto(room);
    for (int turns = 0; turns < 10; ++turns) Empty(room);
    EXPECT_EQ(room.ClearState(), second);
    EXPECT_EQ(second->CurrentBlockCondition(), BlockConditionState::CLEAR);
}

// Victories

TEST_F(Outcomes, AVictoryNamesItsBoss) {
    const GameServerFixture server;
    LogIn(server.Url());
    MeetBoss();
    Watch(8);
    manager->CloseAllPopup();  // the help
    KillBoss();
    EXPECT_EQ(Victory(), "YOU DEFEATED THE Bellringer");
}

TEST_F(Outcomes, ABannerWaitsForWhatThePlayerHasOpened) {
    const GameServerFixture server;
    LogIn(server.Url());
    MeetBoss();
    // He falls before the entrance banner has come up. It must not appear later either, since
    // getting up puts him outside the room.
    ActorActionDie::Kill(*hero);
    EXPECT_TRUE(Until([&] { return IsOffered(); }));
    Pass(8);
    EXPECT_FALSE(HasBossPopup()) << "he isn't in the room any more when he gets up";
    Watch(3);
    EXPECT_EQ(popups, 0);

    GoInto(BossRoom());
    Watch(8);
    EXPECT_EQ(popups, 1);
    KillBoss();
    // Opens the question about leaving right after the kill. The victory waits in CLEAR_POPUP
    // until it is answered, and the banner comes once it is cancelled.
    floor->Exits().OnPressBackButton();
    Pass(8);
    EXPECT_FALSE(HasBossPopup()) << "over the question";
    EXPECT_EQ(floor->ClearState(), CLEAR_POPUP);
    EXPECT_TRUE(Until([&] { return !manager->IsWaiting(); })) << "for the server";
    Tap("AlertPopup(Clone)/Background/CancelButton");
    Watch(1);
    EXPECT_EQ(popups, 2);
}

TEST_F(Outcomes, TheCellarsBossCountsAtOnce) {
    const GameServerFixture server;
    LogIn(server.Url());
    Start({.spotId = 1301, .levelId = 1, .floorId = 1});
    GoInto(BossRoom());
    Watch(8);
    KillBoss();
    Watch(8);
    EXPECT_EQ(floor->ClearState(), POST_CLEAR);
    const int score = BossRun::Instance().CurrentScore();
    EXPECT_GT(score, 0);
    // The score must reach the server without the hero leaving the dungeon first.
    EXPECT_TRUE(Until([&] { return server.BestScore() == score; }));
}

// Waves are won until a banner comes up; with no boss to name, its title falls back to a general
// one.
TEST_F(Outcomes, AWaveWithoutABossNamesNone) {
    Start({.spotId = 3001, .levelId = 1, .floorId = 1});
    while (!HasBossPopup()) WinWave();
    EXPECT_EQ(Victory(), "YOU DEFEATED ENEMY");
}

TEST_F(Outcomes, WhoIsOnTheWayOutOfTheRingSeesNoBanner) {
    const GameServerFixture server;
    LogIn(server.Url());
    Start({.spotId = 3001, .levelId = 1, .floorId = 1});
    // The question is open before the fight is won, and confirming it after the victory leads
    // straight to the result, so no banner may come in between.
    floor->Exits().OnPressBackButton();
    while (BossRoom().ClearState()->CurrentBlockCondition() != BlockConditionState::CLEAR) WinWave();
    Tap("AlertPopup(Clone)/Background/ConfirmButton");
    EXPECT_TRUE(Until([&] { return manager->UIRoot()->Find("DungeonResultPopup(Clone)"); }));
    Pass(1);
    EXPECT_FALSE(HasBossPopup());
}

TEST_F(Outcomes, AfterTheLastWaveTheWayHomeLeadsToTheScore) {
    const GameServerFixture server;
    LogIn(server.Url());
    // Gives the quest panel something to show, so that its being hidden during the fight means
    // something.
    account.Quest().AddQuest(1105);
    Start({.spotId = 3001, .levelId = 1, .floorId = 1});
    const GridRoom& ring = BossRoom();
    const auto waits = [&] {
        const engine::Object& note = manager->UIRoot()->Part("MessagePopup");
        return note.Active() && note.Part<ui::Label>("Label").Text() == engine::Localized("NEXT_WAVE_WAITS");
    };
    EndTurn();
    EXPECT_TRUE(ring.IsPlayed());
    Pass(0.1f);
    EXPECT_FALSE(Shows("UIPanel-Common/QuestInfo")) << "over the fight";
    // Ends when the exit portal appears; the limit of 100 keeps the test from running on if it
    // never does.
    for (int waves = 0; waves < 100 && Portals() == 0; ++waves) {
        WinWave();
        const int before = popups;
        Watch(0.1f);
        // Checked only in rounds that brought a banner: the note has to be there with the first
        // one and with none after it.
        if (popups > before) EXPECT_EQ(waits(), popups == 1) << "told once";
        if (popups == 1) Look("RingWaits");
    }
    EXPECT_EQ(popups, 15);
    EXPECT_FALSE(ring.HasNextChallenge());
    EXPECT_TRUE(Shows("UIPanel-Common/QuestInfo"));
    Pass(1);
    Look("RingWon");
    EXPECT_EQ(manager->PopupCount(), 0) << "what the last ones had lies there still";
    EXPECT_TRUE(Until([&] { return server.BestScore() == BossRun::Instance().CurrentScore(); })) << "if the game ends";

    const auto portal =
        std::ranges::find(floor->Props(), EXIT_PORTAL, [](const auto& prop) { return prop->Desc()->_id; });
    // Being set on the portal doesn't ask yet; the turn ended next brings up the question about
    // going home.
    ASSERT_TRUE(floor->PlaceHero((*portal)->Cell()));
    EndTurn();
    const engine::Object* question = manager->UIRoot()->Find("AlertPopup(Clone)");
    ASSERT_TRUE(question);
    Pass(1);
    Look("RingLeft");
    EXPECT_EQ(question->Part<ui::Label>("Background/Label").Text(), engine::Localized("RETURN_TO_TOWN"));
    Tap("AlertPopup(Clone)/Background/ConfirmButton");
    EXPECT_TRUE(Until([&] { return manager->UIRoot()->Find("DungeonResultPopup(Clone)"); }));
}

}  // namespace outcome_test
