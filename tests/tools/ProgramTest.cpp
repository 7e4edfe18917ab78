/*
 * Starts the built game as a process of its own, from shell scripts in a folder made for the test,
 * and judges it by its exit status, its log and the files it leaves, above all the accounts in the
 * server's database. A test writes a touch script with Write, hands it to the game through Shell,
 * and reads the results with Log, Has or a query. Each Shell call begins a new log, whereas the
 * data folders stay from one call to the next. LastWords, at the end, works within the test's
 * process instead and checks how the last requests are sent.
 */
#include <sys/wait.h>

#include "account/log/UserlogManager.h"
#include "engine/files/Resources.h"
#include "server/Database.h"
#include "shell/SceneManagerGame.h"
#include "support/FreshWorld.h"
#include "support/GameServerFixture.h"
#include "support/Server.h"
#include "support/SignedIn.h"

namespace {

// The whole program, started by somebody who stands in a folder of their own.
class WholeProgram : public FreshWorld {
protected:
    WholeProgram() {
        // The game lies beside the test's own program, which /proc/self/exe points to.
        create_symlink(std::filesystem::read_symlink("/proc/self/exe").replace_filename("harrowfen"),
                       folder.path / "game");
        create_symlink(PROJECT_ROOT "/tests/play", folder.path / "play");
        // The Server is a temporary: it is given a port and is gone at the end of the statement,
        // which leaves a port that nobody listens on.
        UsePort(Server([](Server::Peer) {}).port);  // a free one: somebody may have started a server by hand
    }
    // ./game is the game; $WINDOW before it gives it a window that nobody sees. All that is printed goes to "log".
    int Shell(const std::string& lines) {
        // The folder travels in the environment, so its path needs no quoting inside the script.
        // With set -e, the first plain command that fails ends the script and its status is
        // returned, so a test that expects 0 also checks the steps before the last.
        setenv("FOLDER", folder.path.c_str(), true);
        const std::string all =
            "set -e; cd \"$FOLDER\"; exec >log 2>&1; WINDOW='env DISPLAY=:0 SDL_VIDEODRIVER=offscreen';"
            "export SDL_AUDIODRIVER=dummy XDG_DATA_HOME=\"$PWD/home\" HARROWFEN_SETTINGS=settings;" +
            lines;
        return WEXITSTATUS(std::system(all.c_str()));
    }
    // Plays on a desktop of its own, which goes once the picture "won" has been taken. The game's server ends a moment
    // after the game.
    static std::string UntilTheDesktopGoes(const std::string& options) {
        // DESKTOP is kept since $! changes to the game once that is started. Xvfb writes the
        // number of its display to descriptor 3, which is the file "display". The kill -0 ends the
        // waiting if the game has died, and wait passes a failing status on. SQLite removes the
        // -wal file when the last connection closes, so its absence tells that the server is done.
        return "Xvfb -displayfd 3 3>display & DESKTOP=$!; until [ -s display ]; do sleep 0.05; done;"
               "DISPLAY=:$(cat display) ./game --data a " +
               options +
               " & until grep -q won.png log || ! kill -0 $!; do sleep 0.05; done; kill $DESKTOP; wait $!;"
               "while [ -e a/server/accounts.db-wal ]; do sleep 0.05; done";
    }
    void Write(const std::string& name, const std::string& text) { engine::WriteFile(folder.path / name, text); }
    void UsePort(int port) { Write("settings", Json{{"entry_port_asia_pacific", port}}.dump()); }
    std::string Log() const { return engine::ReadFile(folder.path / "log"); }
    bool Has(const std::string& name) const { return exists(folder.path / name); }

