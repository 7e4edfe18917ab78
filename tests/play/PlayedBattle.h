#pragma once

#include <string>

#include "actors/Battle.h"
#include "support/Pictures.h"

// What happens on a floor, to look at: PICTURES=DIR build/tests --gtest_filter=Played* saves what is to be seen.
class PlayedBattle : public Battle {
protected:
    PlayedBattle() : Battle(PictureMode()) {}

    // Puts stones on the floor, and a camera where the player's would be.
    void Furnish() {
        const auto source = engine::Template::Parse(R"(
            <object>
              <atmosphere ambient="5c7585" fogColor="35626d" fogStart="30" fogEnd="60"/>
              <light turn="46 -38 0" color="ffc8a2" intensity="0.7"/>
              <camera at="9 15 -13" turn="42 0 0" fieldOfView="30" background="35626d" clear="Color"/>
            </object>)",
                                                    "Scenery");
        engine::Object& scenery = *engine::Scene::Current().Instantiate(source.get());
        const auto stones = engine::Resources::Current().Load<engine::Template>("Prefab/Model/floor");
        for (int x = 0; x < map().Width(); ++x)
            for (int y = 0; y < map().Height(); ++y)
                engine::Scene::Current()
                    .Instantiate(stones.get(), &scenery)
                    ->SetPosition(StageInstance::GetActorPosition(x, y));
    }

    // Some moments of what happens now, each so many seconds after the one before.
    void Watch(const std::string& name, std::initializer_list<float> moments) {
        int number = 0;
        for (const float seconds : moments) {
            Pass(seconds);
            Look(name + std::to_string(++number));
        }
        EXPECT_GE(Wait([&] { return stage.CanProceedNextTurn(); }), 0) << name;
    }
};
