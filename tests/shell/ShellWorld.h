/*
 * Builds a small stage from a template and lets it run until the scene manager is ready, so that
 * tests derived from it can use the manager and the interface at once. The constructor does all of
 * this, which means that the constructor of a derived fixture may already add to the stage.
 */
#pragma once

#include "engine/files/Resources.h"
#include "engine/scene/Template.h"
#include "shell/SceneManagerGame.h"
#include "support/FreshWorld.h"
#include "support/Touch.h"

// The shell without the scenes of the game: the scene manager, an empty screen, and the shared dialogs.
class ShellWorld : public FreshWorld {
protected:
    ShellWorld() {
        const auto stage = engine::Template::Parse(R"(
            <object>
              <object name="SceneManager">
                <component type="SceneManagerGame"/> <component type="AccountNews"/> <fade/>
              </object>
              <object name="SoundManager"> <component type="SoundManager"/> </object>
              <object name="Game Root"> <object name="Loading" active="false"> <component type="SceneBase"/> </object> </object>
              <root name="UI Root">
                <camera name="Camera" at="0 0 -10" orthographic="true" size="1" near="0" panels="true"/>
                <include path="Prefab/UI/WaitPopup" name="WaitPopup"/>
                <include path="Prefab/UI/MessagePopup" name="MessagePopup"/>
              </root>
            </object>)",
                                                   "Shell");
        engine::Scene::Current().Instantiate(stage.get());
        Pass(0.3f);  // the manager has started, and stands in an empty scene
        manager = SceneManagerGame::Instance();
    }
    // Loads a prefab by its resource path and puts a new copy into the current scene.
    engine::Object* Open(const char* path) {
        return engine::Scene::Current().Instantiate(engine::Resources::Current().Load<engine::Template>(path).get());
    }

    // Not owned here: the component belongs to the SceneManager object of the stage.
    SceneManagerGame* manager;
};
