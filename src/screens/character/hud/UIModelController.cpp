/*
 * Places a unit's model before the 3D camera so that it appears over an anchor seen by the flat
 * one, and turns the fog off while it is visible. Setup takes on a model, Update turns, hides and
 * moves it frame by frame, and Close hides it and restores the scene's fog. A null _target means
 * that no model is held; Update and Close then do nothing.
 */
#include "screens/character/hud/UIModelController.h"

#include <algorithm>

#include "engine/Input.h"
#include "engine/draw/Environment.h"
#include "shell/SceneBase.h"
#include "shell/SceneManagerGame.h"
#include "units/Unit.h"

namespace {

float SizeFor(const SceneManagerGame& manager) {
    constexpr float largest = 0.8f;
    // In landscape 0.75 of the normal aspect gives 0.6, and from 1 up the size stays 0.8.
    // Otherwise the division takes the shrinking back: 0.5 gives 0.4 / 0.5 = 0.8.
    const float aspect = manager.ScreenAspect() / SceneManagerGame::NormalAspect;
    const float size = std::min(aspect * largest, largest);
    return manager.IsLandscape() ? size : size / aspect;
}

void UseSceneFog() {
    const SceneManagerGame* manager = SceneManagerGame::Instance();
    const SceneBase* scene = manager ? manager->CurrentScene() : nullptr;
    engine::Environment::Current().fog = scene && scene->FogEnabled();
}

}  // namespace

void UIModelController::Setup(engine::Object* owner, Unit* target, engine::Object* modelPoint, float zoom) {
    // Has to run while _target is still the earlier model, or that one would stay visible.
    Close();
    _owner = owner;
    _target = target;
    _modelPoint = modelPoint;
    _zoom = zoom;
    if (!target) return;
    engine::Object& model = target->Host();
    model.SetActive(true);
    model.SetLocalPosition({0, -0.2f, 0});
    model.SetLocalAngles({0, 180, 0});
    PlayIdle();
}

void UIModelController::PlayIdle() { _target->PlayAnimation(_target->GetIdleAnimation(), true, 0.1f, true); }

void UIModelController::Close() {
    if (!_target) return;
    UseSceneFog();
    _target->Host().SetActive(false);
    _target = nullptr;
}

void UIModelController::Update(bool isShow) {
    if (!_target) return;
    engine::Object& model = _target->Host();
    if (isShow && SceneManagerGame::Instance()->IsTopModal(_owner)) {
        engine::Environment::Current().fog = false;
        // The idle animation starts only when the model comes back, not in every frame.
        if (!model.Active()) {
            model.SetActive(true);
            PlayIdle();
        }
        const engine::Input& input = engine::Input::Current();
        const float x = input.PointerPosition().x;
        // In the frame of the press _mx is still the pointer's earlier place, and the model would
        // jump. After that a pixel is a degree: from 300 to 310 turns it by -10.
        if (input.PointerHeld() && !input.PointerDown())
            model.SetLocalAngles({0, model.LocalAngles().y - (x - _mx), 0});
        _mx = x;
    } else {
        UseSceneFog();
        model.SetActive(false);
    }
    UpdateModelPosition();
}

// The point of the view in which the anchor is seen, before a camera that looks from the middle of the world.
void UIModelController::UpdateModelPosition() {
    const SceneManagerGame* manager = SceneManagerGame::Instance();
    engine::Camera *flat = manager->UXCamera(), *camera = manager->UX3DCamera();
    if (!_target || !_modelPoint || !flat || !camera) return;
    const vec3 point = flat->WorldToViewport(_modelPoint->Position());
    engine::Object& eye = camera->Host();
    // Kept to be put back at the end. A return in between would leave the shared camera at the
    // origin.
    const vec3 position = eye.Position();
    const quat rotation = eye.Rotation();
    eye.SetPosition(vec3(0));
    eye.SetRotation(quat(1, 0, 0, 0));
    _target->Host().SetPosition(camera->ViewportToWorld(point));
    _target->Host().SetLocalScale(SizeFor(*manager) * _zoom);
    eye.SetPosition(position);
    eye.SetRotation(rotation);
}
