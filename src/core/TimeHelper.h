#pragma once

#include <cstdint>

// Times from the server, counted from the first of January 1970 in UTC, as times of this device, and the gap between
// the two clocks as the login found it. Date-times are in ticks of 100 ns, like engine::Clock::LocalTicks.
class TimeHelper {
public:
    static std::int64_t MakeEpochTime();  // the beginning of 1970 in UTC, on a local clock
    static std::int64_t MakeTimeWithTickFromEpoch(std::int64_t ticks);
    static std::int64_t MakeTimeWithMsFromEpoch(std::int64_t milliseconds);

    static void MakeTimeGap(std::int64_t serverTicks);  // the server's present time, since 1970
    static std::int64_t GetServerTickNow();             // to be compared with the times made above
    static std::int64_t CalcMsFromEpochToNow();         // by the device's clock alone
};
