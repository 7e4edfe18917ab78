/*
 * Turns counts since 1970 into local date-times in ticks, and keeps the gap between the server's
 * clock and the device's. MakeTimeGap has to run before GetServerTickNow can follow the server;
 * until then the gap is 0 and the device's local time comes back.
 */
#include "core/TimeHelper.h"

#include <algorithm>
#include <limits>

#include "engine/Clock.h"
#include "engine/Runtime.h"

using engine::Clock;

namespace {

constexpr std::int64_t TICKS_PER_MS = Clock::TicksPerSecond / 1000;

struct Login {
    std::int64_t tickGapWithServer = 0;  // server minus device
};
std::int64_t& TickGap() { return engine::Runtime::Current().Single<Login>().tickGapWithServer; }

}  // namespace

std::int64_t TimeHelper::MakeEpochTime() { return Clock::UnixEpochTicks + Clock::Current().UtcOffsetTicks(); }

std::int64_t TimeHelper::MakeTimeWithTickFromEpoch(std::int64_t ticks) { return MakeEpochTime() + ticks; }

// A time that is meant to be never comes as late as there are ticks for it.
std::int64_t TimeHelper::MakeTimeWithMsFromEpoch(std::int64_t ms) {
    // The room left above the epoch, in milliseconds, bounds the count, so that neither the
    // product nor the sum below can overflow.
    const std::int64_t epoch = MakeEpochTime(),
                       most = (std::numeric_limits<std::int64_t>::max() - epoch) / TICKS_PER_MS;
    return epoch + std::clamp(ms, -most, most) * TICKS_PER_MS;
}

void TimeHelper::MakeTimeGap(std::int64_t serverTicks) {
    TickGap() = MakeTimeWithTickFromEpoch(serverTicks) - Clock::Current().LocalTicks();
}

std::int64_t TimeHelper::GetServerTickNow() { return Clock::Current().LocalTicks() + TickGap(); }

std::int64_t TimeHelper::CalcMsFromEpochToNow() {
    return (Clock::Current().UtcTicks() - Clock::UnixEpochTicks) / TICKS_PER_MS;
}
