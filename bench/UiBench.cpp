/*
 * Times whole frames of a crowded UI, drawn offscreen, and the laying out of a single label. Each
 * benchmark first builds a Screen, which owns the runtime, fills the scene and plays a few frames,
 * all before the timed loop. The two that time frames also note the count of allocations in
 * between and hand it to Report after the loop, together with the cost of the last frame.
 */
#include <benchmark/benchmark.h>

#include "Allocations.h"
#include "engine/Runtime.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Display.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Sprite.h"

// What a full screen costs: 300 sprites and 200 labels on ten panels. The floor beside it is the same frame without
// them.

namespace ui_bench {

struct Screen {
    explicit Screen(int panels)
        : runtime({.mode = engine::Runtime::Mode::Offscreen,
                   .width = 1280,
                   .height = 720,
                   .content = PROJECT_ROOT "/content"}) {
        engine::Object& root = engine::Scene::Current().Create("UI Root");
        root.Add<ui::Root>();
        camera = &root.AddChild("Camera").Add<engine::Camera>();
        camera->panels = camera->orthographic = true;
        camera->size = 1;
        camera->nearPlane = -10;
        for (int i = 0; i < panels; ++i) Fill(root.AddChild("Panel").Add<ui::Panel>().Host(), i);
        // What only the first frames have to do is done here, before a benchmark starts its clock
        // or notes the allocations.
        for (int i = 0; i < 3; ++i) runtime.Frame(0.02f);
    }
    // Each panel is a row of its own: sprites from x = -600 to 560, labels from -600 to 540 and 20
    // higher. Rows are 60 apart, so panels 0 to 9 put their sprites at y = -300 to 240.
    static void Fill(engine::Object& panel, int number) {
        constexpr const char* pictures[] = {"frame_card", "icon_sword", "icon_shield"};
        for (int i = 0; i < 30; ++i) {
            auto& sprite = panel.AddChild("Sprite").Add<ui::Sprite>();
            sprite.SetName(pictures[i % 3]);
            sprite.SetSize({40, 40});
            sprite.Host().SetLocalPosition({i * 40 - 600, number * 60 - 300, 0});
        }
        for (int i = 0; i < 20; ++i) {
            auto& label = panel.AddChild("Label").Add<ui::Label>();
            label.SetSize({60, 24});
            label.SetFontSize(18);
            label.SetText("Level " + std::to_string(i));
            label.SetOutline({0, 0, 0, 1});
            label.Host().SetLocalPosition({i * 60 - 600, number * 60 - 280, 0});
        }
    }
    engine::Runtime runtime;
    // Belongs to the scene, so it is valid only as long as the runtime above.
    engine::Camera* camera;
};

// Call it after the loop, when the iterations are known. Calls and quads are those of the last
// frame alone, while allocations are a mean: 600 more after 300 frames show as 2.
void Report(benchmark::State& state, long before) {
    const auto& cost = engine::Display::Current().LastCost();
    state.counters["calls"] = cost.drawCalls;
    state.counters["quads"] = cost.quads;
    state.counters["allocations"] =
        static_cast<double>(Allocations() - before) / static_cast<double>(state.iterations());
}

// The whole frame, with the picture that a graphics card or its stand-in makes.
void Frame(benchmark::State& state) {
    Screen screen(static_cast<int>(state.range(0)));
    const long before = Allocations();
    for (auto _ : state) screen.runtime.Frame(0.02f);
    Report(state, before);
}
// With 0 panels only the root and the camera are left, which is the floor. With 10 there are 10 *
// 30 sprites and 10 * 20 labels.
BENCHMARK(Frame)->Name("UI/frame")->Arg(0)->Arg(10)->Unit(benchmark::kMicrosecond);

// The same while something changes in the scene's tree in every frame.
void ChangingTree(benchmark::State& state) {
    Screen screen(10);
    engine::Object& spark = engine::Scene::Current().Create("Spark");
    const long before = Allocations();
    for (auto _ : state) {
        // Shown in one frame and hidden in the next, so the mean covers both directions. The
        // object has no component, so what it adds is the change itself.
        spark.SetActive(!spark.Active());
        screen.runtime.Frame(0.02f);
    }
    Report(state, before);
}
BENCHMARK(ChangingTree)->Name("UI/changing tree")->Unit(benchmark::kMicrosecond);

void Layout(benchmark::State& state) {
    Screen screen(1);
    auto& label = engine::Scene::Current().First<ui::Root>()->Host().AddChild("Text").Add<ui::Label>();
    label.SetOverflow(ui::Overflow::GrowDown);
    label.SetWidth(400);
    const std::string texts[] = {
        "A description of an item in the shop, which is a few lines long. 一二三四五六七八九十",
        "Another one of [ffce62]the same[-] length, so that the label has to be laid out."};
    int i = 0;
    // The index goes 1, 0, 1 and so on, so each call brings another text than the one before. No
    // frame is played, so only the work within SetText is timed.
    for (auto _ : state) label.SetText(texts[++i & 1]);
}
BENCHMARK(Layout)->Name("UI/label layout");

}  // namespace ui_bench
