#pragma once

#include <algorithm>

#include "support/GameServerFixture.h"
#include "support/GameWeb.h"

// One player of a game server that isn't for tests, and what the server keeps of the account.
class ServerAccount : public GameWeb {
protected:
    Json Do(const std::string& name, const Json& fields = Json::object()) { return Ask(al, name, fields); }
    // One that must succeed.
    Json Done(const std::string& name, const Json& fields = Json::object()) {
        const Json reply = Do(name, fields);
        EXPECT_EQ(reply["is_success"], true) << name << " " << fields;
        return reply;
    }
    Json All() {
        Json all = Done("data_all_get");
        all["player_info"].erase("last_decompose_tick");
        return all;
    }
    Json Info(const char* value) { return All()["player_info"][value]; }

    // Won in a dungeon: the game numbers it, and puts it into a slot. Returns the server's id.
    std::int64_t Win(const char* type, int id, int count, const char* bag, int slot,
                     const Json& more = Json::object()) {
        const int made = ++_made;
        Json item = {{"c", count}, {"ud", made}, {"id", id}, {"t", type}, {"lo", bag}, {"si", slot}, {"n", true}};
        item.update(more);
        const Json reply = Done("userlog_sync", {{"log_count", 1}, {"added_items", Json::array({item})}});
        return reply["new_items"].value(std::to_string(made), std::int64_t{0});
    }
    void WinMoney(int gold, int crystal = 0) {
        Done("userlog_sync", {{"log_count", 2}, {"added_gold", gold}, {"added_crystal", crystal}});
    }

    // "EB 3: 1111 x 1", for everything in bags, on heroes, in the storage and in sockets.
    std::string Lies(const char* list = "inventory_info") {
        std::string text;
        const Json items = All()[list];
        for (const Json& item : items)
            text += item["lo"].get<std::string>() + " " + item["si"].dump() + ": " + item["id"].dump() + " x " +
                    item["c"].dump() + "\n";
        return text;
    }

    GameServerFixture server{false};
    Player al = LogIn("al");

private:
    int _made = 0;
};
