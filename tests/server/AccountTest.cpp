#include "engine/files/Resources.h"
#include "support/GameServerFixture.h"
#include "support/GameWeb.h"

namespace account_test {

class ServerAccounts : public GameWeb {
protected:
    Json ChangeName(Player& player, const Json& name, int again = 0) {
        return Ask(player, "name_change", {{"player_name", name}}, again);
    }
    static bool Done(const Json& reply) { return reply["is_success"]; }
    GameServerFixture server;
};

TEST_F(ServerAccounts, BelongToWhoeverKnowsTheSecret) {
    Player al = LogIn("al's device"), bo = LogIn("bo's device");
    EXPECT_TRUE(al.created && bo.created);
    EXPECT_NE(al.id, bo.id);
    ASSERT_TRUE(Done(ChangeName(al, "Al")));
    server.Stop();
    server.Start();
    EXPECT_FALSE(Done(ChangeName(bo, "Al"))) << "the name is kept, and taken";
    EXPECT_TRUE(Done(ChangeName(bo, "Bo")));
    const Player again = LogIn("al's device");
    EXPECT_EQ(again.id, al.id);
    EXPECT_FALSE(again.created);
    EXPECT_EQ(engine::ReadFile(server.Data() / "accounts.db").find("device"), std::string::npos);
}

TEST_F(ServerAccounts, DoNothingTwice) {
    Player al = LogIn("al"), bo = LogIn("bo");
    const int lost = al.pindex + 1;
    server.Cause({.message = "name_change", .cut = true});
    EXPECT_ANY_THROW(ChangeName(al, "Al"));
    EXPECT_TRUE(Done(ChangeName(al, "Alan")));
    EXPECT_TRUE(Done(ChangeName(al, "Al", lost))) << "it was done, and its reply is given again";
    EXPECT_TRUE(Done(ChangeName(bo, "Al"))) << "but the name stays Alan";

    // What was refused is tried again.
    EXPECT_FALSE(Done(ChangeName(al, "Al")));
    EXPECT_TRUE(Done(ChangeName(bo, "Bo")));
    EXPECT_TRUE(Done(ChangeName(al, "Al", al.pindex)));
}

TEST_F(ServerAccounts, AreForOneDeviceAtATime) {
    Player first = LogIn("al"), second = LogIn("al");
    EXPECT_EQ(ChangeName(first, "Al"), (Json{{"is_success", false}, {"multi_device", true}}));
    EXPECT_TRUE(Done(ChangeName(second, "Al")));
    Player stranger{second.id, 0};
    EXPECT_EQ(ChangeName(stranger, "Eve")["multi_device"], true);
}

TEST_F(ServerAccounts, MayBeOthersThanAtTheLogin) {
    const auto copy = server.Data().parent_path() / "copy";
    const Json forgotten = {{"is_success", false}, {"multi_device", true}, {"forgotten", true}};
    Player al = LogIn("al");
    server.Stop();
    std::filesystem::copy(server.Data() / "accounts.db", copy);
    server.Start();
    al = LogIn("al");
    Player bo = LogIn("bo");
    server.Stop();
    std::filesystem::rename(copy, server.Data() / "accounts.db");
    server.Start();
    EXPECT_EQ(ChangeName(al, "Al"), forgotten);
    EXPECT_EQ(ChangeName(bo, "Bo"), forgotten);
}

TEST_F(ServerAccounts, CanBeToldFromThoseOfAnotherServer) {
    const auto id = [this] {
        return Ask({{"name", "login"}, {"id", "al"}, {"pindex", 1}})["player_long_id"].get<std::int64_t>();
    };
    const auto own = id();
    EXPECT_EQ(id(), own);
    const GameServerFixture other;
    EXPECT_NE(id(), own);
}

TEST_F(ServerAccounts, HaveNamesThatEverybodyCanBear) {
    Player al = LogIn("al");
    for (const char* good : {"Al", "Alexande", "Ærøskøbi", "늪지기", "4711"})
        EXPECT_TRUE(Done(ChangeName(al, good))) << good;
    for (const Json& bad : {Json("A"), Json("Alexander"), Json("늪"), Json("A l"), Json("Al'--"), Json("[Al]"),
                            Json("A\nl"), Json(""), Json(12), Json(), Json::array({"Al"})})
        EXPECT_FALSE(Done(ChangeName(al, bad))) << bad;
}

}  // namespace account_test
