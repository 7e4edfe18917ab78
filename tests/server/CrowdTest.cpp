/*
 * Crowds a running server with connections that are slow, endless, bulky or simultaneous, and
 * checks who is still answered. The program's own fdatasync takes the place of the system's: disk
 * decides whether a sync passes, blocks or fails, and waitsForDisk counts the calls. So a test can
 * hold the server in one sync, queue requests behind it and let them all go at once. Raw lines
 * send bytes in odd portions, while Ask, Post and LogIn go the ordinary way.
 */
#include <sys/syscall.h>

#include <atomic>
#include <list>

#include "support/GameServerFixture.h"
#include "support/GameWeb.h"
#include "support/RawLine.h"

namespace crowd_test {

using namespace std::chrono_literals;

enum class Disk { Sound, Busy, Broken };
std::atomic<Disk> disk = Disk::Sound;
std::atomic<int> waitsForDisk = 0;

}  // namespace crowd_test

// Stands in for the system's own, by which SQLite waits for the disk.
extern "C" int fdatasync(int file) {
    using namespace crowd_test;
    // Counted before the wait, so that a test sees a sync begin while it is still held up.
    ++waitsForDisk;
    while (disk == Disk::Busy) std::this_thread::sleep_for(1ms);
    // The system call is made directly, since calling fdatasync by its name would end up here
    // again.
    if (disk == Disk::Sound) return static_cast<int>(syscall(SYS_fdatasync, file));
    errno = EIO;
    return -1;
}

namespace crowd_test {

class ServerCrowd : public GameWeb {
protected:
    // This body runs before the member server is destroyed. A sync still held by Busy would
    // otherwise spin on while the server is being taken down.
    ~ServerCrowd() override { disk = Disk::Sound; }

    void SetPatience(std::chrono::milliseconds time) {
        server.Restart([&](server::Options& options) { options.patience = time; });
    }
    std::string Posted(const Json& request) const { return RawLine::Post(cryptor.EncodeText(request.dump())); }
    static std::string Status(RawLine& line) { return line.ReadAll().substr(0, 12); }

