#pragma once

#include <string_view>

#include "engine/base/Handler.h"
#include "engine/base/Math.h"
#include "engine/base/Ref.h"
#include "engine/scene/Object.h"

namespace ui {

class Button;
class InputField;

// What a component hears when its object's collider is touched. Implement it beside engine::Component; one that is
// switched off hears nothing.
class Touchable {
public:
    virtual ~Touchable() = default;
    virtual void OnPress(bool) {}
    virtual void OnClick() {}
    virtual bool OnLongPress() { return false; }       // true: it was meant so, and no click follows
    virtual bool IsRestedOn() const { return false; }  // a finger stays on it while others press elsewhere
    virtual void OnHover(bool) {}
};

// What moves with the finger. A drag belongs to the nearest object that wants it, from the touched one upwards: whoever
// drags a button of a list drags the list, and the button gives no click. The wheel finds its taker in the same way.
class Draggable {
public:
    virtual ~Draggable() = default;
    // Asked while the finger moves, with its way since it came down. By itself, when it has gone too far for a tap.
    virtual bool WantsDrag(vec2 way) const;
    virtual void OnDragStart() {}
    virtual void OnDrag(vec2) {}  // in UI units
    virtual void OnDragEnd() {}
    virtual bool OnScroll(float) { return false; }  // whether the wheel was of use

    static constexpr float TapReach = 14;  // UI units
};

// Finds what lies under the pointer, before any per-frame hook runs, and tells it of taps, long presses and drags. The
// second tap of a double tap was meant for what the first one has hit: on anything else it does nothing.
class Pointer {
public:
    Pointer();
    static Pointer& Current();

    // The object under the pointer; the first UI root's own object when there is no other; none without a UI.
    engine::Object* HitObject() const { return _hit; }
    // What the finger that is down, or was last, touched first.
    engine::Object* LastHitObject() const { return _pressed; }
    Button* CurrentButton() const { return _button; }  // the one whose click is being handled
    bool TellsChoice() const { return _tellsChoice; }  // while a click or a long press is being handled, of anything
    InputField* Focus() const;                         // the text field that is written in
    void SetFocus(InputField* field);
    void ForgetTouch();                             // the touch under way does nothing more
    void ForgetClick(const engine::Object& where);  // what was clicked there is something else now

    // Where the pointer is, in the units of an object of the UI.
    vec2 PlaceOn(const engine::Object& object) const;

    // Asked each frame. While it names an object, nothing outside of that one is hit, whatever lies above it; where it
    // has no collider, it is hit itself.
    engine::Handler<engine::Object*()> soleTaker;

    float soundVolume = 1;  // of the kit's own clicks

    void Update();  // once a frame

private:
    friend class Button;
    friend class InputField;
    enum class Touch { None, Pressed, Dragging, Spent };

    engine::Object* FindHit(vec2 screen) const;
    bool IsSecondTap() const;
    template <class Call>
    bool TellChoice(engine::Object* object, const char* what, Call call);
    void Press();
    void Follow();
    void Release();
    void Hover(engine::Object* object);
    vec2 Place() const;  // in UI units
    static vec2 PlaceOn(const engine::Object& object, vec2 screen);

    engine::Ref<engine::Object> _hit, _pressed, _hovered, _clicked;
    engine::Ref<engine::Component> _dragged;
    engine::Ref<Button> _button;
    engine::Ref<InputField> _focus;
    Touch _touch = Touch::None;
    bool _isSecondTap = false, _tellsChoice = false;
    vec2 _start{0}, _last{0}, _clickPlace{0};
    float _held = 0;
    double _clickTime = -1;
};

}  // namespace ui
