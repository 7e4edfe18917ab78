/*
 * Checks that the manager of the map tool shows the loading scene first and the map editor after
 * it, each together with its panel. The stage is written out as a template in which all four start
 * inactive, so whatever is shown was switched on by the manager.
 */
#include "shell/SceneManagerTools.h"

#include "engine/scene/Template.h"
#include "support/FreshWorld.h"

namespace scene_manager_tools_test {

class Tools : public FreshWorld {};

TEST_F(Tools, TheMapEditorComesAfterItsLoading) {
    const auto scene = engine::Template::Parse(R"(
        <object>
          <object name="SceneManager"> <component type="SceneManagerMapTool"/> </object>
          <object name="Game Root">
            <object name="Loading" active="false"> <component type="SceneBase"/> </object>
            <object name="MapEditor" active="false"> <component type="SceneBase"/> </object>
          </object>
          <root name="UI Root">
            <panel name="LoadingUI" active="false"/> <panel name="MapEditorUI" active="false"/>
          </root>
        </object>)",
                                               "Tool");
    const engine::Object& tool = *engine::Scene::Current().Instantiate(scene.get());
    // The paths start at the instantiated root, and each must exist, as the result of Find is used
    // unchecked.
    const auto shows = [&](const char* path) { return tool.Find(path)->Active(); };
    Pass(0.3f);
    EXPECT_TRUE(shows("Game Root/Loading") && shows("UI Root/LoadingUI"));

    auto& manager = *tool.Find("SceneManager")->Get<SceneManagerMapTool>();
    // No time passes after the event, so the switch has to happen within the call.
    manager.State().SendEvent("COMPLETED");
    EXPECT_FALSE(shows("Game Root/Loading") || shows("UI Root/LoadingUI"));
    EXPECT_TRUE(shows("Game Root/MapEditor") && shows("UI Root/MapEditorUI"));
}

}  // namespace scene_manager_tools_test
