// What a floor costs: the way into it, waiting on it, and fighting there.
#include <benchmark/benchmark.h>

#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "actors/control/AIInputController.h"
#include "core/GlobalConfiguration.h"
#include "core/Well512.h"
#include "data/store/TableLoader.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/files/Resources.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "shell/SceneManagerGame.h"
#include "stage/StageInstance.h"
#include "units/Unit.h"

namespace stage_bench {

class Game {
public:
    explicit Game(engine::Runtime::Mode mode = engine::Runtime::Mode::Headless)
        : runtime({.mode = mode, .width = 64, .height = 36, .content = PROJECT_ROOT "/content"}) {
        for (TableLoader loader; loader.Work();) {
        }
        EgoPlayer& account = EgoPlayer::Instance();
        account.AddCharacter({{"character_id", 1}, {"class_type", "FIGHTER"}, {"skills", Json::array()}});
        account.SelectCharacter(ActorClass::FIGHTER);
        const auto game = engine::Resources::Current().Load<engine::Template>("Prefab/Game");
        _root = &engine::Scene::Current().Instantiate(game.get())->Part("Game Root");
        _root->Part("Loading").Destroy();
        Play(20);
    }
    void Play(int frames) {
        for (int i = 0; i < frames; ++i) runtime.Frame(0.02f);
    }
    void Enter(std::int64_t dungeon, std::int64_t level) {
        Well512::Seed(5);
        SceneManagerGame& manager = *SceneManagerGame::Instance();
        manager.SetSetupJson(
            StageInstance::MakeSetupJson({.spotId = static_cast<int>(dungeon), .levelId = static_cast<int>(level)}));
        manager.ChangeScene({.scene = _root->Find("Stage")});
        Play(3);
    }

private:
    engine::Runtime runtime;
    engine::Object* _root;
};

// Behind the fade: below a second, until the player sees it. That is mostly the map's models and tiles.
void EnterLevel(benchmark::State& state) {
    Game game;
    for (auto _ : state) game.Enter(state.range(0), state.range(1));
}
BENCHMARK(EnterLevel)->Args({1101, 10})->Args({1101, 30})->Args({3001, 1})->Unit(benchmark::kMillisecond);

// While the player thinks: a fraction of the 16 ms that a frame has.
void StandOnFloor(benchmark::State& state) {
    Game game;
    game.Enter(state.range(0), state.range(1));
    for (auto _ : state) game.Play(1);
}
BENCHMARK(StandOnFloor)->Args({1101, 30})->Args({3001, 1})->Unit(benchmark::kMillisecond);

// A hero who stands still among so many monsters. Will-o'-wicks aren't among them: they jump away one after another,
// and a turn with many would take long.
class Melee : public Game {
public:
    explicit Melee(std::int64_t monsters, engine::Runtime::Mode mode = engine::Runtime::Mode::Headless) : Game(mode) {
        Enter(3001, 1);
        Play(100);
        stage = engine::Scene::Current().First<StageInstance>();
        GlobalConfiguration::Current().IsMortal = false;
        const Unit& hero = *stage->Player();
        const auto others = stage->Units();
        for (const auto& unit : others)
            if (unit != &hero) stage->ReleaseGrid(*unit), stage->RemoveUnit(unit);

        constexpr int kinds[] = {2101, 2105, 2102, 2106, 2108, 2110};
        const auto cells = stage->GetNearEmptyGrids({.x = hero.x(), .y = hero.y(), .distance = 20});
        for (std::size_t i = 0; i < static_cast<std::size_t>(monsters); ++i) {
            const GridCell cell = cells.at(i * 2);  // with room to move
            Unit* unit = stage->AddUnit({.id = kinds[i % std::size(kinds)], .x = cell.x, .y = cell.y, .level = 1});
            unit->AI()->Engage(hero.Id());
        }
        for (int i = 0; i < 10; ++i) Turn();  // what is seen and heard for the first time has to be loaded
    }
    void Turn() {
        stage->SkipTurn();
        do Play(1);
        while (!stage->Phase().IsCurrentState(StageInstance::States::Control));
    }

private:
    StageInstance* stage;
};

// A whole turn, about a second of play: below 16 ms with 60 monsters, and no more for each further one.
void FightTurn(benchmark::State& state) {
    Melee melee(state.range(0));
    for (auto _ : state) melee.Turn();
}
BENCHMARK(FightTurn)->Arg(0)->Arg(20)->Arg(60)->Arg(180)->Unit(benchmark::kMillisecond);

// A frame of the HUD and so many monsters in sight: below 4 ms, without what the graphics card's driver does. With
// GALLIUM_NOOP=1 in the environment, one made of software does nothing.
void WatchFight(benchmark::State& state) {
    using Mode = engine::Runtime::Mode;
    Melee melee(state.range(0), state.range(1) != 0 ? Mode::Offscreen : Mode::Headless);
    engine::Screen::Current().SetQuality(0);
    for (auto _ : state) melee.Play(1);
}
BENCHMARK(WatchFight)->ArgNames({"monsters", "drawn"})->Args({60, 0})->Args({60, 1})->Unit(benchmark::kMillisecond);

}  // namespace stage_bench
