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

class Game {
public:
    Game() {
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
    void Enter(benchmark::State& state) {
        Well512::Seed(5);
        const auto dungeon = static_cast<int>(state.range(0)), level = static_cast<int>(state.range(1));
        SceneManagerGame& manager = *SceneManagerGame::Instance();
        manager.SetSetupJson(StageInstance::MakeSetupJson({.spotId = dungeon, .levelId = level}));
        manager.ChangeScene({.scene = _root->Find("Stage")});
        Play(3);
    }

private:
    engine::Runtime runtime{{.content = PROJECT_ROOT "/content"}};
    engine::Object* _root;
};

void EnterLevel(benchmark::State& state) {
    Game game;
    for (auto _ : state) game.Enter(state);
}
BENCHMARK(EnterLevel)->Args({1101, 10})->Args({1101, 30})->Args({3001, 1})->Unit(benchmark::kMillisecond);

// While the player thinks: a fraction of the 16 ms that a frame has.
void StandOnFloor(benchmark::State& state) {
    Game game;
    game.Enter(state);
    for (auto _ : state) game.Play(1);
}
BENCHMARK(StandOnFloor)->Args({1101, 30})->Args({3001, 1})->Unit(benchmark::kMillisecond);

}  // namespace
