#pragma once

#include <optional>

#include "data/GridCell.h"
#include "engine/scene/Object.h"
#include "stage/StagePart.h"

class Actor;
class EventSceneDescriptor;
namespace engine {
class Camera;
}

// From where the floor is seen and heard. The view follows the hero, or somebody else, or rests on a cell; from one
// target to the next it moves in a straight line.
class StageCamera final : public StagePart {
public:
    static constexpr float CAMERA_ZOOM_DEFAULT = 28, CAMERA_ZOOM_MIN = 8, CAMERA_ZOOM_THRESHOLD = 14,
                           CAMERA_ZOOM_MAX = 38;              // distances from the target
    static constexpr float WIDE_VIEW = 30, NARROW_VIEW = 15;  // degrees

    void OnCreate() override;
    engine::Camera* Lens() const;
    const std::optional<GridCell>& CameraGridPos() const { return _cameraGridPos; }  // in the middle of the view

    // The start. A scene may bring its own zoom and place; else they are the player's, and the hero's.
    void TakeZoom(const EventSceneDescriptor* scene);
    void TakeFirstLook(const EventSceneDescriptor* scene);
    void SetBlind(bool blind);
    void AttachListener();  // sounds are heard from here
    void DetachListener();

    void UpdateCameraTransform();                    // each frame, and when the target has leapt
    void SetCameraTarget(Actor* actor, float time);  // none: the hero
    void SetCameraTarget(int x, int y, float time);
    void SetLandscape(bool landscape);  // on a wide screen it is nearer
    void OnPinch(float change);
    void ChangeCameraView();  // a quarter turn
    void ShakeCamera(int numberOfShake, float shakeMultiplier, float speedMultiplier);
    bool Zoom(float degreesPerSecond);  // one frame's change of the field of view. False when it has arrived

private:
    struct Transition {
        vec3 from, to;
        float time, passed = 0;
    };

    vec3 PlaceFor(vec3 target) const;
    void StartTransition(vec3 target, float time);
    void MoveOn();
    void Follow(vec3 target);

    engine::Ref<engine::Object> _mainCamera, _listenerObj;
    float _zoom = CAMERA_ZOOM_DEFAULT;
    int _quarterTurns = 0;
    bool _isLandscape = false;
    engine::Ref<Actor> _target;          // none: the hero
    std::optional<GridCell> _fixedCell;  // instead of a target
    std::optional<Transition> _transition;
    std::optional<GridCell> _cameraGridPos;
};
