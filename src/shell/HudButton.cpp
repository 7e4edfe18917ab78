/*
 * Tints a button's icon and caption by state, on top of what the base button does. OnCreate looks
 * up the two children, either of which may be absent, and SetState colours those it has found.
 */
#include "shell/HudButton.h"

REGISTER_COMPONENT(HudButton);

void HudButton::Describe(engine::ClassInfo& as) {
    Button::Describe(as);
    as.Field("iconNormalColor", &HudButton::_iconNormalColor).Field("labelNormalColor", &HudButton::_labelNormalColor);
    as.Field("iconPressedColor", &HudButton::_iconPressedColor);
    as.Field("labelPressedColor", &HudButton::_labelPressedColor);
    as.Field("iconDisabledColor", &HudButton::_iconDisabledColor);
    as.Field("labelDisabledColor", &HudButton::_labelDisabledColor);
    as.Element("hudbutton", {"Sprite", "BoxCollider"});
}

void HudButton::OnCreate() {
    // Both references are filled before the base class runs, so a state that it may set there
    // already finds them.
    if (engine::Object* icon = Find("Sprite")) _icon = icon->Get<ui::Sprite>();
    if (engine::Object* label = Find("Label")) _label = label->Get<ui::Label>();
    Button::OnCreate();
}

void HudButton::SetState(ui::ButtonState state, bool immediate) {
    const bool pressed = state == ui::ButtonState::Pressed, disabled = state == ui::ButtonState::Disabled;
    // Disabled is tested first, then pressed; whatever other state comes takes the normal colour.
    if (_icon) _icon->SetColor(disabled ? _iconDisabledColor : pressed ? _iconPressedColor : _iconNormalColor);
    if (_label) _label->SetColor(disabled ? _labelDisabledColor : pressed ? _labelPressedColor : _labelNormalColor);
    Button::SetState(state, immediate);
}
