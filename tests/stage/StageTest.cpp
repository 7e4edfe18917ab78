#include "stage/Stage.h"

#include <gmock/gmock.h>

#include "core/Well512.h"
#include "support/PlayedStage.h"

namespace {

struct Place {
    const char* name;
    StageInstance::SetupTarget target;
};

class Stages : public PlayedStage, public testing::WithParamInterface<Place> {};
INSTANTIATE_TEST_SUITE_P(OfEveryKind, Stages,
                         testing::Values(Place{"Priory", {1101, 10}}, Place{"SinkingChoir", {1101, 20}},
                                         Place{"BossRun", {1301, 1}}, Place{"Gallery", {2001, 1}},
                                         Place{"FrogRing", {3001, 1}}, Place{"Pub", {8001, 10}}),
                         [](const auto& place) { return std::string(place.param.name); });

TEST_P(Stages, CanBeEntered) {
    Well512::Seed(5);
    StageInstance* floor = Enter(GetParam().target);
    ASSERT_TRUE(floor);
    ASSERT_TRUE(floor->Player());
    Look(GetParam().name);
    EXPECT_GT(floor->Units().size(), 0u);
}

}  // namespace
