/*
 * Runs the HTTP client against small servers on the local machine and checks what its callbacks
 * are told. Each server gets a function that plays the other side, reading what the client sends
 * and, where it replies, writing raw bytes. Answers are mostly collected as lines of text while
 * WaitFor runs frames, and the tests compare those lines. A request is sent first and its answer
 * arrives during a later frame, so nothing may be expected right after Send.
 */
#include "engine/net/Http.h"

#include <curl/curl.h>

#include "support/FreshWorld.h"
#include "support/Server.h"

namespace http_test {

using engine::Http;
using engine::HttpOutcome;
using engine::HttpReply;

class Web : public FreshWorld {
protected:
    std::string At(const Server& server, const std::string& path = "/") {
        return "http://127.0.0.1:" + std::to_string(server.port) + path;
    }
    // Frames go on until so many answers have come.
    void WaitFor(int count) {
        using namespace std::chrono;
        // After twenty seconds the loop gives up, so an answer that never comes fails the check
        // below instead of hanging the test. With a count of 0 no frame is run.
        const auto end = steady_clock::now() + seconds(20);
        for (frames = 0; static_cast<int>(told.size()) < count && steady_clock::now() < end; ++frames) {
            runtime.Frame(0.02f);
            std::this_thread::sleep_for(milliseconds(1));
        }
        EXPECT_EQ(static_cast<int>(told.size()), count);
    }
    Http::Answer Tell(const std::string& name) {
        return [this, name](const HttpReply& reply) {
            // A status of 0 is left out but the blank before the body stays, which gives "hanging:
            // Timeout " for an empty body and "second: Finished 500 oops" for a full reply.
            const std::string status = reply.status ? " " + std::to_string(reply.status) : "";
            told.push_back(name + ": " + EnumName(reply.outcome) + status + " " + reply.body);
        };
    }
    std::vector<std::string> told;
    int frames = 0;
};

void Answer(Server::Peer peer, const std::string& status, const std::string& body) {
    // The length counts zero bytes too and tells the client where the body ends, so the same
    // connection can serve another request.
    peer.Write("HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body);
}

TEST_F(Web, ARequestArrivesAsItWasSentAndItsAnswerMayStartTheNext) {
    std::string first;
    Server server([&](Server::Peer peer) {
        // These are the last bytes of the body, so the text read holds the headers and the body
        // together.
        first = peer.ReadUntil("raw\x01");
        Answer(peer, "200 OK", std::string("a\0b", 3));
        // The second request has no body and ends with the blank line after its headers.
        peer.ReadUntil("\r\n\r\n");
        Answer(peer, "500 Internal Server Error", "oops");
    });
    // The explicit length of 5 keeps the leading zero byte, at which a plain C string would end.
    Http::Request request{.url = At(server, "/api"), .post = true, .body = std::string("\0raw\x01", 5)};
    request.headers = {"Content-Type: application/json"};
    Http::Current().Send(request, [&](const HttpReply& reply) {
        EXPECT_EQ(reply.body, std::string("a\0b", 3));
        Http::Current().Send({.url = At(server)}, Tell("second"));
        EXPECT_TRUE(told.empty()) << "never inside Send";
    });
    WaitFor(1);
    EXPECT_EQ(told[0], "second: Finished 500 oops");
    EXPECT_TRUE(first.starts_with("POST /api HTTP/1.1\r\n")) << first;
    EXPECT_NE(first.find("\r\nContent-Type: application/json\r\n"), std::string::npos);
    EXPECT_TRUE(first.ends_with(std::string("\r\n\r\n\0raw\x01", 9)));
}

TEST_F(Web, WhatGoesWrongIsToldApart) {
    // Reads on without ever replying, so the request's own limit of half a second has to end it.
    Server hangs([](Server::Peer peer) {
        while (!peer.Read().empty()) {
        }
    });
    Server cuts([](Server::Peer peer) {
        peer.Read();
        // Promises 100 bytes and sends 4.
        peer.Write("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf");
    });
    Server floods([](Server::Peer peer) {
        peer.Read();
        // No length is announced, so the client learns only while receiving that 1048576 bytes
        // exceed its limit of 1000.
        peer.Write("HTTP/1.1 200 OK\r\n\r\n" + std::string(1 << 20, 'x'));
    });
    int closed = 0;
    {
        // The server lives only until the end of the block; its port number is kept as an address
        // where it no longer listens.
        Server gone([](Server::Peer) {});
        closed = gone.port;
    }
    Http::Current().Send({.url = At(hangs), .overallSeconds = 0.5f}, Tell("hanging"));
    WaitFor(1);
    EXPECT_EQ(told[0], "hanging: Timeout ");
    // Frames are about a millisecond apart, so half a second has room for many more than ten; a
    // call that blocked would leave too few.
    EXPECT_GT(frames, 10) << "the game goes on meanwhile";

    const struct {
        std::string name;
        Http::Request request;
        std::string expected;
    } cases[] = {
        {"cut", {.url = At(cuts)}, "Failed "},
        {"too long", {.url = At(floods), .mostBytes = 1000}, "Failed "},
        {"refused", {.url = "http://127.0.0.1:" + std::to_string(closed)}, "Failed "},
        {"local file", {.url = "file:///etc/hostname"}, "Failed "},
        {"no address", {.url = ""}, "Failed "},
    };
    for (const auto& test : cases) {
        told.clear();
        Http::Current().Send(test.request, Tell(test.name));
        WaitFor(1);
        EXPECT_EQ(told[0], test.name + ": " + test.expected);
    }
}

TEST_F(Web, ALongAnswerStreamsInWithItsProgress) {
    // 20 MiB, so that the answer arrives in several pieces and progress is told more than once.
    const std::string picture(20 << 20, 'p');
    Server server([&](Server::Peer peer) {
        peer.Read();
        Answer(peer, "200 OK", picture);
    });
    std::vector<float> progress;
    std::size_t size = 0;
    Http::Current().Send({.url = At(server), .progress = [&](float part) { progress.push_back(part); }},
                         [&](const HttpReply& reply) {
                             size = reply.body.size();
                             told.push_back("done");
                         });
    WaitFor(1);
    EXPECT_EQ(size, picture.size());
    ASSERT_GT(progress.size(), 1u);
    EXPECT_TRUE(std::is_sorted(progress.begin(), progress.end()));
    EXPECT_EQ(progress.back(), 1);
}

class Asker : public engine::Component {
public:
    void Answered() { ++answers; }
    // Static, so that it can still be read after the component has been destroyed.
    static inline int answers = 0;
};

TEST_F(Web, NobodyIsToldWhoHasGone) {
    Server server([](Server::Peer peer) {
        peer.Read();
        Answer(peer, "200 OK", "");
    });
    Asker& asker = Make("asker").Add<Asker>();
    Http::Current().Send({.url = At(server)}, engine::Bind(&asker, &Asker::Answered));
    // No frame runs between Send and this, so the asker goes before its answer can be delivered.
    asker.Host().Destroy();
    WaitFor(0);
    // Waiting for this one runs frames in which the first answer could still reach the asker.
    Http::Current().Send({.url = At(server)}, Tell("later"));
    WaitFor(1);
    EXPECT_EQ(Asker::answers, 0);
}

TEST(WebLibrary, LooksNamesUpBesideTheGame) {
    // The flag says that libcurl was built to resolve names asynchronously; without it a slow
    // lookup could hold up a frame.
    EXPECT_TRUE(curl_version_info(CURLVERSION_NOW)->features & CURL_VERSION_ASYNCHDNS);
}

}  // namespace http_test
