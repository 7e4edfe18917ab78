/*
 * Each frame the target's place in the world goes through the game camera into the picture, and
 * from there through the UI camera onto the widget's panel. OnStart finds the cameras, and OnFrame
 * remembers where the target is and places or hides the widget by that. Destroy lets go of the
 * target but leaves the widget at the remembered place until linger has run out.
 */
#include "stage/hud/UIFollowTarget.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/ui/Widget.h"

namespace {

REGISTER_COMPONENT(UIFollowTarget);

bool InView(vec3 point) { return point.x > 0 && point.x < 1 && point.y > 0 && point.y < 1; }

}  // namespace

void UIFollowTarget::Describe(engine::ClassInfo& as) {
    as.Field("disableIfInvisible", &UIFollowTarget::disableIfInvisible).Field("linger", &UIFollowTarget::linger);
}

void UIFollowTarget::OnStart() {
    if (!target && !gameCamera) {
        engine::log::Warning(Host().Path() + ": Expected to have 'target' set to a valid transform");
        return SetEnabled(false);
    }
    if (!gameCamera) gameCamera = engine::Camera::Drawing(target->Layer());  // else the target may be gone by now
    if (!uiCamera) uiCamera = engine::Camera::Drawing(Host().Layer());
    Show(false);
}

// The host itself stays active and just turns transparent, since OnFrame has to go on running to
// bring the widget back.
void UIFollowTarget::Show(bool visible) {
    _isVisible = visible;
    if (auto* widget = Host().Get<ui::Widget>()) widget->SetAlpha(visible ? 1 : 0);
    for (const auto& child : Host().Children()) child->SetActive(visible);
}

void UIFollowTarget::OnFrame() {
    if (target) _targetPos = target->Position() + vec3(0, yOffset, 0);
    if (!gameCamera || !uiCamera) return;

    const vec3 point = gameCamera->WorldToViewport(_targetPos);
    // With a perspective camera even a point behind it would be projected into the picture, so its
    // depth has to be tested.
    const bool inFront = gameCamera->orthographic || point.z > 0;
    const bool visible = inFront && (!disableIfInvisible || InView(point));
    if (visible != _isVisible) Show(visible);
    if (!visible) return;
    vec2 place = PlaceOf(_targetPos) + offset;
    // With a roof at x -100, y 300 and 200 wide, a place of (20, 340) comes down to (20, 300),
    // while (150, 340) lies beside it and stays. A width of 0 lets no x through.
    if (roof.x < place.x && place.x < roof.x + roof.width) place.y = std::min(place.y, roof.y);
    Host().SetLocalPosition(vec3(place, 0));
}

vec2 UIFollowTarget::PlaceOf(vec3 world) const {
    const vec4 seen(uiCamera->ViewportToWorld(gameCamera->WorldToViewport(world)), 1);
    return vec2(Host().Parent() ? glm::inverse(Host().Parent()->ToWorld()) * seen : seen);
}

// What breaks at one blow is gone before its number has been seen: that shows where it was.
void UIFollowTarget::Destroy() {
    if (target) _targetPos = target->Position() + vec3(0, yOffset, 0);
    target = nullptr;
    _isLeaving = true;
    if (Host().ActiveInScene() && Running() && linger > 0)
        Run(DestroyLater());
    else
        Host().Destroy();
}

// A bubble closes by itself, and would wait for its end for ever.
void UIFollowTarget::OnDisable() {
    // A widget that is merely disabled for a while isn't leaving, and is kept.
    if (_isLeaving) Host().Destroy();
}

engine::Routine UIFollowTarget::DestroyLater() {
    co_await engine::Seconds(linger);
    Host().Destroy();
}
