/*
 * Plays floors to victory, to defeat and into event scenes, and checks the clear states, popups
 * and exit portals that follow. Outcomes holds the steps of such a play: Start enters a floor,
 * GoInto sets the hero down in a room and EndTurn runs frames until he may act again. The table of
 * ways feeds these steps to one parameterized test, which compares the state straight after the
 * play with the state after 15 more seconds. The last two tests look at single rooms instead.
 */
#include <nlohmann/json.hpp>

#include "actors/actions/ActorActionDie.h"
#include "actors/actions/Walking.h"
#include "core/EventManager.h"
#include "core/Well512.h"
#include "data/world/DungeonDescriptor.h"
#include "stage/BlockClearState.h"
#include "stage/hud/BossRoomPopup.h"
#include "support/PlayedStage.h"
#include "units/Gimmick.h"
#include "units/Prop.h"

namespace outcome_test {

using enum StageClearState;

constexpr int SLIME = 2101, EXIT_PORTAL = 100200011;

// Floors of the sample game, to win and to lose.
class Outcomes : public PlayedStage {
public:
    Outcomes() { Well512::Seed(5); }
    void TestBody() override {}
    using PlayedStage::Floor, PlayedStage::Pass, PlayedStage::Scene;

    void Start(const StageInstance::SetupTarget& target) {
        floor = Enter(target);
        ASSERT_TRUE(floor && floor->Player());
        hero = floor->Player();
    }
    GridRoom& BossRoom() const { return *floor->CurrentMap()->RoomOf(floor->BossRoomId()); }
    void GoInto(const GridRoom& room) {
        const StageInstance::NearArea middle{.x = room.x * Map::BLOCK_WIDTH + room.Width * 6,
                                             .y = room.y * Map::BLOCK_HEIGHT + room.Height * 6,
                                             .distance = 5};
        // TryAcquireGrid may refuse a cell, so the next free one is tried until the hero has one;
        // the return then skips the failure after the loop.
        for (const GridCell& free : floor->GetNearEmptyGrids(middle))
            if (floor->TryAcquireGrid(*hero, free)) return StandOnCell(*hero);
        FAIL() << "the room is full";
    }
    void EndTurn() {
        floor->SkipTurn();
        // At most 500 frames of 0.02 seconds, so a phase that doesn't come back to Control ends
        // the wait after 10 seconds of play instead of hanging the test.
        for (int frames = 0; frames < 500 && !floor->Phase().IsCurrentState(StageInstance::States::Control); ++frames)
            runtime.Frame(0.02f);
    }
    void MeetBoss() {
        Start({.spotId = 1101, .levelId = 10, .floorId = 3});
        GoInto(BossRoom());
        EndTurn();
    }
    // As the last blow does.
    void KillBoss() {
        ASSERT_FALSE(floor->BossList().empty());
        Unit& boss = *floor->BossList().front();
        ActorActionDie::Kill(boss, hero);
        floor->PowerWordKill(boss, boss.BlockId());
    }
    void PlayScene() {
        Scene()->PushInstance(StageInstance::MakeSetupJson({.spotId = 1101, .levelId = 10, .eventId = 1011}));
        Pass(0.5f);
        Scene()->PopInstance();
    }

    // Frames, in which the player closes all that is said about the boss, and gets up again.
    void Watch(float seconds) {
        // Both counters go up in a frame that finds the popup, so it has to be gone by the next
        // frame to be counted once. The 0.3 seconds before a resurrection is confirmed come on top
        // of the given time.
        for (; seconds > 0; seconds -= 0.02f) {
            runtime.Frame(0.02f);
            if (engine::Object* popup = manager->UIRoot()->Find("BossRoomPopup(Clone)"))
                ++popups, popup->Get<BossRoomPopup>()->Close();
            if (engine::Object* offer = manager->UIRoot()->Find("ResurrectionPopup(Clone)"))
                ++offers, Pass(0.3f), Look("Resurrection"), offer->Send("OnClickConfirm");
        }
    }
    auto Portals() const {
        return std::ranges::count_if(floor->Props(), [](const auto& prop) { return prop->Desc()->_id == EXIT_PORTAL; });
    }

