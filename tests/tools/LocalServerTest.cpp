/*
 * Runs the game with a server of its own, whose accounts lie in a temporary folder, and spoils
 * things around it. LocalServer::Watch is called by the tests to let the server's state be
 * noticed, and a failure ends up as a key in SERVER_TROUBLE, which is empty while all is well. One
 * fixture talks to the server directly, the other waits for the popup that a player would read.
 */
#include "tools/LocalServer.h"

#include <csignal>

#include "core/ResourceManager.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/files/Resources.h"
#include "engine/ui/Label.h"
#include "server/Database.h"
#include "shell/LoginRecord.h"
#include "shell/SceneManagerGame.h"
#include "support/Folder.h"
#include "support/GameWeb.h"
#include "support/Pictures.h"
#include "support/Touch.h"

namespace {

class GameAlone : public GameWeb {
protected:
    const Folder folder;
    const std::filesystem::path accounts = folder.path / "server/accounts.db";
};

TEST_F(GameAlone, HasAServerThatComesBackAndLosesNothingWhenItIsKilled) {
    LocalServer server(folder.path);
    ASSERT_NE(server.Process(), 0);
    const Json addresses = Ask(version);
    Player al = LogIn("al");
    EXPECT_EQ(Ask(al, "name_change", {{"player_name", "Al"}})["is_success"], true);

    const int first = server.Process();
    // SIGKILL can't be caught, so the server has no chance to save anything: the new name must
    // already have been stored.
    kill(first, SIGKILL);
    // Watch runs before each comparison; a changed process number tells that a new server has
    // taken over.
    ASSERT_TRUE(Until([&] { return server.Watch(), server.Process() != first; }));
    // The addresses must be the same as before, and the player logged in earlier goes on without a
    // new login.
    EXPECT_EQ(Ask(version), addresses);
    EXPECT_EQ(Ask(al, "data_all_get", Json::object())["player_info"]["name"], "Al");
    EXPECT_EQ(GlobalConfiguration::Current().SERVER_TROUBLE, "");
}

TEST_F(GameAlone, LearnsWhatTroublesItsServer) {
    // The inner function copies the statement pointer, because it is called long after the outer
    // one has returned.
    const auto run = [this](const char* statement) { return [=, this] { server::Database(accounts).Run(statement); }; };
    const std::tuple<const char*, std::function<void()>, std::string> cases[] = {
        {"no database", [&] { engine::WriteFile(accounts, std::string(5000, 'x')); }, "SERVER_ACCOUNTS_DAMAGED"},
        {"a table is gone", run("DROP TABLE replies"), "SERVER_ACCOUNTS_DAMAGED"},
        {"half an account", run("UPDATE accounts SET state = '{'"), "SERVER_ACCOUNTS_DAMAGED"},
        {"no way to write", [&] { remove(accounts), create_directory(accounts); }, "SERVER_CANNOT_WRITE"},
    };
    // Every case starts from a new folder and a database that a working server has filled. The
    // inner block ends that server's life before the damage is done.
    for (const auto& [name, spoil, reason] : cases) {
        remove_all(accounts.parent_path());
        {
            const LocalServer sound(folder.path);
            LogIn("al");
        }
        spoil();
        const engine::log::Capture log;
        LocalServer server(folder.path);
        EXPECT_NE(Post(cryptor.EncodeText(R"({"name": "login", "id": "al"})")).status, 200) << name;
        server.Watch();
        EXPECT_EQ(GlobalConfiguration::Current().SERVER_TROUBLE, reason) << name;
        EXPECT_TRUE(engine::Localization::Current().Has(reason));
        // One trouble makes one log line, though both a login and Watch have met it, and the line
        // begins with the file's path.
        ASSERT_EQ(log.Lines().size(), 1) << name;
        EXPECT_TRUE(log.Lines()[0].text.starts_with(accounts.string())) << log.Lines()[0].text;
    }
}

TEST_F(GameAlone, LearnsOfADamagedTable) {
    // The folder holds just the settings and a damaged table, and a second Runtime takes it as its
    // content.
    copy(runtime.Settings().content / "Settings.json", folder.path);
    const auto table = folder.path / "Table/Export/initData.bytes";
    engine::WriteFile(table, "damaged");
    const engine::Runtime game({.content = folder.path});
    const engine::log::Capture log;
    const LocalServer server({});
    EXPECT_EQ(GlobalConfiguration::Current().SERVER_TROUBLE, "SERVER_TABLE_DAMAGED");
    EXPECT_TRUE(log.Has(engine::log::Level::Error, table.string() + " is missing or damaged"));
}

class PlayerAlone : public FreshWorld {
protected:
    PlayerAlone() : FreshWorld(PictureMode()) { PreparePictures(); }
};

TEST_F(PlayerAlone, ReadsTheReasonAndGoesOnOnceItIsMended) {
    const Folder folder;
    // A file has the name of the server's folder, so the accounts can't be stored below it.
    engine::WriteFile(folder.path / "server", "in the way of a folder");
    LocalServer server(folder.path);
    engine::Preferences::Current().SetInt("location", 0);
    LoginRecord{}.Store();
    ResourceManager::Create("Prefab/Game", nullptr);
    // Looks the path up anew at each call, and gives null until the object is there.
    const auto shown = [](const char* path) { return SceneManagerGame::Instance()->UIRoot()->Find(path); };
    ASSERT_TRUE(Until([&] { return server.Watch(), shown("AlertPopup(Clone)"); }));
    Pass(0.5f);
    Look("server_trouble");
    EXPECT_EQ(shown("AlertPopup(Clone)/Background/Label")->Get<ui::Label>()->Text(),
              engine::Localized("SERVER_CANNOT_WRITE"));

    remove(folder.path / "server");
    // Process is 0 while no server runs. Once the obstacle is gone, watching alone must bring one
    // up, before the player confirms.
    ASSERT_TRUE(Until([&] { return server.Watch(), server.Process(); }));
    Tap(*shown("AlertPopup(Clone)/Background/ConfirmButton"));
    EXPECT_TRUE(Until([&] { return shown("LoginUI(Clone)/SignOutButton"); }));
}

}  // namespace
