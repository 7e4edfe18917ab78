/*
 * Each row opens one chest twice: the first opening must give the loot written in the row, the
 * second must give nothing. Open hands the level's rewards to the actor, generates the loot and
 * turns it into text. The tables behind it are tiny, with one gold row, one pocket and one reward,
 * so ids outside them must leave a warning in the captured log.
 */
#include "actors/Actor.h"
#include "data/battle/LevelDescriptor.h"
#include "data/economy/RewardDescriptor.h"
#include "data/economy/RewardPocketDescriptor.h"
#include "support/FreshWorld.h"
#include "support/Tables.h"

namespace loot_test {

class Chest final : public Actor {
public:
    std::string Open(const LevelDescriptor& level) {
        TakeRewards(level);
        const auto loot = GenerateRewards(ActorClass::ALL, 1);
        // No result differs from an empty one: the last row below opens to an empty string first,
        // and to "none" when it is opened again.
        if (!loot) return "none";
        std::string text;
        for (const auto& [item, count] : *loot)
            text += (item.IsGold ? "gold" : std::to_string(item.Id)) + "*" + std::to_string(count) + " ";
        return text;
    }
};

TEST_F(FreshWorld, LootIsRolledOnce) {
    TableManager& tables = TableManager::Instance();
    tables.LoadTable("rewardGoldData", TableAsset(R"(<t>
        <g id="1" prob="1" goldValue="25" MoneyMinNormalize="1" MoneyMaxNormalize="1"/></t>)"));
    tables.LoadTable("rewardPocketData",
                     PackedAsset<RewardPocketDescriptor>(R"(<t> <p id="1" type="CONSUMABLE" itemId="77"/> </t>)"));
    tables.LoadTable("rewardData", PackedAsset<RewardDescriptor>(
                                       R"(<t> <r id="1" sumProb="1"> <p pocketId="1" prob="1"/> </r> </t>)"));
    // Ids and probs belong together by position. An id with a chance of -1, or with no chance at
    // all like the second id of the second row, drops nothing. Gold is 25 times adjGold, but 25 *
    // 1e9 ends at 10000, and a goldId of 0 gives none.
    const struct {
        std::vector<int> ids;
        std::vector<float> probs;
        int goldId;
        float adjGold;
        const char* loot;
    } cases[] = {
        {{1, 1, 1}, {1, -1, 1}, 1, 1.5f, "gold*38 77*1 77*1 "},  // 37.5: a half goes to the even neighbour
        {{1, 1}, {1}, 1, 1, "gold*25 "},
        {{}, {}, 1, 1e9f, "gold*10000 "},
        {{1, 2}, {1, 1}, 3, 1, "77*1 "},
        {{}, {}, 0, 1, ""},
    };
    const engine::log::Capture log;
    for (const auto& [ids, probs, goldId, adjGold, loot] : cases) {
        LevelDescriptor level;
        level._rewardId = ids;
        level._rewardProb = probs;
        level._rewardGoldId = goldId;
        level._adjGold = adjGold;
        Chest& chest = Make("Chest").Add<Chest>();
        EXPECT_EQ(chest.Open(level), loot);
        EXPECT_EQ(chest.Open(level), "none");
    }
    EXPECT_TRUE(log.Has(engine::log::Level::Warning, "Warning : RewardGoldData NOT EXIST. id=3"));
    EXPECT_TRUE(log.Has(engine::log::Level::Warning, "Warning : RewardData NOT EXIST. id=2"));
}

}  // namespace loot_test
