/*
 * Checks what the server remembers of a player from day to day: the offers of quest board and
 * market, boss runs, mails, skills and rankings. The tests play one account, using Done where they
 * go on from a success and Do where they expect a refusal, and read the account back with Info or
 * All. Nobody waits for a new day: the fixture writes an old one into the stored state while the
 * server is stopped.
 */
#include "server/ServerAccount.h"
#include "server/Time.h"

namespace day_test {

// What the town offers from day to day, and what the player is given.
class ServerTown : public ServerAccount {
protected:
    // In what is kept of the account, as SQLite names its parts.
    void Change(const char* path, std::int64_t value) {
        server.Stop();
        // There is no WHERE, so every account in the table is changed. The Database is a
        // temporary, gone at the end of this statement and so before the server starts again.
        server::Database(server.Data() / "accounts.db")
            .Run("UPDATE accounts SET state = json_set(state, ?, ?)", path, value);
        server.Start();
    }
    void PassMidnight() { Change("$.own.today.local_day", 1); }
};

TEST_F(ServerTown, KeepsTheOffersOfTheDay) {
    const Json first = Done("questboard_open", {{"daily_quest_ids", {3001, 3002}}});
    EXPECT_EQ(first["daily_quest_count"], 5);
    EXPECT_EQ(Done("questboard_open", {{"daily_quest_ids", {3003}}})["daily_quest_ids"], (Json{3001, 3002}));
    const Json quest = {{"id", 3001}, {"objectives", {{"complete_ids", {1}}, {"progresses", Json::array()}}}};
    Done("quest_sync", {{"quest_info", {{"complete_quest_ids", {1001}}, {"ongoing_quests", {quest}}}}});
    const Json reward = {{"id", 44001}, {"t", "MA"}, {"c", 2}, {"sc", 99}};
    const Json handIn = {{"quest_id", 3001}, {"gold", 200}, {"crystal", 0}, {"reward_items", {reward}}};
    EXPECT_EQ(Done("questboard_complete", handIn)["new_items"][0]["c"], 2);
    EXPECT_EQ(Do("questboard_complete", handIn)["is_success"], false) << "once";
    const Json next = Done("questboard_refresh", {{"daily_quest_ids", {3003}}});
    EXPECT_EQ(next["daily_quest_ids"], Json{3003});
    EXPECT_EQ(next["daily_quest_count"], 4);
    // 150 to begin with, and 200 for the quest, which was paid once.
    EXPECT_EQ(Info("gold"), 350);

    WinMoney(10'000);
    Done("blackmarket_open", {{"item_indices", {0}}, {"refresh", false}});
    const Json sword = {{"id", 1113}, {"t", "EQ"}, {"c", 1}, {"sc", 1}};
    const Json purchase = {{"gold", 320}, {"crystal", 0}, {"index", 0}, {"item", sword}};
    Done("blackmarket_purchase", purchase);
    EXPECT_EQ(Do("blackmarket_purchase", purchase)["is_success"], false) << "it is sold";
    // Without a refresh the offers of the day stay: item 5 is ignored, and item 0 is still there
    // and still sold.
    const Json market = Done("blackmarket_open", {{"item_indices", {5}}, {"refresh", false}});
    EXPECT_EQ(market["item_indices"], Json{0});
    EXPECT_EQ(market["purchase_indices"], Json{0});

    // Midnight alone doesn't clear the market. The next opening does, so the purchase is refused
    // before it, and nothing counts as bought after it.
    PassMidnight();
    EXPECT_EQ(Do("blackmarket_purchase", purchase)["is_success"], false) << "it is sold still";
    EXPECT_EQ(Done("blackmarket_open", {{"item_indices", {0}}, {"refresh", false}})["purchase_indices"], Json::array());
    PassMidnight();
    Done("blackmarket_purchase", purchase);  // the player has been looking at it
}

TEST_F(ServerTown, HangsUpNoticesWhileSomebodyPays) {
    // The quest goes to the server as ongoing with its objective completed. It has to be sent
    // again for each round, as handing it in ends it.
    const auto begin = [this] {
        const Json quest = {{"id", 3001}, {"objectives", {{"complete_ids", {1}}, {"progresses", Json::array()}}}};
        Done("quest_sync", {{"quest_info", {{"complete_quest_ids", Json::array()}, {"ongoing_quests", {quest}}}}});
    };
    const auto offers = [this](const char* message) {
        return Done(message, {{"daily_quest_ids", {3001}}})["daily_quest_ids"];
    };
    for (int left = 5; left > 0; --left) {
        EXPECT_EQ(offers("questboard_open"), Json{3001}) << left;
        begin();
        Done("questboard_complete",
             {{"quest_id", 3001}, {"gold", 200}, {"crystal", 0}, {"reward_items", Json::array()}});
    }
    for (const char* message : {"questboard_open", "questboard_refresh"})
        EXPECT_EQ(offers(message), Json::array()) << message;
    // The day's five are used up, but a quest already under way is still shown.
    begin();
    EXPECT_EQ(offers("questboard_open"), Json{3001}) << "it was taken on already";
    PassMidnight();
    EXPECT_EQ(Done("questboard_open", {{"daily_quest_ids", {3002}}})["daily_quest_ids"], Json{3002});
}

TEST(ServerDays, BeginAtMidnightWhereItStands) {
    const auto today = [](const char* zone) {
        setenv("TZ", zone, true);
        return server::Today();
    };
    // POSIX counts the hours west of Greenwich, so EAST-12 is twelve hours ahead of it and WEST12
    // twelve behind. The two are 24 hours apart: at 15:00 UTC it is 03:00 in both, in the east a
    // day later.
    const auto east = today("EAST-12"), west = today("WEST12");
    unsetenv("TZ");
    tzset();
    EXPECT_EQ(east, west + 1);
}

TEST_F(ServerTown, ForgetsABossRunThatHasEnded) {
    Done("bossrun_save", {{"floor_id", 3}, {"char_id", 1}, {"score", 500}, {"hp", 20}, {"buff_ids", {8}}});
    const auto handIn = [&](int board, bool continuing) {
        Done("submit_ranking", {{"type", board}, {"class", "FIGHTER"}, {"score", 600}, {"continuing", continuing}});
        return Info("bossrun_start_floor_id");
    };
    // Three results for the same run: board 13 leaves it alone, and so does board 7 while it
    // continues. Only the last one sets the floor to 0.
    EXPECT_EQ(handIn(13, false), 3) << "that was the arena";
    EXPECT_EQ(handIn(7, true), 3) << "a room is won";
    EXPECT_EQ(handIn(7, false), 0);
    EXPECT_EQ(Info("bossrun_saved_buff_ids"), Json::array());
}

TEST_F(ServerTown, IsNotTiredByAClockThatWasAhead) {
    constexpr std::int64_t far = 99'000'000'000'000'000;
    // The stored tick lies ahead of the clock. Keeping the later of the two would leave it there,
    // so the charge has to write a smaller one.
    Change("$.player_info.last_decompose_tick", far);
    EXPECT_LT(Done("decompose_charge")["last_decompose_tick"], far);
}

TEST_F(ServerTown, HasAWelcomeForEverybodyOnce) {
    const Json mail = Done("new_mails_check")["mailbox"]["mails"][0];
    Json received = mail;
    received["reward_item"] = {
        {"ud", 0},   {"id", mail["item_id"]}, {"t", "MA"}, {"c", mail["item_count"]}, {"sc", 99}, {"si", 0},
        {"lo", "NB"}};
    EXPECT_EQ(Done("mails_receive", {{"mails", {received}}})["new_items"][0]["id"], mail["item_id"]);
    EXPECT_EQ(Do("mails_receive", {{"mails", {received}}})["is_success"], false);
    EXPECT_NE(Done("new_mails_check")["mailbox"]["mails"][0]["id"], mail["id"]);
}

TEST_F(ServerTown, TeachesEachSkillOnce) {
    for (const int skill : {12301011, 10101011}) {  // the second one has no levels
        const Json learned = {{"character_id", 1}, {"skill_id", skill}};
        EXPECT_EQ(Done("skill_add", learned)["skill_id"], skill);
        EXPECT_EQ(Do("skill_add", learned)["is_success"], false);
        EXPECT_EQ(All()["characters_info"][0]["skills"].back(),
                  (Json{{"level", 1}, {"skill_id", skill}, {"slot_id", -1}}));
    }
}

TEST_F(ServerTown, RanksItsPlayers) {
    Player bo = LogIn("bo"), cy = LogIn("cy");
    const auto submit = [&](Player& player, int score) {
        return Ask(player, "submit_ranking", {{"type", 7}, {"class", "FIGHTER"}, {"score", score}});
    };
    submit(bo, 50);
    submit(cy, 10);
    // Bo has 50, al 30 and cy 10. The later 20 doesn't replace the 30, so al stays second: rank 2
    // counted from 1, index 1 counted from 0.
    EXPECT_EQ(submit(al, 30)["ranking"], 2);
    EXPECT_EQ(submit(al, 20)["score"], 30) << "the best one stays";
    const Json list = Done("get_ranking", {{"type", 5}});
    EXPECT_EQ(list["my_rank"], 2);
    EXPECT_EQ(list["my_rank_index"], 1);
    EXPECT_EQ(list["my_ranking"].size(), 3u);
    EXPECT_EQ(list["best_ranking"][0]["id"], bo.id);

    // Anybody may look at the others.
    const Json shown = Ask({{"name", "show_player"}, {"player_id", al.id}, {"show_player_id", bo.id}, {"pindex", 9}});
    EXPECT_EQ(shown["show_player"]["fighter"]["equipment"].size(), 1u);
}

}  // namespace day_test
