// Whatever the player does, and whatever happens to the messages: the account on the device and the one on the server
// are the same, item by item, slot by slot, coin by coin. Dice play for some thousand steps; requests are refused,
// fail or are late, and answers are lost or unreadable. Now and then the game ends, and when it starts anew it must
// find all as it was.
#include "account/AccountPlay.h"
#include "support/AccountLines.h"

namespace lock_step_test {

class LockStep : public FreshWorld, public testing::WithParamInterface<int> {
protected:
    GameServerFixture server;
};

TEST_P(LockStep, TheDeviceAndTheServerAgree) {
    constexpr int logins = 40, steps = 30;
    std::vector<std::string> device;
    std::string story;
    std::map<std::string, int> done;
    for (int login = 0; login < logins; ++login) {
        AccountPlay play(server, GetParam() * 1000 + login);
        if (login) {
            ASSERT_EQ(Difference(device, AccountLines()), "") << story;
        }
        for (int i = 0; i < steps; ++i) play.Step();
        play.LeaveGame();
        device = AccountLines();
        story.clear();
        for (const std::string& line : play.story) story += line + "\n";
        for (const auto& [name, count] : play.done) done[name] += count;
    }
    for (const std::string& name : AccountPlay::Doings()) EXPECT_GT(done[name], 0) << name << " never came about";
}

INSTANTIATE_TEST_SUITE_P(Seeds, LockStep, testing::Range(1, 5));

}  // namespace lock_step_test
