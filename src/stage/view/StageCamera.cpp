/*
 * Places the main camera on a floor, and derives from it where sounds are heard and which cell is
 * in the middle of the view. UpdateCameraTransform does this each frame: a running transition
 * moves the camera on, otherwise it follows the target, or the hero if there is none, and a fixed
 * cell leaves it where it rests. Zoom, quarter turns and landscape only change what PlaceFor
 * computes. TakeZoom has to come before TakeFirstLook, which already places the camera by the
 * zoom.
 */
#include "stage/view/StageCamera.h"

#include <algorithm>
#include <cmath>

#include "core/SoundManager.h"
#include "data/world/EventSceneDescriptor.h"
#include "engine/Clock.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Effects.h"
#include "engine/files/Preferences.h"
#include "engine/scene/Scene.h"
#include "stage/StageInstance.h"
#include "stage/map/StageGrid.h"
#include "units/Unit.h"

namespace {

constexpr const char* STORED_ZOOM = "mainCameraZoom";
constexpr float HEARING_HEIGHT = 30;  // the ear is on the view line, so far above the floor
constexpr float SOUND_REACH = 65;
constexpr float PINCH_SPEED = 20;
constexpr float LOOK_UP = 0.9f, LOOK_UP_RANGE = 6;  // how far, and from the threshold to the nearest zoom

// Where a line through `from` comes to a height.
vec3 AtHeight(vec3 from, vec3 direction, float height) { return from - direction * ((from.y - height) / direction.y); }

}  // namespace

void StageCamera::OnCreate() {
    StagePart::OnCreate();
    _mainCamera = engine::Scene::Current().FindAnywhere("Game Root/Main Camera");
    _listenerObj = engine::Scene::Current().FindAnywhere("Game Root/Audio Listener");
}

engine::Camera* StageCamera::Lens() const { return _mainCamera ? _mainCamera->Get<engine::Camera>() : nullptr; }

// The start

void StageCamera::TakeZoom(const EventSceneDescriptor* scene) {
    engine::Preferences& stored = engine::Preferences::Current();
    _zoom = scene ? scene->_cameraZoom : stored.GetFloat(STORED_ZOOM, CAMERA_ZOOM_DEFAULT);
    // NaN has to be replaced here, since it would pass through the clamp in OnPinch unchanged and
    // spoil every place that is computed from it.
    if (!std::isnan(_zoom)) return;
    _zoom = CAMERA_ZOOM_DEFAULT;
    stored.SetFloat(STORED_ZOOM, _zoom);
}

void StageCamera::TakeFirstLook(const EventSceneDescriptor* scene) {
    // The time is tiny but not 0, because MoveOn divides by it. The jump is done as soon as a
    // frame takes a millisecond.
    if (scene && scene->_cameraX != EventSceneDescriptor::OwnCamera)
        SetCameraTarget(scene->_cameraX, scene->_cameraY, 0.001f);
    else
        UpdateCameraTransform();
}

// Then it looks only at what is far behind the floor.
void StageCamera::SetBlind(bool blind) {
    engine::Camera* lens = Lens();
    if (!lens) return;
    // The two ranges don't overlap: what is seen normally ends at 200, and the blind view begins
    // at 1000.
    lens->nearPlane = blind ? 1000 : 1;
    lens->farPlane = blind ? 2000 : 200;
}

void StageCamera::AttachListener() {
    SoundManager* sounds = SoundManager::Instance();
    if (!sounds) return;
    sounds->SetListenerObj(_listenerObj);
    sounds->SetMaxDistance(SOUND_REACH);
}

void StageCamera::DetachListener() {
    if (SoundManager::HasInstance()) SoundManager::Instance()->SetListenerObj(nullptr);
}

// Following

void StageCamera::UpdateCameraTransform() {
    if (!_mainCamera) return;
    if (_transition) MoveOn();
    const Actor* target = _target ? _target.Get() : Hero().Get();
    // MoveOn may just have ended the transition, so this asks again, and the camera follows in the
    // same frame.
    if (!_transition && !_fixedCell && target) Follow(target->Host().Position());

    const vec3 place = _mainCamera->Position(), forward = _mainCamera->Forward();
    // AtHeight divides by forward.y, so a level view has no point on the floor. The listener and
    // the middle cell then stay as they were.
    if (forward.y == 0) return;  // it has never looked at the floor
    if (_listenerObj) {
        _listenerObj->SetPosition(AtHeight(place, forward, HEARING_HEIGHT));
        _listenerObj->SetRotation(_mainCamera->Rotation());
    }
    _cameraGridPos = StageGrid::GetNearestGrid(AtHeight(place, forward, 0));
}

