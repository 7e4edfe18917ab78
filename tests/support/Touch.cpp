/*
 * Turns a gesture on a scene object into touches and frames of the running game. A gesture aims at
 * the middle of the object's collider or widget, puts the finger down there and asks the pointer
 * what was hit. Only if that is the object itself does the gesture go on; otherwise the test fails
 * and the finger is lifted at once. The finger's last position is kept in one variable, which
 * Finger::Up and Drag read, so a Down or MoveTo has to come before them.
 */
#include "support/Touch.h"

#include <gtest/gtest.h>

#include "engine/Input.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/scene/Collider.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Widget.h"
#include "shell/SceneManagerGame.h"

using engine::Input;
using engine::Object;

namespace {

constexpr float FrameSeconds = 0.02f;
vec2 place;

void Frame() { engine::Runtime::Current().Frame(FrameSeconds); }

Object* FindOrFail(std::string_view path) {
    Object* object = engine::Scene::Current().Find(path);
    if (!object) ADD_FAILURE() << "nothing in sight is called " << path;
    return object;
}

// Puts the finger down on the object, and makes sure that it is this one that feels it. What has opened by itself is
// read first.
bool Touch(Object& object) {
    // Holds while the pointer has a sole taker that the object doesn't lie inside and the scene
    // manager isn't waiting.
    const auto isUnread = [&] {
        const Object* taker = ui::Pointer::Current().soleTaker();
        return taker && !object.IsInside(*taker) && SceneManagerGame::HasInstance() &&
               !SceneManagerGame::Instance()->IsWaiting();
    };
    // Gives it at most 0.9 s, about 45 frames; then the touch is tried anyway and the hit test
    // decides.
    for (float passed = 0; passed < 0.9f && isUnread(); passed += FrameSeconds) Frame();
    Finger::Down(Finger::MiddleOf(object));
    const Object* hit = ui::Pointer::Current().HitObject();
    if (hit == &object) return true;
    ADD_FAILURE() << object.Path() << " can't be touched: there is " << (hit ? hit->Path() : "nothing");
    Finger::Up();
    return false;
}

}  // namespace

vec2 Finger::MiddleOf(const Object& object) {
    vec3 middle(0);
    const auto* collider = object.Get<engine::BoxCollider>();
    // A collider of size zero counts as none. With neither collider nor widget, the object's own
    // origin is the target.
    if (collider && collider->size != vec3(0)) {
        middle = collider->center;
    } else if (const auto* widget = object.Get<ui::Widget>()) {
        const Rect rect = widget->LocalRect();
        middle = {rect.x + rect.width / 2, rect.y + rect.height / 2, 0};
    }
    for (const engine::Camera* camera : engine::Camera::All())
        if (camera->panels) return vec2(camera->WorldToScreen(vec3(object.ToWorld() * vec4(middle, 1))));
    ADD_FAILURE() << "no camera shows the UI";
    return vec2(0);
}

void Finger::Down(vec2 screen) { MoveTo(screen); }

void Finger::MoveTo(vec2 screen) {
    place = screen;
    Input::Current().Touch(1, screen, true);
    Frame();
}

void Finger::Up() {
    Input::Current().Touch(1, place, false);
    Frame();
}

Object* TopScreen() {
    const SceneManagerGame& manager = *SceneManagerGame::Instance();
    for (const auto& child : manager.UIRoot()->Children())
        if (manager.IsTopModal(child.get())) return child.get();
    return nullptr;
}

void Tap(Object& object) {
    if (Touch(object)) Finger::Up();
}

void Tap(std::string_view path) {
    if (Object* object = FindOrFail(path)) Tap(*object);
}

void Hold(std::string_view path, float seconds) {
    Object* object = FindOrFail(path);
    if (!object || !Touch(*object)) return;
    for (float passed = 0; passed < seconds; passed += FrameSeconds) Frame();
    Finger::Up();
}

void Drag(std::string_view path, vec2 way, float seconds) {
    Object* object = FindOrFail(path);
    if (!object || !Touch(*object)) return;
    const ui::Root* root = ui::Root::First();
    // Pixels per UI unit: on a screen 1440 pixels high with a root of 720 units, a way of 100
    // units is 200 pixels.
    const float pixels =
        root ? static_cast<float>(engine::Screen::Current().Height()) / static_cast<float>(root->Height()) : 1;
    const vec2 start = place;
    // At least one step, so a drag of no length in time still moves and nothing is divided by
    // zero.
    const int steps = std::max(1, static_cast<int>(seconds / FrameSeconds));
    // Each place is reckoned from the start, not from the last one, so errors don't add up and the
    // last step ends at the full way.
    for (int i = 1; i <= steps; ++i)
        Finger::MoveTo(start + way * pixels * (static_cast<float>(i) / static_cast<float>(steps)));
    Finger::Up();
}
