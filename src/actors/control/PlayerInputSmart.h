#pragma once

#include "actors/control/PlayerInputStrategy.h"
#include "engine/ui/Sprite.h"

// One thumb for everything: a drag walks, with a joystick that appears wherever the finger lands, and a tap strikes. In
// a fight the cells around the hero can be tapped as well.
class PlayerInputSmart final : public PlayerInputStrategy {
public:
    void Setup(ActorBase* actor) override;
    std::shared_ptr<ActorActionBase> ProcessInput() override;
    bool Move(Direction dir) override;

    // The way on the grid for a drag on the screen, of length 1. The floor is seen over a corner: up is TOP_RIGHT.
    static Direction CalcDirectionFromOrigin(vec2 delta);

private:
    void TouchDown();
    void Drag();
    void Release();
    void DeactiveControlUIs();
    bool IsTouching() const;  // the joystick is there
    bool IsDragged() const;   // far enough for a step
    void ShowJoystick(bool background, bool arrow, Color color);
    vec2 PointerPlace() const;  // in the world of the UI camera

    vec2 _mouseDownPosition{0};
    float _mouseDownTime = 0;  // seconds
    bool _hasMouseDownMoved = false, _hasStepped = false, _knowsOfRoot = false;
    engine::Ref<ui::Sprite> _smartBG, _smartArrow;
};
