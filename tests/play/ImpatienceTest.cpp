#include "core/Well512.h"
#include "data/store/TableManager.h"
#include "stage/Stage.h"
#include "stage/StageInstance.h"
#include "support/ImpatientPlayer.h"
#include "support/OnTheMap.h"
#include "units/Unit.h"

namespace impatience_test {

constexpr int PRIORY = 1101, SMUGGLER = 100200102, CRYSTAL_BOX = 130000010;

struct Beginning {
    int quest = 0;  // that is done, by somebody with money, things and a name; none: a newcomer
    int spotId = 0, levelId = 0;
};
constexpr Beginning BEGINNINGS[] = {
    {},
    {1001},
    {1040},  // on the map; the last one has the archer
    {0, PRIORY, 10},
    {1040, PRIORY, 15},  // the priory
    {1001, 8001, 10},
    {1001, 2001, 1},
    {1001, 3001, 1},  // the pub, the hall, the ring
};

// SEEDS=300 in the environment plays so many; with TELL=1 he tells all that he does.
int SeedCount() {
    const char* more = std::getenv("SEEDS");
    return more ? std::atoi(more) : std::size(BEGINNINGS);
}

class FailsAtErrors : public engine::log::Capture {
    void Take(const Line& line) override {
        if (line.level == engine::log::Level::Error) ADD_FAILURE() << "logged: " << line.text;
        if (line.level == engine::log::Level::Warning && std::getenv("TELL")) std::puts(line.text.c_str());
    }
};

class Impatience : public OnTheMap, public testing::WithParamInterface<int> {};
INSTANTIATE_TEST_SUITE_P(BySeed, Impatience, testing::Range(0, SeedCount()));

TEST_P(Impatience, BreaksNothingAndLosesNothing) {
    const int seed = GetParam();
    Well512::Seed(seed);
    const Beginning& beginning = BEGINNINGS[seed % std::size(BEGINNINGS)];
    if (beginning.quest != 0) {
        Earn({.gold = 60'000, .crystal = 300, .rp = 2000, .exp = TableManager::Instance().ExpSets().Get(30)});
        Complete(beginning.quest);
        for (const int knife : {1111, 1112, 1113}) Give(Type::EQUIPPABLE, knife);
        for (const int material : {41001, 41002, 50001}) Give(Type::MATERIAL, material, 20);
        player.SendToChangeName("Maren");
        Settle();
    }
    if (beginning.spotId != 0) {
        manager->SetSetupJson(StageInstance::MakeSetupJson({.spotId = beginning.spotId, .levelId = beginning.levelId}));
        Go("ENTER_STAGE");
    }
    if (beginning.spotId == PRIORY) {  // what sells there is far between, so it waits at the entrance
        StageInstance& floor = *dynamic_cast<Stage&>(*manager->CurrentScene()).CurrentStageInstance();
        for (const int prop : {SMUGGLER, CRYSTAL_BOX})
            floor.AddProp({.id = prop, .x = floor.Player()->x(), .y = floor.Player()->y(), .useNearGrid = true});
    }

    const FailsAtErrors log;
    {
        ImpatientPlayer somebody(server, seed);
        somebody.Play(800);
        EXPECT_TRUE(somebody.GoHome()) << "there is no way back to the map";
        Look("impatience_" + std::to_string(seed));
        ASSERT_FALSE(HasFailure()) << somebody.Story();
    }
    if (!runtime.Quitting()) ExpectServerAgrees();
}

}  // namespace impatience_test
