/*
 * Plays rooms of the game's own data with a scripted player, to see that their challenges can be
 * won and that the screen and the loot follow the play. Approach comes first, as it builds the
 * floor and sets the room that the other helpers use unchecked. WalkIn then takes the hero through
 * the door, and Play lets the scripted player act until a condition holds or a challenge is lost.
 * Wins and losses arrive as LEVEL_CLEAR events, which fill the two sets that Play and the tests
 * read.
 */
#include <gmock/gmock.h>

#include <deque>
#include <set>

#include "actors/ActorController.h"
#include "core/EventManager.h"
#include "core/GlobalConfiguration.h"
#include "core/Well512.h"
#include "data/world/BlockTemplateDescriptor.h"
#include "data/world/WorldDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "stage/Veteran.h"
#include "stage/play/BlockClearState.h"
#include "support/ScriptedPlayer.h"
#include "support/Walker.h"
#include "units/Gimmick.h"
#include "units/Prop.h"

namespace played_rooms_test {

// One room of the sample game at a time: the hero walks in through its door, and has the pad and the buttons.
class PlayedRooms : public Veteran {
protected:
    using GimmickType = GimmickDescriptor::GimmickTypeEnum;

    PlayedRooms() {
        EventManager::Instance().AddEventListener(StageInstance::LEVEL_CLEAR, [this](CustomEvent& event) {
            // The room is null while Approach changes floors, so events of that time are dropped,
            // as are those of other blocks.
            if (!room || !event.Has("ClearState") || event.Get<int>("blockId") != room->BlockInstanceId) return;
            // Whatever is not "CLEAR" counts as a loss, and so ends Play.
            const bool isWon = event.Get<std::string>("ClearType") == "CLEAR";
            (isWon ? won : lost).insert(room->PlatformingSetId());
        });
    }

    // On a new floor, where no chest lures the player away.
    void Approach(const SetupTarget& place, int roomId, int seed) {
        // The pointer leads into the map of the floor before. It must be gone before Enter
        // replaces that floor, since the listener would read it on the next event.
        room = nullptr;
        manager->CloseAllPopup();
        // Seeded before Enter, so that what is drawn from this generator while the floor is built
        // depends on the seed alone.
        Well512::Seed(static_cast<std::uint32_t>(seed));
        floor = Enter(place);
        ASSERT_TRUE(floor);
        // By reference, because the address is kept. It is good for as long as this floor's list
        // of rooms is left alone.
        for (GridRoom& each : floor->CurrentMap()->Rooms())
            if (each.Desc()->_id == roomId) room = &each;
        ASSERT_TRUE(room);
        for (const auto& prop : StageInstance::Actors<Prop>(floor->Props()))
            if (!IsInRoom(*prop)) floor->ReleaseGrid(*prop), floor->RemoveProp(prop);
    }
    void WalkIn() {
        if (!room->DoorObjs.empty()) Walker(Walker::Control::CLASSIC).GoInto(*floor, *room);  // the ring has no door
    }
    // Until that holds, or the room is lost.
    void Play(const std::function<bool()>& until) {
        // A loss ends the play as well, so callers must still check what they waited for. The set
        // is not emptied here, and an old loss would stop the next Play at once. The condition is
        // held by reference and serves for this call only.
        player.until = [&] { return !lost.empty() || until(); };
        player.advice = [this] { return PushABox(); };
        // The limit counts from the turns already played: a player at 120 turns may go on to 520.
        // Each call thus has 400 of its own.
        player.mostTurns = player.Turns() + 400;
        EXPECT_EQ(player.Play(), ScriptedPlayer::End::STOPPED) << player.Story() << player.Picture();
    }
    void PlayATurn() {
        // The turn number is copied when the call is made, so the play stops as soon as the floor
        // has counted one more.
        Play([this, turn = floor->TurnCount()] { return floor->TurnCount() > turn; });
    }
    bool IsPlayed() const { return room->ClearState()->CurrentBlockCondition() == BlockConditionState::PLAYING; }
    bool IsInRoom(const Actor& actor) const { return actor.BlockId() == room->BlockInstanceId; }

