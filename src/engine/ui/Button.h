#pragma once

#include <string>

#include "engine/base/Handler.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Sprite.h"

namespace ui {

ENUM(ButtonState, int, Normal = 0, Hover = 1, Pressed = 2, Disabled = 3)

// Something to tap. Switched off, it shows so and gives no click. In a template `click`, `press` and `hold` name methods
// of the screen around it; they may take the button's object.
class Button : public engine::Component, public Touchable {
public:
    static void Describe(engine::ClassInfo& as);

    engine::Handlers<Button&> clicked, held;  // held: a long press, which is no click

    // The look. `normalSprite` is also the sprite that is shown from now on.
    void SetNormalSprite(std::string name);
    void SetPressedSprite(std::string name) { _pressedSprite = std::move(name); }
    void SetDefaultColor(Color color);
    virtual void SetState(ButtonState state, bool immediate);  // called by the kit at every change
    ButtonState State() const { return _state; }

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;
    void OnPress(bool pressed) override;
    void OnClick() override;
    void OnLongPress() override;
    void OnHover(bool over) override;

protected:
    Widget* Look() const;  // the widget that shows the state

private:
    std::string _click, _press, _hold, _sound = "Sound/UI/click";
    std::string _normalSprite, _pressedSprite, _disabledSprite;
    Color _normal, _hover{1.08f, 1.08f, 1.08f, 1}, _pressed{0.82f, 0.82f, 0.82f, 1}, _disabled{0.5f, 0.5f, 0.5f, 0.8f};
    Color _base, _shown;
    float _pressedScale = 0.96f;
    ButtonState _state = ButtonState::Normal;
    bool _wasPressed = false;
};

}  // namespace ui
