#pragma once

#include <nlohmann/json.hpp>

#include "core/AESCryptor.h"
#include "engine/net/Http.h"
#include "support/GameServerFixture.h"
#include "support/World.h"

// Talks to a fresh game server as the game does, request by request.
class GameWeb : public World {
protected:
    engine::HttpReply Fetch(engine::Http::Request request) {
        std::optional<engine::HttpReply> reply;
        engine::Http::Current().Send(std::move(request), [&](const engine::HttpReply& answer) { reply = answer; });
        while (!reply) {
            runtime.Frame(0.02f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return *reply;
    }
    engine::HttpReply Get(const std::string& path) {
        return Fetch({.url = "http://127.0.0.1:" + std::to_string(server->Port()) + path});
    }
    engine::HttpReply Post(std::string body, float seconds = 10) {
        return Fetch({.url = server->Url(),
                      .post = true,
                      .body = std::move(body),
                      .headers = {"Content-Type: application/json"},
                      .overallSeconds = seconds});
    }
    Json Ask(const Json& request) {
        return Json::parse(cryptor.DecodeText(Post(cryptor.EncodeText(request.dump())).body));
    }

    void SetUp() override {
        engine::Settings::Current().Set("rest_cipher_key", key);
        engine::Settings::Current().Set("rest_cipher_iv", iv);
        server.emplace();
    }
    std::optional<GameServerFixture> server;
    static constexpr const char *key = "AAECAwQFBgcICQoLDA0ODw==", *iv = "EBESExQVFhcYGRobHB0eHw==";
    const AESCryptor cryptor{key, iv};
    const Json version = {{"name", "version"}, {"version", "1.6.13"}, {"pindex", 1}};
};
