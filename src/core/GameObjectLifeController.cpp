/*
 * Hides the object's model at the start, shows it after WakeTime, and destroys the object when the
 * other three times have passed as well. With times of 1, 0.5, 2 and 0.5 it is gone after about 4
 * game seconds.
 */
#include "core/GameObjectLifeController.h"

#include "engine/draw/Model.h"

REGISTER_COMPONENT(GameObjectLifeController);

void GameObjectLifeController::Describe(engine::ClassInfo& as) {
    using Life = GameObjectLifeController;
    as.Field("WakeTime", &Life::WakeTime).Field("FadeInTime", &Life::FadeInTime);
    as.Field("WaitTime", &Life::WaitTime).Field("FadeOutTime", &Life::FadeOutTime);
    as.Method("OnColorUpdated", &Life::OnColorUpdated);
}

void GameObjectLifeController::OnStart() { Run(Live()); }

engine::Routine GameObjectLifeController::Live() {
    const engine::Ref<engine::Model> model = Host().Get<engine::Model>();
    // The model is optional: an object without one still lives its time and is destroyed.
    if (model) model->SetEnabled(false);
    co_await engine::Seconds(WakeTime);
    if (model) model->SetEnabled(true);
    co_await engine::Seconds(FadeInTime + WaitTime + FadeOutTime);
    Host().Destroy();
}

void GameObjectLifeController::OnColorUpdated(Color color) {
    if (auto* model = Host().Get<engine::Model>()) model->OwnMaterial().color = color;
}
