/*
 * Turns touches into the look, sound and calls of a button. The touch methods choose a state, and
 * SetState brings the sprite and the tint in line with it, the tint by a short fade where the
 * change needn't be immediate. A click or long press goes through Call, which reports to the
 * handlers and the named method. Until OnCreate has run, SetEnabled changes no look.
 */
#include "engine/ui/Button.h"

#include "engine/Clock.h"
#include "engine/files/Resources.h"
#include "engine/sound/Audio.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Report.h"
#include "engine/ui/Sprite.h"

namespace ui {

using engine::Object;

REGISTER_COMPONENT(Button);

namespace {

// What lies over the colours of the button and of all that stands on it.
constexpr Color tints[] = {{1, 1, 1}, {1.1f, 1.1f, 1.1f}, {0.78f, 0.78f, 0.78f}, {0.5f, 0.5f, 0.5f}};
constexpr float fadeSeconds = 0.1f;

// The source sits on the first root's object, not on the button's, and is added there at first
// need. Without a clip or a root there is no sound.
void PlaySound(const std::string& path) {
    const auto clip = engine::Resources::Current().Load<engine::AudioClip>(path);
    Root* root = clip ? Root::First() : nullptr;
    if (!root) return;
    auto* source = root->Host().Get<engine::AudioSource>();
    if (!source) source = &root->Host().Add<engine::AudioSource>();
    source->PlayOnce(clip, Pointer::Current().soundVolume);
}

}  // namespace

void Button::Describe(engine::ClassInfo& as) {
    as.Field("enabled", &Button::SetEnabled).Field("click", &Button::_click).Field("hold", &Button::_hold);
    as.Field("sound", &Button::_sound).Field("pressedSprite", &Button::_pressedSprite);
    as.Field("disabledSprite", &Button::_disabledSprite);
    as.Element("button", {"Sprite", "BoxCollider"});
}

void Button::SetEnabled(bool enabled) {
    Component::SetEnabled(enabled);
    const bool shown = _state != ButtonState::Disabled;
    // Acts only when the look and the switch disagree, so switching on a pressed button again
    // leaves it pressed.
    if (_ready && shown != enabled) SetState(enabled ? ButtonState::Normal : ButtonState::Disabled, true);
}

void Button::SetNormalSprite(std::string name) {
    if (auto* sprite = Host().Get<Sprite>()) sprite->SetName(std::move(name));
    // ShowSprite notices the new name, keeps it as the normal one and puts the pressed or disabled
    // picture back if that is due.
    ShowSprite();
}

void Button::SetPressedSprite(std::string name) {
    _pressedSprite = std::move(name);
    ShowSprite();
}

void Button::SetState(ButtonState state, bool immediate) {
    _state = state;
    ShowSprite();
    // A fade still under way would paint over the new tint.
    Stop(_fade);
    // The order of `tints` must follow the values of ButtonState.
    const Color tint = tints[static_cast<int>(state)];
    if (immediate || !Running())
        Tint(tint);
    else
        _fade = Run(Fade(tint));
}

void Button::ShowSprite() {
    auto* sprite = Host().Get<Sprite>();
    if (!sprite || (_pressedSprite.empty() && _disabledSprite.empty())) return;
    // _shownSprite starts empty, so the first name found becomes the normal one. With "a" shown as
    // "b" while pressed, the name equals _shownSprite at release, and "a" is still known.
    if (sprite->Name() != _shownSprite) _normalSprite = sprite->Name();  // somebody gave it another picture
    const std::string& other = _state == ButtonState::Pressed    ? _pressedSprite
                               : _state == ButtonState::Disabled ? _disabledSprite
                                                                 : _normalSprite;
    _shownSprite = other.empty() ? _normalSprite : other;
    sprite->SetName(_shownSprite);
}

engine::Routine Button::Fade(Color to) {
    // Starts from the tint as it is now, so a fade that cuts off another doesn't jump. A frame of
    // 0.02 seconds moves t on by 0.2.
    const Color from = _tint;
    for (float t = 0; t < 1; t += engine::Clock::Current().RealDelta() / fadeSeconds) {
        Tint(Mix(from, to, t));
        co_await engine::NextFrame();
    }
    Tint(to);
}

void Button::Tint(Color color) {
    _tint = color;
    // Widgets that stand on a button within this one are left to that button. The alpha of a
    // widget's tint is kept.
    for (Widget* widget : Host().GetAllInChildren<Widget>())
        if (widget->Host().GetInParents<Button>() == this) widget->tint = color.WithAlpha(widget->tint.a);
}

void Button::OnCreate() {
    _ready = true;
    SetState(Enabled() ? ButtonState::Normal : ButtonState::Disabled, true);
}

void Button::OnEnable() {
    if (_state != ButtonState::Normal) SetState(ButtonState::Normal, true);
}

void Button::OnDisable() {
    _over = false;
    // Enabled() tells a button that was switched off from one that merely went out of use with its
    // surroundings, which keeps the normal look.
    SetState(Enabled() ? ButtonState::Normal : ButtonState::Disabled, true);
}

void Button::OnPress(bool pressed) {
    // A press shows at once, a release fades.
    SetState(pressed ? ButtonState::Pressed : _over ? ButtonState::Hover : ButtonState::Normal, pressed);
}

void Button::OnHover(bool over) {
    // Noted during a press too, because OnPress picks the look after the release by it.
    _over = over;
    if (_state != ButtonState::Pressed) SetState(over ? ButtonState::Hover : ButtonState::Normal, false);
}

void Button::OnClick() {
    PlaySound(_sound);
    Call(clicked, _click);
}

bool Button::OnLongPress() {
    if (held.Empty() && _hold.empty()) return false;
    Call(held, _hold);
    return true;
}

void Button::Call(const engine::Handlers<Button&>& handlers, const std::string& method) {
    engine::Ref<Button>& current = Pointer::Current()._button;
    // The pointer knows this button as the current one while the handlers run. The former one is
    // put back afterwards, so a call made from within another button's handler leaves that one in
    // place.
    const engine::Ref<Button> outer = std::exchange(current, this);
    Report(*this, handlers, method, &Host(), *this);
    current = outer;
}

}  // namespace ui
