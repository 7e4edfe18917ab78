#include <benchmark/benchmark.h>

#include <chrono>

#include "core/Well512.h"
#include "data/store/TableLoader.h"
#include "data/store/TableManager.h"
#include "engine/Runtime.h"
#include "stage/map/MapGenerator.h"

namespace map_bench {

// The largest floor of the game, from the first attempt to the one that succeeds. The player waits for it: even the
// worst must be there within 50 ms.
static void LargestFloor(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    const engine::Runtime runtime{{.content = PROJECT_ROOT "/content"}};
    TableLoader loader;
    while (loader.Work()) {
    }
    Clock::duration worst{};
    std::uint32_t seed = 0;
    for (auto _ : state) {
        Well512::Seed(seed += 1'000'003);
        const auto start = Clock::now();
        for (bool made = false; !made;) {
            MapGenerator map;
            map.Setup(nullptr, 1101, 30, 2);
            made = map.GenerateRandomMap();
        }
        worst = std::max(worst, Clock::now() - start);
    }
    state.counters["worst_ms"] = std::chrono::duration<double, std::milli>(worst).count();
}
BENCHMARK(LargestFloor)->Unit(benchmark::kMillisecond);

}  // namespace map_bench
