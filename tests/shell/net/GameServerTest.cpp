/*
 * Tests the game's connection to its server over real local sockets, with the server's side
 * written out by each test. Host runs a talk for every connection, and Guest cuts the bytes of
 * that connection into packets. The talks run beside the test, so what they share is atomic,
 * locked, handed over by a promise, or read only after the Host is gone. Pub sets the player and
 * the address, and Until lets the game run while it waits.
 */
#include "shell/net/GameServer.h"

#include <atomic>
#include <future>
#include <mutex>

#include "account/EgoPlayer.h"
#include "core/EventManager.h"
#include "core/GlobalConfiguration.h"
#include "shell/Chatting.h"
#include "support/FreshWorld.h"
#include "support/Server.h"

namespace game_server_test {

// The server's end of a connection, packet by packet.
class Guest {
public:
    explicit Guest(Server::Peer peer) : _peer(peer) {}
    // Bytes beyond the first whole packet stay in _bytes for the next call. One and a half packets
    // thus give one now, and the half waits for more to be read. A half that is still there when
    // the connection closes is dropped.
    std::string Next() {  // waits; empty once the game has closed
        for (;;) {
            const int length = PacketBase::CheckPacketValid(_bytes);
            if (length > 0) {
                const std::string frame = _bytes.substr(0, length);
                _bytes.erase(0, length);
                return frame;
            }
            const std::string more = _peer.Read();
            if (more.empty()) return "";
            _bytes += more;
        }
    }
    // Returns only when the game closes the connection. Talks also end with it to stay connected,
    // because a talk that returns ends its connection.
    std::vector<std::string> All() {
        std::vector<std::string> frames;
        for (std::string frame = Next(); !frame.empty(); frame = Next()) frames.push_back(frame);
        return frames;
    }
    template <class Message>
    void Tell(const Message& message, std::uint32_t number = 1) {
        _peer.Write(PacketBase::WritePacket(message, number));
    }
    // For bytes that are not one whole packet: parts, several at once, or nonsense.
    void Write(std::string_view bytes) { _peer.Write(bytes); }

private:
    Server::Peer _peer;
    std::string _bytes;
};

// A server that lets the game leave before it ends: it waits for its guests.
class Host {
public:
    // The talk is copied into the server's callback, so a temporary lambda will do, but what it
    // captures by reference must outlive the Host.
    Host(GameServer& game, std::function<void(Guest&)> talk)
        : _game(game), _server([talk](Server::Peer peer) {
              Guest guest(peer);
              talk(guest);
          }) {}
    // This body runs before _server is destroyed. The talks then see the connection close and
    // return; without it, the server would wait for them and the game would never leave.
    ~Host() { _game.Disconnect(true); }
    int Port() const { return _server.port; }

private:
    GameServer& _game;
    Server _server;
};

const LocalizedChatNotify hello{._name = "Al", ._chat = "hi", ._recent = true};

class Pub : public FreshWorld {
protected:
    Pub() {
        EgoPlayer::Instance().SetPlayerId(7);
        GlobalConfiguration::SetLocalization("English");
    }
    void Visit(int port) {
        GlobalConfiguration::Current().GAME_SERVER_URL = "127.0.0.1";
        GlobalConfiguration::Current().GAME_SERVER_PORT = port;
        server.Setup();
        server.Connect();
    }
    // Works only with a talk that sends hello, and shows that the connection carries packets to
    // the game.
    bool UntilHello() {
        return Until([&] { return !server.ChatQueue().empty(); });
    }