    const Folder folder;
};

TEST_F(WholeProgram, NamesWhatItCannotRead) {
    // A missing value is told by the option's own name, a bad one by the value.
    const std::pair<std::string, std::string> cases[] = {{"--offscren", "--offscren"},      {"--size 0x720", "0x720"},
                                                         {"--size 640x480x2", "640x480x2"}, {"--size big", "big"},
                                                         {"--stage 1101", "1101"},          {"--data", "--data"}};
    for (const auto& [options, named] : cases) {
        EXPECT_EQ(Shell("./game --headless " + options), 2) << options;
        EXPECT_NE(Log().find('"' + named + '"'), std::string::npos) << Log();
    }
}

TEST_F(WholeProgram, PlaysItsShortRunWhereNobodyCouldSeeAWindow) {
    // Neither display variable is set here; below, both are set but lead nowhere. A game that
    // hangs is ended by timeout with 124, and so fails the check as well.
    EXPECT_EQ(Shell("env -u DISPLAY -u WAYLAND_DISPLAY timeout 100 ./game --size 320x180"), 0) << Log();
    EXPECT_TRUE(Has("pictures/05-title.png"));
    EXPECT_FALSE(Has("home")) << "nothing is kept";

    const std::string gone = "DISPLAY=:987 WAYLAND_DISPLAY=gone timeout 100 ./game --size 320x180 --data kept";
    for (int run = 1; run <= 2; ++run) EXPECT_EQ(Shell(gone), 0) << run << Log();
    EXPECT_TRUE(Has("kept/server/accounts.db"));

    EXPECT_EQ(Shell(gone + " --start Prefab/Showroom"), 0) << Log();
    EXPECT_TRUE(Has("pictures/start.png"));
}

TEST_F(WholeProgram, KeepsItsDataAtHomeUnlessItIsToldWhere) {
    Write("quit", "quit\n");
    // The XDG rules ask for an absolute path, so the relative one is passed over for .local/share
    // under HOME.
    EXPECT_EQ(Shell("XDG_DATA_HOME=here HOME=$PWD/me $WINDOW ./game --size 160x90 --touches quit"), 0) << Log();
    EXPECT_TRUE(Has("me/.local/share/harrowfen/server/accounts.db")) << "a relative place is none";

    Write("play",
          "await AlertPopup(Clone)\nwait 0.5\ntap AlertPopup(Clone)/Background/ConfirmButton\n"
          "await MenuSelectPopup(Clone)\nquit\n");
    EXPECT_EQ(Shell("env -u XDG_DATA_HOME -u HOME $WINDOW ./game --size 160x90 --touches play"), 0) << Log();
    EXPECT_NE(Log().find("all is forgotten"), std::string::npos) << Log();
}

TEST_F(WholeProgram, KeepsWhatWasWonWhenItIsToldToEnd) {
    ASSERT_EQ(Shell("./game --headless --data new --touches play/first_level.touches"), 0) << Log();
    std::string win = "await LoginUI(Clone)/SignOutButton\nwait 1\ntap 640 300\nawait StageInstance(Clone)\nwait 6\n";
    win += "key Return\nwait 0.3\ntype /cu 2101\nkey Return\nwait 1\n";
    for (int blows = 0; blows < 12; ++blows) win += "tap 400 250\nwait 1.5\n";
    Write("quit", win + "quit\n");
    Write("stay", win + "picture won\nawait TheEnd\n");
    const std::string game =
        R"(./game --headless --test --stage '{"spotId": 1101, "levelId": 10}' --data a --touches )";
    const auto told = [&](const std::string& signal) {  // as a terminal does it: to the server as well
        // setsid gives the game a process group of its own, whose number is $!, and the minus
        // before it sends the signal to the whole group, though not to this shell. The bare wait
        // at the end returns 0 whatever became of the game, which the run with KILL needs.
        return "setsid " + game + "stay & until grep -q won.png log || ! kill -0 $!; do sleep 0.05; done; kill -" +
               signal + " -$!; wait";
    };
    const auto experienceAfter = [&](const std::string& end) {
        // Each end starts from a fresh copy of the same account, so the experience can be
        // compared.
        EXPECT_EQ(Shell("rm -rf a; cp -r new a; " + end), 0) << Log();
        server::Database file(folder.path / "a/server/accounts.db");
        return file.Run("SELECT state ->> '$.player_info.exp' FROM accounts").Number(0);
    };
    // KILL can't be caught, so this is what reaches the accounts without any work at the end. The
    // other ends must come out higher.
    const auto withoutLog = experienceAfter(told("KILL"));
    for (const std::string& end : {game + "quit", told("INT"), told("TERM")})
        EXPECT_GT(experienceAfter(end), withoutLog) << end << Log();
}

TEST_F(WholeProgram, CountsTheLastBlowThoughSomebodyStillFalls) {
    ASSERT_EQ(Shell("./game --headless --data a --touches play/first_level.touches"), 0) << Log();
    const std::string start =
        "await LoginUI(Clone)/SignOutButton\nwait 1\ntap 640 300\nawait StageInstance(Clone)\nwait 6\n";
    const auto enter = [](const std::string& command) {
        return "key Return\nwait 0.3\ntype " + command + "\nkey Return\n";
    };
    // The game takes no key while it waits for an answer: the quest's is awaited as that run ends.
    Write("quest", start + enter("/addsubquest 3005") + "quit\n");
    Write("blow", start + enter("/cu 2103") + "wait 1\ntap 400 250\nwait 3\n" + enter("/pwk") + "wait 0.1\nquit\n");
    const std::string game =
        R"(./game --headless --test --stage '{"spotId": 1101, "levelId": 10}' --data a --touches )";
    // Both runs use the same data: the second finds the quest that the first has added to the
    // account.
    for (const char* run : {"quest", "blow"}) EXPECT_EQ(Shell(game + run), 0) << Log();
    server::Database file(folder.path / "a/server/accounts.db");
    const char* count =
        "SELECT value ->> '$.objectives.progresses[0].count' FROM accounts, "
        "json_each(state, '$.quest_info.ongoing_quests') WHERE value ->> 'id' = 3005";
    EXPECT_EQ(file.Run(count).Number(0), 1) << Log();
}

TEST_F(WholeProgram, KeepsWhatWasWonWhenTheDesktopGoes) {
    if (Shell("command -v Xvfb") != 0) GTEST_SKIP() << "there is no Xvfb here";
    const std::string start = engine::ReadFile(PROJECT_ROOT "/tests/play/start.touches");
    Write("stay", start.substr(0, start.find("picture 05-title")) +
                      "key Return\nwait 0.3\ntype /testset 1101\nkey Return\nwait 2\npicture won\nawait TheEnd\n");
    EXPECT_EQ(Shell(UntilTheDesktopGoes("--test --size 160x90 --touches stay")), 0) << Log();
    // The last of the set hadn't been told yet.
    server::Database file(folder.path / "a/server/accounts.db");
    const char* lastItem =
        "SELECT COUNT(*) FROM accounts, json_each(state, '$.inventory_info') WHERE value ->> 'id' = 2312";
    EXPECT_EQ(file.Run(lastItem).Number(0), 1) << Log();
}

TEST_F(WholeProgram, KeepsTheMapEditorsWorkWhenTheDesktopGoes) {
    if (Shell("command -v Xvfb") != 0) GTEST_SKIP() << "there is no Xvfb here";
    const std::string editor = "UI Root/MapEditorUI/";
    const auto choose = [&](const std::string& list, const std::string& second) {
        // The first tap opens the list; the second picks an entry by its place on the screen, so
        // these points hold just for the window of 320x180 below, whose middle is 160 90.
        return "tap " + editor + list + "\nwait 0.3\ntap " + second + "\nwait 0.5\n";
    };
    Write("stay", "await " + editor + "DungeonCombo\nwait 1\n" + choose("DungeonCombo", "34 137") +
                      choose("BlockCombo", "34 124") + "tap " + editor + "NewTreasureButton\nwait 0.3\n" +
                      choose("TreasureCombo", "282 68") + "tap 160 90\nwait 0.3\npicture won\nawait TheEnd\n");
    EXPECT_EQ(Shell(UntilTheDesktopGoes("--start Prefab/Tools/MapEditor --size 320x180 --touches stay")), 0) << Log();
    EXPECT_TRUE(Has("a/AssetBundle/Root/Table/blockTemplate_1101.xml")) << Log();
}

TEST_F(WholeProgram, GoesOnAfterANewStartWhenARequestCanNeverSucceed) {
    GameServerFixture server;
    Write("settings",  // by this name, the game starts no server of its own
          Json{{"entry_host_asia_pacific", "localhost"},
               {"entry_port_asia_pacific", server.Port()},
               {"entry_host_north_america", "localhost"},
               {"entry_port_north_america", server.Port()}}
              .dump());
    const std::string game = "./game --headless --data a ";
    ASSERT_EQ(Shell(game + "--touches play/first_level.touches"), 0) << Log();

    const std::string start = "await LoginUI(Clone)/SignOutButton\nwait 1\ntap 640 300\n";
    const auto tap = [](const std::string& path) { return "await " + path + "\nwait 3\ntap " + path + "\nwait 1\n"; };
    Write("give-up", start + "await StageInstance(Clone)\nwait 6\nkey Return\nwait 0.3\ntype /ci 1112\nkey Return\n" +
                         tap("AlertPopup(Clone)/Background/ConfirmButton") +
                         tap("AlertPopup(Clone)/Background/CancelButton") + "await TheEnd\n");
    Write("go-on", start + tap("WorldUI(Clone)/ControlPanel/LeaderBoardButton") + "await RankingPopup(Clone)\n");
    for (server::Mishap hopeless : {server::Mishap{.status = 500}, {.refused = true}}) {
        SCOPED_TRACE(hopeless.status);
        hopeless.message = "userlog_sync";
        // Set high so that the mishap lasts through both runs: the second start must reach the
        // ranking although userlog_sync still fails.
        hopeless.times = 1000;
        server.Cause(hopeless);
        EXPECT_EQ(Shell(game + R"(--test --stage '{"spotId": 1101, "levelId": 10}' --touches give-up)"), 0) << Log();
        EXPECT_EQ(Shell(game + "--touches go-on"), 0) << Log();
        server.Stop();  // it forgets its mishap
        server.Start();
    }
}

TEST_F(WholeProgram, SharesNoServerButOneThatWasStartedByHand) {
    const GameServerFixture byHand;
    const Server stranger([](Server::Peer peer) {
        peer.ReadUntil("\r\n\r\n");
        peer.Write("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nhi");
    });
    Write("quit", "quit\n");
    const auto hasItsOwn = [&](const std::string& data, int port) {
        UsePort(port);
        EXPECT_EQ(Shell("$WINDOW ./game --size 160x90 --touches quit --data " + data), 0);
        EXPECT_EQ(Log().find("on port " + std::to_string(port) + ","), std::string::npos) << "others would find it";
        return Has(data + "/server/accounts.db");
    };
    // A game server on the port of the settings is shared, so no accounts appear in this folder.
    // Somebody who answers but isn't a game server, and a port with nobody on it, both make the
    // game start its own.
    EXPECT_FALSE(hasItsOwn("a", byHand.Port())) << Log();
    EXPECT_TRUE(hasItsOwn("b", stranger.port)) << Log();
    const int free = Server([](Server::Peer) {}).port;
    EXPECT_TRUE(hasItsOwn("c", free)) << Log();
}

// Whoever copies or moves the accounts takes that file alone.
TEST_F(WholeProgram, LeavesTheAccountsOfAServerByHandInOneFile) {
    // nohup makes the server deaf to HUP, and the state R or S in /proc shows that it goes on,
    // running or sleeping. The plain kill then ends it, and wait passes on its status, which has
    // to be 0.
    EXPECT_EQ(Shell("nohup $(readlink game)-server --content " PROJECT_ROOT "/content --port 0 --data a &"
                    "until grep -q 'listens on' log || ! kill -0 $!; do sleep 0.05; done;"
                    "kill -HUP $!; sleep 0.2; grep 'State:.[RS]' /proc/$!/status; kill $!; wait $!"),
              0)
        << Log();
    EXPECT_TRUE(Has("a/accounts.db"));
    EXPECT_FALSE(Has("a/accounts.db-wal"));
}

TEST_F(WholeProgram, PlaysOnWhenNobodyReadsItsLogAnyMore) {
    Write("quit", "wait 0.2\nquit\n");
    // true ends without reading, so the game writes into a pipe with no reader. The file "code" is
    // written only if the game still ends with 0.
    Shell("{ $WINDOW ./game --size 160x90 --touches quit && echo ended >code; } 2>&1 | true");
    EXPECT_TRUE(Has("code"));

    Write("stay", "await TheEnd\n");
    // Both descriptors are closed at the start. POSIX gives the lowest free number to whatever is
    // opened next, so 1 and 2 must be filled early.
    Shell(
        "$WINDOW ./game --size 160x90 --data a --touches stay >&- 2>&- & until [ -e a/server ] || ! kill -0 $!; do "
        "sleep 0.05; done; readlink /proc/$!/fd/1 /proc/$!/fd/2; kill $!; wait $!");
    EXPECT_EQ(Log(), "/dev/null\n/dev/null\n") << "or the log would go into the first connection";
}

class LastWords : public SignedIn {
protected:
    // The player's gold grows by 7 and the same 7 is logged for the server, so the two agree once
    // the log has arrived. Nothing here waits for that.
    LastWords() {
        player.SetGold(player.Gold() + 7);
        UserlogManager::Instance().AddUserlog(Userlog::GoldAdd(7), false);
        UserlogManager::Instance().SendToSyncUserlog(false);
    }
    NetworkManager& network = *NetworkManager::Instance();
};

TEST_F(LastWords, AreTriedOnceMoreWhenThePlayerHasGivenUp) {
    server.Stop();
    // The alert comes up while the server can't be reached. The server is back before SendTheRest,
    // which has up to 20 seconds for its last try.
    ASSERT_TRUE(Until([&] { return manager->UIRoot()->Find("AlertPopup(Clone)"); }));
    server.Start();
    network.SendTheRest(std::chrono::seconds(20));
    EXPECT_FALSE(network.HasRequests());
    ExpectServerAgrees();
}

TEST_F(LastWords, AreNotAwaitedForEver) {
    server.Cause({.late = std::chrono::seconds(8)});
    // 50 milliseconds against an answer that is 8 seconds late: the call has to return with the
    // request still open.
    network.SendTheRest(std::chrono::milliseconds(50));
    EXPECT_TRUE(network.HasRequests());
}

}  // namespace
