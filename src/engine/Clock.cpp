/*
 * Keeps game time and real time side by side, and pays out game time in fixed steps. Advance opens
 * a frame and adds its scaled length to what is owed. Then TakeStep has to be asked until it says
 * no, or Delta would go on giving the length of a step.
 */
#include "engine/Clock.h"

#include <chrono>
#include <ctime>

#include "engine/Runtime.h"

namespace engine {

Clock& Clock::Current() { return Runtime::Current().Single<Clock>(); }

void Clock::Advance(float realSeconds) {
    ++_frame;
    _realDelta = realSeconds;
    _delta = realSeconds * _scale;
    _realNow += _realDelta;
    // At scale 2, a frame of 0.03 real seconds adds 0.06 here and to the debt, which makes three
    // steps.
    _now += _delta;
    _owed += _delta;
    _steps = 0;
}

bool Clock::TakeStep() {
    // A hair of tolerance, so that 50 frames a second give one step each.
    const bool due = _owed + 1e-6 >= StepLength;
    _stepping = due && _steps < MostSteps;
    if (_stepping) {
        _owed -= StepLength;
        ++_steps;
    } else if (due) {
        // After ten steps the rest is dropped, so that a slow frame doesn't burden the next: of
        // 0.5 seconds owed, 0.2 are played and 0.3 forgotten.
        _owed = 0;
    }
    return _stepping;
}

std::int64_t Clock::UtcTicks() const {
    // A negative value means that no test has set the clock.
    if (_fixedUtc >= 0) return _fixedUtc;
    using namespace std::chrono;
    return UnixEpochTicks + duration_cast<nanoseconds>(system_clock::now().time_since_epoch()).count() / 100;
}

std::int64_t Clock::LocalTicks() const {
    // Read once, so that the offset belongs to the same moment.
    const std::int64_t utc = UtcTicks();
    return utc + OffsetAt(utc);
}

std::int64_t Clock::OffsetAt(std::int64_t utcTicks) const {
    if (_fixedUtc >= 0) return _fixedOffset;
    const std::time_t seconds = (utcTicks - UnixEpochTicks) / TicksPerSecond;
    std::tm local{};
    localtime_r(&seconds, &local);
    return local.tm_gmtoff * TicksPerSecond;
}

void Clock::SetWallClock(std::int64_t utcTicks, std::int64_t offsetTicks) {
    _fixedUtc = utcTicks;
    _fixedOffset = offsetTicks;
}

}  // namespace engine