    engine::log::Capture log;
    GameServer& server = Make("GameServer").Add<GameServer>();
};

TEST_F(Pub, SignsInAgainWhereItWas) {
    std::mutex mutex;
    std::vector<std::string> heard;
    // Each connection takes two packets, answers with number 5 and ends, which makes the game
    // connect again by itself.
    Host host(server, [&](Guest& guest) {
        for (int i = 0; i < 2; ++i) {
            const std::string frame = guest.Next();
            const std::lock_guard lock(mutex);
            heard.push_back(frame);
        }
        guest.Tell(hello, 5);
    });
    const auto count = [&] {
        const std::lock_guard lock(mutex);
        return heard.size();
    };
    // Nothing is connected yet, and the packet must not turn up later among those heard.
    EXPECT_FALSE(server.Send(ExitPubRequest{7}));
    Visit(host.Port());
    ASSERT_TRUE(Until([&] { return count() == 4; }));
    server.Disconnect(true);
    server.Connect();
    ASSERT_TRUE(Until([&] { return count() == 6; }));
    server.Disconnect(true);

    const LocalizedChatHistoryRequest history{};
    const auto frame = [](const auto& message, int number) { return PacketBase::WritePacket(message, number); };
    // The second login goes on with number 3 and names 5, the last number heard from the server.
    // After Disconnect(true) both start over, so the third login equals the first.
    EXPECT_EQ(heard, (std::vector{frame(LoginRequest{7, 0}, 1), frame(history, 2), frame(LoginRequest{7, 5}, 3),
                                  frame(history, 4), frame(LoginRequest{7, 0}, 1), frame(history, 2)}));
}

TEST_F(Pub, KeepsWhatIsSaid) {
    struct Listener : engine::Target {
        Listener() { EventManager::Instance().AddEventListener(Chatting::RECEIVE_CHAT_MESSAGE, Bind()); }
        engine::Handler<void(CustomEvent&)> Bind() { return engine::Bind(this, &Listener::Hear); }
        void Hear(CustomEvent& event) {
            // The exclamation mark stands for the recent flag, which keeps history and new lines
            // apart in the comparison.
            heard.push_back(event.Get<std::string>("name") + ":" + event.Get<std::string>("message") +
                            (event.Get<bool>("recent") ? "!" : ""));
        }
        std::vector<std::string> heard;
    } listener;

    LocalizedChatHistoryResponse history;
    for (int i = 1; i <= 25; ++i) {
        history._nameList.push_back("Bo");
        history._chatList.push_back(std::to_string(i));
    }
    Host host(server, [&](Guest& guest) {
        guest.Tell(EnterPubAgainNotify{});
        guest.Tell(LocalizedChatNotify{._name = "Yun", ._chat = "annyeong", ._localization = 1});
        guest.Tell(history);
        guest.Tell(hello);
        guest.Tell(LocalizedChatNotify{._name = "Cy", ._chat = "a\n[1EFF00]Al[-]\\n"});
        guest.All();
    });
    Visit(host.Port());
    // 25 lines of history, hello, and the line of Cy. The line of Yun has another localization
    // than this English game and is left out, and the first packet is only logged as unknown.
    ASSERT_TRUE(Until([&] { return listener.heard.size() == 27; }));
    EXPECT_EQ(listener.heard[0], "Bo:1");
    EXPECT_EQ(listener.heard[25], "Al:hi!");
    ASSERT_EQ(server.ChatQueue().size(), 20);
    // The queue keeps the last 20 of 27 lines, so the first seven are gone and it begins with 8.
    EXPECT_EQ(server.ChatQueue()[0], "[1EFF00]Bo[FFFFFF] : 8");
    EXPECT_EQ(server.ChatQueue()[18], "[1EFF00]Al[FFFFFF] : hi");
    // The line break becomes a space, and a colour mark is put behind every bracket that opens and
    // every backslash. The player's own text can therefore not form a mark and pass for another
    // speaker.
    EXPECT_EQ(server.ChatQueue()[19], "[1EFF00]Cy[FFFFFF] : a [[FFFFFF]1EFF00]Al[[FFFFFF]-]\\[FFFFFF]n");
    EXPECT_TRUE(log.Has(engine::log::Level::Warning, "Unknown packet received. type=1202"));
    server.Disconnect(true);
    EXPECT_TRUE(server.ChatQueue().empty());
}

TEST_F(Pub, PacketsComeWholeAndInOrderToThoseWhoAsked) {
    struct Stage : engine::Target {
        NetworkResult Hear(std::uint16_t type, std::string_view frame) {
            if (type != ExitPubNotify::Type) return NetworkResult::NOT_PROCESSED;
            players.push_back(PacketBase::ReadPacket<ExitPubNotify>(frame)._playerId);
            // Thrown after the player is noted, so the test can tell that the packet came and that
            // the error did not stop those behind it.
            if (players.back() == 2) throw std::runtime_error("a player without a hero");
            return NetworkResult::SUCCEEDED;
        }
        std::vector<int> players;
    } stage;
    std::promise<void> half;
    Host host(server, [&](Guest& guest) {
        const auto exit = [](int player) { return PacketBase::WritePacket(ExitPubNotify{player}); };
        // Three packets and the first 12 bytes of a fourth arrive in one write; the rest follows
        // only when the test allows it.
        guest.Write(exit(1) + exit(2) + exit(3) + exit(4).substr(0, 12));
        half.get_future().wait();
        guest.Write(exit(4).substr(12));
        guest.All();
    });
    server.Handlers().Add(engine::Bind(&stage, &Stage::Hear));
    Visit(host.Port());
    ASSERT_TRUE(Until([&] { return stage.players.size() == 3; }));
    // Time for the game to mishandle the half packet: a wrong or early delivery would spoil the
    // list compared at the end.
    Pass(0.2f);
    half.set_value();
    ASSERT_TRUE(Until([&] { return stage.players.size() == 4; }));
    EXPECT_EQ(stage.players, (std::vector{1, 2, 3, 4}));
}

TEST_F(Pub, TroubleEndsInANewConnection) {
    struct Trouble {
        const char* name;
        std::function<void(Guest&)> begin;
    };
    const Trouble troubles[] = {
        {"closes in the middle of a packet", [](Guest& guest) { guest.Write("\x1F\x01"); }},
        {"announces a packet that nobody could take",
         [](Guest& guest) {
             // The zero bytes are added as a string of their own because a literal would be cut
             // off at the first of them.
             guest.Write("\x1F\xF3\x03\x01" + std::string(3, '\0') + "\xFF\xFF...");
             guest.All();
         }},
        {"never answers", [](Guest& guest) { guest.All(); }},
    };
    for (const Trouble& trouble : troubles) {
        std::atomic<int> visits = 0;
        Host host(server, [&](Guest& guest) {
            // Only the first visit has the trouble. Hello comes from the second one on, so hearing
            // it proves a new connection. The end of each Host empties the chat queue, which keeps
            // an earlier hello from counting for the next round.
            if (++visits == 1) return trouble.begin(guest);
            guest.Tell(hello);
            guest.All();
        });
        Visit(host.Port());
        EXPECT_TRUE(UntilHello()) << trouble.name;
    }
}

TEST_F(Pub, AServerThatEndsEveryConnectionFillsNoLog) {
    std::atomic<int> visits = 0;
    // The talk returns at once and so ends every connection just after it was made.
    Host host(server, [&](Guest&) { ++visits; });
    Visit(host.Port());
    ASSERT_TRUE(Until([&] { return visits == 5; }));
    for (const auto level : {engine::log::Level::Warning, engine::log::Level::Error}) EXPECT_LE(log.Count(level), 1);
}

TEST_F(Pub, APeerThatStopsReadingCostsNoMessage) {
    // With 1500 characters of padding each, this comes to more than 22 million characters.
    constexpr int count = 15000;  // more than the network holds back by itself
    std::promise<void> back;
    std::atomic<bool> done = false;
    // One list for each of the first two connections, filled by its own talk and therefore without
    // a lock. They are read only behind the block, where the Host has waited for both talks.
    std::vector<std::string> frames[2];
    {
        std::atomic<int> visits = 0;
        Host host(server, [&](Guest& guest) {
            guest.Tell(hello);
            const int visit = visits++;
            // The first guest reads nothing until the second has come, so the game has to give
            // this connection up. Then it reads what had still arrived.
            if (visit == 0) back.get_future().wait();
            if (visit == 1) back.set_value();
            for (std::string frame = guest.Next(); !frame.empty(); frame = guest.Next()) {
                if (visit < 2) frames[visit].push_back(frame);
                // The last number is 15004: the chats, plus a login and a request for the history
                // on each of the two connections.
                done = PacketBase::PacketNo(frame) == count + 4;
            }
        });
        Visit(host.Port());
        ASSERT_TRUE(UntilHello());
        const std::string padding(1500, '.');
        // Sending must succeed even while the peer does not read, so the game has to keep what the
        // network does not take.
        for (int i = 0; i < count; ++i) ASSERT_TRUE(server.Send(LocalizedChatRequest{std::to_string(i), padding}));
        EXPECT_TRUE(Until([&] { return done.load(); }));
    }
    EXPECT_FALSE(frames[1].empty());
    std::uint32_t number = 0;
    int chats = 0;
    for (const auto& connection : frames) {
        for (const std::string& frame : connection) {
            // The numbers run on from the first connection into the second: a lost packet would
            // leave a gap, and one received twice would repeat a number.
            EXPECT_EQ(PacketBase::PacketNo(frame), ++number);
            if (PacketBase::PacketType(frame) != LocalizedChatRequest::Type) continue;
            EXPECT_EQ(PacketBase::ReadPacket<LocalizedChatRequest>(frame)._name, std::to_string(chats++));
        }
    }
    EXPECT_EQ(chats, count);
}

TEST_F(Pub, AsksFromTimeToTimeWhetherTheServerLives) {
    std::atomic<int> visits = 0;
    std::promise<std::string> heard;
    Host host(server, [&](Guest& guest) {
        guest.Tell(hello);
        if (++visits == 1) {
            // Skips the login and the request for the history, so the next packet is the third.
            guest.Next();
            guest.Next();
            heard.set_value(guest.Next());
            guest.Tell(KeepAliveResponse{});  // and nothing more
        }
        guest.All();
    });
    bool answered = false;
    server.Handlers().Add([&](std::uint16_t type) {
        answered |= type == KeepAliveResponse::Type;
        // Lets the packet go on to the other handlers, as this one only watches.
        return NetworkResult::CONTINUE_PROCESS;
    });
    Visit(host.Port());
    ASSERT_TRUE(UntilHello());
    Pass(30.5f);
    EXPECT_EQ(heard.get_future().get(), PacketBase::WritePacket(KeepAliveRequest{7}, 3));
    ASSERT_TRUE(Until([&] { return answered; }));
    // The answer above was the server's last word. After this silence the game must take it for
    // dead and connect again, although the socket is still open.
    Pass(41);
    EXPECT_TRUE(Until([&] { return visits == 2; }));
}

TEST_F(Pub, CanBeLeftAndEnteredAtAnyTime) {
    int nobody = 0;
    {
        // Takes a free port and gives it back at the end of the block, so that nobody listens
        // there.
        Server gone([](Server::Peer) {});
        nobody = gone.port;
    }
    Host host(server, [&](Guest& guest) {
        guest.Tell(hello);
        guest.All();
    });
    Visit(nobody);
    ASSERT_TRUE(Until([&] { return log.Count(engine::log::Level::Warning) == 1; }));  // there is no connection
    // Called while the first address is still being tried; the new one has to replace it.
    Visit(host.Port());
    ASSERT_TRUE(UntilHello());
}

class Traveller final : public NetworkBase {
public:
    using NetworkBase::Setup;
    std::string network = "10.0.0.1";
    int arrivals = 0;

private:
    void OnConnected() override { ++arrivals; }
    void OnPacket(std::uint16_t, std::string_view) override {}
    // Lets a test move the device to another network by changing a string.
    std::string GetLocalIPAddress() const override { return network; }
};

TEST_F(Pub, FollowsTheDeviceIntoAnotherNetwork) {
    auto& traveller = Make("Traveller").Add<Traveller>();
    // A plain Server, as Host works only with a GameServer. The test therefore has to disconnect
    // by itself at the end, before this server waits for its reader.
    Server host([](Server::Peer peer) {
        while (!peer.Read().empty()) {
        }
    });
    traveller.Setup("Traveller", "127.0.0.1", host.port);
    traveller.Connect();
    EXPECT_TRUE(Until([&] { return traveller.arrivals == 1; }));
    Pass(5);
    // Having no address for a moment is no reason to leave a connection that works; only a
    // different address leads to a new one.
    traveller.network = "";
    Pass(0.2f);
    EXPECT_TRUE(traveller.IsConnected());
    traveller.network = "10.0.0.2";
    EXPECT_TRUE(Until([&] { return traveller.arrivals == 2; }));

    traveller.Pause();
    Pass(10);
    EXPECT_FALSE(traveller.IsConnected());
    traveller.Resume();
    EXPECT_TRUE(Until([&] { return traveller.arrivals == 3; }));
    traveller.Disconnect(true);
}

}  // namespace game_server_test
