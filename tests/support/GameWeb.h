/*
 * Sends requests to the game server and runs the game's frames until the answer is there. A
 * request goes from Ask through the cryptor and Post to Fetch, and its answer is decoded and
 * parsed on the way back. LogIn gives the Player whose ids and counter the other Ask needs, so it
 * comes first.
 */
#pragma once

#include <nlohmann/json.hpp>
#include <optional>
#include <thread>

#include "core/AESCryptor.h"
#include "core/GlobalConfiguration.h"
#include "engine/base/Json.h"
#include "engine/files/Settings.h"
#include "engine/net/Http.h"
#include "support/FreshWorld.h"

// Asks the game server that the settings lead to, as the game does, request by request.
class GameWeb : public FreshWorld {
protected:
    engine::HttpReply Fetch(engine::Http::Request request) {
        std::optional<engine::HttpReply> reply;
        engine::Http::Current().Send(std::move(request), [&](const engine::HttpReply& answer) { reply = answer; });
        // The callback writes to a local, so Fetch may not return before it has run. The loop has
        // no limit of its own; Post sets one on the request.
        while (!reply) {
            runtime.Frame(0.02f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return *reply;
    }
    engine::HttpReply Post(std::string body, float seconds = 10) {
        return Fetch({.url = GlobalConfiguration::GetEntryServerUrl(),
                      .post = true,
                      .body = std::move(body),
                      .headers = {"Content-Type: application/json"},
                      .overallSeconds = seconds});
    }
    Json Ask(const Json& request) {
        // An answer that isn't JSON once decoded makes the parser throw.
        return Json::parse(cryptor.DecodeText(Post(cryptor.EncodeText(request.dump())).body));
    }

    struct Player {
        Json id, session;
        bool created = false;
        // The number of the last new request. Login itself is 1, so the next one gets 2.
        int pindex = 1;
    };
    Player LogIn(const std::string& secret) {
        const Json reply = Ask({{"name", "login"}, {"id", secret}, {"version", "1.6.13"}, {"pindex", 1}});
        EXPECT_EQ(reply["is_success"], true) << reply;
        return {reply["player_id"], reply["player_instance_id"], reply["created"]};
    }
    // The player's next request, with these fields; or one sent again.
    Json Ask(Player& player, const std::string& name, const Json& fields, int again = 0) {
        Json request = {{"name", name}, {"player_id", player.id}, {"player_instance_id", player.session}};
        request.update(fields);
        // Set after the update, so it wins over a "pindex" among the fields. A repeat leaves the
        // counter alone: after 3, again = 2 sends 2, and the next new request is 4.
        request["pindex"] = again ? again : ++player.pindex;
        return Ask(request);
    }

    const AESCryptor cryptor{engine::Settings::Current().Text("rest_cipher_key"),
                             engine::Settings::Current().Text("rest_cipher_iv")};
    const Json version = {{"name", "version"}, {"version", "1.6.13"}, {"pindex", 1}};
};
