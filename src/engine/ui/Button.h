#pragma once

#include <string>

#include "engine/base/Handler.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Widget.h"

namespace ui {

ENUM(ButtonState, int, Normal = 0, Hover = 1, Pressed = 2, Disabled = 3)

// Something to tap. Switched off, it shows so and gives no click. In a template, `click` and `hold` name methods of the
// screen around it; they may take the button's object.
class Button : public engine::Component, public Touchable {
public:
    static void Describe(engine::ClassInfo& as);

    engine::Handlers<Button&> clicked, held;  // held: a long press, which is no click

    void SetEnabled(bool enabled);  // shows at once, on a hidden screen too

    // The look, at once. A sprite or a colour that is set on the widget itself counts just the same.
    void SetNormalSprite(std::string name);
    void SetPressedSprite(std::string name);
    virtual void SetState(ButtonState state, bool immediate);  // called by the kit at every change
    ButtonState State() const { return _state; }

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnPress(bool pressed) override;
    void OnClick() override;
    bool OnLongPress() override;
    void OnHover(bool over) override;

private:
    void Call(const engine::Handlers<Button&>& handlers, const std::string& method);
    void ShowSprite();
    engine::Routine Fade(Color to);
    void Tint(Color color);

    std::string _click, _hold, _sound = "Sound/UI/click";
    std::string _normalSprite, _pressedSprite, _disabledSprite, _shownSprite;
    Color _tint;
    engine::RoutineId _fade = 0;
    ButtonState _state = ButtonState::Normal;
    bool _ready = false, _over = false;
};

}  // namespace ui
