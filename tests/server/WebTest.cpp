/*
 * Tests the game's server from outside, over HTTP on the local machine. Enciphered requests go out
 * through Post and Ask, bundles are fetched in the clear by Get, and requests that have to be odd
 * to the byte are written through RawLine. Each test has a server of its own, which it may
 * restart, fill with bundles or tell to misbehave before it looks at the status, body or outcome.
 * Settings have to be in place before the server or request that depends on them.
 */
#include "support/GameServerFixture.h"
#include "support/GameWeb.h"
#include "support/RawLine.h"

namespace web_test {

using engine::HttpOutcome;
using engine::HttpReply;

class ServerWeb : public GameWeb {
protected:
    // The port is asked for anew with each call, so the address still holds after a restart.
    HttpReply Get(const std::string& path) {
        return Fetch({.url = "http://127.0.0.1:" + std::to_string(server.Port()) + path});
    }
    GameServerFixture server;
};

// Takes two digits for each byte, so "507b" becomes the bytes 0x50 and 0x7b. The digits must come
// in pairs without spaces; stoi throws where it finds no hex digit at all.
std::string FromHex(std::string_view hex) {
    std::string bytes;
    for (std::size_t i = 0; i < hex.size(); i += 2)
        bytes += static_cast<char>(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
    return bytes;
}

TEST_F(ServerWeb, TellsWhereTheGameFindsEverything) {
    constexpr const char *key = "AAECAwQFBgcICQoLDA0ODw==", *iv = "EBESExQVFhcYGRobHB0eHw==";
    engine::Settings::Current().Set("rest_cipher_key", key);
    engine::Settings::Current().Set("rest_cipher_iv", iv);
    // The fixture's own server was built before the test body began, so a second one is started
    // once the key and iv are set. The ports expected below are those of this one.
    GameServerFixture other;
    const HttpReply reply = Post(FromHex(
        "507b455993b9d684031cba339f55743c8ccd36317cef9ed01351787332306de9812b4fa9903dcbfca653645bb4ee1c4047f6b04f"
        "be64dc33434ef8fb6813aa88"));
    ASSERT_EQ(reply.status, 200);
    const std::string port = std::to_string(other.Port()), pubPort = std::to_string(other.PubPort());
    // Compared as text and not as Json, so the order of the fields and the lack of spaces count
    // too.
    EXPECT_EQ(AESCryptor(key, iv).DecodeText(reply.body),
              R"({"is_success":true,"version":"1.6.13","state":{"code":1},"assetbundle_version":{"1.0.0":"1"},)"
              R"("assetbundle_url_list":["http://127.0.0.1:)" +
                  port + R"(/bundles/"],"rest_url":{"ip":"127.0.0.1","port":)" + port +
                  R"(},"game_url":{"ip":"127.0.0.1","port":)" + pubPort + "}}");
}

// Whoever listens to everybody is called something else by each of them.
TEST_F(ServerWeb, SendsTheGameOnToTheHostThatItHasReached) {
    server.Restart([](server::Options& options) { options.host = "0.0.0.0"; });
    for (const std::string host : {"127.0.0.1", "127.0.0.2", "localhost"}) {
        // This setting decides where Ask connects, and the three addresses in the answer have to
        // follow it.
        engine::Settings::Current().Set("entry_host_asia_pacific", host);
        const Json told = Ask(version);
        EXPECT_EQ(told["rest_url"]["ip"], host);
        EXPECT_EQ(told["game_url"]["ip"], host);
        EXPECT_EQ(told["assetbundle_url_list"][0],
                  "http://" + host + ":" + std::to_string(server.Port()) + "/bundles/");
    }
    // No Host at all, an empty one, one with a path and one with a space: from none of them can an
    // address be made. They are written by hand because an HTTP client fills in a proper Host
    // itself.
    for (const std::string host : {"", "Host: \r\n", "Host: 127.0.0.1/a\r\n", "Host: a b\r\n"}) {
        const std::string body = cryptor.EncodeText(version.dump());
        RawLine line(server.Port());
        line.Write("POST /api HTTP/1.1\r\n" + host + "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
                   body);
        EXPECT_TRUE(line.ReadAll().starts_with("HTTP/1.1 500")) << host;
    }
}

TEST_F(ServerWeb, WhatIsNoRequestIsRefused) {
    const auto enciphered = [this](std::string_view text) { return cryptor.EncodeText(text); };
    // The first three were never enciphered, though 32 characters would fill two AES blocks. The
    // others decipher well but hold no object with a text as its name, except the last, which has
    // a good name and is refused for nesting 5000 arrays.
    const std::string cases[] = {
        "",
        "plain text",
        std::string(32, 'x'),
        enciphered(""),
        enciphered("[1]"),
        enciphered("{\"name\":1}"),
        enciphered("{\"pindex\":1}"),
        enciphered("{\"name\":\"version\",\"a\":" + std::string(5000, '[') + std::string(5000, ']') + "}")};
    for (const std::string& body : cases) {
        const HttpReply reply = Post(body);
        EXPECT_GE(reply.status, 400) << body.substr(0, 20);
        EXPECT_EQ(reply.body, "");
    }
    // A well-formed request with an unknown name is another matter: it gets a readable answer that
    // says no.
    EXPECT_EQ(Ask({{"name", "no_such_message"}}), (Json{{"is_success", false}}));
    EXPECT_EQ(Ask(version)["is_success"], true) << "and the next one is answered";
}

TEST_F(ServerWeb, HasTheBundlesOfAFolder) {
    EXPECT_EQ(Get("/bundles/1/list.json").body, R"({"bundles":[]})");
    for (const char* stray : {".DS_Store", "fen (copy)"}) server.AddBundle(stray, "no bundle");
    server.AddBundle("fen", "123456789");
    // 3421780262 is the CRC-32 of the digits 1 to 9. The two strays in the folder aren't listed.
    EXPECT_EQ(Get("/bundles/1/list.json").body,
              R"({"bundles":[{"bundleName":"fen","version":1,"crc":3421780262,"bytes":9}]})");
    EXPECT_EQ(Get("/bundles/1/fen").body, "123456789");
    // Adding the same name again replaces the content. An empty bundle is still listed and served,
    // with a crc of 0.
    server.AddBundle("fen", "");
    EXPECT_EQ(Get("/bundles/1/list.json").body, R"({"bundles":[{"bundleName":"fen","version":1,"crc":0,"bytes":0}]})");
    EXPECT_EQ(Get("/bundles/1/fen").status, 200);
    // In escapes %2e is a dot and %2f a slash, so leaving the folder has to fail however it is
    // spelled.
    for (const char* path : {"/bundles/1/none", "/bundles/1/..", "/bundles/1/%2e%2e", "/bundles/1/..%2faccounts", "/"})
        EXPECT_EQ(Get(path).status, 404) << path;
}

TEST_F(ServerWeb, MisbehavesAsItIsTold) {
    // The login fault fits neither request below, so the two 500s go to the first Post and the
    // Get. Only then does the change reach a version answer: it sets the code to 9, and its null
    // removes rest_url. The request after that is answered as usual.
    server.Cause({.message = "login", .status = 503});
    server.Cause({.times = 2, .status = 500});
    server.Cause({.message = "version", .change = {{"state", {{"code", 9}}}, {"rest_url", nullptr}}});
    EXPECT_EQ(Post(cryptor.EncodeText(version.dump())).status, 500);
    EXPECT_EQ(Get("/bundles/1/list.json").status, 500);
    const Json changed = Ask(version);
    EXPECT_EQ(changed["state"]["code"], 9);
    EXPECT_FALSE(changed.contains("rest_url"));
    EXPECT_EQ(Ask(version)["state"]["code"], 1);

    server.Cause({.garbled = true});
    EXPECT_ANY_THROW(Ask(version));
    server.Cause({.cut = true});
    EXPECT_EQ(Get("/bundles/1/list.json").outcome, HttpOutcome::Failed);
    server.Cause({.late = std::chrono::minutes(1)});
    EXPECT_EQ(Post(cryptor.EncodeText(version.dump()), 0.1f).outcome, HttpOutcome::Timeout);
}

TEST_F(ServerWeb, ComesBackWhereItWas) {
    const int port = server.Port();
    server.Stop();
    EXPECT_EQ(Get("/").outcome, HttpOutcome::Failed);
    server.Start();
    // Whoever remembers the old address must be able to go on using it, so a restart keeps the
    // port.
    EXPECT_EQ(server.Port(), port);
    EXPECT_EQ(Ask(version)["is_success"], true);
}

}  // namespace web_test
