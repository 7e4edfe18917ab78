/*
 * Turns a held finger into repeated calls by name. OnFrame compares the state of the finger with
 * _isPressed and calls OnPress at a change or when the interval is over; OnPress then acts or
 * releases. The count is 1 at the press and goes back to 0 only after the release call has had it.
 */
#include "core/RepeatButton.h"

#include "core/EngineHelper.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/ui/Panel.h"

REGISTER_COMPONENT(RepeatButton);

void RepeatButton::Describe(engine::ClassInfo& as) {
    as.Field("Interval", &RepeatButton::Interval).Field("Target", &RepeatButton::Target);
    as.Field("MethodName", &RepeatButton::MethodName).Field("ReleaseMethodName", &RepeatButton::ReleaseMethodName);
}

void RepeatButton::OnStart() {
    _sprite = Host().Get<ui::Sprite>();
    if (_sprite) _srcColor = _sprite->GetColor();
}

void RepeatButton::OnPress(bool pressed) {
    _isPressed = pressed;
    // Counted from now, not from the time that was due, so a slow frame brings no burst: with
    // 0.25, a press at 10.00 and a repeat at 10.30 put the next one at 10.55.
    _nextClickTime = engine::Clock::Current().RealNow() + Interval;
    if (pressed)
        Act();
    else
        Release();
}

void RepeatButton::OnFrame() {
    const engine::Input& input = engine::Input::Current();
    // Exactly one touch is asked for, so a second finger anywhere ends the press.
    const bool held = input.PointerHeld() && input.TouchCount() == 1 && EngineHelper::IsOverUI(&Host());
    if (held != _isPressed) {
        if (held) TakeOver();
        OnPress(held);
    } else if (held && engine::Clock::Current().RealNow() >= _nextClickTime) {
        OnPress(true);
    }
}

void RepeatButton::OnDisable() {
    if (_isPressed) OnPress(false);
}

// The one that the finger comes from lets go first: else its end would be that of this one.
void RepeatButton::TakeOver() const {
    // This button isn't pressed yet itself, so the loop can't release it.
    for (RepeatButton* other : Host().GetInParents<ui::Panel>()->Host().GetAllInChildren<RepeatButton>())
        if (other->_isPressed) other->OnPress(false);
}

void RepeatButton::Act() {
    if (_sprite) _sprite->SetColor({1, 1, 1, 1});
    ++_count;
    if (Target && !MethodName.empty()) Target->Send(MethodName, _count);
}

void RepeatButton::Release() {
    if (_sprite) _sprite->SetColor(_srcColor);
    if (Target && !ReleaseMethodName.empty()) Target->Send(ReleaseMethodName, _count);
    _count = 0;
}
