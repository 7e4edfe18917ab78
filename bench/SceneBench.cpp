#include <benchmark/benchmark.h>

#include <chrono>

#include "Allocations.h"
#include "engine/Runtime.h"
#include "engine/base/Handler.h"
#include "engine/scene/Animation.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"

// What the scene costs, each figure beside its floor: the same work with less or nothing of ours around it.

namespace scene_bench {

using engine::Object;
using engine::Runtime;
using engine::Scene;

struct Side {
    std::function<void()> prepare, work;
    std::vector<double> seconds = {};

    double Run() {
        using Clock = std::chrono::steady_clock;
        prepare();
        const auto start = Clock::now();
        work();
        seconds.push_back(std::chrono::duration<double>(Clock::now() - start).count());
        return seconds.back();
    }
    double Typical() {  // among the fast ones: what else the machine does only makes it slower
        const auto typical = seconds.begin() + seconds.size() / 10;
        std::nth_element(seconds.begin(), typical, seconds.end());
        return *typical;
    }
};

// Runs both in turns, so that they have the same luck with the machine, and compares the times of one of the `pieces`
// of their work.
void Compare(benchmark::State& state, int pieces, Side floor, Side ours) {
    for (auto _ : state) {
        floor.Run();
        state.SetIterationTime(ours.Run());
    }
    const double low = floor.Typical() / pieces, high = ours.Typical() / pieces;
    state.counters["floor_ns"] = low * 1e9;
    state.counters["ours_ns"] = high * 1e9;
    state.counters["ratio"] = high / low;
}

void Nothing() {}

// A frame in which 500 components work, without and with 20,000 objects at rest: they add less than 2 %.

struct Working : engine::Component {
    void OnFrame() override { benchmark::DoNotOptimize(++frames); }
    int frames = 0;
};
struct Resting : engine::Component {};

void RestingObjects(benchmark::State& state) {
    Runtime runtime;
    for (int i = 0; i < 500; ++i) Scene::Current().Create("working").Add<Working>();
    engine::Ref<Object> crowd;
    const auto leave = [&] {
        if (crowd) crowd->Destroy();
        runtime.Frame(0.02f);
    };
    const auto come = [&] {
        crowd = &Scene::Current().Create("crowd");
        for (int i = 0; i < 20'000; ++i) crowd->AddChild("resting").Add<Resting>();
        runtime.Frame(0.02f);
    };
    constexpr int frames = 200;
    const auto run = [&] {
        for (int i = 0; i < frames; ++i) runtime.Frame(0.02f);
    };
    Compare(state, frames, {leave, run}, {come, run});
}
BENCHMARK(RestingObjects)->UseManualTime()->Iterations(100);

// A screen of 100 objects, built by hand and from its template: at most 3 times as long.

struct Door : engine::Component {
    static void Describe(engine::ClassInfo& as) {
        as.Field("width", &Door::width).Field("open", &Door::open).Field("title", &Door::title).Element("door");
    }
    float width = 1;
    bool open = false;
    std::string title;
};
struct Price : engine::Component {
    static void Describe(engine::ClassInfo& as) {
        as.Field("gold", &Price::gold).Field("tint", &Price::tint).Inline("price");
    }
    int gold = 0;
    Color tint;
};
REGISTER_COMPONENT(Door);
REGISTER_COMPONENT(Price);

Object& AddDoor(Object& parent, const char* name, vec3 at, float width, const char* title, int gold, Color tint) {
    Object& object = parent.AddChild(name);
    object.SetLocalPosition(at);
    Door& door = object.Add<Door>();
    door.width = width;
    door.open = true;
    door.title = title;
    Price& price = object.Add<Price>();
    price.gold = gold;
    price.tint = tint;
    return object;
}

void Instances(benchmark::State& state) {
    Runtime runtime;
    std::string xml;
    for (int row = 0; row < 9; ++row) {
        xml += R"(<door name="Row" at="0 1 2" width="2.5" open="true" title="A row"><price gold="12" tint="ff0000"/>)";
        for (int i = 0; i < 10; ++i)
            xml +=
                R"(<door name="Slot" at="1 2 3" width="2" open="true" title="A slot"><price gold="5" tint="00ff00"/></door>)";
        xml += "</door>";
    }
    const auto source = engine::Template::Parse("<object>" + xml + "</object>", "Screen");
    const auto clear = [&] {
        Scene::Current().Clear();
        runtime.Frame(0.02f);
    };
    const auto byHand = [] {
        Object& screen = Scene::Current().Create("Screen(Clone)");
        for (int row = 0; row < 9; ++row) {
            Object& parent = AddDoor(screen, "Row", {0, 1, 2}, 2.5f, "A row", 12, {1, 0, 0, 1});
            for (int i = 0; i < 10; ++i) AddDoor(parent, "Slot", {1, 2, 3}, 2, "A slot", 5, {0, 1, 0, 1});
        }
    };
    Compare(state, 1, {clear, byHand}, {clear, [&] { Scene::Current().Instantiate(source.get()); }});
}
BENCHMARK(Instances)->UseManualTime()->Iterations(5000);

// Ten listeners that are called directly, and that hear of an event: less than 5 plain virtual calls for each.

struct Listener : engine::Target {
    virtual void Hear(int value) { benchmark::DoNotOptimize(heard += value); }
    int heard = 0;
};
struct OtherListener : Listener {
    void Hear(int value) override { benchmark::DoNotOptimize(heard -= value); }
};

void Events(benchmark::State& state) {
    std::vector<std::unique_ptr<Listener>> listeners;
    engine::Handlers<int> event;
    while (listeners.size() < 10) {
        listeners.push_back(std::make_unique<Listener>());
        listeners.push_back(std::make_unique<OtherListener>());
    }
    for (const auto& listener : listeners) event.Add(engine::Bind(listener.get(), &Listener::Hear));
    constexpr int times = 10'000;
    const auto directly = [&] {
        for (int i = 0; i < times; ++i)
            for (const auto& listener : listeners) listener->Hear(i);
    };
    const auto told = [&] {
        for (int i = 0; i < times; ++i) event(i);
    };
    Compare(state, times * 10, {Nothing, directly}, {Nothing, told});
}
BENCHMARK(Events)->UseManualTime()->Iterations(200);

// 60 figures of ten nodes that walk. The floor sets the same places without any clip. Nobody asks for memory.

void Clips(benchmark::State& state) {
    Runtime runtime;
    std::string xml;
    for (int i = 0; i < 10; ++i)
        xml += "<node path=\"Node" + std::to_string(i) + R"("><key t="0" at="0 0 0" turn="0 0 0"/>)" +
               R"(<key t="0.3" at="0 1 0" turn="40 0 5"/><key t="0.7" at="0 0 0" turn="0 0 0"/></node>)";
    const auto clips =
        engine::ClipSet::Parse("<clips><clip name=\"walk\" loop=\"true\">" + xml + "</clip></clips>", "Anim/walk");
    std::vector<Object*> nodes;
    for (int i = 0; i < 60; ++i) {
        Object& figure = Scene::Current().Create("figure");
        for (int node = 0; node < 10; ++node) nodes.push_back(&figure.AddChild("Node" + std::to_string(node)));
        auto& animation = figure.Add<engine::Animation>();
        animation.SetClips(clips);
        animation.Play("walk");
    }
    engine::Animation::AdvanceAll(0.01f);
    constexpr int frames = 100;
    float turn = 0;
    const auto directly = [&] {
        for (int i = 0; i < frames; ++i) {
            turn += 0.1f;
            for (Object* node : nodes) {
                node->SetLocalPosition({0, turn, 0});
                node->SetLocalAngles({turn, 0, 5});
            }
        }
    };
    const long before = Allocations();
    const auto play = [] {
        for (int i = 0; i < frames; ++i) engine::Animation::AdvanceAll(0.01f);
    };
    Compare(state, frames, {Nothing, directly}, {Nothing, play});
    state.counters["allocations"] =
        static_cast<double>(Allocations() - before) / static_cast<double>(state.iterations());
}
BENCHMARK(Clips)->UseManualTime()->Iterations(200);

}  // namespace scene_bench
