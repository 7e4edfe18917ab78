/*
 * Checks the player's record of cleared levels and trophies: how it is read from JSON, how single
 * results are added, and how answers of the server change it. A request is followed by Settle
 * before the record is looked at, because the change comes with the answer and not with the
 * sending.
 */
#include "account/AccountWorld.h"
#include "account/RecordManager.h"
#include "data/world/WorldDescriptor.h"

namespace record_test {

class Records : public AccountWorld {
protected:
    RecordManager& records = player.Record();
};

TEST_F(Records, AreWhatTheServerKeeps) {
    const engine::log::Capture log;
    // Boss 1 has no rank and counts as BRONZE. "NONE" and "IRON" give no trophy and are logged, as
    // is the last dungeon, which has no id; the good entries beside them are kept.
    records.Setup(Json::parse(R"([
        {"dd": 1101, "lv": [{"id": 10, "tr": [{"boss_id": 1}, {"boss_id": 2, "rank": "GOLD"}, {"boss_id": 3, "rank": "NONE"},
                                              {"boss_id": 4, "rank": "IRON"}]},
                            {"id": 15}]},
        {"lv": []}])"));
    EXPECT_TRUE(records.IsLevelCleared(1101, 10));
    EXPECT_TRUE(records.IsLevelCleared(1101, 15)) << "a level without a boss";
    EXPECT_FALSE(records.IsLevelCleared(1101, 20));
    EXPECT_FALSE(records.IsLevelCleared(1201, 10));
    using enum TrophyType;
    const TrophyType ranks[] = {BRONZE, GOLD, NONE, NONE, NONE};
    for (int boss = 1; boss <= 5; ++boss) EXPECT_EQ(records.Rank(1101, 10, boss), ranks[boss - 1]) << boss;
    for (const char* line : {"_rank is NONE", "rankStr is IRON", "_id is 0"})
        EXPECT_TRUE(log.Has(engine::log::Level::Error, line)) << line;
}

TEST_F(Records, ATrophyOnlyGetsBetter) {
    // SILVER rises to GOLD; the lower BRONZE and the unreadable "?" that follow change nothing.
    for (const char* rank : {"SILVER", "GOLD", "BRONZE", "?"}) records.OnLevelCleared(1101, 10, 1, rank);
    EXPECT_EQ(records.Rank(1101, 10, 1), TrophyType::GOLD);
    EXPECT_FALSE(records.IsLevelCleared(1101, 15));
}

TEST_F(Records, TheServersWordDecidesWhatIsCleared) {
    records.SendToClearLevel(1101, 10, 1, TrophyType::BRONZE);
    const Json sent = Settle();
    EXPECT_EQ(sent["rank"], "BRONZE");
    EXPECT_FALSE(records.IsLevelCleared(1101, 10)) << "the answer names no level";
    // The request goes on saying BRONZE while the answer says SILVER, which shows whose rank is
    // stored.
    reply.update({{"dungeon_id", 1101}, {"level_id", 10}, {"boss_id", 1}, {"rank", "SILVER"}});
    records.SendToClearLevel(1101, 10, 1, TrophyType::BRONZE);
    Settle();
    EXPECT_EQ(records.Rank(1101, 10, 1), TrophyType::SILVER);

    // A refused reset keeps the record and doesn't call back: at the end "reset" has been heard
    // once, for two requests.
    reply = {{"is_success", false}};
    records.SendToResetRecord(Note("reset"));
    Settle();
    EXPECT_TRUE(records.IsLevelCleared(1101, 10));
    // The record in the answer replaces the old one as a whole, so dungeon 1101 is gone and 1201
    // has come.
    reply = {{"is_success", true}, {"record", {{{"dd", 1201}, {"lv", {{{"id", 5}}}}}}}};
    records.SendToResetRecord(Note("reset"));
    Settle();
    EXPECT_FALSE(records.IsLevelCleared(1101, 10));
    records.SendToClearAllDungeons(Note("all"));
    const Json all = Settle()["dungeon_infos"];
    EXPECT_EQ(all.size(), TableManager::Instance().World()._dungeons.size());
    EXPECT_EQ(all[0]["level_ids"][0],
              TableManager::Instance().World()._dungeons.begin()->second._levelDict.begin()->first);
    EXPECT_TRUE(records.IsLevelCleared(1201, 5));
    EXPECT_EQ(heard, "reset all ");
}

}  // namespace record_test