    GameServerFixture server;
};

TEST_F(ServerCrowd, NobodyWaitsForWhoeverIsSlow) {
    // Ten minutes are longer than the test should run, so a line is closed to make room and not
    // for being late.
    SetPatience(10min);
    const std::string bundle(32 << 20, 'b'), request = Posted(version);
    server.AddBundle("fen", bundle);
    RawLine download(server.Port()), neighbour(server.Port(), "127.0.0.2");
    download.Write(RawLine::Get("/bundles/1/fen"));
    ASSERT_TRUE(download.Stirs());

    std::list<RawLine> slow;
    // The slow ones stop before the first byte, after ten bytes, or ten bytes short of the end.
    // Three rounds of half a room are more than the room holds.
    for (const std::size_t said : {std::size_t{0}, std::size_t{10}, request.size() - 10}) {
        for (std::size_t i = 0; i < server::Door::room / 2; ++i)
            slow.emplace_back(server.Port()).Write(request.substr(0, said));
        EXPECT_EQ(Ask(version)["is_success"], true) << said;
    }
    EXPECT_TRUE(slow.front().Stirs()) << "it has made room";
    EXPECT_TRUE(download.ReadAll().ends_with(bundle));
    // Opened before the slow ones and silent since, it would be among the first to go if age alone
    // decided.
    neighbour.Write(request);
    EXPECT_EQ(Status(neighbour), "HTTP/1.1 200") << "another address keeps its place";
}

TEST_F(ServerCrowd, TheSlowestReadersMakeRoom) {
    SetPatience(10min);
    const std::string bundle(16 << 20, 'b');
    server.AddBundle("fen", bundle);
    std::list<RawLine> slow;
    const auto download = [&](const char* from) {
        slow.emplace_back(server.Port(), from).Write(RawLine::Get("/bundles/1/fen"));
        ASSERT_TRUE(slow.back().Stirs());
    };
    for (std::size_t i = 1; i < server::Door::room; ++i) download(i % 2 ? "127.0.0.2" : "127.0.0.3");
    RawLine quick(server.Port(), "127.0.0.3");
    quick.Write(RawLine::Get("/bundles/1/fen"));
    std::string taken = quick.Read();
    // Each Ask needs a place in a full room. Reading in between sets quick apart from the others,
    // for whom the test reads nothing.
    for (int i = 0; i < 5; ++i) {
        EXPECT_EQ(Ask(version)["is_success"], true);
        taken += quick.Read();
    }
    EXPECT_TRUE((taken + quick.ReadAll()).ends_with(bundle));
    RawLine neighbour(server.Port(), "127.0.0.2");
    neighbour.Write(Posted(version));
    EXPECT_EQ(Status(neighbour), "HTTP/1.1 200") << "one of those at the same address";
}

TEST_F(ServerCrowd, ADropNowAndThenKeepsNoConnectionOpen) {
    SetPatience(100ms);
    const std::pair<int, std::string> cases[] = {{server.Port(), RawLine::Post(std::string(1000, 'x'))},
                                                 {server.PubPort(), server::Frame{1, std::string(1000, 'x')}.Bytes(1)}};
    for (const auto& [port, bytes] : cases) {
        RawLine line(port);
        // One byte every 10 ms would take about ten seconds for 1000 bytes, a hundred times the
        // patience. Stirs is both the pause and the check whether the server has closed.
        std::size_t sent = 0;
        while (sent < bytes.size() && !line.Stirs(10ms)) line.Write(bytes.substr(sent++, 1));
        EXPECT_LT(sent, bytes.size());
        EXPECT_EQ(line.ReadAll(), "");
    }
}

TEST_F(ServerCrowd, WhatHasNoEndIsNotTakenIn) {
    SetPatience(1s);
    const std::pair<std::string, std::string> cases[] = {
        {"GET /", "a"},
        {"GET / HTTP/1.1\r\n", "Header: again\r\n"},
        {"POST /api HTTP/1.1\r\nContent-Length: 1000000000\r\n\r\n", "a"},
        {"POST /api HTTP/1.1\r\nTransfer-Encoding: chunked\r\n\r\n", "4\r\nmore\r\n"},
        {"POST /api HTTP/1.1\r\nTransfer-Encoding: chunked\r\n\r\n", "0"},
        {"POST /api HTTP/1.1\r\n\r\n", "a"},
    };
    // Copies, because more is doubled until it has at least 32 MiB: a single a becomes 33,554,432
    // of them after 25 rounds. The write has to fail on the way.
    for (auto [beginning, more] : cases) {
        while (more.size() < 32 << 20) more += more;
        RawLine line(server.Port());
        EXPECT_FALSE(line.Write(beginning + more)) << beginning;
    }
    EXPECT_EQ(Ask(version)["is_success"], true);
}

TEST_F(ServerCrowd, ReadsFullBagsButNothingThatTakesLong) {
    const auto many = [](int count, const std::string& one) {  // a # is its number
        std::string all;
        for (int i = 0; i < count; ++i) {
            all += (i ? "," : "") + one;
            // The earlier ones are replaced already, so the last # is the one just added: three
            // times "#":1 becomes "0":1,"1":1,"2":1.
            if (one.find('#') != one.npos) all.replace(all.rfind('#'), 1, std::to_string(i));
        }
        return all;
    };
    const std::string item =
        R"({"ud":#,"c":1,"t":"EQUIPPABLE","id":1113,"lo":"EB","si":1,"n":true,"at":{"AN":1,"AX":2}})";
    // Each value follows "a": in the request, so it can close its own list and go on with more
    // members of the outer object. The second is a single string: its first inner quote is
    // escaped, and its hundred thousand brackets open nothing.
    const std::pair<std::string, int> cases[] = {
        {"[" + many(600, item) + "]," + many(20, R"("#":1)"), 200},
        {R"("\")" + std::string(100'000, '[') + R"(\\")", 200},
        {"[" + many(100'000, "{}") + "]", 500},
        {"{" + many(10'000, R"("#":1)") + "}", 500},
        {"[" + many(20'000, "[]") + "]," + many(100, R"("#":1)"), 500},
    };
    for (const auto& [value, status] : cases)
        EXPECT_EQ(Post(cryptor.EncodeText(R"({"name":"version","a":)" + value + "}")).status, status)
            << value.substr(0, 20);
}

TEST_F(ServerCrowd, ConfirmsOnlyWhatIsOnTheDiskAndWaitsForItOnceForMany) {
    server.Restart([](server::Options& options) { options.waitsForDisk = server::Options().waitsForDisk; });
    const auto login = [&](int player) { return Posted({{"name", "login"}, {"id", std::to_string(player)}}); };
    LogIn("first");

    disk = Disk::Busy;
    waitsForDisk = 0;
    std::list<RawLine> players;
    players.emplace_back(server.Port()).Write(login(0));
    EXPECT_TRUE(Until([] { return waitsForDisk > 0; }));
    EXPECT_FALSE(players.front().Stirs(50ms));
    for (int i = 1; i <= 20; ++i)
        players.emplace_back(server.Port()).Write(i == 10 ? Posted({{"name", "login"}}) : login(i));  // one is refused
    disk = Disk::Sound;
    for (RawLine& player : players) EXPECT_EQ(Status(player), "HTTP/1.1 200");
    // The count was set to 0 after the first login, so these are the syncs for 21 requests
    // together.
    EXPECT_LE(waitsForDisk, 3);
    for (const char* player : {"9", "11"}) EXPECT_FALSE(LogIn(player).created);

    disk = Disk::Broken;
    RawLine unlucky(server.Port());
    unlucky.Write(login(21));
    EXPECT_EQ(Status(unlucky), "HTTP/1.1 500");
    disk = Disk::Sound;
    // The failed login left no account behind, or this one would not be new.
    EXPECT_TRUE(LogIn("21").created);
}

// A game asks one thing after another.
TEST_F(ServerCrowd, WhoeverAsksForMuchAtOnceIsAnsweredOnceInARound) {
    server.Restart([](server::Options& options) { options.waitsForDisk = true; });
    const Player al = LogIn("al"), bo = LogIn("bo");
    const auto win = [](const Player& player, int number) {
        return Json{{"name", "userlog_sync"},
                    {"player_id", player.id},
                    {"player_instance_id", player.session},
                    {"pindex", number},
                    {"added_gold", 1}};
    };
    ASSERT_EQ(Ask(win(al, 1))["is_success"], true);
    disk = Disk::Busy;
    waitsForDisk = 0;
    RawLine before(server.Port()), first(server.Port()), second(server.Port()), again(server.Port()),
        other(server.Port());
    before.Write(Posted({{"name", "login"}, {"id", "cy"}}));
    EXPECT_TRUE(Until([] { return waitsForDisk > 0; }));
    first.Write(Posted(win(al, 2)));
    second.Write(Posted(win(al, 3)));
    again.Write(Posted(win(al, 1)));
    other.Write(Posted(win(bo, 2)));
    disk = Disk::Sound;
    EXPECT_EQ(Status(first), "HTTP/1.1 200");
    EXPECT_EQ(Status(second), "HTTP/1.1 500");
    EXPECT_EQ(Status(again), "HTTP/1.1 500") << "though it was answered before";
    EXPECT_EQ(Status(other), "HTTP/1.1 200");
    EXPECT_EQ(Ask(win(al, 3))["is_success"], true);
}

// The accounts are numbered as they come.
TEST_F(ServerCrowd, LongRequestsTakeTurnsByAddress) {
    server.Restart([](server::Options& options) { options.waitsForDisk = true; });
    const auto login = [&](const char* player) {
        return Posted({{"name", "login"}, {"id", player}, {"more", std::string(10'000, 'x')}});
    };
    disk = Disk::Busy;
    waitsForDisk = 0;
    std::list<RawLine> players;
    players.emplace_back(server.Port()).Write(login("first"));
    EXPECT_TRUE(Until([] { return waitsForDisk > 0; }));
    // Eight wait from one address before two from another arrive. Served in order of arrival,
    // friend would come after all eight.
    for (const char* player : {"0", "1", "2", "3", "4", "5", "6", "7"})
        players.emplace_back(server.Port(), "127.0.0.2").Write(login(player));
    for (const char* player : {"friend", "friend's friend"})
        players.emplace_back(server.Port(), "127.0.0.3").Write(login(player));
    disk = Disk::Sound;
    for (RawLine& player : players) EXPECT_EQ(Status(player), "HTTP/1.1 200");
    // Logging in again gives the id from the first time. By strict turns the order would be 0,
    // friend, 1, friend's friend; the test leaves some slack and asks for friend before 3 and the
    // other before 5.
    EXPECT_LT(LogIn("friend").id, LogIn("3").id);
    EXPECT_LT(LogIn("friend's friend").id, LogIn("5").id);
}

}  // namespace crowd_test
