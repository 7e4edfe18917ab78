/*
 * Plays a TcpSocket against small servers in the same process and checks how a connection opens,
 * carries bytes, ends and fails. The script given to a Server runs beside the test, which
 * meanwhile drives the frames by hand, because answers come through callbacks in later frames and
 * not inside the call. Connect turns that into a plain call with a result, and Until waits for the
 * rest.
 */
#include "engine/net/TcpSocket.h"

#include <future>
#include <optional>

#include "support/FreshWorld.h"
#include "support/Server.h"

namespace socket_test {

using engine::SocketError;
using engine::Sockets;
using engine::TcpSocket;

class Connection : public FreshWorld {
protected:
    // Frames go on until the condition holds.
    bool Until(const std::function<bool()>& condition) {
        using namespace std::chrono;
        // The limit is ten seconds of real time, while a turn gives the runtime 0.02 s after a
        // sleep of about 1 ms, so game time may run ahead. A condition that already holds costs no
        // frame.
        for (const auto end = steady_clock::now() + seconds(10); steady_clock::now() < end;) {
            if (condition()) return true;
            runtime.Frame(0.02f);
            std::this_thread::sleep_for(milliseconds(1));
        }
        return false;
    }
    SocketError Connect(int port, const std::string& address = "127.0.0.1") {
        std::optional<SocketError> result;
        socket.Connect(address, port, [&](SocketError error) { result = error; });
        EXPECT_FALSE(result) << "never inside Connect";
        EXPECT_TRUE(Until([&] { return result.has_value(); }));
        // Without an answer in time this is Other, but the expectation above has failed by then,
        // so a test that wants Other can't pass by waiting.
        return result.value_or(SocketError::Other);
    }
    TcpSocket socket;
};

TEST_F(Connection, CarriesBytesBothWaysAndEnds) {
    std::promise<std::string> heard;
    Server server([&](Server::Peer peer) {
        const std::string first = peer.ReadUntil("ping");
        peer.Write("pong");
        heard.set_value(first + peer.ReadUntil("bye"));
        peer.Write("never read");
    });
    ASSERT_EQ(Connect(server.port), SocketError::None);
    char bytes[16];
    EXPECT_FALSE(socket.Readable());
    EXPECT_EQ(socket.Receive(bytes, sizeof bytes).error, SocketError::WouldBlock);
    // The word goes out in halves and the script waits for the whole before it writes, which is
    // why there was nothing to read above.
    for (const char* part : {"pi", "ng"}) EXPECT_EQ(socket.Send(part, 2).count, 2);
    ASSERT_TRUE(Until([&] { return socket.Available() == 4; }));
    EXPECT_EQ(socket.Receive(bytes, 3).count, 3);
    EXPECT_TRUE(socket.Readable());
    EXPECT_EQ(socket.Receive(bytes + 3, 3).count, 1);
    EXPECT_EQ(std::string(bytes, 4), "pong");

    bool done = false;
    socket.Send("bye", 3);
    socket.Disconnect([&] { done = true; });
    EXPECT_FALSE(socket.IsOpen() || done);
    EXPECT_EQ(socket.Send("x", 1).error, SocketError::Shutdown);
    EXPECT_TRUE(Until([&] { return done; }));
    EXPECT_EQ(heard.get_future().get(), "pingbye") << "the last words arrive";
}

TEST_F(Connection, APeerThatStopsReadingHoldsUpNobody) {
    std::promise<void> end;
    Server server([&](Server::Peer) { end.get_future().wait(); });
    ASSERT_EQ(Connect(server.port), SocketError::None);
    const std::string much(1 << 20, 'x');
    TcpSocket::Result last;
    for (int i = 0; i < 100 && last.error == SocketError::None; ++i) last = socket.Send(much.data(), much.size());
    EXPECT_EQ(last.error, SocketError::WouldBlock);
    end.set_value();
    // The script ends with bytes unread, and TCP answers that with a reset instead of an orderly
    // end. The news takes time, hence the repeated sends.
    EXPECT_TRUE(Until([&] { return socket.Send("x", 1).error == SocketError::Reset; }));
}

TEST_F(Connection, TellsHowItWasLost) {
    Server closes([](Server::Peer) {});
    Server resets([](Server::Peer peer) {
        peer.Read();
        peer.Reset();
    });
    char byte;
    ASSERT_EQ(Connect(closes.port), SocketError::None);
    ASSERT_TRUE(Until([&] { return socket.Readable(); }));
    const auto end = socket.Receive(&byte, 1);
    // An orderly end is readable too: count 0 without an error, where an open connection with
    // nothing to read gives WouldBlock.
    EXPECT_TRUE(end.count == 0 && end.error == SocketError::None);
    ASSERT_EQ(Connect(resets.port), SocketError::None);
    socket.Send("x", 1);
    ASSERT_TRUE(Until([&] { return socket.Readable(); }));
    EXPECT_EQ(socket.Receive(&byte, 1).error, SocketError::Reset);
}

TEST_F(Connection, FailsWithAWord) {
    int closed = 0;
    {
        Server gone([](Server::Peer) {});
        closed = gone.port;
    }
    EXPECT_EQ(Connect(closed), SocketError::Refused);
    EXPECT_EQ(Connect(closed, "no address"), SocketError::Other);
    EXPECT_FALSE(socket.IsOpen());

    socket.Connect("127.0.0.1", closed, [](SocketError) { ADD_FAILURE() << "closed without a word"; });
    socket.Close();
    auto other = std::make_unique<TcpSocket>();
    other->Connect("127.0.0.1", closed, engine::Bind(other.get(), [](SocketError) { ADD_FAILURE() << "gone"; }));
    other.reset();
    // Late answers would come in these frames; Close and the end of the bound socket must both
    // have dropped theirs.
    Pass(0.1f);
}

TEST_F(Connection, FindsHosts) {
    std::vector<std::string> found;
    const auto tell = [&](const std::string& address) { found.push_back(address); };
    Sockets::Current().Lookup("localhost", tell);  // which is often ::1 as well
    EXPECT_TRUE(found.empty());
    ASSERT_TRUE(Until([&] { return found.size() == 1; }));
    // Asked only after the first answer, so the order in found is certain. Names under .invalid
    // are reserved not to resolve, and failure comes as an empty address.
    Sockets::Current().Lookup("nowhere.invalid", tell);
    ASSERT_TRUE(Until([&] { return found.size() == 2; }));
    EXPECT_EQ(found, (std::vector<std::string>{"127.0.0.1", ""}));
    EXPECT_NE(Sockets::OwnAddress(), "127.0.0.1");
}

}  // namespace socket_test
