/*
 * Runs a NetworkManager against small servers on this machine and checks the order, numbering and
 * repetition of its requests. The tests turn frames until a condition holds, while callbacks fill
 * replies and the listeners fill events. An answer ends in the callback or, when the manager gives
 * up for now, in an event, which Resend needs to set the waiting queue going again. Requests()
 * lists arrivals as name and packet number, so the same pair twice means a repeat.
 */
#include "shell/net/NetworkManager.h"

#include <fmt/format.h>

#include <chrono>
#include <thread>

#include "core/EventManager.h"
#include "support/FreshWorld.h"
#include "support/RestServer.h"

namespace network_manager_test {

using engine::log::Level;
using Reply = RestServer::Reply;
using Requests = std::vector<std::string>;

class Network : public FreshWorld {
protected:
    Network() {
        for (const char* type :
             {NetworkManager::HTTP_SEND_ERROR, NetworkManager::HTTP_SEND_TIME_OUT, NetworkManager::RESTSERVER_EXITING})
            EventManager::Instance().AddEventListener(type, [this](CustomEvent& event) { events.push_back(event); });
    }
    // The limit is 20 seconds of real time, while each frame moves the game by 0.02 seconds. When
    // it runs out the expectation fails, but the test goes on.
    void PlayUntil(const std::function<bool()>& done) {
        using namespace std::chrono;
        const auto end = steady_clock::now() + seconds(20);
        while (!done() && steady_clock::now() < end) {
            runtime.Frame(0.02f);
            std::this_thread::sleep_for(microseconds(200));
        }
        EXPECT_TRUE(done());
    }
    // For what must not happen.
    void PlayOn() {
        // Makes 5 seconds of play in at least 50 milliseconds of real time, in which a wrong
        // repeat or a second event could show up.
        for (int i = 0; i < 50; ++i) {
            runtime.Frame(0.1f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    // The name is copied because the callback outlives this call. Returning nothing accepts the
    // answer; a callback that returns false gets the request sent again.
    NetworkManager::OnSendFinishedDelegate Note(std::string name) {
        return [this, name](const Json& reply) { replies.push_back(name + " " + reply.dump()); };
    }

    engine::log::Capture log;
    NetworkManager& network = Make("NetworkManager").Add<NetworkManager>();
    std::vector<std::string> replies;
    std::vector<CustomEvent> events;
};

TEST_F(Network, SpeaksAsTheServerExpects) {
    // Set before Add, as the manager of the fixture was made without them; hence a second one.
    engine::Settings::Current().Set("rest_cipher_key", "AAECAwQFBgcICQoLDA0ODw==");
    engine::Settings::Current().Set("rest_cipher_iv", "EBESExQVFhcYGRobHB0eHw==");
    auto& keyed = Make("Another").Add<NetworkManager>();
    std::string sent;
    // One read may bring only a part, so it goes on until the blank line and 64 more bytes are
    // there, the 128 hex digits expected below.
    Server server([&](Server::Peer peer) {
        while (sent.find("\r\n\r\n") == sent.npos || sent.size() < sent.find("\r\n\r\n") + 4 + 64) sent += peer.Read();
        peer.Write("HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n");
    });
    keyed.SetApiServerUrl("http://127.0.0.1:" + std::to_string(server.port) + "/api");
    keyed.SendApi({{"name", "version"}, {"version", "1.6.13"}}, Note("answered"), {.retry = false});
    PlayUntil([&] { return !replies.empty(); });

    EXPECT_TRUE(sent.starts_with("POST /api HTTP/1.1\r\n"));
    EXPECT_NE(sent.find("\r\nContent-Type: application/json\r\n"), sent.npos);
    std::string hex;
    // Unsigned, or a byte above 7f would be printed as a negative number.
    for (const unsigned char c : sent.substr(sent.find("\r\n\r\n") + 4)) hex += fmt::format("{:02x}", c);
    EXPECT_EQ(hex,
              "507b455993b9d684031cba339f55743c8ccd36317cef9ed01351787332306de9"
              "812b4fa9903dcbfca653645bb4ee1c4047f6b04fbe64dc33434ef8fb6813aa88");
}

TEST_F(Network, EachRequestWaitsForTheAnswerToTheOneBefore) {
    std::atomic<bool> answered = true;
    RestServer server([&](const Json&) {
        // exchange reads the old value and marks a request as open in one step. A buy that came
        // before the callback of sell would find false here.
        EXPECT_TRUE(answered.exchange(false)) << "two at once";
        return Reply{};
    });
    network.SetApiServerUrl(server.Url());
    for (const char* name : {"sell", "buy", "wear"}) {
        network.SendApi({{"name", name}}, [&, name](const Json&) {
            replies.push_back(name);
            answered = true;
        });
    }
    PlayUntil([&] { return replies.size() == 3; });
    EXPECT_EQ(server.Requests(), (Requests{"sell 1", "buy 2", "wear 3"}));
    EXPECT_EQ(replies, (Requests{"sell", "buy", "wear"}));
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(Network, OnlyAYesOrANoEndsARequest) {
    // Ends as 1001 arrays, one inside the other: valid JSON, but too deep to be accepted.
    Json deep = Json::array();
    for (int i = 0; i < 1000; ++i) deep = Json::array({std::move(deep)});
    const struct {
        Reply first;
        // How often the server must see the request: once if the answer is an object with
        // is_success, true or false, and twice if it is lost, broken, nested too deep or lacks
        // that key.
        int sends;
    } cases[] = {
        {{.json = {{"is_success", false}}}, 1},
        {{.json = {{"is_success", true}, {"multi_device", false}, {"blacklist_code", "1"}}}, 1},
        {{.lost = true}, 2},
        {{.status = 500}, 2},
        {{.garbled = true}, 2},
        {{.json = Json::array({1})}, 2},
        {{.json = Json::object()}, 2},
        {{.json = {{"is_success", true}, {"mails", deep}}}, 2},
    };
    std::atomic<std::size_t> at = 0;
    std::atomic<int> sends = 0;
    // Only the first send of a case gets the odd answer; the second gets a plain Reply, which ends
    // the request.
    RestServer server([&](const Json&) { return ++sends == 1 ? cases[at].first : Reply{}; });
    network.SetApiServerUrl(server.Url());
    for (const bool background : {false, true}) {
        for (at = 0; at < std::size(cases); ++at) {
            sends = 0;
            replies.clear();
            network.SendApi({{"name", "ask"}}, Note("heard"), {.background = background});
            PlayUntil([&] { return !network.HasRequests(); });
            EXPECT_EQ(sends, cases[at].sends) << at;
            EXPECT_EQ(replies, Requests{"heard " + (sends == 1 ? cases[at].first : Reply{}).json.dump()}) << at;
        }
    }
    EXPECT_TRUE(events.empty());
    EXPECT_FALSE(log.Has(Level::Error, "reqPacketIndex"));
}

TEST_F(Network, AskAgainTwiceBeforeThePlayerIsAsked) {
    std::atomic<int> lost = 2;
    // True for 2 and 1, so the first two sends are lost and the third is answered.
    RestServer server([&](const Json&) { return Reply{.lost = lost-- > 0}; });
    network.SetApiServerUrl(server.Url());
    network.SendApi({{"name", "buy"}}, Note("bought"));
    PlayUntil([&] { return !replies.empty(); });
    EXPECT_EQ(server.Requests(), (Requests{"buy 1", "buy 1", "buy 1"}));
    EXPECT_TRUE(events.empty());

    lost = 3;
    network.SendApi({{"name", "sell"}}, Note("sold"));
    network.SendApi({{"name", "wear"}}, Note("worn"));
    PlayUntil([&] { return !events.empty(); });
    PlayOn();
    EXPECT_EQ(server.Requests().size(), 6u) << "the queue waits for the player";
    EXPECT_EQ(events[0].Type(), "HTTP_SEND_ERROR");

    network.Resend(events[0]);
    network.Resend(events[0]);  // two taps on the button
    PlayUntil([&] { return replies.size() == 3; });
    PlayOn();
    EXPECT_EQ(events.size(), 1u);
    // Behind the three buys stand the three lost sells, one more for both taps together, and then
    // wear.
    const Requests all = server.Requests();
    EXPECT_EQ(Requests(all.begin() + 3, all.end()), (Requests{"sell 2", "sell 2", "sell 2", "sell 2", "wear 3"}));
}

TEST_F(Network, WithoutRetriesAFailureIsOneMoreAnswer) {
    RestServer server([&](const Json& request) { return Reply{.lost = request["name"] == "log"}; });
    network.SetApiServerUrl(server.Url());
    network.SendApi({{"name", "log"}}, Note("logged"), {.background = true, .retry = false});
    network.SendApi({{"name", "next"}}, Note("next"));
    PlayUntil([&] { return replies.size() == 2; });
    EXPECT_EQ(replies[0], R"(logged {"timeout":true})");
    EXPECT_EQ(server.Requests(), (Requests{"log 1", "next 2"}));
    // log got no answer, so the manager still expects number 1 when 2 goes out. It logs the
    // mismatch, but next is sent and answered all the same.
    EXPECT_TRUE(log.Has(Level::Error, "reqPacketIndex(2) != _nextPacketIndex(1)"));
}

TEST_F(Network, ARequestThatIsRefusedIsOfferedAgainButNotForEver) {
    RestServer server([&](const Json&) { return Reply{}; });
    network.SetApiServerUrl(server.Url());
    bool accepted = false;
    // Returning false refuses an answer that arrived in good order. accepted is captured by
    // reference, so the test can change it between two sends.
    network.SendApi({{"name", "log"}}, [&](const Json&) { return accepted; }, {.background = true});
    PlayUntil([&] { return server.Requests().size() == 1; });
    Pass(0.5f);
    EXPECT_EQ(server.Requests().size(), 1u) << "there is a pause";
    PlayUntil([&] { return !events.empty(); });
    EXPECT_EQ(server.Requests(), (Requests{"log 1", "log 1", "log 1"}));

    accepted = true;
    network.Resend(events[0]);
    network.SendApi({{"name", "next"}}, Note("next"));
    PlayUntil([&] { return !replies.empty(); });
    EXPECT_EQ(server.Requests().back(), "next 2");
}

TEST_F(Network, AServerThatGoesDownHoldsAllRequests) {
    std::atomic<bool> exiting = true;
    // is_success is true, so exiting alone keeps the answer from the callback.
    RestServer server([&](const Json&) { return Reply{.json = {{"is_success", true}, {"exiting", exiting.load()}}}; });
    network.SetApiServerUrl(server.Url());
    network.SendApi({{"name", "buy"}}, Note("bought"));
    network.SendApi({{"name", "next"}}, Note("next"));
    PlayUntil([&] { return !events.empty(); });
    PlayOn();
    EXPECT_TRUE(replies.empty());
    EXPECT_EQ(events[0].Type(), "RESTSERVER_EXITING");

    exiting = false;
    network.Resend(events[0]);
    PlayUntil([&] { return replies.size() == 2; });
    EXPECT_EQ(server.Requests(), (Requests{"buy 1", "buy 1", "next 2"}));
}

TEST_F(Network, ACallbackThatFailsHoldsUpNothing) {
    RestServer server([&](const Json&) { return Reply{}; });
    network.SetApiServerUrl(server.Url());
    // at throws, for the answer has no price. Unlike a returned false, this ends the request: buy
    // is seen once.
    network.SendApi({{"name", "buy"}}, [](const Json& reply) { return reply.at("price") == 1; });
    network.SendApi({{"name", "next"}}, Note("next"));
    PlayUntil([&] { return !replies.empty(); });
    EXPECT_EQ(server.Requests(), (Requests{"buy 1", "next 2"}));
}

TEST_F(Network, PlainRequestsGoBesideTheQueue) {
    std::atomic<int> result = 0;
    std::string asked;
    Server server([&](Server::Peer peer) {
        asked = peer.ReadUntil("}");
        peer.Write("HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n{\"result\": " + std::to_string(result) +
                   ", \"errorCode\": 7, \"errorMessage\": \"full\"}");
    });
    const std::string url = "http://127.0.0.1:" + std::to_string(server.port) + "/plain";
    // The first answer has result 0, which is logged and raised as an event; with result 1 the
    // same request, sent again by Resend, reaches its callback.
    network.SendHTTP(url, {{"a", 1}}, Note("posted"));
    PlayUntil([&] { return !events.empty(); });
    EXPECT_TRUE(log.Has(Level::Error, "errorCode=7, errorMessage=full"));
    result = 1;
    network.Resend(events[0]);
    PlayUntil([&] { return !replies.empty(); });
    EXPECT_TRUE(asked.starts_with("POST /plain ") && asked.ends_with("\r\n\r\n{\"a\":1}")) << asked;

    // With false as the last argument a failure goes to the callback as a null Json.
    network.SendHTTP("http://127.0.0.1:1/", Note("nothing"), false);
    PlayUntil([&] { return replies.size() == 2; });
    EXPECT_EQ(replies[1], "nothing null");
}

TEST_F(Network, WithoutItsKeyTheGameSaysSoAndEnds) {
    // The key is checked as the component is added, so the game ends without a single frame.
    engine::Settings::Current().Set("rest_cipher_key", "too short");
    Make("Another").Add<NetworkManager>();
    EXPECT_TRUE(runtime.Quitting());
    EXPECT_EQ(log.Count(Level::Error), 1);
}

}  // namespace network_manager_test
