/*
 * Lets two games talk through one server and checks that their chat survives pauses and stops of
 * that server. The fixture forks: the child plays Bo, who answers each of three texts once he has
 * heard it from Al, and the parent plays Al and runs the test. An answer from Bo therefore proves
 * the way in both directions. The texts must be said in the order one, two, three, since Bo waits
 * for them in turn.
 */
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "account/EgoPlayer.h"
#include "core/GlobalConfiguration.h"
#include "engine/Clock.h"
#include "shell/net/GameServer.h"
#include "support/FreshWorld.h"
#include "support/GameServerFixture.h"

namespace two_players_test {

class TwoPlayers : public FreshWorld {
protected:
    TwoPlayers() {
        int ends[2];
        EXPECT_EQ(pipe(ends), 0);
        // The fork comes before the server is made, so the child holds no copy of it. The port is
        // known only afterwards and reaches the child through the pipe.
        bo = fork();
        if (bo == 0) {
            int port = 0;
            if (read(ends[0], &port, sizeof port) == sizeof port) RepeatWhatAlSays(port);
            // Leaves without running the destructors and the rest of the test program, which
            // belong to the parent.
            _exit(1);
        }
        server.emplace();
        server->AddPlayer(7, "Al");
        server->AddPlayer(8, "Bo");
        const int port = server->PubPort();
        EXPECT_EQ(write(ends[1], &port, sizeof port), sizeof port);
        for (const int end : ends) close(end);
        Visit(7, port);
    }
    ~TwoPlayers() override {
        // Bo never ends by himself. Waiting for him afterwards keeps a dead process from staying
        // behind.
        kill(bo, SIGKILL);
        waitpid(bo, nullptr, 0);
    }

    void Visit(int player, int port) {
        EgoPlayer::Instance().SetPlayerId(player);
        GlobalConfiguration::SetLocalization("English");
        GlobalConfiguration::Current().GAME_SERVER_URL = "127.0.0.1";
        GlobalConfiguration::Current().GAME_SERVER_PORT = port;
        pub.Setup();
        pub.Connect();
    }
    // Compares whole lines as the chat queue holds them, colour marks included.
    bool Hears(const std::string& name, const std::string& text) {
        const auto& lines = pub.ChatQueue();
        return std::find(lines.begin(), lines.end(), "[1EFF00]" + name + "[FFFFFF] : " + text) != lines.end();
    }
    // False while the text cannot be sent, so callers repeat it by Until.
    bool Say(const std::string& text) { return pub.Send(LocalizedChatRequest{._chat = text}); }

    // The other player, in a game of its own: a process beside this one.
    void RepeatWhatAlSays(int port) {
        // The kernel ends the child when its parent dies, even if the destructor of the fixture
        // never runs.
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        Visit(8, port);
        for (const char* text : {"one", "two", "three"}) {
            // Until gives up after a while, but Bo has to outlast a long stop of the server, so he
            // starts waiting again.
            while (!Until([&] { return Hears("Al", text); })) {
            }
            Until([&] { return Say(text); });
        }
        while (true) Until([] { return false; });
    }

    engine::log::Capture log;
    pid_t bo;
    std::optional<GameServerFixture> server;
    // Made before the constructor's body runs, hence before the fork: each process goes on with
    // its own copy.
    GameServer& pub = Make("GameServer").Add<GameServer>();
};

TEST_F(TwoPlayers, HearEachOtherWhateverHappensToTheServer) {
    ASSERT_TRUE(Until([&] { return Say("one"); }));
    ASSERT_TRUE(Until([&] { return Hears("Bo", "one"); }));

    pub.Pause();
    pub.Resume();
    ASSERT_TRUE(Until([&] { return Say("two"); }));
    ASSERT_TRUE(Until([&] { return Hears("Bo", "two"); }));
    // Two texts from Al and two answers from Bo; lines sent again after the pause must not be
    // added a second time.
    EXPECT_EQ(pub.ChatQueue().size(), 4) << "nothing is shown twice";

    server->Stop();
    EXPECT_TRUE(Until([&] { return !pub.IsConnected(); }));
    EXPECT_FALSE(Say("three"));
    Pass(12);
    server->Start();
    ASSERT_TRUE(Until([&] { return Say("three"); }));
    EXPECT_TRUE(Until([&] { return Hears("Bo", "three"); }));
}

TEST_F(TwoPlayers, MeetWhenTheServerIsBackThatOneFoundAway) {
    pub.Disconnect(true);
    server->Stop();
    // Only the difference counts, as the disconnecting above may have left warnings of its own.
    const int before = log.Count(engine::log::Level::Warning);
    pub.Connect();
    const double end = engine::Clock::Current().RealNow() + 30;  // enough for some attempts
    ASSERT_TRUE(Until([&] { return engine::Clock::Current().RealNow() > end; }, 0.1f));
    EXPECT_FALSE(pub.IsConnected());
    EXPECT_EQ(log.Count(engine::log::Level::Warning), before + 1) << "one line for all attempts";
    server->Start();
    ASSERT_TRUE(Until([&] { return Say("one"); }));
    EXPECT_TRUE(Until([&] { return Hears("Bo", "one"); }));
}

}  // namespace two_players_test
