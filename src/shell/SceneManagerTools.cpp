/*
 * Wires up the state machines of three tools: entering a state changes to the scene of the same
 * name, and "COMPLETED" leads from loading to the tool. SetupTool holds the shared part, and each
 * manager passes in how its screen is found. The targets carry no fade texture, so the scenes
 * change without a fade.
 */
#include "shell/SceneManagerTools.h"

#include "engine/base/Log.h"
#include "engine/scene/Scene.h"

namespace {

REGISTER_COMPONENT(SceneManagerMapTool);
REGISTER_COMPONENT(SceneManagerModelViewer);
REGISTER_COMPONENT(SceneManagerViewer);

// Loading, and after it the tool. `enter` changes to the scene of that name.
template <class Enter>
void SetupTool(FiniteStateMachine& machine, AnyState loading, AnyState tool, Enter enter) {
    for (const AnyState state : {loading, tool}) {
        // The handler keeps copies of `enter` and the name, since it runs after SetupTool has
        // returned.
        machine.SetState(state, [enter, name = state.Name()] {
            engine::log::Info(name + "_Init() called.");
            // The loading scene leaves its picture for the title, which a tool doesn't have.
            if (engine::Object* picture = engine::Scene::Current().Find("loading2(Clone)")) picture->Destroy();
            enter(name);
        });
    }
    machine.AddTransition(loading, tool, "COMPLETED");
}

}  // namespace

void SceneManagerMapTool::SetupFSM() {
    _state.Setup<States>();
    SetupTool(_state, States::Loading, States::MapEditor, [this](const std::string& name) {
        // For the name "MapEditor" this takes the existing object "MapEditorUI", which is hidden
        // on leaving, not destroyed.
        ChangeScene({.scene = FindScene(name.c_str()), .sceneUI = UIRoot()->Find(name + "UI")});
    });
}

void SceneManagerModelViewer::SetupFSM() {
    _state.Setup<States>();
    SetupTool(_state, States::Loading, States::ModelViewer, [this](const std::string& name) {
        // Here the screen is created from its prefab, and EnterScene throws if that fails.
        ChangeScene({.scene = FindScene(name.c_str()), .sceneUIPrefab = "Prefab/UI/" + name + "UI"});
    });
}

void SceneManagerViewer::SetupFSM() {
    _state.Setup<States>();
    SetupTool(_state, States::Loading, States::Viewer, [this](const std::string& name) {
        ChangeScene({.scene = FindScene(name.c_str()), .sceneUIPrefab = "Prefab/UI/" + name + "UI"});
    });
}