// From nearby it looks at the hero's face, from farther away at the feet.
void StageCamera::Follow(vec3 target) {
    _mainCamera->SetPosition(PlaceFor(target));
    // At a zoom of 14 or more this is 0 or less, and the look goes to the feet. At 11 it is 0.5,
    // which lifts the look by 0.45, and at 8 it is 1, for the full 0.9.
    const float nearer = (CAMERA_ZOOM_THRESHOLD - _zoom) / LOOK_UP_RANGE;
    _mainCamera->LookAt(target + vec3(0, std::max(0.f, nearer * LOOK_UP), 0));
}

vec3 StageCamera::PlaceFor(vec3 target) const {
    // A zoom of 28 gives 28 upright and 16.8 in landscape. The camera stands that far above the
    // target and as far to the side, so it looks down at 45 degrees.
    const float distance = _zoom * (_isLandscape ? 0.6f : 1);
    // The view runs along the diagonals of the grid axes: 45, 135, 225 or 315 degrees.
    const float turn = static_cast<float>(_quarterTurns) * 90 + 45;
    return target + engine::FromAngles({0, turn, 0}) * vec3(0, distance, -distance);
}

// From one target to the next

void StageCamera::SetCameraTarget(Actor* actor, float time) {
    // Brings the camera up to date first, since StartTransition takes its present position as the
    // beginning of the line.
    UpdateCameraTransform();
    _fixedCell.reset();
    _target = actor;
    if (const Actor* target = actor ? actor : Hero().Get()) StartTransition(target->Host().Position(), time);
}

void StageCamera::SetCameraTarget(int x, int y, float time) {
    UpdateCameraTransform();
    _fixedCell = GridCell{x, y};
    _target = nullptr;
    StartTransition(StageGrid::GetActorPosition(x, y), time);
}

void StageCamera::StartTransition(vec3 target, float time) {
    // The end is computed once. If the actor walks on meanwhile, Follow makes up the difference
    // when the transition is over.
    if (_mainCamera) _transition = Transition{.from = _mainCamera->Position(), .to = PlaceFor(target), .time = time};
}

void StageCamera::MoveOn() {
    auto& [from, to, time, passed] = *_transition;
    passed += engine::Clock::Current().Delta();
    _mainCamera->SetPosition(from + (to - from) * std::clamp(passed / time, 0.f, 1.f));
    if (passed >= time) _transition.reset();
}

// Nearer, around, and shaken

void StageCamera::SetLandscape(bool landscape) {
    _isLandscape = landscape;
    // Only a fixed cell needs a new transition, of one second. A followed target gets its new
    // distance from Follow in the next update.
    if (_fixedCell) SetCameraTarget(_fixedCell->x, _fixedCell->y, 1);
}

void StageCamera::OnPinch(float change) {
    // In event mode the zoom may be the scene's own, and a pinch would store it as the player's.
    if (Floor().IsEventMode() || std::isnan(change)) return;
    _zoom = std::clamp(_zoom - change * PINCH_SPEED, CAMERA_ZOOM_MIN, CAMERA_ZOOM_MAX);
    engine::Preferences::Current().SetFloat(STORED_ZOOM, _zoom);
}

void StageCamera::ChangeCameraView() { _quarterTurns = (_quarterTurns + 1) % 4; }

void StageCamera::ShakeCamera(int numberOfShake, float shakeMultiplier, float speedMultiplier) {
    if (auto* shake = _mainCamera ? _mainCamera->Get<engine::CameraShake>() : nullptr)
        shake->Play({.count = numberOfShake,
                     .rotation = vec3(0.5f, 0.125f, 0) * shakeMultiplier,
                     .distance = 0,
                     .speed = 50 * speedMultiplier,
                     .decay = 1});
}

bool StageCamera::Zoom(float degreesPerSecond) {
    engine::Camera* lens = Lens();
    if (!lens) return false;
    lens->fieldOfView =
        std::clamp(lens->fieldOfView + degreesPerSecond * engine::Clock::Current().Delta(), NARROW_VIEW, WIDE_VIEW);
    // The clamp returns the limit itself, so comparing floats exactly works. From 30 degrees at
    // -10 a second, the view arrives at 15 after 1.5 seconds.
    return lens->fieldOfView != (degreesPerSecond < 0 ? NARROW_VIEW : WIDE_VIEW);
}
