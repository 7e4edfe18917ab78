/*
 * Turns what the window reports into a state that holds still for a whole frame. The reporting
 * methods only queue events; BeginFrame applies those that may share a frame and leaves the rest,
 * in order, for the next. A finger that is down stands in _touches, _resting or _spent, and
 * _pointing names the one that drives button 0 and the position. TellPinch has to run between
 * BeginFrame and EndFrame, since EndFrame clears the wheel and whatever else lasts one frame.
 */
#include "engine/Input.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/Clock.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"

namespace engine {

namespace {
constexpr double longestTap = 0.5;  // seconds
}

Input& Input::Current() { return Runtime::Current().Single<Input>(); }

bool Input::KeyDown(Key key) const { return _keys[static_cast<std::size_t>(key)].down && !_keysTaken; }

bool Input::KeyHeld(Key key) const { return _keys[static_cast<std::size_t>(key)].held && !_keysTaken; }

bool Input::KeyTyped(Key key) const {
    if (KeyDown(key)) return true;
    if (!KeyHeld(key)) return false;
    // After a while, again and again: whenever another beat has passed since the frame before.
    const auto beats = [](double seconds) { return std::floor((seconds - 0.4) / 0.04); };
    const Clock& clock = Clock::Current();
    const double held = clock.RealNow() - _keys[static_cast<std::size_t>(key)].since;
    // With frames of 0.016 seconds, a key held for 0.45 has reached beat 1 and was at beat 0
    // before, so it repeats; at 0.466 it is still at beat 1 and doesn't.
    return held > 0.4 && beats(held) > beats(held - clock.RealDelta());
}

float Input::Axis(std::string_view name) const {
    const auto between = [this](Key less, Key more, Key less2, Key more2) {
        // Opposite keys cancel out, and two keys for the same direction count once, so the result
        // is -1, 0 or 1.
        return float(KeyHeld(more) || KeyHeld(more2)) - float(KeyHeld(less) || KeyHeld(less2));
    };
    if (name == "Horizontal") return between(Key::Left, Key::Right, Key::A, Key::D);
    if (name == "Vertical") return between(Key::Down, Key::Up, Key::S, Key::W);
    if (name == "Mouse X") return _move.x;
    if (name == "Mouse Y") return _move.y;
    if (name == "Mouse ScrollWheel") return _wheel;
    return 0;
}

void Input::Point(vec2 position) { _events.push_back({Event::Move, 0, position}); }
void Input::Press(int button, bool held) {
    // Other buttons are dropped here, because MustWait and Apply use the number as an index
    // without a check.
    if (button >= 0 && button < 3) _events.push_back({Event::Button, button, {}, float(held)});
}
void Input::Touch(long long finger, vec2 position, bool held) {
    _events.push_back({Event::Finger, finger, position, float(held)});
}
void Input::Roll(float wheel) { _events.push_back({Event::Wheel, 0, {}, wheel}); }
void Input::Press(Key key, bool held) { _events.push_back({Event::KeyChange, static_cast<int>(key), {}, float(held)}); }
void Input::Type(std::string_view text) { _events.push_back({Event::Text, 0, {}, 0, std::string(text)}); }
void Input::Compose(std::string_view text) { _events.push_back({Event::Composition, 0, {}, 0, std::string(text)}); }

void Input::BeginFrame() {
    std::size_t taken = 0;
    while (taken < _events.size() && !MustWait(_events[taken])) {
        if (RestsFor(_events[taken])) {
            // RestsFor has made sure that there is exactly one touch when nothing rests yet. It
            // moves over to the pad's place, which leaves _touches empty for the newcomer.
            if (!_resting) _resting = std::exchange(_touches, {}).front();
            LetGo();
            // The event stays in the queue. This frame shows the release of the old finger, and
            // the next one the press of the new.
            break;
        }
        Apply(_events[taken++]);
    }
    _events.erase(_events.begin(), _events.begin() + static_cast<std::ptrdiff_t>(taken));
    // Many keep a thumb on the glass that does nothing.
    if (_resting && !_resting->hasPointed && _touches.size() == 1 && restsAt(_resting->position) &&
        Clock::Current().RealNow() - _touches.front().since > longestTap) {
        // It has to be remembered, or its next move would be taken for a new finger coming down.
        _spent.push_back(std::exchange(_touches, {}).front().id);
        TakeTap();
        LetGo();
    }
    // The resting finger gets the pointer only when no other touches or points, and not in the
    // frame of a release, which would otherwise show a release and a press at once.
    if (!_resting || !_touches.empty() || _pointing || _button[0].up) return;
    // One that came down beside another, and hasn't pointed yet, presses what it rests on, if that is still there.
    PointWith(*_resting, _resting->hasPointed || !restsAt(_resting->position));
}

// A finger that comes down while the resting one points, or one that has come to rest since.
bool Input::RestsFor(const Event& event) const {
    if (event.kind != Event::Finger || event.amount == 0 || !_pointing || Knows(event.id)) return false;
    return _resting ? _resting->id == _pointing : _touches.size() == 1 && restsAt(_touches.front().position);
}

// Each change of a button or key has a frame of its own: somebody would miss a press that ends in the frame in which it
// began. What comes after it waits too, so that nothing happens out of order, and a press is seen where it was made.
bool Input::MustWait(const Event& event) const {
    const bool held = event.amount != 0;
    // A press and its release thus take two frames. A report that changes nothing, such as a held
    // key reported again, doesn't wait.
    const auto changes = [&](const Switch& which) { return which.held != held && (which.down || which.up); };
    using enum Key;
    constexpr Key editing[] = {Return, Escape, Backspace, Delete, Left, Right, Home, End};
    // Text that follows such a key has to wait: with Backspace and then "a" in one frame, a field
    // would add the letter first and then delete it.
    const bool hasEdited = std::any_of(std::begin(editing), std::end(editing),
                                       [&](Key key) { return _keys[static_cast<std::size_t>(key)].down; });
    const bool hasPressed = _button[0].down || _button[0].up;
    switch (event.kind) {
        case Event::Move:
            return hasPressed;
        case Event::Button:
            return changes(_button[event.id]);
        case Event::KeyChange:
            return changes(_keys[static_cast<std::size_t>(event.id)]) || (held && hasEdited);
        case Event::Finger: {
            // True for the move of a known finger, and for the lifting of an unknown one, which
            // has no effect. Otherwise a finger comes or goes.
            const bool moves = held == Knows(event.id);
            return hasPressed && (!moves || event.id == _pointing);
        }
        case Event::Text:  // a field takes the text of a frame before its keys and touches
        case Event::Composition:
            return hasPressed || hasEdited;
        default:
            return false;
    }
}

void Input::Apply(const Event& event) {
    const bool held = event.amount != 0;
    switch (event.kind) {
        case Event::Move:
            _mouse = true;
            MoveTo(event.position);
            break;
        case Event::Button:
            _mouse = true;
            Set(_button[event.id], held);
            break;
        case Event::Finger:
            _mouse = false;
            Apply(event.id, event.position, held);
            break;
        case Event::Wheel:
            _wheel += event.amount;
            break;
        case Event::KeyChange:
            Set(_keys[static_cast<std::size_t>(event.id)], held);
            break;
        case Event::Text:
            _typed += event.text;
            break;
        case Event::Composition:
            // Each report replaces the one before, whereas typed text adds up within a frame.
            _composed = event.text;
            break;
    }
}

void Input::Apply(long long finger, vec2 position, bool held) {
    // The time is that of the frame that applies the touch, not of the report. Known fingers go on
    // below, as does the lifting of an unknown one, which finds nothing to change.
    if (held && !Knows(finger)) return Add({finger, position, Clock::Current().RealNow()});
    for (Finger& other : _touches)
        if (other.id == finger) other.position = position;
    if (_resting && _resting->id == finger) _resting->position = position;
    // This comes before the removal, so that the release is seen where the finger left the glass.
    if (_pointing == finger) MoveTo(position);
    if (!held) Remove(finger);
}

bool Input::Knows(long long finger) const {
    const auto same = [&](const Finger& other) { return other.id == finger; };
    return (_resting && same(*_resting)) || std::any_of(_touches.begin(), _touches.end(), same) ||
           std::find(_spent.begin(), _spent.end(), finger) != _spent.end();
}

void Input::Add(const Finger& finger) {
    const bool rests = !_resting && restsAt(finger.position);
    const bool isFirst = _touches.empty();
    Finger& added = rests ? _resting.emplace(finger) : _touches.emplace_back(finger);
    // A finger on the pad doesn't count as the first here. One that comes to the pad while others
    // touch does nothing yet; BeginFrame lets it press once they have gone.
    if (isFirst)
        PointWith(added, false);
    else if (!rests)
        TakeTap();
}

void Input::Remove(long long finger) {
    // The finger stands in at most one of these three places, so it is simply taken out of each.
    if (_resting && _resting->id == finger) _resting.reset();
    std::erase_if(_touches, [&](const Finger& other) { return other.id == finger; });
    std::erase(_spent, finger);
    // The fingers that stay don't take over: the end of a pinch would be a tap.
    if (_pointing == finger) LetGo();
}

void Input::LetGo() {
    // The position stays as it is, so that readers of the release still know where it happened.
    _pointing.reset();
    Set(_button[0], false);
}

void Input::PointWith(Finger& finger, bool idle) {
    // From now on BeginFrame lets this finger return to the pad only as an idle one, so that no
    // second tap comes of it.
    finger.hasPointed = true;
    _pointing = finger.id;
    // MoveTo would add the jump from the last position to _move, and it would look like a drag.
    _position = finger.position;  // it comes from nowhere
    _idle = idle;
    Set(_button[0], true);
}

void Input::MoveTo(vec2 position) {
    // Several moves in one frame add up, so none is lost to a reader that looks once a frame.
    _move += position - _position;
    _position = position;
}

void Input::Set(Switch& which, bool held) {
    // Repeated reports must not touch the time, since KeyTyped measures from it how long a key has
    // been held.
    if (which.held == held) return;
    which.held = held;
    (held ? which.down : which.up) = true;
    which.since = Clock::Current().RealNow();
}

void Input::TellPinch() {
    const float spread = _touches.size() == 2 ? glm::distance(_touches[0].position, _touches[1].position) : 0;
    // From 200 to 220 pixels apart gives 0.1. In the first frame with two fingers _spread is still
    // 0, so nothing is told until there is something to compare with.
    float change = spread > 0 && _spread > 0 ? spread / _spread - 1 : 0;
    if (_touches.empty()) change = _wheel * 0.1f;
    // Kept up even when the pinch is taken, or the handlers would later hear all the missed change
    // at once.
    _spread = spread;
    if (change != 0 && !_pinchTaken) log::Guarded("pinch", [&] { _pinch(change); });
}

void Input::EndFrame() {
    for (Switch& button : _button) button.down = button.up = false;
    for (Switch& key : _keys) key.down = key.up = false;
    // A touch that has lost its tap stays without one until the button and all of _touches are up;
    // the next touch starts afresh.
    _idle = _idle && (_button[0].held || !_touches.empty());
    _move = vec2(0);
    _wheel = 0;
    _typed.clear();
    _keysTaken = _pinchTaken = false;
}

}  // namespace engine
