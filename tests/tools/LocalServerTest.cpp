#include "tools/LocalServer.h"

#include <csignal>

#include "support/Folder.h"
#include "support/GameWeb.h"

namespace local_server_test {

class GameAlone : public GameWeb {};

TEST_F(GameAlone, HasAServerThatLosesNothingWhenItIsKilled) {
    const Folder folder;
    const LocalServer server(folder.path);
    ASSERT_NE(server.Process(), 0);
    EXPECT_EQ(Ask(version)["is_success"], true);
    Player al = LogIn("al");
    EXPECT_EQ(Ask(al, "name_change", {{"player_name", "Al"}})["is_success"], true);
    kill(server.Process(), SIGKILL);

    const LocalServer next(folder.path);
    const Player again = LogIn("al");
    EXPECT_EQ(again.id, al.id);
    EXPECT_FALSE(again.created);
}

}  // namespace local_server_test
