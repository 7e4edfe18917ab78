#include <gmock/gmock.h>

#include "server/ServerAccount.h"

namespace journal_test {

using testing::HasSubstr, testing::Not;

using ServerJournal = ServerAccount;

TEST_F(ServerJournal, KeepsEverythingWhereItLies) {
    const std::int64_t sword = Win("EQ", 1111, 1, "EB", 2, {{"at", {{"AN", 4}, {"AX", 6}}}, {"pa", {{"101", 1.5}}}});
    Win("MA", 41001, 7, "NB", 0);
    EXPECT_GE(sword, 1LL << 31);
    // The fighter takes the new sword and puts the old one into its slot.
    const Json old = All()["inventory_info"].back();
    ASSERT_EQ(old["lo"], "ES");
    const int hand = old["si"], hero = old["cd"];
    Done("userlog_sync",
         {{"log_count", 3},
          {"added_gold", 25},
          {"added_exp", 1'000'000},
          {"equip_items",
           {{{"ud", sword}, {"lo", "ES"}, {"cd", hero}, {"si", hand}}, {{"ud", old["ud"]}, {"lo", "EB"}, {"si", 2}}}}});

    const Json before = All();
    EXPECT_EQ(before["player_info"]["gold"], 175);
    EXPECT_EQ(before["player_info"]["level"], 30);
    server.Stop();
    server.Start();
    al = LogIn("al");
    const Json after = All();
    EXPECT_EQ(after, before);
    const Json worn = after["inventory_info"].back();
    EXPECT_EQ(worn["ud"], sword);
    EXPECT_EQ(worn["si"], hand);
    EXPECT_EQ(worn["at"], (Json{{"AN", 4}, {"AX", 6}}));
    EXPECT_EQ(worn["pa"], (Json{{"101", 1.5}}));
}

// Until the game has heard the server's id, it goes on with its own.
TEST_F(ServerJournal, KnowsWhatTheGameCallsItsItems) {
    const Json potion = {{"c", 5}, {"ud", 12}, {"id", 41001}, {"t", "MA"}, {"lo", "NB"}, {"si", 0}, {"n", true}};
    Json more = potion;
    more.update({{"c", 2}, {"n", false}});
    Done("userlog_sync", {{"log_count", 1}, {"added_items", {potion}}});
    Done("userlog_sync", {{"log_count", 1}, {"added_items", {more}}});
    Done("userlog_sync", {{"log_count", 1},
                          {"dropped_items", {{{"c", 3}, {"ud", 12}, {"id", 41001}, {"t", "MATERIAL"}, {"p", false}}}}});
    EXPECT_THAT(Lies(), HasSubstr("NB 0: 41001 x 4\n"));

    // On a slow line much happens before that; and only what is still there keeps its name.
    server::Database file(server.Data() / "accounts.db");
    const auto length = [&] { return file.Run("SELECT LENGTH(state) FROM accounts").Number(0); };
    const auto before = length();
    for (int made = 100; made < 150; ++made) {
        more.update({{"ud", made}, {"si", 1}, {"n", true}});
        Done("userlog_sync", {{"log_count", 1}, {"added_items", {more}}});
        Done("userlog_sync", {{"log_count", 1}, {"dropped_items", {{{"ud", made}, {"p", true}}}}});
    }
    EXPECT_LT(length(), before + 100);
    Done("userlog_sync", {{"log_count", 1}, {"dropped_items", {{{"c", 1}, {"ud", 12}, {"p", false}}}}});
    EXPECT_THAT(Lies(), HasSubstr("NB 0: 41001 x 3\n"));

    // A new run of the game numbers its items from 1 again.
    al = LogIn("al");
    Done("userlog_sync", {{"log_count", 1},
                          {"dropped_items", {{{"c", 3}, {"ud", 12}, {"id", 41001}, {"t", "MATERIAL"}, {"p", true}}}}});
    EXPECT_THAT(Lies(), HasSubstr("NB 0: 41001 x 3\n"));
}

TEST_F(ServerJournal, LosesNothingWhenTwoItemsMustLieInOnePlace) {
    const std::int64_t first = Win("MA", 41001, 1, "NB", 0), second = Win("MA", 41002, 1, "NB", 0);
    EXPECT_NE(first, second);
    EXPECT_THAT(Lies(), HasSubstr("NB 0: 41002 x 1\nNB 1: 41001 x 1\n"));

    // The game doesn't know before its next start that the dust has moved: it adds nothing to that stack.
    Win("MA", 50001, 1, "NB", 2);
    Win("MA", 41003, 1, "NB", 2);
    Done("expand_inven_slot", {{"need_crystal", 10}});
    const Json dust = {{"id", 50001}, {"t", "MA"}, {"c", 1}};
    const Json bought = Done("item_buy", {{"need_gold", 0}, {"need_crystal", 5}, {"item", dust}});
    EXPECT_EQ(bought["new_items"][0]["si"], 3);
}

// What the server pays out counts at once. The game tells its own sum, and may not have heard of that yet.
TEST_F(ServerJournal, ForgetsNoGoldThatCountsForTheRankings) {
    const int before = Info("lb_gold");
    Done("mails_receive", {{"mails", {{{"id", 2}}}}});
    const int paid = Info("gold").get<int>() - before;
    EXPECT_GT(paid, 0);
    EXPECT_EQ(Info("lb_gold"), before + paid);
    Done("userlog_sync", {{"log_count", 1}, {"added_gold", 7}, {"lb_gold", before + 7}});
    EXPECT_EQ(Info("lb_gold"), before + paid + 7);
    Done("userlog_sync", {{"log_count", 1}, {"added_exp", 1}, {"lb_gold", before + paid + 7}});
    EXPECT_EQ(Info("lb_gold"), before + paid + 7);
}

// Nothing else gets through before the journal is accepted: it never is refused.
TEST_F(ServerJournal, LeavesOutWhatIsOdd) {
    const std::int64_t known = Win("MA", 41001, 3, "NB", 0);
    const std::string lies = Lies();
    const auto item = [](const Json& change) {
        Json item = {{"c", 1}, {"ud", 99}, {"id", 41001}, {"t", "MA"}, {"lo", "NB"}, {"si", 5}, {"n", true}};
        item.update(change);
        return Json{{"added_items", {item}}};
    };
    const Json cases[] = {
        Json::object(),
        {{"added_gold", -5}},
        {{"added_gold", "5"}},
        {{"added_items", 5}},
        {{"added_items", {5}}},
        item({{"c", 0}}),
        item({{"c", -1}}),
        item({{"id", 1}}),
        item({{"t", "XX"}}),
        item({{"t", "UN"}}),
        item({{"pa", {{" 101", 1.5}}}}),
        item({{"pa", {{"0101", 1.5}}}}),
        item({{"ud", known + 1000}, {"n", false}}),
        {{"dropped_items", {{{"c", 1}, {"ud", known + 1000}, {"p", true}}}}},
        {{"dropped_items", {{{"c", -1}, {"ud", known}, {"p", false}}}}},
        {{"equip_items", {{{"ud", 1}}, {{"lo", "ES"}}}}},
        {{"dungeon_id", "'; DROP TABLE accounts; --"}},
    };
    for (Json fields : cases) {
        fields["log_count"] = 1;
        Done("userlog_sync", fields);
        EXPECT_EQ(Lies(), lies) << fields;
        EXPECT_EQ(Info("gold"), 150) << fields;
    }

    // Where it says that things lie may be nonsense. They are there all the same.
    Win("MA", 41002, 1, "NB", 4000);
    Win("MA", 41003, 1, "ES", 3);
    Win("EQ", 1111, 1, "ES", 3, {{"cd", 77}});
    const std::string now = Lies();
    for (const char* id : {"41002", "41003", "EB 0: 1111 x 1\n"}) EXPECT_THAT(now, HasSubstr(id));

    // A stack holds no more than the tables say, and money ends where the game can't count it.
    Win("MA", 41004, 2'000'000'000, "NB", 9);
    EXPECT_THAT(Lies(), Not(HasSubstr("x 2000000000")));
    for (int i = 0; i < 3; ++i) WinMoney(2'000'000'000);
    EXPECT_EQ(Info("gold"), 2'147'483'647);
}

}  // namespace journal_test
