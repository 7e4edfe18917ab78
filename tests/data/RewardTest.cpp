#include <gmock/gmock.h>

#include "core/Well512.h"
#include "data/economy/RewardDescriptor.h"
#include "data/economy/RewardGoldDescriptor.h"
#include "data/economy/RewardPocketDescriptor.h"
#include "engine/base/Log.h"
#include "support/Records.h"

using testing::ElementsAre;
using ItemType = ItemDescriptor::ItemType;

TEST(Rewards, ArePackedWhole) {
    const auto reward = ExpectRoundTrip<RewardDescriptor>(R"(<reward id="1" sumProb="10"><ore pocketId="2" prob="3"/>
        <rings pocketId="4" prob="7"/></reward>)");
    ASSERT_EQ(reward._rewardPocket.size(), 2u);
    EXPECT_EQ(reward._rewardPocket[1]._id, 4);
    EXPECT_EQ(reward._rewardPocket[1]._prob, 7);

    const auto pocket = ExpectRoundTrip<RewardPocketDescriptor>(R"(<pocket id="1" type="MATERIAL" itemId="5,6,7"/>)");
    EXPECT_EQ(pocket._type, ItemType::MATERIAL);
    EXPECT_THAT(pocket._itemIds, ElementsAre(5, 6, 7));
}

TEST(Rewards, GoldIsRoundedAndLimited) {
    const struct {
        float prob;
        int value;
        float normalize;
        int gold;
    } cases[] = {
        {1, 5, 0.5f, 2}, {1, 5, 1.5f, 8}, {1, -5, 1, -5}, {1, 10'000, 1, 10'000}, {1, 2'000'000'000, 2, 10'000},
        {-1, 5, 1, 0},
    };
    for (const auto& [prob, value, normalize, expected] : cases) {
        RewardGoldDescriptor rule{XmlElement()};
        rule._prob = prob;
        rule._goldValue = value;
        rule._minNormalize = rule._maxNormalize = normalize;
        const engine::log::Capture log;
        EXPECT_EQ(rule.GenerateRewardGold(), expected);
        EXPECT_EQ(log.Count(engine::log::Level::Error), value > 10'000);
    }
}
