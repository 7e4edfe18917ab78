/*
 * Checks that times from the server are turned into local ticks and that TimeManager drives the
 * local player. The clock is set by hand, so every expected time is exact. The gap stored by
 * MakeTimeGap is what later calls of GetServerTickNow build on.
 */
#include "core/LocalPlayer.h"
#include "core/TimeHelper.h"
#include "core/TimeManager.h"
#include "support/FreshWorld.h"

namespace time_test {

using engine::Clock;

class Times : public FreshWorld {};

TEST_F(Times, ServerTimesAreLocalTimes) {
    constexpr std::int64_t second = Clock::TicksPerSecond, hour = 3600 * second;
    const std::int64_t now = Clock::UnixEpochTicks + 1'700'000'000 * second;
    Clock::Current().SetWallClock(now, 9 * hour);
    EXPECT_EQ(TimeHelper::MakeEpochTime(), Clock::UnixEpochTicks + 9 * hour);
    EXPECT_EQ(TimeHelper::MakeTimeWithMsFromEpoch(1'700'000'000'000), Clock::Current().LocalTicks());
    EXPECT_EQ(TimeHelper::CalcMsFromEpochToNow(), 1'700'000'000'000);
    // The largest millisecond count must not wrap round into the past.
    EXPECT_GT(TimeHelper::MakeTimeWithMsFromEpoch(std::numeric_limits<std::int64_t>::max()), now) << "never";

    // Counted from the Unix epoch, unlike now, which includes UnixEpochTicks.
    const std::int64_t serverNow = 1'700'000'090 * second;  // 90 s ahead of the device
    TimeHelper::MakeTimeGap(serverNow);
    EXPECT_EQ(TimeHelper::GetServerTickNow(), TimeHelper::MakeTimeWithTickFromEpoch(serverNow));
    // The device moves on 5 s and the stored gap of 90 s still applies.
    Clock::Current().SetWallClock(now + 5 * second, 9 * hour);
    EXPECT_EQ(TimeHelper::GetServerTickNow(), Clock::Current().LocalTicks() + 90 * second);
}

// Being constructed is enough for TimeManager to find it. Once it is destroyed, the next frame
// must run without it.
class Player final : public LocalPlayer {
public:
    void Update() override { ++updates; }
    int updates = 0;
};

TEST_F(Times, TheLocalPlayerWorksEveryFrame) {
    Make("Time").Add<TimeManager>();
    runtime.Frame(0.02f);  // nobody has logged in yet
    {
        Player player;
        Pass(0.1f);
        EXPECT_EQ(player.updates, 5);
    }
    runtime.Frame(0.02f);
}

}  // namespace time_test
