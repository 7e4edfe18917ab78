/*
 * Checks how a reward becomes gold or an item. A RewardDescriptor picks a pocket by weight, the
 * pocket picks one of its item numbers, and equipment is looked up in the TableManager to see if
 * it suits the hero. Tests that follow single draws seed Well512, repeat the expected draws by
 * hand, then seed it again before the real call.
 */
#include <gmock/gmock.h>

#include <set>

#include "core/Well512.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/RewardDescriptor.h"
#include "data/economy/RewardGoldDescriptor.h"
#include "data/economy/RewardPocketDescriptor.h"
#include "engine/base/Log.h"
#include "support/FreshWorld.h"
#include "support/Records.h"
#include "support/Tables.h"

namespace reward_test {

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
    // Halves go to the even number: 5 * 0.5 = 2.5 gives 2, and 5 * 1.5 = 7.5 gives 8. More than
    // 10'000 is cut to that, even where the product would not fit an int, and a chance of -1 gives
    // nothing.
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
        // The bool counts as 0 or 1: one error for a value above the limit, none for 10'000
        // itself.
        EXPECT_EQ(log.Count(engine::log::Level::Error), value > 10'000);
    }
}

// Draws from pockets of equipment: one item of the fighter, two of the archer.
class RewardRolls : public FreshWorld {
protected:
    // The member store is set before this body runs, although it is declared further down. Item 99
    // is in two pockets but not in the item table.
    RewardRolls() {
        store.LoadTable("equippableItem", PackedAsset<EquippableItemDescriptor>(R"(<items>
            <axe id="1" limitClass="1" limitLevel="5"/><bow id="2" limitClass="2" limitLevel="10"/>
            <longbow id="3" limitClass="2" limitLevel="11"/></items>)"));
        store.LoadTable("rewardPocketData", PackedAsset<RewardPocketDescriptor>(R"(<pockets>
            <all id="1" type="EQUIPPABLE" itemId="1,2,3,99"/><bows id="2" type="EQUIPPABLE" itemId="2,2,2,2,2,99"/>
            <ore id="3" type="MATERIAL" itemId="1,2,3"/><none id="4"/></pockets>)"));
    }

    const RewardPocketDescriptor& Pocket(int id) { return *store.RewardPocketData().Find(id); }
    std::set<int> Drawn(int pocket, ActorClass limitClass, int limitLevel) {
        std::set<int> ids;
        Well512::Seed(1);
        // The result is used unchecked, so Drawn needs a pocket with items; pocket 4 has none.
        for (int i = 0; i < 100; ++i) ids.insert(Pocket(pocket).GetRewardItemId(limitClass, limitLevel)->Id);
        return ids;
    }

    TableManager& store = TableManager::Instance();
};

TEST_F(RewardRolls, GiveWhatTheHeroCanUseOrWillGrowInto) {
    // An item comes up if its class fits or its level is above the limit: at 10 the longbow of
    // level 11 still comes, at 11 no more. ALL lets even the unknown 99 through, and materials are
    // not filtered.
    EXPECT_THAT(Drawn(1, ActorClass::FIGHTER, 10), ElementsAre(1, 3));
    EXPECT_THAT(Drawn(1, ActorClass::FIGHTER, 11), ElementsAre(1));
    EXPECT_THAT(Drawn(1, ActorClass::ALL, 0), ElementsAre(1, 2, 3, 99));
    EXPECT_THAT(Drawn(3, ActorClass::FIGHTER, 10), ElementsAre(1, 2, 3));
    EXPECT_FALSE(Pocket(4).GetRewardItemId(ActorClass::ALL, 0));
}

TEST_F(RewardRolls, TakeAnythingAfterAHundredTries) {
    // Pocket 2 has nothing for a fighter at level 10, so 100 tries are refused and the 101st draw
    // is taken as it is. ALL and materials accept the first.
    const struct {
        int pocket;
        ActorClass limitClass;
        int draws;
    } cases[] = {{2, ActorClass::FIGHTER, 101}, {2, ActorClass::ALL, 1}, {3, ActorClass::FIGHTER, 1}};
    for (const auto& [pocket, limitClass, draws] : cases) {
        const std::vector<int>& ids = Pocket(pocket)._itemIds;
        Well512::Seed(3);
        int last = 0;
        for (int i = 0; i < draws; ++i) last = Well512::Pick(ids);
        const auto next = Well512::Next();

        Well512::Seed(3);
        const auto item = Pocket(pocket).GetRewardItemId(limitClass, 10);
        EXPECT_EQ(item->Id, last);
        EXPECT_EQ(item->Type, Pocket(pocket)._type);
        EXPECT_EQ(Well512::Next(), next);
    }
}

TEST_F(RewardRolls, ChooseAPocketByItsWeight) {
    RewardDescriptor reward;
    reward._rewardPocket = {{3, 3}, {2, 4}, {77, 1}};
    // While _sumProb is not set, the first pocket is drawn.
    EXPECT_EQ(reward.PickRewardItem(ActorClass::ALL, 0)->Type, ItemType::MATERIAL);

    reward._sumProb = 10;
    std::set<ItemType> drawn;
    for (int seed = 1; seed <= 100; ++seed) {
        Well512::Seed(seed);
        const float roll = Well512::Next(0.f, 10.f);
        Well512::Seed(seed);
        const auto item = reward.PickRewardItem(ActorClass::ALL, 0);
        const ItemType type = item ? item->Type : ItemType::UNKNOWN;
        // A roll of 5 is past 3 but within 3 + 4, so it means pocket 2, the equipment. From 7 to 8
        // the missing pocket 77 gives nothing, and above 8 no pocket is reached.
        EXPECT_EQ(type, roll <= 3 ? ItemType::MATERIAL : roll <= 7 ? ItemType::EQUIPPABLE : ItemType::UNKNOWN) << roll;
        drawn.insert(type);
    }
    // Makes sure that the seeds above reached all three outcomes.
    EXPECT_EQ(drawn.size(), 3u);
}

}  // namespace reward_test
