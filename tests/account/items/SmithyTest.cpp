/*
 * Checks when the smith's free charges are asked for, with a clock set by hand and frames run one
 * at a time. A test arranges the shared SmithCharges, lets Asks run frames until a request is
 * under way, and calls Answered to wait for its end. That order matters: while Charging is still
 * set, Asks returns true without running a frame.
 */
#include "account/AccountWorld.h"
#include "account/SmithCharges.h"
#include "engine/Clock.h"

namespace smithy_test {

// The smith takes three of ten items apart for nothing.
class Smithy : public AccountWorld {
protected:
    // Ticks are 100 nanoseconds long: 600 seconds x 10,000,000 = 6,000,000,000. NOW counts from
    // the Unix epoch, so the constructor adds the offset that the clock needs.
    static constexpr std::int64_t NOW = 17'000'000'000'000'000, TEN_MINUTES = 6'000'000'000;

    Smithy() {
        engine::Clock::Current().SetWallClock(engine::Clock::UnixEpochTicks + NOW, 0);
        player.ShopLevelDict()[1001011] = 1;
        // One tick more than ten minutes ago, so the next charge is just due.
        charges.LastDecomposeTick = NOW - TEN_MINUTES - 1;
    }
    // Whether the server is asked for more within this time.
    bool Asks(float seconds) {
        for (; seconds > 0 && !charges.Charging; seconds -= 0.02f) {
            runtime.Frame(0.02f);
            player.Update();
        }
        return charges.Charging;
    }
    bool Answered() {
        return Until([&] { return !charges.Charging; });
    }
    SmithCharges& charges = SmithCharges::Instance();
};

TEST_F(Smithy, AsksForMoreWhenTenMinutesAreOver) {
    // Exactly ten minutes are not enough. Ten charges or a running decomposition hold the request
    // back as well, and each obstacle is removed before the next is tried.
    charges.LastDecomposeTick += 1;
    EXPECT_FALSE(Asks(3));
    charges.LastDecomposeTick -= 1;
    charges.ChargedDecomposeCount = 10;
    EXPECT_FALSE(Asks(3));
    charges.ChargedDecomposeCount = 3;
    charges.Decomposing = true;
    EXPECT_FALSE(Asks(3));
    charges.Decomposing = false;

    // A last time one year ahead counts as due; otherwise the player would wait that year for a
    // charge.
    charges.LastDecomposeTick = NOW + 365 * 24 * 6 * TEN_MINUTES;  // a clock was ahead

    // The request comes after about a second: not within 0.9, but within the 0.3 that follow.
    EXPECT_FALSE(Asks(0.9f));
    reply = {{"is_success", true}, {"decompose_count", 4}, {"last_decompose_tick", NOW}};
    EXPECT_TRUE(Asks(0.3f));
    EXPECT_TRUE(Answered());
    EXPECT_EQ(charges.ChargedDecomposeCount, 4);
    EXPECT_FALSE(Asks(3));
    EXPECT_EQ(Sent().back()["unit_time"], TEN_MINUTES);
}

TEST_F(Smithy, AsksLessOftenWhenItGetsNothing) {
    const Json refused = {{"is_success", false}},
               tooEarly = {// by the server's clock
                           {"is_success", true},
                           {"decompose_count", 3},
                           {"last_decompose_tick", charges.LastDecomposeTick}};
    // The pause doubles after each answer that brings nothing, whether it is a refusal or a
    // success with an unchanged time. For 2 seconds, nothing may be sent in the first 1.9, and the
    // request must come by about 2.2.
    for (const auto& [pause, answer] : {std::pair(1.f, refused), {2.f, tooEarly}, {4.f, tooEarly}}) {
        reply = answer;
        EXPECT_FALSE(Asks(pause - 0.1f)) << pause;
        EXPECT_TRUE(Asks(0.3f)) << pause;
        EXPECT_TRUE(Answered());
    }
    EXPECT_EQ(charges.ChargedDecomposeCount, 3);
}

// A request for the log would be sent until the player has to decide.
TEST_F(Smithy, AsksOnlyTheServerAndNotThePlayerWhenThatIsAway) {
    player.GainGold(5);
    // An answer without is_success leads to ChargeTimeout. The single name in the list shows that
    // the gold gained above caused no request of its own.
    reply = Json::object();
    EXPECT_TRUE(Asks(1.2f));
    EXPECT_TRUE(Until([&] { return charges.ChargeTimeout; }));
    EXPECT_EQ(Names(), "decompose_charge ");
}

}  // namespace smithy_test
