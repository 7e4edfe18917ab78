/*
 * Shows the stage's hero inside a popup through a UIModelController, which the test updates by
 * hand after each frame.
 */
#include "engine/draw/Environment.h"
#include "screens/character/hud/UIModelController.h"
#include "support/PlayedStage.h"
#include "support/Touch.h"

namespace ui_model_test {

class UIModels : public PlayedStage {
protected:
    engine::Object* Ask() {
        manager->ShowAlertPopup({.title = "Hero"});
        // The newest popup is the last child of the UI root.
        return manager->UIRoot()->Children().back().get();
    }
    void Watch() {
        runtime.Frame(0.02f);
        shown.Update(true);
    }

    // Enter runs as the fixture is built, so the hero stands in the dungeon before a test begins.
    Unit& hero = *Enter(SetupTarget{.spotId = 1101, .levelId = 10})->Player();
    UIModelController shown;
};

TEST_F(UIModels, StandInTheirPopupAndTurnUnderAFinger) {
    engine::Object* popup = Ask();
    shown.Setup(popup, &hero, &popup->Part("Background"));
    Watch();
    EXPECT_FLOAT_EQ(hero.Host().LocalScale().x, 0.8f);
    EXPECT_FALSE(engine::Environment::Current().fog);

    Finger::Down({600, 300});
    Watch();
    const float before = hero.Host().LocalAngles().y;
    Finger::MoveTo({630, 300});
    Watch();
    // One degree for each point the finger moves, against its direction: 30 to the right take 30
    // off.
    EXPECT_NEAR(hero.Host().LocalAngles().y, before - 30, 0.01f);
    Finger::Up();

    engine::Screen::Current().Resize(720, 1480);
    Pass(0.1f);
    Watch();
    // On this narrow screen 0.8 shrinks to about 0.692.
    EXPECT_NEAR(hero.Host().LocalScale().x, 0.8f * 1.7777f * 720 / 1480, 0.001f) << "he fits the device as it is held";

    engine::Object* above = Ask();
    Watch();
    EXPECT_FALSE(hero.Host().Active()) << "something lies on its popup";
    manager->PopModal(above);
    Watch();
    EXPECT_TRUE(hero.Host().Active());
    shown.Close();
    EXPECT_FALSE(hero.Host().Active());
    // Close gives the fog back as the scene has it, after Setup had turned it off.
    EXPECT_EQ(engine::Environment::Current().fog, manager->CurrentScene()->FogEnabled());
}

}  // namespace ui_model_test
