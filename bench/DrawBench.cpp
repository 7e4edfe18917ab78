#include <benchmark/benchmark.h>

#include "Allocations.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Display.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"

namespace draw_bench {

using namespace engine;

// A dungeon floor with 3,000 pieces in sight. The picture is tiny, so that the processor's work is measured and not
// that of a graphics card made of software. An unchanged frame must allocate nothing.
void DrawThreeThousandPieces(benchmark::State& state) {
    Runtime runtime({.mode = Runtime::Mode::Offscreen, .width = 64, .height = 36, .content = PROJECT_ROOT "/content"});
    Screen::Current().SetQuality(0);
    Scene& scene = Scene::Current();
    const auto tile = Template::Parse(R"(
        <model><box size="1.7 0.2 1.7" color="57777b"/><cylinder at="0 0.4 0" size="0.3 0.8 0.3" color="4a3a35"/>
               <ball at="0 1 0" size="0.9" color="3f8068"/></model>)",
                                      "tile");
    std::vector<Object*> tiles;
    for (int i = 0; i < 1000; ++i) {
        tiles.push_back(scene.Instantiate(tile.get()));
        tiles.back()->SetLocalPosition({i % 32 * 1.8f - 28, 0, i / 32 * 1.8f});
    }
    Object& eye = scene.Create("eye");
    eye.Add<Camera>().fieldOfView = 60;
    eye.SetPosition({0, 45, -30});
    eye.LookAt({0, 0, 26});
    const bool moving = state.range(0);
    float turn = 0;

    for (int i = 0; i < 5; ++i) runtime.Frame(0.02f);
    const long before = Allocations();
    for (auto _ : state) {
        if (moving)
            for (Object* object : tiles) object->SetLocalAngles({0, turn += 0.1f, 0});
        runtime.Frame(0.02f);
    }
    const Display::Cost& cost = Display::Current().LastCost();
    state.counters["pieces"] = cost.pieces;
    state.counters["drawCalls"] = cost.drawCalls;
    state.counters["allocationsPerFrame"] =
        static_cast<double>(Allocations() - before) / static_cast<double>(state.iterations());
}
BENCHMARK(DrawThreeThousandPieces)->ArgName("moving")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace draw_bench
