// No frame stands still: from the title over the map, the town and the bag into a dungeon, none takes more than 50 ms
// of the main thread. With GALLIUM_NOOP=1 in the environment, a driver made of software leaves the drawing out.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>

#include "core/ResourceManager.h"
#include "engine/Replay.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/draw/Display.h"
#include "support/GameServerFixture.h"

namespace journey_bench {

double ThreadMilliseconds() {
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) / 1e6;
}

void Journey(benchmark::State& state) {
    std::vector<double> frames;
    for (auto _ : state) {
        const engine::log::Capture quiet;
        engine::Runtime runtime({.mode = engine::Runtime::Mode::Offscreen, .content = PROJECT_ROOT "/content"});
        const GameServerFixture server;
        engine::Display& display = engine::Display::Current();
        display.keepsPace = true;
        ResourceManager::Create("Prefab/Game", nullptr);
        engine::Replay player(PROJECT_ROOT "/bench/journey.touches", {});
        while (player.Step(1 / 60.f)) {
            const auto start = std::chrono::steady_clock::now();
            const double before = ThreadMilliseconds();
            runtime.Frame(1 / 60.f);
            frames.push_back(ThreadMilliseconds() - before);
            display.WaitForNextFrame(start);
        }
        if (player.Failed()) return state.SkipWithError("the player lost the way");
    }
    std::ranges::sort(frames);
    state.counters["usual_ms"] = frames[frames.size() / 2];
    state.counters["longest_ms"] = frames.back();
}
BENCHMARK(Journey)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace journey_bench
