/*
 * Toggles, bars and sliders keep a value and move their children to match it. Touches and code end
 * in the same setters, which tell handlers only when asked to. A slider's Set rounds the value,
 * the bar's setter clamps and stores it, and the virtual Show then places fill and thumb on the
 * track that OnCreate measured.
 */
#include "engine/ui/Controls.h"

#include <cmath>

#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Report.h"

namespace ui {

using engine::ClassInfo;
using engine::Object;

REGISTER_COMPONENT(Toggle);
REGISTER_COMPONENT(ProgressBar);
REGISTER_COMPONENT(Slider);
REGISTER_COMPONENT(LocalizedText);

// Toggle

void Toggle::Describe(ClassInfo& as) {
    Button::Describe(as);
    as.Field("value", &Toggle::SetStart).Field("group", &Toggle::_group).Field("change", &Toggle::_change);
    as.Element("toggle", {"Sprite", "BoxCollider"});
}

void Toggle::Set(bool value, Tell tell) {
    _value = value;
    if (Object* mark = Find("Checked")) mark->SetActive(value);
    // Group 0 means no group. The others are set to false, which looks for no panel here, so the
    // calls go one level deep and their handlers hear nothing.
    const Panel* panel = value && _group ? Host().GetInParents<Panel>() : nullptr;
    if (panel)
        for (Toggle* other : panel->Host().GetAllInChildren<Toggle>())
            if (other != this && other->_group == _group && other->_value) other->Set(false);
    if (tell == Tell::Handlers) Report(*this, changed, _change, value, value);
}

void Toggle::OnCreate() {
    Button::OnCreate();
    Set(_value);
}

void Toggle::OnClick() {
    // In a group a tap can't turn the lit toggle off, or none would be on. The value changes
    // before the button's own click runs.
    const bool stays = _group && _value;
    if (!stays) Set(!_value, Tell::Handlers);
    Button::OnClick();
}

// ProgressBar

void ProgressBar::Describe(ClassInfo& as) {
    as.Field("value", &ProgressBar::SetValue);
    as.Element("bar", {"Sprite"});
}

void ProgressBar::OnCreate() {
    // Measured before Show narrows the fill, whose rectangle is still that of the full bar. Adding
    // its place turns its own units into the host's.
    if (const auto* own = Host().Get<Widget>()) _track = own->LocalRect();
    if (const auto* fill = Find<Widget>("Fill")) {
        const vec3 place = fill->Host().LocalPosition();
        _track = fill->LocalRect();
        _track.x += place.x;
        _track.y += place.y;
    }
    Show();
}

void ProgressBar::SetValue(float value) {
    // NaN fails the comparison and becomes 0.
    _value = value > 0 ? std::min(value, 1.f) : 0;
    if (_track.width > 0) Show();
}

void ProgressBar::Show() {
    auto* fill = Find<Widget>("Fill");
    if (!fill) return;
    fill->SetWidth(_track.width * _value);
    const vec3 place = fill->Host().LocalPosition();
    // Keeps the left end still: a centred fill 50 wide has its rectangle at -25, so on a track
    // from -50 to 50 it moves to -25.
    fill->Host().SetLocalPosition({_track.x - fill->LocalRect().x, place.y, place.z});
}

// Slider

void Slider::Describe(ClassInfo& as) {
    ProgressBar::Describe(as);
    as.Field("steps", &Slider::_steps).Field("change", &Slider::_change);
    as.Element("slider", {"Sprite", "BoxCollider"});
}

void Slider::Set(float value, Tell tell) {
    // With 5 steps, 0.3 becomes round(1.2) / 4 = 0.25.
    const auto gaps = static_cast<float>(_steps - 1);
    ProgressBar::SetValue(_steps > 1 ? std::round(value * gaps) / gaps : value);
    if (tell == Tell::Handlers) Report(*this, changed, _change, Value(), Value());
}

void Slider::Show() {
    ProgressBar::Show();
    Object* thumb = Find("Thumb");
    if (!thumb) return;
    const vec3 place = thumb->LocalPosition();
    thumb->SetLocalPosition({_track.x + _track.width * Value(), place.y, place.z});
}

void Slider::OnPress(bool pressed) {
    if (pressed) FollowPointer();
}

void Slider::OnDrag(vec2) { FollowPointer(); }

void Slider::FollowPointer() {
    if (_track.width <= 0) return;
    const float before = Value();
    // Set in silence first, so that a drag within one step tells nobody.
    Set((Pointer::Current().PlaceOn(Host()).x - _track.x) / _track.width);
    if (Value() != before) Set(Value(), Tell::Handlers);
}

// LocalizedText

void LocalizedText::Describe(ClassInfo& as) {
    as.Field("key", &LocalizedText::SetKey);
    as.Inline("localized");
}

void LocalizedText::SetKey(std::string key) {
    if (auto* label = Host().Get<Label>()) label->SetKey(std::move(key));
}

}  // namespace ui
