#include <gmock/gmock.h>
#include <malloc.h>

#include <set>

#include "actors/ActorController.h"
#include "core/GlobalConfiguration.h"
#include "core/Well512.h"
#include "stage/Veteran.h"
#include "support/ScriptedPlayer.h"

namespace levels_test {

using End = ScriptedPlayer::End;

class WholeLevels : public Veteran {
protected:
    // Every cell is held by somebody who is there, and everybody holds the cells that he stands on.
    static void CheckCells(const StageInstance& floor) {
        const Map& map = *floor.CurrentMap();
        for (int y = 0; y < map.Height(); ++y)
            for (int x = 0; x < map.Width(); ++x) {
                const Actor* holder = floor.GetActorOnGrid(x, y);
                if (holder && !GridCell::Contains(holder->GetActorGrids(), {x, y}))
                    ADD_FAILURE() << holder->Desc()->_name << " holds " << GridCell{x, y}.ToString() << ", but is at "
                                  << holder->Cell().ToString();
            }
        if (floor.IsPub()) return;
        for (const auto& unit : floor.Units())
            if (unit && unit->IsAlive())
                for (const GridCell cell : unit->GetActorGrids())
                    if (floor.GetActorOnGrid(cell) != unit)
                        ADD_FAILURE() << unit->Desc()->_name << " doesn't hold " << cell.ToString();
    }

    // From a seed to the way out.
    End Play(const SetupTarget& level, int seed, int turns = 2000) {
        Well512::Seed(static_cast<std::uint32_t>(seed));
        if (!Enter(level)) return End::STUCK;
        ScriptedPlayer player;
        player.mostTurns = turns;
        std::string picture;
        player.onTurn = [&](const StageInstance& floor) {
            CheckCells(floor);
            picture = player.Picture();
        };
        const End end = player.Play();
        std::printf("%d %d, seed %d: %s, %d floors, %d turns\n", level.spotId, level.levelId, seed,
                    EnumName(end).c_str(), player.Floors(), player.Turns());
        story = player.Story() + picture;
        Pass(2);  // the map or the town fades in
        Leave();
        Pass(2);  // the last sparks go out
        return end;
    }
    // The paths of all objects, but for the helpers of sound and time and the popups' hidden figure, which stay.
    static std::multiset<std::string> Objects() {
        std::multiset<std::string> paths;
        const auto add = [&](const auto& self, const engine::Object& object) -> void {
            if (object.Name() == "fighter_pc(Clone)" && !object.Active()) return;
            if (object.Name() != "SoundBuffer(Clone)" && object.Name() != "HitStop") paths.insert(object.Path());
            for (const auto& child : object.Children()) self(self, *child);
        };
        for (const auto& root : engine::Scene::Current().Roots()) add(add, *root);
        return paths;
    }

    std::string story;  // of the last level
};

struct Level {
    const char* name;
    SetupTarget target;
    std::vector<int> seeds;
    End end;
    bool isMortal = true, isArmed = true;  // the hero
};
void PrintTo(const Level& level, std::ostream* out) { *out << level.name; }

// One of each kind of dungeon. SEEDS=100 in the environment plays all of them over and over, with those that have no
// seed here; then any end will do.
class PlayedLevels : public WholeLevels, public testing::WithParamInterface<Level> {};
INSTANTIATE_TEST_SUITE_P(OfEveryKind, PlayedLevels,
                         testing::Values(Level{"Priory", {1101, 10}, {35}, End::CLEARED, false},
                                         Level{"Causeway", {1101, 15}, {}, {}}, Level{"Choir", {1101, 20}, {}, {}},
                                         Level{"Wicks", {1101, 30}, {}, {}},
                                         Level{"Cellar", {1301, 1}, {1}, End::CLEARED, false},
                                         Level{"Hall", {2001, 1}, {1}, End::LEFT, false},
                                         Level{"Ring", {3001, 1}, {1}, End::FAILED, true, false},
                                         Level{"Pub", {8001, 10}, {1}, End::LEFT}),
                         [](const auto& level) { return std::string(level.param.name); });

TEST_P(PlayedLevels, ComeToAnEnd) {
    const Level& level = GetParam();
    GlobalConfiguration::Current().IsMortal = level.isMortal;
    if (!level.isArmed) account.Current()->EquipBag().ClearAllItem();
    Leave();
    const auto before = Objects();
    const auto play = [&](int seed) {
        const End end = Play(level.target, seed);
        EXPECT_NE(end, End::STUCK) << "seed " << seed << ": " << story;
        std::vector<std::string> left;
        Pass(2);  // the last sparks go out by themselves
        std::ranges::set_difference(Objects(), before, std::back_inserter(left));
        EXPECT_THAT(left, testing::IsEmpty()) << "seed " << seed;
        return end;
    };
    for (const int seed : level.seeds) EXPECT_EQ(play(seed), level.end) << "seed " << seed << ": " << story;
    const char* more = std::getenv("SEEDS");
    for (int seed = 100; more && seed < 100 + std::atoi(more); ++seed) play(seed);
}

TEST_F(WholeLevels, LeaveNothingInMemory) {
    const auto play = [&](int levels) {
        for (int seed = 0; seed < levels; ++seed) Play({.spotId = 3001, .levelId = 1}, seed, 5);
        return static_cast<long>(mallinfo2().uordblks);
    };
    play(4);  // what stays for the whole run
    const long before = play(2);
    constexpr long LEVEL = 500'000;  // what one takes while it is played, at the least
    EXPECT_LT(play(10), before + LEVEL);
}

}  // namespace levels_test
