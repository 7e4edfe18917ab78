#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Handler.h"
#include "engine/base/Math.h"

namespace engine {

ENUM(Key, int, None, Return, Escape, Backspace, Delete, Tab, Space, Left, Right, Up, Down, PageUp, PageDown, Home, End,
     Shift, Control, A, C, D, S, V, W, X)

// Fingers, mouse and keys, as they stand in this frame: every reader of the frame sees the same. A held mouse button
// counts as one touch. Positions are in screen pixels from the lower left corner.
class Input {
public:
    static Input& Current();

    // The pointer: the mouse, or the finger that came down first. Further fingers never take its place. But a thumb
    // that rests on a pad makes room for a finger that comes down beside it, and points again when that has gone. And
    // one that has lain beside the pad for longer than a tap makes room for a thumb that comes down there: it does
    // nothing more until it is lifted.
    bool PointerDown() const { return _button[0].down; }  // went down in this frame
    bool PointerHeld() const { return _button[0].held; }
    bool PointerUp() const { return _button[0].up; }  // was let go in this frame
    vec2 PointerPosition() const { return _position; }
    bool PointerHovers() const { return _mouse; }  // a mouse points at things without touching them
    // Without those that have made room.
    int TouchCount() const { return _touches.empty() ? _button[0].held : static_cast<int>(_touches.size()); }
    bool PointerIsIdle() const { return _idle; }  // no tap comes of this touch, as when a second finger has joined it
    void TakeTap() { _idle = true; }

    bool ButtonDown(int button) const { return _button[button].down; }  // 0 left, 1 right, 2 middle
    bool ButtonHeld(int button) const { return _button[button].held; }
    bool ButtonUp(int button) const { return _button[button].up; }
    float MouseWheel() const { return _wheel; }
    void TakeWheel() { _wheel = 0; }  // it has scrolled something: nobody else sees it in this frame

    bool KeyDown(Key key) const;  // went down in this frame
    bool KeyHeld(Key key) const;
    bool KeyTyped(Key key) const;                        // went down, or is held so long that it repeats
    const std::string& Typed() const { return _typed; }  // text entered in this frame
    // What an input method is still making of the keys. It comes as text in the end, or has been taken before.
    const std::string& Composed() const { return _composed; }
    void TakeComposed() { _composed.clear(); }
    // They belong to the text field that is written in: nobody else sees them in this frame.
    void TakeKeys() { _keysTaken = true; }
    float Axis(std::string_view name) const;  // "Horizontal", "Vertical", "Mouse X", "Mouse Y", "Mouse ScrollWheel"

    // Two fingers that move apart or together, or the mouse wheel: the handler hears the change of scale (0.1: a tenth
    // more).
    void AddPinch(Handler<void(float)> handler) { _pinch.Add(std::move(handler)); }
    void RemovePinch(const Handler<void(float)>& handler) { _pinch.Remove(handler); }
    void RemoveAllGestures() { _pinch.Clear(); }
    void TakePinch() { _pinchTaken = true; }  // it is over a widget: nothing behind that is zoomed in this frame

    Handler<bool(vec2)> restsAt = [](vec2) { return false; };  // whether there is a pad; answered by the UI

    // What the window, a recorded run or a test reports. It shows from the next frame on.
    void Point(vec2 position);
    void Press(int button, bool held);
    void Touch(long long finger, vec2 position, bool held);
    void Roll(float wheel);
    void Press(Key key, bool held);
    void Type(std::string_view text);
    void Compose(std::string_view text);

private:
    friend class Runtime;
    struct Event {
        enum { Move, Button, Finger, Wheel, KeyChange, Text, Composition } kind;
        long long id = 0;
        vec2 position{0};
        float amount = 0;
        std::string text;
    };
    struct Switch {
        bool down = false, held = false, up = false;
        double since = 0;  // real time of the last change
    };
    struct Finger {
        long long id;
        vec2 position;
        double since;  // real time
        bool hasPointed = false;
    };
    void BeginFrame();
    void TellPinch();  // once it is known what lies under the pointer
    void EndFrame();
    bool MustWait(const Event& event) const;
    bool RestsFor(const Event& event) const;
    void Apply(const Event& event);
    void Apply(long long finger, vec2 position, bool held);
    bool Knows(long long finger) const;
    void Add(const Finger& finger);
    void Remove(long long finger);
    void PointWith(Finger& finger, bool idle);
    void LetGo();
    void MoveTo(vec2 position);
    void Set(Switch& which, bool held);

    std::vector<Event> _events;  // not yet seen by a frame
    Switch _button[3];
    std::vector<Switch> _keys = std::vector<Switch>(EnumMembers<Key>().size());
    std::vector<Finger> _touches;        // but for the next ones
    std::optional<Finger> _resting;      // on a pad
    std::vector<long long> _spent;       // they have lain beside it, and do nothing until they are lifted
    std::optional<long long> _pointing;  // the finger that is the pointer
    bool _mouse = false, _idle = false, _keysTaken = false, _pinchTaken = false;
    vec2 _position{0}, _move{0};
    float _wheel = 0, _spread = 0;
    std::string _typed, _composed;
    Handlers<float> _pinch;
};

}  // namespace engine
