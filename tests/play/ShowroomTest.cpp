/*
 * Replays a stored run of touches on the showroom scene and then judges what it left behind: the
 * hero's place, the widgets' state and the log.
 */
#include "engine/Replay.h"
#include "engine/files/Resources.h"
#include "engine/scene/Template.h"
#include "engine/ui/Controls.h"
#include "support/FreshWorld.h"

namespace showroom_test {

class PlayedShowroom : public FreshWorld {};

// The same touches as ./play replays where there is no display.
TEST_F(PlayedShowroom, TheHeroWalksAndEveryWidgetAnswers) {
    engine::log::Capture log;
    engine::Scene& scene = engine::Scene::Current();
    ASSERT_TRUE(scene.Instantiate(engine::Resources::Current().Load<engine::Template>("Prefab/Showroom").get()));
    // Read before the replay, since the distance walked is measured from here afterwards.
    const vec3 start = scene.Find("Hero")->Position();

    // Touches and scene are stepped by the same 0.02 seconds, so a touch falls on the same frame
    // in each run.
    engine::Replay touches(PROJECT_ROOT "/tests/play/showroom.touches", "");
    while (touches.Step(0.02f)) runtime.Frame(0.02f);

    EXPECT_FALSE(touches.Failed());
    EXPECT_GT(glm::distance(scene.Find("Hero")->Position(), start), 1.5f);
    EXPECT_EQ(scene.FindAnywhere("NameField")->Get<ui::InputField>()->Text(), "Wren");
    EXPECT_FALSE(scene.FindAnywhere("Kit/Background")->Active());
    for (const auto& line : log.Lines())
        EXPECT_TRUE(line.text.starts_with("no picture")) << line.text;  // a headless run has none
}

}  // namespace showroom_test
