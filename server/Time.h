#pragma once

#include <chrono>
#include <cstdint>
#include <ctime>

namespace server {

// Of 100 ns, since 1970: how the game counts the time of its server.
inline std::int64_t Ticks() {
    using Tick = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
    return std::chrono::duration_cast<Tick>(std::chrono::system_clock::now().time_since_epoch()).count();
}

// Days begin at midnight where the server stands, also when it travels.
inline std::int64_t Today() {
    const std::time_t now = std::time(nullptr);
    tzset();
    std::tm local{};
    localtime_r(&now, &local);
    return timegm(&local) / (24 * 3600);
}
inline int ThisWeek() { return static_cast<int>((Today() + 3) / 7); }  // from Monday on

}  // namespace server
