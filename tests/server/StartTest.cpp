/*
 * Checks what a new account holds, that it outlasts a restart of the server, and where a starting
 * bow goes that lies in a wrong slot. The first test reads the account once and compares later
 * readings with it; the others move the bow by a request and read its place.
 */
#include "server/ServerAccount.h"

namespace start_test {

class ServerStart : public GameWeb {
protected:
    GameServerFixture server;
};

TEST_F(ServerStart, GivesANewPlayerWhatTheTablesSay) {
    Player al = LogIn("al");
    const Json all = Ask(al, "data_all_get", Json::object());
    const Json& info = all["player_info"];
    EXPECT_EQ(info["player_id"], al.id);
    EXPECT_EQ(info["gold"], 150);
    EXPECT_EQ(info["lb_gold"], 150) << "it counts as won";
    EXPECT_EQ(info["crystal"], 50);
    EXPECT_EQ(info["inven_slot_count"], 40);
    EXPECT_EQ(info["shop_levels"]["1001011"], 1);
    EXPECT_EQ(all["quest_info"]["ongoing_quests"][0]["id"], 1001);

    ASSERT_EQ(all["characters_info"].size(), 2u);
    EXPECT_EQ(all["characters_info"][0]["class_type"], "FIGHTER");
    EXPECT_EQ(all["characters_info"][1]["skills"][1], (Json{{"level", 1}, {"skill_id", 22303011}, {"slot_id", 1}}));

    // Each hero holds a weapon, of an id that the game can't have given to something it made.
    ASSERT_EQ(all["inventory_info"].size(), 2u);
    for (const Json& weapon : all["inventory_info"]) {
        EXPECT_EQ(weapon["lo"], "ES");
        EXPECT_EQ(weapon["si"], 4) << "in the right hand, a bow as well";
        EXPECT_GE(weapon["ud"], 1LL << 31);
        EXPECT_GT(weapon["at"]["AN"], 0);
    }

    // The login is repeated because the server has been restarted; the account then has to equal
    // the first reply in full.
    server.Stop();
    server.Start();
    al = LogIn("al");
    EXPECT_EQ(Ask(al, "data_all_get", Json::object()), all) << "nothing has changed";
}

class OldAccount : public ServerAccount {
protected:
    void MisplaceBow() {
        Done("userlog_sync", {{"equip_items", {{{"ud", bow}, {"lo", "ES"}, {"cd", 2}, {"si", 10}}}}});
    }
    std::string PlaceOfBow() {
        for (const Json all = All(); const Json& item : all["inventory_info"])
            if (item["ud"] == bow) return item["lo"].get<std::string>() + " " + item["si"].dump();
        return "nowhere";
    }
    // Read from the server while the fixture is built, which works because the base class has
    // logged al in by then.
    const std::int64_t bow = All()["inventory_info"].back()["ud"];
};

TEST_F(OldAccount, FindsTheFirstBowInTheHandOrElseInTheBag) {
    MisplaceBow();
    EXPECT_EQ(PlaceOfBow(), "ES 4");

    MisplaceBow();
    // Now the hand is taken, and so is the bag's slot 0, which leaves EB 1 as the first free
    // place.
    Win("EQ", 1353, 1, "ES", 4, {{"cd", 2}});
    Win("EQ", 1111, 1, "EB", 0);
    EXPECT_EQ(PlaceOfBow(), "EB 1");
}

}  // namespace start_test
