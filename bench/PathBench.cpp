// Finding a way over a floor, from one corner to the other, beside a library's A* on the same cells.
#include <benchmark/benchmark.h>
#if __has_include(<libtcod/path.h>)
#include <libtcod/fov.h>
#include <libtcod/path.h>
#define HAS_FLOOR
#endif

#include <random>

#include "actors/CellGroup.h"

namespace path_bench {

enum Floor { PILLARS, WALLS };

// Either single pillars on every tenth cell, or walls from side to side, each with its gap at the other end.
Grid<int> MakeFloor(Floor kind, int size) {
    std::minstd_rand random(1);
    Grid<int> floor(size, size);
    for (int y = 1; y < size - 1; ++y)
        for (int x = 1; x < size - 1; ++x) floor(x, y) = kind == PILLARS && random() % 10 == 0;
    if (kind == WALLS)
        for (int y = 5; y < size - 1; y += 10)
            for (int x = 0; x < size; ++x) floor(x, y) = x != (y % 20 == 5 ? size - 1 : 0);
    return floor;
}

void Sizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->ArgNames({"walls", "size"})->ArgsProduct({{PILLARS, WALLS}, {60, 420}})->Unit(benchmark::kMicrosecond);
}

#ifdef HAS_FLOOR
void PathFloor(benchmark::State& state) {
    const int size = state.range(1);
    const Grid<int> floor = MakeFloor(static_cast<Floor>(state.range(0)), size);
    TCOD_Map* map = TCOD_map_new(size, size);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) TCOD_map_set_properties(map, x, y, true, !floor(x, y));
    const TCOD_path_t path = TCOD_path_new_using_map(map, 1.4f);
    for (auto _ : state)
        if (!TCOD_path_compute(path, 0, 0, size - 1, size - 1)) state.SkipWithError("no way");
    state.counters["steps"] = TCOD_path_size(path);
    TCOD_path_delete(path);
    TCOD_map_delete(map);
}
BENCHMARK(PathFloor)->Apply(Sizes);
#endif

void Path(benchmark::State& state) {
    const int size = state.range(1);
    AStarAlgorithm::CellGroup cells(MakeFloor(static_cast<Floor>(state.range(0)), size));
    for (auto _ : state) {
        cells.Erase({});
        cells.SetStartEndPoint(0, 0, size - 1, size - 1);
        if (!cells.Solve(1, true)) state.SkipWithError("no way");
    }
    state.counters["steps"] = cells.Route().size();
}
BENCHMARK(Path)->Apply(Sizes);

}  // namespace path_bench
