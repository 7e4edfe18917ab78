#pragma once

#include <chrono>
#include <cstdint>

namespace server {

// Of 100 ns, since 1970: how the game counts the time of its server.
inline std::int64_t Ticks() {
    using Tick = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
    return std::chrono::duration_cast<Tick>(std::chrono::system_clock::now().time_since_epoch()).count();
}

inline std::int64_t Today() { return Ticks() / (24 * 3600 * std::int64_t{10'000'000}); }
inline int ThisWeek() { return static_cast<int>((Today() + 3) / 7); }  // from Monday on

}  // namespace server