    StageInstance* floor = nullptr;
    Unit* hero = nullptr;
    int popups = 0, offers = 0;
};

// The ways through the clear states. Whatever happens, in the end the hero can be steered again.
struct Way {
    const char* name;
    void (*play)(Outcomes& floor);
    StageClearState now, end;
    // Totals for the whole test. What play itself watched is included, so a boss met, watched and
    // killed gives 2 popups, one for the entrance and one for the fall. A count left out means
    // that none may appear.
    int popups = 0, portals = 0, offers = 0;
};
class Ways : public Outcomes, public testing::WithParamInterface<Way> {
public:
    void TestBody() override {}
};

const Way ways[] = {
    {"TheBossShowsItself", [](Outcomes& game) { game.MeetBoss(); }, BOSS_CINEMA, NOT_CLEAR, 1},
    {"TheBossFalls", [](Outcomes& game) { game.MeetBoss(), game.Watch(8), game.KillBoss(); }, PRE_CLEAR, POST_CLEAR, 2,
     1},
    {"TheBossFallsToAnArrowFromOutside",
     [](Outcomes& game) { game.Start({.spotId = 1101, .levelId = 10, .floorId = 3}), game.KillBoss(); }, PRE_CLEAR,
     NOT_CLEAR},
    {"TheRoomAsksForMoreThanItsBoss",
     [](Outcomes& game) {
         game.MeetBoss();
         game.Watch(8);
         // Somebody lives on in there.
         Unit* other = game.floor->AddUnit({.id = SLIME, .x = game.hero->x(), .y = game.hero->y()});
         // The slime gets the room's block id only after KillBoss, which calls PowerWordKill for
         // the boss's block. So the boss is dead while somebody in the room lives, the floor ends
         // at NOT_CLEAR and no portal appears.
         game.KillBoss();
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
         // Watch rather than Pass, as it also closes the popup about the fallen boss, should that
         // open on the way to CLEAR_EVENT. The loop gives up after 500 steps, which is 10 seconds.
         for (int i = 0; i < 500 && game.floor->ClearState() != CLEAR_EVENT; ++i) game.Watch(0.02f);
         game.Pass(0.5f);
         // Floor() is now the scene's floor, while game.floor still points to the one below, which
         // keeps CLEAR_EVENT until the scene is popped.
         EXPECT_NE(game.Floor(), game.floor);
         EXPECT_EQ(game.floor->ClearState(), CLEAR_EVENT);
         game.Scene()->PopInstance();
     },
     POST_CLEAR, POST_CLEAR, 2, 1},
    {"ASceneBreaksIntoTheEntrance", [](Outcomes& game) { game.MeetBoss(), game.PlayScene(); }, NOT_CLEAR, NOT_CLEAR},
    {"ASceneBreaksIntoTheVictory",
     [](Outcomes& game) { game.MeetBoss(), game.Watch(8), game.KillBoss(), game.PlayScene(); }, NOT_CLEAR, POST_CLEAR,
     2, 1},
    {"TheCeilingComesDown",
     [](Outcomes& game) {
         game.Start({.spotId = 1101, .levelId = 20, .floorId = 1});
         GridRoom& room = game.floor->CurrentMap()->Rooms().front();
         game.GoInto(room);
         game.EndTurn();
         room.ClearState()->ForceFail();
     },
     FAIL, NOT_CLEAR, 0, 0, 1},
    {"TheHeroAndTheBossFallTogether",
     [](Outcomes& game) { game.MeetBoss(), game.Watch(8), game.KillBoss(), ActorActionDie::Kill(*game.hero); },
     PRE_CLEAR, POST_CLEAR, 2, 1, 1},
};
INSTANTIATE_TEST_SUITE_P(Out, Ways, testing::ValuesIn(ways),
                         [](const auto& way) { return std::string(way.param.name); });

TEST_P(Ways, LeadBackToTheHero) {
    GetParam().play(*this);
    // Has to be compared before Watch, since watching moves the state on and adds to popups and
    // offers.
    EXPECT_EQ(floor->ClearState(), GetParam().now);
    Watch(15);
    EXPECT_EQ(floor->ClearState(), GetParam().end);
    EXPECT_TRUE(floor->IsCalm());
    EXPECT_TRUE(hero->IsAlive());
    EXPECT_EQ(popups, GetParam().popups);
    EXPECT_EQ(Portals(), GetParam().portals);
    EXPECT_EQ(offers, GetParam().offers);
    EXPECT_EQ(engine::Clock::Current().TimeScale(), 1);
}

// Rooms

TEST_F(Outcomes, ResurrectionStartsARoomAnewIfItSaysSo) {
    Start({.spotId = 1101, .levelId = 20, .floorId = 1});
    GridRoom& room = floor->CurrentMap()->Rooms().front();
    const GridCell door = hero->Cell();
    // GoInto sets the hero down without leading him through a door, so the cell he is to return to
    // is set by hand.
    room.RoomEnterIndex = door;
    const auto guards = [&] {
        // A copy, so that filtering leaves the floor's own list as it is; before then keeps the
        // first guards for the comparison after the resurrection.
        StageInstance::Actors<Unit> found = floor->Units();
        std::erase_if(found, [&](const auto& unit) { return unit->BlockId() != room.BlockInstanceId; });
        return found;
    };
    const auto before = guards();
    GoInto(room);
    EndTurn();
    ASSERT_EQ(room.ClearState()->CurrentBlockCondition(), BlockConditionState::PLAYING);
    ActorActionDie::Kill(*before.front());
    ActorActionDie::Kill(*hero);
    Watch(8);
    EXPECT_EQ(offers, 1);
    EXPECT_EQ(hero->Hp(), hero->MaxHp());
    EXPECT_EQ(hero->Cell(), door);
    EXPECT_FALSE(guards().empty());
    // One guard was killed by hand, but the others must have been replaced as well: none of the
    // units now in the room was there before.
    for (const auto& guard : guards()) EXPECT_EQ(std::ranges::count(before, guard), 0) << "fresh ones";
    EXPECT_EQ(room.ClearState()->CurrentBlockCondition(), BlockConditionState::IDLE);
    EXPECT_EQ(room.ClearState()->TurnCount(), room.ClearState()->ClearTurnLimit());
}

TEST_F(Outcomes, ARoomMayHaveMoreThanOneChallenge) {
    Start({.spotId = 1101, .levelId = 30, .floorId = 1});
    auto& rooms = floor->CurrentMap()->Rooms();
    GridRoom& room = *std::ranges::find_if(rooms, [](const GridRoom& one) { return one.Desc()->_id == 3001; });
    GoInto(room);
    EndTurn();
    // Kept to tell the challenges apart: the room has moved on when ClearState() returns something
    // else.
    const auto first = room.ClearState();
    const auto doors = room.DoorObjs.size();
    // Loops over a copy, because RemoveUnit changes the floor's list on the way.
    for (const auto& unit : StageInstance::Actors<Unit>(floor->Units()))
        if (unit->BlockId() == room.BlockInstanceId) floor->RemoveUnit(unit);
    EndTurn();
    EXPECT_EQ(first->CurrentBlockCondition(), BlockConditionState::CLEAR);
    for (int turns = 0; turns < 3 && room.ClearState() == first; ++turns) EndTurn();
    ASSERT_NE(room.ClearState(), first);
    EXPECT_EQ(room.ClearState()->BlockId(), room.BlockInstanceId);
    EXPECT_GT(std::ranges::count_if(floor->Units(),
                                    [&](const auto& unit) { return unit->BlockId() == room.BlockInstanceId; }),
              0);
    EXPECT_EQ(std::ranges::count_if(floor->Gimmicks(),
                                    [&](const auto& gimmick) {
                                        return gimmick->BlockId() == room.BlockInstanceId &&
                                               gimmick->IsA(Gimmick::GimmickTypeEnum::DOOR);
                                    }),
              std::ssize(room.DoorObjs))
        << "its " << doors << " doors stay";
    EndTurn();
    EXPECT_EQ(room.ClearState()->CurrentBlockCondition(), BlockConditionState::PLAYING);
}

}  // namespace outcome_test
