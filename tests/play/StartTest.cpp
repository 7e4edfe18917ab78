/*
 * Plays stored touches on the whole game, from its first prefab on and against a server of its
 * own, and checks that they end with a player signed in and no popup left open.
 */
#include "account/EgoPlayer.h"
#include "engine/Replay.h"
#include "engine/Screen.h"
#include "engine/files/Resources.h"
#include "engine/scene/Template.h"
#include "shell/SceneManagerGame.h"
#include "support/FreshWorld.h"
#include "support/GameServerFixture.h"

namespace play_start_test {

class PlayedStart : public FreshWorld {};

// The same touches as ./play replays where there is no display, with the real server.
TEST_F(PlayedStart, ANewPlayerSignsInWhereverTheScreenTurns) {
    // Stands before the game is created, so it is there from the first frame and outlives the
    // replay.
    const GameServerFixture server;
    engine::Scene& scene = engine::Scene::Current();
    ASSERT_TRUE(scene.Instantiate(engine::Resources::Current().Load<engine::Template>("Prefab/Game").get()));

    engine::Replay touches(PROJECT_ROOT "/tests/play/start.touches", "");
    while (touches.Step(0.02f)) runtime.Frame(0.02f);

    EXPECT_FALSE(touches.Failed());
    SceneManagerGame& manager = *SceneManagerGame::Instance();
    EXPECT_EQ(manager.State().ActiveStateName(), "Login");
    EXPECT_NE(EgoPlayer::Instance().Current(), nullptr);
    EXPECT_EQ(manager.PopupCount(), 0);
    // Read after the replay, so the turns of the screen have to leave the width at 1280.
    EXPECT_EQ(manager.AdjustWidth(), 1280);
}

}  // namespace play_start_test
