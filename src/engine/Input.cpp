#include "engine/Input.h"

#include "engine/Runtime.h"
#include "engine/base/Log.h"

namespace engine {

Input& Input::Current() { return Runtime::Current().Single<Input>(); }

bool Input::KeyDown(Key key) const {
    for (const auto& [known, state] : _keys)
        if (known == key) return state.down;
    return false;
}

bool Input::KeyHeld(Key key) const {
    for (const auto& [known, state] : _keys)
        if (known == key) return state.held;
    return false;
}

void Input::TakeKey(Key key) {
    for (auto& [known, state] : _keys)
        if (known == key) state.down = false;
}

float Input::Axis(std::string_view name) const {
    const auto between = [this](Key less, Key more, Key less2, Key more2) {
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
void Input::Press(int button, bool held) { _events.push_back({Event::Button, button, {}, float(held)}); }
void Input::Touch(long long finger, vec2 position, bool held) {
    _events.push_back({Event::Finger, finger, position, float(held)});
}
void Input::Roll(float wheel) { _events.push_back({Event::Wheel, 0, {}, wheel}); }
void Input::Press(Key key, bool held) { _events.push_back({Event::KeyChange, static_cast<int>(key), {}, float(held)}); }
void Input::Type(std::string_view text) { _events.push_back({Event::Text, 0, {}, 0, std::string(text)}); }

void Input::BeginFrame() {
    // A press and its release never fall into one frame: somebody would miss one of them. What follows waits.
    std::size_t taken = 0;
    for (; taken < _events.size(); ++taken) {
        const Event& event = _events[taken];
        const bool change = event.kind == Event::Button || event.kind == Event::Finger || event.kind == Event::KeyChange;
        if (change && event.amount == 0) {
            const bool fresh = event.kind == Event::Button      ? _button[event.id].down
                               : event.kind == Event::KeyChange ? KeyDown(static_cast<Key>(event.id))
                                                                : _button[0].down;
            if (fresh) break;
        }
        Apply(event);
    }
    _events.erase(_events.begin(), _events.begin() + static_cast<std::ptrdiff_t>(taken));

    const float spread = Spread();
    float change = spread > 0 && _spread > 0 ? spread / _spread - 1 : 0;
    if (_touches.empty()) change = _wheel * 0.1f;
    _spread = spread;
    if (change != 0) log::Guarded("pinch", [&] { _pinch(change); });
}

void Input::EndFrame() {
    for (Switch& button : _button) button.down = button.up = false;
    for (auto& [key, state] : _keys) state.down = state.up = false;
    _move = vec2(0);
    _wheel = 0;
    _typed.clear();
}

void Input::Apply(const Event& event) {
    switch (event.kind) {
        case Event::Move:
            _move += event.position - _position;
            _position = event.position;
            break;
        case Event::Button:
            Set(_button[event.id], event.amount != 0);
            break;
        case Event::Finger: {
            const auto same = [&](const Finger& finger) { return finger.id == event.id; };
            auto at = std::find_if(_touches.begin(), _touches.end(), same);
            if (event.amount == 0) {
                const bool first = at == _touches.begin();
                if (at != _touches.end()) _touches.erase(at);
                if (first) Set(_button[0], false);
                break;
            }
            if (at == _touches.end()) at = _touches.insert(at, {event.id, event.position});
            at->position = event.position;
            if (at != _touches.begin()) break;  // only the first finger points
            if (_button[0].held) _move += event.position - _position;
            _position = event.position;
            Set(_button[0], true);
            break;
        }
        case Event::Wheel:
            _wheel += event.amount;
            break;
        case Event::KeyChange: {
            const Key key = static_cast<Key>(event.id);
            for (auto& [known, state] : _keys)
                if (known == key) return Set(state, event.amount != 0);
            _keys.push_back({key, {}});
            Set(_keys.back().second, event.amount != 0);
            break;
        }
        case Event::Text:
            _typed += event.text;
            break;
    }
}

void Input::Set(Switch& which, bool held) {
    if (which.held == held) return;
    which.held = held;
    (held ? which.down : which.up) = true;
}

float Input::Spread() const {
    return _touches.size() == 2 ? glm::distance(_touches[0].position, _touches[1].position) : 0;
}

}  // namespace engine
