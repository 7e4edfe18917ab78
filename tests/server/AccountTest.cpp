/*
 * Talks to a running game server as several players and checks what becomes of their accounts: who
 * may use them, which requests count, what names are allowed and what survives a restart or a
 * damaged history. LogIn gives a Player whose pindex numbers its requests, and ChangeName serves
 * as the sample request, because its effect can be seen by trying to take the name with another
 * player. Some tests stop the server and change its database file before starting it again. Two
 * others work on server::Account directly, to test its size limit and its loading.
 */
#include "data/economy/Prices.h"
#include "engine/files/Resources.h"
#include "server/Account.h"
#include "support/GameServerFixture.h"
#include "support/GameWeb.h"
#include "support/RawLine.h"
#include "support/Tables.h"

namespace account_test {

class ServerAccounts : public GameWeb {
protected:
    // Without again the request gets a new number. Otherwise it is sent under the number given, as
    // a repetition of an earlier request or a late arrival.
    Json ChangeName(Player& player, const Json& name, int again = 0) {
        return Ask(player, "name_change", {{"player_name", name}}, again);
    }
    static bool Done(const Json& reply) { return reply["is_success"]; }
    static std::string BytesOf(std::initializer_list<int> numbers) {
        BinaryWriter bytes;
        for (const int number : numbers) bytes.Write(number);
        return bytes.Bytes();
    }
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
    // The secret used at the login must not be readable in the file, from which anyone could
    // otherwise log in.
    EXPECT_EQ(engine::ReadFile(server.Data() / "accounts.db").find("device"), std::string::npos);
}

TEST_F(ServerAccounts, DoNothingTwice) {
    Player al = LogIn("al"), bo = LogIn("bo");
    // The number that the next request will use, noted now because that request throws and its
    // reply is lost.
    const int lost = al.pindex + 1;
    server.Cause({.message = "name_change", .cut = true});
    EXPECT_ANY_THROW(ChangeName(al, "Al"));
    EXPECT_TRUE(Done(ChangeName(al, "Alan")));
    EXPECT_TRUE(Done(ChangeName(al, "Al", lost))) << "it was done, and its reply is given again";
    // This proves that the repeated request did nothing: had it renamed al again, the name would
    // be taken.
    EXPECT_TRUE(Done(ChangeName(bo, "Al"))) << "but the name stays Alan";

    // What was refused is tried again.
    EXPECT_FALSE(Done(ChangeName(al, "Al")));
    EXPECT_TRUE(Done(ChangeName(bo, "Bo")));
    // This is the number of the refused request. A refusal isn't kept as a reply, so once Bo has
    // freed the name the same number succeeds.
    EXPECT_TRUE(Done(ChangeName(al, "Al", al.pindex)));
}

// It may have been on its way for long, and the game has gone on without it.
TEST_F(ServerAccounts, DoNothingThatComesTooLate) {
    Player al = LogIn("al");
    const int first = al.pindex + 1, never = first + 1;
    ASSERT_TRUE(Done(ChangeName(al, "Al")));
    // Skips a number, as if that request were still on its way. Counted from the start, 1 is done,
    // 2 is missing and 3 to 6 follow, so both 1 and 2 are too old by then: neither is carried out
    // nor answered with success.
    ++al.pindex;
    for (const char* name : {"Alan", "Alma", "Alec", "Alba"}) ASSERT_TRUE(Done(ChangeName(al, name)));
    for (const int late : {first, never}) EXPECT_FALSE(Done(ChangeName(al, "Al", late))) << late;
    EXPECT_EQ(Ask(al, "data_all_get", Json::object())["player_info"]["name"], "Alba");
}

TEST_F(ServerAccounts, OfEarlierVersionsGoOn) {
    Player al = LogIn("al"), bo = LogIn("bo");
    const char* name = "A\u200Bl";
    ASSERT_TRUE(Done(ChangeName(al, name)));
    server.Stop();
    server::Database file(server.Data() / "accounts.db");
    // Takes the file back to version 6, with the server stopped. The address must be copied into
    // the state before its column goes, and indexes go before columns, since SQLite drops no
    // column that an index still uses.
    for (const char* back : {"UPDATE accounts SET state = JSON_SET(state, '$.own.address', address)", "DROP INDEX best",
                             "DROP TABLE ended_sessions", "DROP INDEX looks", "ALTER TABLE accounts DROP COLUMN look",
                             "ALTER TABLE accounts DROP COLUMN address", "ALTER TABLE accounts DROP COLUMN outfits",
                             "PRAGMA user_version = 6"})
        file.Run(back);
    server.Start();
    EXPECT_FALSE(Done(ChangeName(bo, "Al"))) << "it looks like hers";
    const Json shown = Ask({{"name", "show_player"}, {"show_player_id", al.id}});
    // The outfits column was dropped, so what is shown here has to be worked out anew from the
    // stored state.
    EXPECT_EQ(shown["show_player"]["archer"]["equipment"].size(), 1u);
    RawLine pub(server.PubPort());
    pub.Write(server::Frame{1, BytesOf({al.id, 0})}.Bytes(1));
    EXPECT_NE(pub.Read(), "") << "it is known from where the player came";
    // The reply kept for this number outlives the upgrade: success is reported, but the name asked
    // for now is ignored.
    EXPECT_TRUE(Done(ChangeName(al, "Alan", al.pindex))) << "it was done";
    EXPECT_EQ(Ask(al, "data_all_get", Json::object())["player_info"]["name"], name);
    EXPECT_FALSE(Done(ChangeName(bo, name)));
}

// Every slot holds the rarest thing, with a gem in each socket: a player who couldn't save that would be stuck.
TEST_F(ServerAccounts, HaveRoomForTheFullestBagsAndNotMuchMore) {
    using server::Bag, server::Item;
    const TableManager tables;
    server::Accounts accounts({}, tables);
    server::Account account;
    // These are floats such as 2.6 widened to double. Written as text they take many digits, which
    // makes the stored account as long as it can get.
    const Json passives = {{"1012", 2.5999999046325684}, {"1022", 12.399999618530273}, {"1102", 3.0999999046325684}};
    const auto fill = [&](server::Items& items, Bag bag, int hero, int slots) {
        for (int slot = 0; slot < slots; ++slot) {
            Item item{.id = account.NewItemId(),
                      .type = Item::Type::SPINEL,
                      .kind = 1000001,
                      .count = 99,
                      .more = {{"oc", 12}, {"pa", {{"1012", 2.5999999046325684}}}}};
            if (bag == Bag::EB || bag == Bag::ES) {
                Json sockets;
                // The gem is copied from the item while that is still a spinel, so this has to
                // happen before the type changes below. Every gem gets an id of its own, and the
                // sockets hold only those ids.
                for (int i = 0; i < 5; ++i) sockets.push_back(account.gems.emplace_back(item).id = account.NewItemId());
                item.type = Item::Type::EQUIPPABLE;
                item.more = {{"at", {{"AN", 120}, {"AX", 150}, {"en", 10}}}, {"sp", sockets}, {"pa", passives}};
            }
            items.all.emplace(server::Place{bag, hero, slot}, item);
        }
    };
    for (const Bag bag : {Bag::EB, Bag::NB, Bag::UB, Bag::AB}) fill(account.bags, bag, 0, economy::LARGEST_BAG);
    for (const Bag bag : {Bag::EB, Bag::NB, Bag::UB}) fill(account.storage, bag, 0, economy::LARGEST_STORAGE);
    for (const int hero : {1, 2}) fill(account.bags, Bag::ES, hero, 13);
    EXPECT_NO_THROW(accounts.Save(account));
    // Far more equipment than any bag can hold must be refused, so the limit leaves room for the
    // fullest account but isn't without end.
    fill(account.bags, Bag::EB, 0, 6 * economy::LARGEST_BAG);
    EXPECT_THROW(accounts.Save(account), server::Refused);
}

// An account of today has none of what a later version adds.
TEST_F(ServerAccounts, GoOnWithoutAFieldThatIsNew) {
    const TableManager& tables = SampleGame();
    server::Account account;
    account.Load("", tables);
    // Values unlike those of a fresh account, so that a Load which quietly started anew would be
    // noticed.
    account.info["gold"] = 77;
    account.heroes[1]["skills"].erase(0);
    account.records.push_back({{"dd", 1101}, {"lv", Json::array()}});
    const Json today = Json::parse(account.State());
    for (const char* place : {"", "/player_info", "/player_info/shop_levels", "/characters_info/1", "/own"}) {
        const Json::json_pointer object(place);
        for (const auto& [field, value] : today[object].items()) {
            // Each round leaves out a single field. Without gold, for example, gold must come back
            // as a number while its neighbours keep exactly what they had.
            Json stored = today;
            stored[object].erase(field);
            server::Account later;
            ASSERT_NO_THROW(later.Load(stored.dump(), tables)) << place << " " << field;
            const Json opened = Json::parse(later.State());
            for (const auto& [name, other] : today[object].items())
                EXPECT_TRUE(name == field ? opened[object][name].type() == value.type() : opened[object][name] == other)
                    << place << " " << field << " " << name;
        }
    }
}

TEST_F(ServerAccounts, AreForOneDeviceAtATime) {
    Player first = LogIn("al"), second = LogIn("al"), third = LogIn("al");
    // Every login ends the session before it, so only the third may still act.
    for (Player* ended : {&first, &second})
        EXPECT_EQ(ChangeName(*ended, "Al"), (Json{{"is_success", false}, {"multi_device", true}}));
    EXPECT_TRUE(Done(ChangeName(third, "Al")));
    // Knowing a real id isn't enough without a session. The smallest 64-bit number stands for an
    // id that no account has, and it must get the same plain refusal.
    for (const Json& id : {third.id, Json(std::numeric_limits<std::int64_t>::min())}) {
        Player stranger{id, 0};
        EXPECT_EQ(ChangeName(stranger, "Eve")["multi_device"], true) << id;
    }
}

TEST_F(ServerAccounts, MayBeOthersThanAtTheLogin) {
    const auto copy = server.Data().parent_path() / "copy";
    const Json forgotten = {{"is_success", false}, {"multi_device", true}, {"forgotten", true}};
    Player al = LogIn("al");
    server.Stop();
    // Copied while the server is stopped, so that the file is complete. Al's second login and Bo's
    // whole account come later and are missing from the copy.
    std::filesystem::copy(server.Data() / "accounts.db", copy);
    server.Start();
    al = LogIn("al");
    Player bo = LogIn("bo");
    server.Stop();
    std::filesystem::rename(copy, server.Data() / "accounts.db");
    server.Start();
    // The server can't find these sessions in the older file, and says so with a flag of its own,
    // apart from a login on another device.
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
    // The same secret now reaches the second server and must give another id, so that a client can
    // notice the change of server.
    EXPECT_NE(id(), own);
}

TEST_F(ServerAccounts, HaveNamesThatEverybodyCanBear) {
    Player al = LogIn("al");
    // Length goes by characters, from two to eight, and not by bytes: "Ærøskøbi" has 8 characters
    // in 11 bytes and is allowed, while "늪" has three bytes but is a single character and too
    // short.
    for (const char* good : {"Al", "Alexande", "Ærøskøbi", "늪지기", "4711"})
        EXPECT_TRUE(Done(ChangeName(al, good))) << good;
    for (const Json& bad : {Json("A"), Json("Alexander"), Json("늪"), Json("A l"), Json("Al'--"), Json("[Al]"),
                            Json("A\nl"), Json(""), Json(12), Json(), Json::array({"Al"})})
        EXPECT_FALSE(Done(ChangeName(al, bad))) << bad;
}

TEST_F(ServerAccounts, HaveNamesThatLookDifferent) {
    Player al = LogIn("al"), bo = LogIn("bo");
    ASSERT_TRUE(Done(ChangeName(al, "Al")));
    // Invisible characters and spaces don't make a name different. The last one consists of
    // fillers alone and would show as nothing at all.
    for (const char* like : {"Al", "A\u200Bl", "\u2060Al\u00A0", "Al\uFE0F\U000E0041", "\u3164\u3164"})
        EXPECT_FALSE(Done(ChangeName(bo, like))) << like;
    EXPECT_TRUE(Done(ChangeName(al, "A\u200Dl"))) << "it is her own";
    EXPECT_FALSE(Done(ChangeName(bo, "Al")));
    // Upper and lower case do look different, so this name is free.
    EXPECT_TRUE(Done(ChangeName(bo, "al")));
}

}  // namespace account_test
