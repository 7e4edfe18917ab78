/*
 * Turns one finger into steps and strikes. TouchDown puts the joystick where the finger lands,
 * Drag walks once the finger is beyond the threshold, and Release strikes if the touch was short
 * and stayed in place. The joystick itself is the state: IsTouching asks whether it is shown, so
 * hiding it ends the touch. While a skill is aimed, ProcessInput leaves the finger to the base
 * class; otherwise it also lets the base class look for taps on the lit cells around the hero.
 */
#include "actors/control/PlayerInputSmart.h"

#include <algorithm>
#include <cmath>

#include "actors/ActorController.h"
#include "core/EngineHelper.h"
#include "core/GlobalConfiguration.h"
#include "core/PlayerSettings.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/draw/Camera.h"
#include "stage/StageInstance.h"
#include "units/Unit.h"

namespace {

constexpr Color RESTING{0.5f, 0.5f, 0.5f, 1}, DRAGGING{1, 1, 1, 1};
constexpr float SHORT_TAP_TIME = 0.2f;  // seconds; a longer touch is no tap
constexpr float FLICK_TIME = 0.3f;      // a drag that is over by then takes one step

// How the arrow is turned, by direction.
constexpr float ARROW_ANGLES[] = {45, 0, -45, -90, -135, 180, 135, 90};

}  // namespace

void PlayerInputSmart::Setup(ActorBase* actor) {
    PlayerInputStrategy::Setup(actor);
    if (!_controlPanel) return;
    _smartBG = _controlPanel->Find<ui::Sprite>("SmartBackground");
    _smartArrow = _controlPanel->Find<ui::Sprite>("SmartBackground/Arrow");
}

std::shared_ptr<ActorActionBase> PlayerInputSmart::ProcessInput() {
    if (!IsSteerable()) {
        // Has to come before DeactiveControlUIs, which sets the mode to NONE: CancelAiming would
        // then do nothing, and the cancel button would stay while the hidden controls didn't come
        // back.
        CancelAiming();
        DeactiveControlUIs();
        CatchDrags(false);
        DisableActionTiles();
        return nullptr;
    }
    if (_actionMode == ActionMode::SKILL) {
        ProcessSkillControl();
        return nullptr;
    }
    const engine::Input& input = engine::Input::Current();
    const bool isOverUI = EngineHelper::IsOverUI(), isTaken = isOverUI && !EngineHelper::IsOverUI(_controlPanel);
    // A flick can be over before any frame has seen it move.
    const bool isFlick = input.PointerUp() && IsTouching() && !_hasMouseDownMoved && IsDragged();
    // Runs before the tiles are looked at. Drag sets the mode to MOVE, and so the end of a flick
    // isn't taken for a tap on a cell as well.
    if (isFlick && !isTaken && !_stopControl) Drag();
    ProcessTouchEightWayControl();

    if (isTaken || input.PointerIsIdle()) {
        DeactiveControlUIs();
        CatchDrags(false);
    } else if (input.PointerDown() && !isOverUI) {
        TouchDown();
    } else if (input.PointerHeld() && IsTouching() && !_stopControl) {
        Drag();
    } else {
        Release();
    }
    return nullptr;
}

void PlayerInputSmart::TouchDown() {
    _actionMode = ActionMode::NONE;
    // Each touch starts afresh: it may step at once, use the same thing again and be told of a
    // root again.
    _stopControl = _hasMouseDownMoved = _hasStepped = _knowsOfRoot = false;
    _usedCell.reset();
    _mouseDownTime = 0;
    _mouseDownPosition = PointerPlace();
    if (!_smartBG || !_smartArrow) return;
    const bool isSeen = !GlobalConfiguration::Current().MovieMode;
    _smartBG->SetEnabled(isSeen);
    _smartArrow->SetEnabled(isSeen);
    _smartBG->Host().SetPosition({_mouseDownPosition, _smartBG->Host().Position().z});
    _smartBG->Host().SetLocalScale(1);
    ShowJoystick(true, false, RESTING);
}

