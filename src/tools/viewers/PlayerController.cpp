/*
 * Drives a rigid body by the keys and lets the camera trail it. Keys pressed for a moment are
 * caught in OnFrame(), while movement happens in OnStep(), and jump carries the press from one to
 * the other. The player must be set before OnStart(), which takes the rigid body from it.
 */
#include "tools/viewers/PlayerController.h"

#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/draw/Camera.h"
#include "engine/scene/Collider.h"

using engine::Input;

REGISTER_COMPONENT(PlayerController);

void PlayerController::Describe(engine::ClassInfo& as) {
    as.Field("player", &PlayerController::player).Field("pivot", &PlayerController::pivot);
    as.Field("zMultiplier", &PlayerController::zMultiplier).Field("xMultiplier", &PlayerController::xMultiplier);
    as.Field("jumpPower", &PlayerController::jumpPower);
}

// KeyDown lasts one frame, which may have no step in it, so the press is kept until a step uses it
// up.
void PlayerController::OnFrame() { jump = jump || Input::Current().KeyDown(engine::Key::Space); }

void PlayerController::OnStep() {
    const Input& input = Input::Current();
    constexpr float dt = engine::Clock::StepLength;
    const float speed = dt * (input.KeyHeld(engine::Key::Shift) ? 2 : 1) * input.Axis("Vertical") * zMultiplier;
    const quat facing = player->Rotation();
    // In the body's own axes only the upward speed is kept, so falls and jumps go on while
    // sideways drift ends.
    rb->velocity = facing * vec3(0, (glm::inverse(facing) * rb->velocity).y, speed);
    player->SetRotation(facing * engine::FromAngles({0, input.Axis("Horizontal") * xMultiplier * dt, 0}));
    if (std::exchange(jump, false)) rb->AddImpulse({0, jumpPower, 0});
    FollowWithCamera();
}

// Never behind a wall.
void PlayerController::FollowWithCamera() const {
    const vec3 body = player->Position(), way = pivot->Position() - body;
    // The ray ends at the pivot, so walls beyond it don't count.
    const engine::RayHit wall = engine::CastRay({body, engine::Normalized(way)}, glm::length(way));
    const vec3 target = wall.object ? wall.point : pivot->Position();
    engine::Object& camera = engine::Camera::Drawing(engine::layers::Default)->Host();
    // A fiftieth of the remaining way in each step: from 10 away it moves 0.2.
    camera.SetPosition(glm::mix(camera.Position(), target, 0.02f));
    camera.LookAt(body);
}
