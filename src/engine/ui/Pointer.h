#pragma once

#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Ref.h"
#include "engine/scene/Object.h"

namespace ui {

class Button;
class InputField;

// What a component hears when a finger touches its object's collider. Implement it beside engine::Component.
class Touchable {
public:
    virtual ~Touchable() = default;
    virtual void OnPress(bool) {}
    virtual void OnClick() {}
    virtual void OnLongPress() {}  // then no click follows
    virtual void OnDragStart() {}
    virtual void OnDrag(vec2) {}   // in UI units
    virtual void OnDragEnd() {}
    virtual void OnHover(bool) {}
    virtual void OnScroll(float) {}
};

// Finds what lies under the pointer, before any per-frame hook runs, and tells it of taps, long presses and drags.
class Pointer {
public:
    static Pointer& Current();

    // The object under the pointer; the first UI root's own object when there is no other; none without a UI.
    engine::Object* HitObject() const { return _hit; }
    // What the finger that is down, or was last, touched first.
    engine::Object* LastHitObject() const { return _pressed; }
    Button* CurrentButton() const;  // the one whose click is being handled
    InputField* Focus() const;      // the text field that is written in
    void SetFocus(InputField* field);
    void ForgetTouch();  // the touch under way does nothing more

    float soundVolume = 1;   // of the kit's own clicks
    bool optimizing = false;  // the game says when a stage runs; nothing depends on it

    void Update();  // once a frame

private:
    friend class Button;
    engine::Object* FindHit(vec2 screen) const;

    engine::Ref<engine::Object> _hit, _pressed, _hovered;
    engine::Ref<Button> _button;
    engine::Ref<InputField> _focus;
    vec2 _start{0}, _last{0};
    float _held = 0;
    bool _dragging = false, _long = false, _forgotten = false;
};

}  // namespace ui
