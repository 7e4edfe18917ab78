/*
 * Plays the first level through the real interface, then starts the game anew and checks that the
 * account is still as it was. Start builds a fresh runtime over the same data folder and server,
 * recorded touches lead through the menus, and a scripted player fights in between. The account is
 * read only after Settle has seen all requests through, since the second run can know only what
 * the folder and the server kept.
 */
#include <cstdlib>
#include <optional>

#include "account/EgoPlayer.h"
#include "account/RecordManager.h"
#include "core/Well512.h"
#include "engine/Replay.h"
#include "engine/draw/Display.h"
#include "engine/files/Resources.h"
#include "engine/scene/Template.h"
#include "shell/SceneManagerGame.h"
#include "shell/net/NetworkManager.h"
#include "support/FreshWorld.h"
#include "support/GameServerFixture.h"
#include "support/Pictures.h"
#include "support/ScriptedPlayer.h"

namespace first_level_test {

// The whole game beside the real server, on a device that remembers. With PICTURES=DIR in the environment it draws,
// which takes its time.
class PlayedFirstLevel : public testing::Test {
protected:
    void Start() {
        // The old runtime is gone before the new one is built, so the two never share the data
        // folder.
        runtime.reset();
        runtime.emplace(engine::Runtime::Options{
            .mode = PictureMode(), .content = PROJECT_ROOT "/content", .data = folder.path / "data"});
        if (!server) server.emplace();
        server->Stop();
        server->Start();  // leads this run there too
        const auto game = engine::Resources::Current().Load<engine::Template>("Prefab/Game");
        engine::Scene::Current().Instantiate(game.get());
    }
    void Replay(const char* touches) {
        engine::Replay replay(std::string(PROJECT_ROOT "/tests/play/") + touches, pictures ? pictures : "");
        while (replay.Step(0.02f)) runtime->Frame(0.02f);
        EXPECT_FALSE(replay.Failed()) << touches;
    }
    // The millisecond of sleep gives the server real time to answer, since frames alone would race
    // ahead of it. 20000 frames come to at least 20 seconds before it gives up.
    void Settle() {
        for (int frames = 0; frames < 20000 && NetworkManager::Instance()->HasRequests(); ++frames) {
            runtime->Frame(0.02f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_FALSE(NetworkManager::Instance()->HasRequests());
    }
    // Plain copies, so that the numbers of the first run outlive its runtime.
    struct Account {
        int level, exp, gold, items;
        bool cleared;
    };
    static Account Mine() {
        const EgoPlayer& account = EgoPlayer::Instance();
        int items = 0;
        for (const auto& bag : account.ItemBags())
            for (const auto& slot : bag->Slots()) items += slot->IsEmpty() ? 0 : slot->Count();
        return {account.Level(), account.Exp(), account.Gold(), items, account.Record().IsLevelCleared(1101, 10)};
    }

    // Declared first and so destroyed last, after the server and the runtime that use it.
    Folder folder;
    std::optional<engine::Runtime> runtime;
    std::optional<GameServerFixture> server;
};

TEST_F(PlayedFirstLevel, IsInTheAccountAfterwards) {
    Start();
    Replay("first_level.touches");
    SceneManagerGame& manager = *SceneManagerGame::Instance();
    ASSERT_EQ(manager.State().ActiveStateName(), "Stage");
    // Seeded after the replay, so the chances drawn from here on don't depend on how many the
    // menus used up.
    Well512::Seed(3);
    ScriptedPlayer player;
    if (pictures)
        player.onMoment = [](const std::string& name) {
            const auto file = std::filesystem::path(pictures) / (name + ".png");
            engine::Display::Current().SavePicture(file.string());
        };
    // Any end but STUCK will do here; that something was gained is checked by the experience
    // below.
    EXPECT_NE(player.Play(), ScriptedPlayer::End::STUCK) << player.Story() << player.Picture();
    Settle();
    const Account won = Mine();
    EXPECT_GT(won.exp, 0);

    Start();
    Replay("return.touches");
    const Account kept = Mine();
    EXPECT_EQ(kept.level, won.level);
    EXPECT_EQ(kept.exp, won.exp);
    EXPECT_EQ(kept.gold, won.gold);
    EXPECT_EQ(kept.items, won.items);
    EXPECT_EQ(kept.cleared, won.cleared);
}

}  // namespace first_level_test
