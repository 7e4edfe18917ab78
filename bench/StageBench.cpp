// Into a level, behind the fade: below a second, until the player sees it. That is mostly the map's models and tiles.
#include <benchmark/benchmark.h>

#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "core/Well512.h"
#include "data/store/TableLoader.h"
#include "engine/Runtime.h"
#include "engine/files/Resources.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "shell/SceneManagerGame.h"
#include "stage/StageInstance.h"

namespace {

void EnterLevel(benchmark::State& state) {
    engine::Runtime runtime({.content = PROJECT_ROOT "/content"});
    for (TableLoader loader; loader.Work();) {
    }
    EgoPlayer& account = EgoPlayer::Instance();
    account.AddCharacter({{"character_id", 1}, {"class_type", "FIGHTER"}, {"skills", Json::array()}});
    account.SelectCharacter(ActorClass::FIGHTER);
    const auto game = engine::Resources::Current().Load<engine::Template>("Prefab/Game");
    engine::Object& root = engine::Scene::Current().Instantiate(game.get())->Part("Game Root");
    root.Part("Loading").Destroy();
    for (int i = 0; i < 20; ++i) runtime.Frame(0.02f);

    SceneManagerGame& manager = *SceneManagerGame::Instance();
    const auto dungeon = static_cast<int>(state.range(0)), level = static_cast<int>(state.range(1));
    for (auto _ : state) {
        Well512::Seed(5);
        manager.SetSetupJson(StageInstance::MakeSetupJson({.spotId = dungeon, .levelId = level}));
        manager.ChangeScene({.scene = root.Find("Stage")});
        for (int i = 0; i < 3; ++i) runtime.Frame(0.02f);
    }
}
BENCHMARK(EnterLevel)->Args({1101, 10})->Args({1101, 30})->Args({3001, 1})->Unit(benchmark::kMillisecond);

}  // namespace
