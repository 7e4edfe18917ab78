/*
 * Turns the state of the pointer into messages for the components under it. Once a frame, Update
 * finds the topmost hit and then runs one touch through its states: Press starts it, Follow makes
 * it a drag or a long press, Release ends it with a click or the end of the drag. A spent touch
 * says nothing more until the finger is lifted. Handlers may call back into this class or destroy
 * what was touched, so the state is changed before they are told.
 */
#include "engine/ui/Pointer.h"

#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/draw/Camera.h"
#include "engine/ui/Button.h"
#include "engine/ui/Controls.h"
#include "engine/ui/DrawOrder.h"
#include "engine/ui/Panel.h"

namespace ui {

using engine::Component;
using engine::Input;
using engine::Object;

namespace {

constexpr float longPress = 0.5f, doubleTap = 0.35f;  // seconds
constexpr float sameSpot = 40;                        // UI units: no finger hits one place twice

// The components of an object hear it one by one; a failure of one is no matter of the others. Any of them may destroy
// the object: it stays in memory until the end of the frame. What has just opened hears nothing before its screen has
// started.
template <class Call>
bool TellTouch(Object* object, const char* what, Call call) {
    // One yes makes the answer yes, but the loop goes on, so that the other components hear the
    // call too. Size and component are read anew in each round, as a handler may change the list.
    bool answer = false;
    for (std::size_t i = 0; object && i < object->Components().size(); ++i) {
        Component& component = *object->Components()[i];
        auto* touchable = dynamic_cast<Touchable*>(&component);
        if (!touchable || !component.Running() || !component.Started() || component.Destroyed()) continue;
        engine::log::Guarded(object->Path() + ": " + what, [&] {
            if constexpr (std::is_void_v<decltype(call(*touchable))>)
                call(*touchable);
            else
                answer |= call(*touchable);
        });
    }
    return answer;
}

void TellDragged(Component* component, auto call) {
    // The cast to a reference needs a component that is Draggable; FindDraggable, which picks the
    // one that is dragged, has tested just that.
    if (component && component->Running())
        engine::log::Guarded(component->Host().Path() + ": drag", [&] { call(dynamic_cast<Draggable&>(*component)); });
}

// The nearest component from here upwards that says yes.
Component* FindDraggable(Object* from, auto ask) {
    // Asking may already be acting: for the wheel the question is OnScroll itself, so the search
    // must end at the first yes.
    for (Object* node = from; node; node = node->Parent())
        for (std::size_t i = 0; i < node->Components().size(); ++i) {
            Component& component = *node->Components()[i];
            auto* draggable = dynamic_cast<Draggable*>(&component);
            if (draggable && component.Running() && ask(*draggable)) return &component;
        }
    return nullptr;
}

// Of the cameras that show panels, the one with the lowest order; with equal orders the first in
// the list stays.
const engine::Camera* PanelCamera() {
    const engine::Camera* first = nullptr;
    for (const engine::Camera* camera : engine::Camera::All())
        if (camera->panels && (!first || camera->order < first->order)) first = camera;
    return first;
}

bool IsRestedOn(Object* object) {
    return TellTouch(object, "rest", [](Touchable& touchable) { return touchable.IsRestedOn(); });
}

// What is hit where no widget is.
bool IsGround(const Object* object) {
    const Root* root = Root::First();
    return !root || object == &root->Host();
}

}  // namespace

// A way of (10, 10) is 14.1 long and starts a drag; (8, 10) with 12.8 is still a tap.
bool Draggable::WantsDrag(vec2 way) const { return glm::length(way) > TapReach; }

Pointer::Pointer() {
    Input::Current().restsAt = [this](vec2 screen) { return IsRestedOn(FindHit(screen)); };
}

Pointer& Pointer::Current() { return engine::Runtime::Current().Single<Pointer>(); }

void Pointer::Update() {
    Input& input = Input::Current();
    // Comes before Press, which may take the focus away: what was typed goes to the field that had
    // it until now.
    if (InputField* field = Focus()) field->Write(input);
    _hit = FindHit(input.PointerPosition());
    if (input.PointerDown())
        Press();
    else if (_touch != Touch::None)
        Follow();
    // Not an else of the above: a tap that comes down and goes up within one frame gets both its
    // press and its release.
    if (_touch != Touch::None && !input.PointerHeld()) Release();
    // While a touch is under way the hover stays as it was; after a release it is brought up to
    // date in the same frame.
    if (_touch == Touch::None) Hover(input.PointerHovers() ? _hit.Get() : nullptr);

    // During a touch it counts where the finger came down, not what it has slid over since.
    if (!IsGround(_touch == Touch::None ? _hit : _pressed)) input.TakePinch();
    if (const float wheel = input.MouseWheel(); wheel != 0) {
        const auto scrolls = [&](Draggable& draggable) { return draggable.OnScroll(wheel); };
        if (FindDraggable(_hit, scrolls)) input.TakeWheel();
    }
}

// The topmost collider on a panel, where the panel shows anything; the root of the UI when there is none.
Object* Pointer::FindHit(vec2 screen) const {
    Root* root = Root::First();
    const engine::Camera* camera = PanelCamera();
    Object* const taker = soleTaker();
    Object* const ground = taker ? taker : root ? &root->Host() : nullptr;
    if (!camera) return ground;
    engine::Ray ray = camera->ScreenRay(screen);
    ray.origin -= ray.direction * 100.f;  // what lies beside the camera is seen too
    const auto shows = [screen](const Panel& panel) {
        return !panel.clips || panel.ClipArea().Contains(PlaceOn(panel.Host(), screen));
    };

    DrawOrder& order = DrawOrder::Current();
    order.Update();
    // Sheets and the spots in them are sorted from the bottom up, so both are walked backwards and
    // the first match is the topmost.
    for (auto sheet = order.Sheets().rbegin(); sheet != order.Sheets().rend(); ++sheet) {
        for (int i = sheet->firstSpot + sheet->spotCount - 1; i >= sheet->firstSpot; --i) {
            const engine::BoxCollider& collider = *order.Spots()[static_cast<std::size_t>(i)].collider;
            if (!collider.Hit(ray) || (taker && !collider.Host().IsInside(*taker))) continue;
            bool seen = true;  // a panel is seen through those around it
            for (const Panel* panel = sheet->panel; panel && seen; panel = panel->Around()) seen = shows(*panel);
            // The clip areas depend on the sheet and the place alone, so no other collider of this
            // sheet can be seen here either; the next lower sheet has its turn.
            if (!seen) break;
            return &collider.Host();
        }
    }
    return ground;
}

// With no clicked object left, the next quick tap nearby counts as a second tap on anything it
// hits, even on the same object.
void Pointer::ForgetClick(const Object& where) {
    if (_clicked && _clicked->IsInside(where)) _clicked = nullptr;
}

// True when a tap soon after a click, and close to it, lands on something else. A click at 10.0 s
// and a tap at 10.2 s, 10 units away on another object, qualify; on the same object it is just
// another tap.
bool Pointer::IsSecondTap() const {
    return _hit != _clicked && engine::Clock::Current().RealNow() - _clickTime < doubleTap &&
           glm::distance(_start, _clickPlace) < sameSpot;
}

template <class Call>
bool Pointer::TellChoice(Object* object, const char* what, Call call) {
    _tellsChoice = true;
    const bool answer = TellTouch(object, what, call);
    _tellsChoice = false;
    return answer;
}

void Pointer::Press() {
    _pressed = _hit;
    _touch = Input::Current().PointerIsIdle() ? Touch::Spent : Touch::Pressed;
    if (_touch == Touch::Spent) return;
    // Must be set before IsSecondTap, which measures from here to the last click.
    _start = _last = Place();
    _isSecondTap = IsSecondTap();
    _held = 0;
    if (_focus && _hit != &_focus->Host()) SetFocus(nullptr);
    TellTouch(_pressed, "press", [](Touchable& touchable) { touchable.OnPress(true); });
}

void Pointer::Follow() {
    // The last place moves on in every state, so that a drag gets the way of one frame and not a
    // sum.
    const vec2 place = Place(), move = place - std::exchange(_last, place);
    if (_touch == Touch::Dragging && move != vec2(0)) {
        TellDragged(_dragged, [&](Draggable& draggable) { draggable.OnDrag(move); });
    }
    if (_touch != Touch::Pressed) return;

    const vec2 way = place - _start;
    const auto wants = [&](Draggable& draggable) { return draggable.WantsDrag(way); };
    if (Component* taker = way != vec2(0) ? FindDraggable(_pressed, wants) : nullptr) {
        // The touched object is released before the drag starts, and Release gives no click in
        // this state. The first OnDrag gets only this frame's move, not the whole way since the
        // press.
        _touch = Touch::Dragging;
        _dragged = taker;
        TellTouch(_pressed, "release", [](Touchable& touchable) { touchable.OnPress(false); });
        TellDragged(_dragged, [&](Draggable& draggable) {
            draggable.OnDragStart();
            draggable.OnDrag(move);
        });
        return;
    }
    // True only in the frame that crosses the limit: from 0.49 to 0.506 it tells, and a frame
    // later the time before is past 0.5. If the finger is off the object in that frame, this touch
    // gets no long press.
    const float before = _held;
    _held += engine::Clock::Current().RealDelta();
    if (before >= longPress || _held < longPress || _hit != _pressed) return;
    if (TellChoice(_pressed, "long press", [](Touchable& touchable) { return touchable.OnLongPress(); })) ForgetTouch();
}

void Pointer::Release() {
    // The touch is over before anybody hears of it, so that a ForgetTouch from a handler finds
    // nothing to end a second time.
    const Touch touch = std::exchange(_touch, Touch::None);
    if (touch == Touch::Dragging) TellDragged(_dragged, [](Draggable& draggable) { draggable.OnDragEnd(); });
    if (touch != Touch::Pressed) return;
    Input& input = Input::Current();
    if (_isSecondTap) input.TakeTap();  // for the floor, too
    Object* const pressed = _pressed;   // it may be destroyed before it has heard all
    TellTouch(pressed, "release", [](Touchable& touchable) { touchable.OnPress(false); });
    if (_hit != pressed || input.PointerIsIdle()) return;
    const auto click = [](Touchable& touchable) {
        touchable.OnClick();
        // A click on something that is rested on isn't kept as the first of a double tap, so quick
        // taps elsewhere remain taps of their own.
        return !touchable.IsRestedOn();
    };
    if (!TellChoice(pressed, "click", click)) return;
    _clicked = pressed;
    _clickPlace = _last;
    _clickTime = engine::Clock::Current().RealNow();
}

void Pointer::ForgetTouch() {
    // Without a touch it stays at None; otherwise it is spent, and Release then only sets it back.
    const Touch touch = std::exchange(_touch, _touch == Touch::None ? Touch::None : Touch::Spent);
    if (touch == Touch::Pressed) TellTouch(_pressed, "release", [](Touchable& touchable) { touchable.OnPress(false); });
    if (touch == Touch::Dragging) TellDragged(_dragged, [](Draggable& draggable) { draggable.OnDragEnd(); });
}

void Pointer::Hover(Object* object) {
    if (object == _hovered) return;
    TellTouch(_hovered, "hover", [](Touchable& touchable) { touchable.OnHover(false); });
    _hovered = object;
    TellTouch(_hovered, "hover", [](Touchable& touchable) { touchable.OnHover(true); });
}

// A field that is switched off doesn't count, though the reference to it is kept.
InputField* Pointer::Focus() const { return _focus && _focus->Running() ? _focus.Get() : nullptr; }

void Pointer::SetFocus(InputField* field) {
    // The new field is in place before the old one finishes, so code called from there already
    // sees the new focus.
    const engine::Ref<InputField> before = std::exchange(_focus, field);
    if (before) before->KeepComposed();
    if (field) field->Show();
}

vec2 Pointer::Place() const {
    const Root* root = Root::First();
    return root ? PlaceOn(root->Host()) : Input::Current().PointerPosition();
}

vec2 Pointer::PlaceOn(const Object& object) const { return PlaceOn(object, Input::Current().PointerPosition()); }

vec2 Pointer::PlaceOn(const Object& object, vec2 screen) {
    const engine::Camera* camera = PanelCamera();
    if (!camera) return screen;
    const engine::Ray ray = camera->ScreenRay(screen);
    const mat4 toObject = glm::inverse(object.ToWorld());
    const vec3 from(toObject * vec4(ray.origin, 1)), along(toObject * vec4(ray.direction, 0));
    // Goes along the ray to the object's own plane, z = 0. From (5, 7, 10) along (0, 0, -1) the
    // factor is -10, which gives (5, 7). The ray must not run parallel to that plane.
    return vec2(from - along * (from.z / along.z));
}

}  // namespace ui
