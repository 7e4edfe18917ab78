#pragma once

#include <nlohmann/json.hpp>
#include <string>

#include "account/EgoPlayer.h"
#include "engine/files/Preferences.h"
#include "engine/files/Resources.h"
#include "engine/scene/Template.h"
#include "shell/SceneManagerGame.h"
#include "shell/net/NetworkManager.h"
#include "stage/Stage.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "support/FreshWorld.h"
#include "support/Pictures.h"
#include "support/Tables.h"
#include "units/Unit.h"

// The game itself, with the sample tables and a hero, but without loading and login: it waits to enter a stage.
//
//   class Rooms : public PlayedStage {};
//   TEST_F(Rooms, HaveABoss) {
//       StageInstance& floor = *Enter({.spotId = 1101, .levelId = 10, .floorId = 3});
class PlayedStage : public FreshWorld {
protected:
    PlayedStage() : FreshWorld(PictureMode()) {
        PreparePictures();
        SampleGame();
        account.SetName("Maud");
        account.AddCharacter({{"character_id", 1}, {"class_type", "FIGHTER"}, {"skills", Json::array()}});
        account.SelectCharacter(ActorClass::FIGHTER);

        const auto game = engine::Resources::Current().Load<engine::Template>("Prefab/Game");
        engine::Scene::Current().Instantiate(game.get());
        engine::Object& root = *engine::Scene::Current().Find("Game Root");
        for (const char* scene : {"Loading", "Login"}) {
            root.Find(scene)->Destroy();
            engine::Object& empty = Make(scene, &root);
            empty.SetActive(false);
            empty.Add<SceneBase>();
        }
        Pass(0.3f);
        manager = SceneManagerGame::Instance();
        if (pictures) manager->UpdateRotationSettings(0, true);  // as the screen is held
        manager->State().SendEvent("COMPLETED");
    }

    // From now on this server confirms what happens, as that of the game does.
    void LogIn(const std::string& url) {
        NetworkManager::Instance()->SetApiServerUrl(url);
        Json login;
        NetworkManager::Instance()->SendApi({{"name", "login"}, {"id", "Maud"}, {"version", "1.6.13"}},
                                            [&](const Json& reply) { login = reply; });
        ASSERT_TRUE(Until([&] { return !login.is_null(); }));
        account.SetPlayerId(login["player_id"]);
        account.SetPlayerLongId(login["player_long_id"]);
        account.SetPlayerInstanceId(login["player_instance_id"]);
    }

    // Behind the fade. None when there is no such stage.
    StageInstance* Enter(const SetupTarget& target) { return EnterBy(StageInstance::MakeSetupJson(target)); }
    StageInstance* EnterBy(const std::string& setupJson) {
        manager->SetSetupJson(setupJson);
        manager->State().SendEvent("ENTER_STAGE");
        for (int frames = 0; frames < 30; ++frames) runtime.Frame(0.1f);
        return Floor();
    }
    Stage* Scene() const { return dynamic_cast<Stage*>(manager->CurrentScene()); }
    StageInstance* Floor() const { return Scene() ? Scene()->CurrentStageInstance() : nullptr; }

    void Leave() {  // for a scene without anything
        manager->ChangeScene({.scene = manager->GameRoot()->Find("Login")});
        Pass(0.1f);
    }

    EgoPlayer& account = EgoPlayer::Instance();
    SceneManagerGame* manager;
};