void PlayerInputSmart::Drag() {
    _mouseDownTime += engine::Clock::Current().RealDelta();
    const bool isFar = IsDragged();
    // Crossing the threshold for the first time makes the touch a walk, and it stays one: a finger
    // that comes back hides the arrow and pauses the steps, but is no tap any more.
    if (isFar && _actionMode == ActionMode::NONE) {
        _actionMode = ActionMode::MOVE;
        CatchDrags(true);
        DisableActionTiles();
    }
    if (_actionMode != ActionMode::MOVE) return;
    ShowJoystick(true, isFar, DRAGGING);
    if (!isFar) return;
    _hasMouseDownMoved = true;
    const vec2 way = PointerPlace() - _mouseDownPosition;
    const float length = glm::length(way);
    // Grows with the drag between 0.9 and 1: a length of 0.12 gives 0.96, and from 0.125 on it is
    // 1.
    _smartBG->Host().SetLocalScale(std::clamp(8 * length, 0.9f, 1.f));
    const Direction dir = CalcDirectionFromOrigin(way / length);
    // The table has no entry for NONE, which CalcDirectionFromOrigin doesn't return.
    _smartArrow->Host().SetLocalAngles({0, 0, ARROW_ANGLES[static_cast<int>(dir)]});
    // The first step is tried until it succeeds; further ones wait until the drag has lasted 0.3
    // seconds. A drag of 0.2 seconds thus takes one step at most, and a longer one goes on in each
    // frame.
    if (!_hasStepped || _mouseDownTime >= FLICK_TIME) _hasStepped |= Move(dir);
}

void PlayerInputSmart::Release() {
    // Worked out before DeactiveControlUIs hides the joystick, since IsTouching would be false
    // after that.
    const bool isTap = engine::Input::Current().PointerUp() && IsTouching() && !_hasMouseDownMoved &&
                       _mouseDownTime < SHORT_TAP_TIME && !IsDragged();
    DeactiveControlUIs();
    CatchDrags(false);
    if (isTap)
        Action();
    else if (!ThisActor()->Controller()->CanAddActionQueue())
        DisableActionTiles();
}

void PlayerInputSmart::DeactiveControlUIs() {
    _actionMode = ActionMode::NONE;
    ShowJoystick(false, false, RESTING);
}

bool PlayerInputSmart::IsTouching() const { return _smartBG && _smartBG->Host().Active(); }

bool PlayerInputSmart::IsDragged() const {
    return glm::distance(PointerPlace(), _mouseDownPosition) > PlayerSettings::Instance().MoveThreshold();
}

void PlayerInputSmart::ShowJoystick(bool background, bool arrow, Color color) {
    if (!_smartBG || !_smartArrow) return;
    _smartBG->Host().SetActive(background);
    _smartArrow->Host().SetActive(arrow);
    _smartBG->SetColor(color);
    _smartArrow->SetColor(color);
}

vec2 PlayerInputSmart::PointerPlace() const {
    const auto* camera = _uiCamera ? _uiCamera->Get<engine::Camera>() : nullptr;
    // Without a camera both ends of a drag lie at 0, so no way is measured.
    return camera ? vec2(camera->ScreenToWorld({engine::Input::Current().PointerPosition(), 0})) : vec2(0);
}

// A held finger tries in every frame: a root is told of once, or the note would begin anew each time.
bool PlayerInputSmart::Move(Direction dir) {
    const bool isRooted = !ThisActor()->Condition().Movable();
    if (isRooted && !_knowsOfRoot) Say("CANNOT_MOVE");
    _knowsOfRoot = isRooted;
    // A root refuses blows at neighbours here too, since those are also made by the base class's
    // Move.
    return !isRooted && PlayerInputStrategy::Move(dir);
}

// Straight up, down and sideways are narrow: those ways lead over the corners of the cells.
Direction PlayerInputSmart::CalcDirectionFromOrigin(vec2 delta) {
    using enum Direction;
    // The first sector whose limit lies above the angle wins, so the limits have to rise. Straight
    // ways get 30 degrees, slanting ones 60. A drag to the right, (1, 0), has an angle of 1.57,
    // which is below 1.83 but not 1.31: BOTTOM_RIGHT.
    static constexpr struct {
        float below;  // the angle to the way up, in radians
        Direction right, left;
    } sectors[] = {
        {0.2617994f, TOP_RIGHT, TOP_RIGHT},    // 15 degrees
        {1.3089969f, RIGHT, TOP},              // 75
        {1.8325958f, BOTTOM_RIGHT, TOP_LEFT},  // 105
        {2.8797934f, BOTTOM, LEFT},            // 165
    };
    // Rounding can push delta.y just past 1, where acos gives no number; every comparison below
    // would then fail, and a drag straight up would lead to BOTTOM_LEFT.
    const float angle = std::acos(std::clamp(delta.y, -1.f, 1.f));
    for (const auto& [below, right, left] : sectors)
        if (angle < below) return delta.x > 0 ? right : left;
    return BOTTOM_LEFT;
}