    // Where its mechanisms stand, as the block's template has it.
    std::string Layout() const {
        // Cells are taken relative to the room's corner, so that the same layout gives the same
        // text wherever the room lies on the floor. Doors are left out, as they are no part of the
        // task. The order of Gimmicks() goes into the text too.
        std::string cells;
        for (const auto& gimmick : floor->Gimmicks())
            if (IsInRoom(*gimmick) && !gimmick->IsA(GimmickType::DOOR))
                cells += GridCell{gimmick->x() - room->x * Map::BLOCK_WIDTH, gimmick->y() - room->y * Map::BLOCK_HEIGHT}
                             .ToString();
        return cells;
    }

    ScriptedPlayer player;
    engine::Ref<StageInstance> floor;
    GridRoom* room = nullptr;
    std::set<int> won, lost;  // challenges

private:
    // The first step of the shortest way to get a box onto a plate. It thinks of straight pushes only.
    Direction PushABox() const {
        std::vector<GridCell> plates;
        std::vector<const Gimmick*> boxes;
        for (const auto& gimmick : floor->Gimmicks()) {
            // Before the challenge is being played both lists stay empty, and the answer is NONE.
            if (!IsPlayed() || !IsInRoom(*gimmick)) continue;
            if (gimmick->IsA(GimmickType::SWITCH)) plates.push_back(gimmick->Cell());
            if (gimmick->IsA(GimmickType::PUSH_BOX)) boxes.push_back(gimmick);
        }
        // A box that is on a plate is done, and takes its plate out with it. With boxes on {2,2}
        // and {5,5} and plates on {2,2} and {8,5}, the box on {5,5} and the plate on {8,5} remain.
        std::erase_if(boxes, [&](const Gimmick* box) { return std::erase(plates, box->Cell()) > 0; });
        if (boxes.empty()) return Direction::NONE;

        // The cells that the hero and the moved box hold now count as free, since the search moves
        // both away from them. Other boxes are obstacles like any other actor.
        const auto isFree = [&](GridCell cell) {
            const Actor* holder = floor->GetActorOnGrid(cell);
            return !floor->CurrentMap()->IsCollision(cell) &&
                   floor->CheckIndoor(cell.x, cell.y, room->BlockInstanceId) &&
                   (!holder || holder == floor->Player() || holder == boxes.front());
        };
        struct Position {
            GridCell hero, box;
            Direction first = Direction::NONE;
        };
        // A position is the hero's cell together with the box's, because the same box can be
        // pushed on or not depending on where the hero stands.
        std::set<std::array<int, 4>> seen;
        // Breadth first: positions are opened in the order of their distance, so the first one
        // with the box on a plate belongs to a shortest way. Only its first step is returned, and
        // the search is made anew for the next advice.
        for (std::deque<Position> open{{floor->Player()->Cell(), boxes.front()->Cell()}}; !open.empty();
             open.pop_front()) {
            if (GridCell::Contains(plates, open.front().box)) return open.front().first;
            for (int way = 0; way < 8; ++way) {
                const auto dir = static_cast<Direction>(way);
                // A copy, so that each of the eight ways starts from the same position.
                auto [hero, box, first] = open.front();
                hero.Move(dir, 1);
                // Only even ways push. From hero {3,3} and box {4,3}, a step to the right gives
                // {4,3} and {5,3}. On an odd way into the box both end up on one cell, which the
                // next condition refuses.
                if (hero == box && way % 2 == 0) box.Move(dir, 1);
                // The insertion stands last, so that only positions that can be reached are
                // remembered.
                if (hero != box && isFree(hero) && isFree(box) && seen.insert({hero.x, hero.y, box.x, box.y}).second)
                    open.push_back({hero, box, first == Direction::NONE ? dir : first});
            }
        }
        // No row of pushes brings this box onto a plate.
        return Direction::NONE;
    }
};

// A challenge in the first room of its shape that may have it.
struct ShippedChallenge {
    const PlatformingDescriptor* desc;
    SetupTarget place;
    const DungeonFloorBlockDescriptor* room;
    bool comesFirst;  // of the room's stages
};

std::vector<ShippedChallenge> ShippedChallenges() {
    const TableManager& tables = TableManager::Instance();
    std::vector<ShippedChallenge> all;
    std::set<std::pair<int, int>> known;
    for (const auto& [dungeonId, dungeon] : tables.World()._dungeons)
        for (const auto& [levelId, level] : dungeon._levelDict)
            for (const DungeonFloorDescriptor& floor : level._floors)
                for (const DungeonFloorBlockDescriptor& room : floor._rooms)
                    for (const PlatformingSettingsDescriptor& stage : room._platformingList)
                        for (const PlatformingSetDescriptor& set : stage._sets) {
                            const PlatformingDescriptor* desc = tables.FindPlatformingData(set._id);
                            // One entry for each pair of challenge and block, taken from the first
                            // floor that has it. The entries point into the tables, which must
                            // stay loaded while the list is in use.
                            if (desc->HasClearCondition() && known.emplace(set._id, room._blockId).second)
                                all.push_back(
                                    {desc, {dungeonId, levelId, floor._id}, &room, &stage == room.GetPlatforming(0)});
                        }
    return all;
}

// Where turns are counted and mechanisms are the task, each of their layouts is a challenge of its own.
TEST_F(PlayedRooms, EveryChallengeCanBeWon) {
    using enum ClearConditionDescriptor::ClearType;
    constexpr int MOST_SEEDS = 60;
    const auto challenges = ShippedChallenges();
    ASSERT_FALSE(challenges.empty());
    for (const auto& [desc, place, roomDesc, comesFirst] : challenges) {
        const int id = desc->_setId;
        const auto task = desc->_clearConditions.front()._clearType;
        const bool isPuzzle = task == DESTROYGIMMICK || task == ACTIVEALLGIMMICKS;
        std::set<std::string> played;
        // One run is enough for a challenge that is no puzzle. For a puzzle the number is raised
        // once the room's template is known: with three layouts, seeds go on until three different
        // ones were played.
        std::size_t layouts = 1;
        for (int seed = 1; played.size() < layouts && seed <= MOST_SEEDS; ++seed) {
            SCOPED_TRACE(testing::Message() << "challenge " << id << ", room " << roomDesc->_id << ", seed " << seed);
            ASSERT_NO_FATAL_FAILURE(Approach(place, roomDesc->_id, seed));
            // The wrong challenge is skipped before its layout is noted, or that layout would
            // count as played. The layout must be read here, before boxes are pushed about.
            if ((comesFirst && room->PlatformingSetId() != id) || !played.insert(Layout()).second) continue;
            const auto& things = *TableManager::Instance().GetBlockTemplate(place.spotId, room->BlockId);
            if (isPuzzle) layouts = things.GetGimmicks(room->GimmickCategoryId()).size();
            // A loss left from the run before would end Play before its first turn.
            won.clear(), lost.clear();
            // Held here so that its turns can still be read after the win, whatever state the room
            // has by then.
            const std::shared_ptr<BlockClearState> state = room->ClearState();
            // How long a hero lasts through waves is not the question here.
            GlobalConfiguration::Current().IsMortal = comesFirst;
            WalkIn();
            Play([&] { return won.contains(id); });
            Look("challenge-" + std::to_string(id));
            EXPECT_THAT(won, testing::Contains(id)) << player.Story() << player.Picture();
            // A puzzle must not be solved in less than a quarter of its turns: with a limit of 42
            // the least is 10, as the division rounds down.
            if (isPuzzle)
                EXPECT_GE(state->TurnCount(), state->ClearTurnLimit() / 4)
                    << "others need turns for the guards, or to think";
        }
        // Fails too when the seeds ran out before each layout had turned up.
        EXPECT_EQ(played.size(), layouts) << "challenge " << id << ", room " << roomDesc->_id;
    }
}

TEST_F(PlayedRooms, CountTheirTurnsDownOnTheScreen) {
    ASSERT_NO_FATAL_FAILURE(Approach({1101, 10, 1}, 102, 1));
    const auto& counter = floor->StageUI()->Part<ui::Label>("TurnCountLabel");
    const auto& gauge = counter.Part<ui::Sprite>("Gauge");
    EXPECT_FALSE(counter.Host().Active());

    WalkIn();
    const int limit = room->ClearState()->ClearTurnLimit();
    // Measured before the first turn is spent, as the width that stands for all turns.
    const float full = gauge.Width();
    // Four readings, each followed by a turn. With a limit of 20 they are 20, 19, 18 and 17, and
    // at 17 a gauge 100 wide must measure 85, give or take 1.
    for (int left = limit; left > limit - 4; --left, PlayATurn()) {
        EXPECT_TRUE(counter.Host().ActiveInScene());
        EXPECT_EQ(counter.Text(), "TURN " + std::to_string(left) + " / " + std::to_string(limit));
        EXPECT_NEAR(gauge.Width(), full * static_cast<float>(left) / static_cast<float>(limit), 1);
    }
    Look("turn-counter");
    Play([&] { return !won.empty(); });
    EXPECT_FALSE(counter.Host().Active());
}

TEST_F(PlayedRooms, OfABossShowHowNearItsNextPhaseIs) {
    ASSERT_NO_FATAL_FAILURE(Approach({1101, 10, 3}, 301, 1));
    const engine::Object& phase = floor->StageUI()->Part("BossHp/State");
    const Unit& boss = *floor->BossList().front();
    WalkIn();
    Play([&] { return boss.Controller()->IsEngaged(); });
    Pass(0.1f);
    ASSERT_TRUE(phase.ActiveInScene());
    EXPECT_EQ(phase.Part<ui::Label>("Label").Text(), engine::Localized("gauge_dec_2104"));

    std::vector<float> widths;  // while the hero looks on
    const auto& gauge = phase.Part<ui::Sprite>("Gauge");
    // Widths are kept while they do not shrink. After 10, 20, 30 and 40 a fall to 5 ends the loop,
    // with 40 as the last one kept and 5 on the gauge. If 20 readings bring no fall, the last
    // check fails.
    while (widths.size() < 20 && (widths.empty() || gauge.Width() >= widths.back())) {
        widths.push_back(gauge.Width());
        if (widths.size() == 4) Look("phase-gauge");
        floor->SkipTurn();
        // The next turn can be skipped only when control is back with the player.
        ASSERT_TRUE(Until([&] { return floor->Phase().IsCurrentState(StageInstance::States::Control); }));
        Pass(0.1f);
    }
    EXPECT_GE(std::set(widths.begin(), widths.end()).size(), 4u) << "it grows turn by turn";
    EXPECT_GT(widths.back(), phase.Part<ui::Sprite>("Track").Width() * 0.9f);
    EXPECT_LT(gauge.Width(), widths.back() / 2) << "and begins anew after the toll";
}

TEST_F(PlayedRooms, OfTheQueenAtHerWorstHoldALegend) {
    ASSERT_NO_FATAL_FAILURE(Approach({1101, 30, 32}, 3201, 1));
    const auto hasLegend = [&] {
        // Empty slots have no item and are passed over.
        return std::ranges::any_of(account.DefaultBag().Slots(), [](const auto& slot) {
            return slot->Item() && slot->Item()->Desc()->_rarity == ItemDescriptor::ItemRarity::LEGENDARY;
        });
    };
    WalkIn();
    Play(hasLegend);
    // Asked again, because Play also stops when the challenge is lost.
    EXPECT_TRUE(hasLegend());
}

}  // namespace played_rooms_test
