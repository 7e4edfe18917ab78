/*
 * Answers the game's encrypted requests over local HTTP with whatever a test supplies. Talk serves
 * one request per connection: it reads the whole of it, decrypts it, notes its name and "pindex",
 * asks the answer function for a Reply and sends that back encrypted. The list of requests is
 * shared between the server's side and the test, so a mutex guards it.
 */
#pragma once

#include <functional>
#include <mutex>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

#include "core/AESCryptor.h"
#include "engine/base/Json.h"
#include "engine/files/Settings.h"
#include "support/Server.h"

// A game server that says what the test wants. `answer` runs beside the test.
class RestServer {
public:
    struct Reply {
        Json json = {{"is_success", true}};
        int status = 200;
        bool lost = false;  // the server has done its work, but nobody hears of it
        bool garbled = false;
    };
    using Answer = std::function<Reply(const Json& request)>;

    explicit RestServer(Answer answer)
        : _answer(std::move(answer)), _server([this](Server::Peer peer) { Talk(peer); }) {}

    std::string Url() const { return "http://127.0.0.1:" + std::to_string(Port()) + "/api"; }
    int Port() const { return _server.port; }

    // What has arrived: "version 1" is the request of that name with "pindex" 1.
    std::vector<std::string> Requests() const {
        const std::lock_guard lock(_mutex);
        return _requests;
    }

private:
    void Talk(Server::Peer peer) {
        std::string text = peer.ReadUntil("\r\n\r\n");
        const auto length = text.find("Content-Length: "), head = text.find("\r\n\r\n") + 4;
        if (length == text.npos) return;
        const std::size_t end = head + std::stoul(text.substr(length + 16));
        while (text.size() < end) text += peer.Read();
        const Json request = Json::parse(_cryptor.DecodeText(text.substr(head)));
        {
            // The lock ends with this block, before _answer is called, so an answer may itself
            // call Requests() without a deadlock.
            const std::lock_guard lock(_mutex);
            _requests.push_back(request["name"].get<std::string>() + " " + request["pindex"].dump());
        }
        const Reply reply = _answer(request);
        if (reply.lost) return;
        const std::string body = reply.garbled ? "no cipher" : _cryptor.EncodeText(reply.json.dump());
        peer.Write("HTTP/1.1 " + std::to_string(reply.status) +
                   " -\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body);
    }

    const AESCryptor _cryptor{engine::Settings::Current().Text("rest_cipher_key"),
                              engine::Settings::Current().Text("rest_cipher_iv")};
    Answer _answer;
    mutable std::mutex _mutex;
    std::vector<std::string> _requests;
    // Declared last, so that Talk finds the cipher, the answer and the mutex already built, and so
    // that the server is destroyed before them.
    Server _server;
};
