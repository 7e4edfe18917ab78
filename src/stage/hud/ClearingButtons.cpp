/*
 * Each update projects the enemies and the lit cells into the space of the UI camera and fades the
 * buttons that cover one of these points. Attach collects the buttons once and has to run before
 * Update has anything to fade. The current alpha is kept in the button's own tint, so there is no
 * other state to reset. Without cameras or a hero there are no points, and the buttons return to
 * full strength.
 */
#include "stage/hud/ClearingButtons.h"

#include <algorithm>

#include "core/RepeatButton.h"
#include "engine/Clock.h"
#include "engine/draw/Camera.h"
#include "engine/ui/Button.h"
#include "stage/StageInstance.h"
#include "stage/map/BlockTile.h"
#include "stage/map/Map.h"
#include "stage/view/StageCamera.h"
#include "units/Unit.h"

namespace {

constexpr float CLEAR = 0.3f, SECONDS = 0.2f;  // how much is left of a button, and the time that takes

// The button is taken as a circle. The length of its world x axis is its scale, so a pad that the
// player has enlarged also covers more.
bool LiesOver(const ui::Widget& button, vec2 point) {
    const float radius = button.Width() / 2 * glm::length(vec3(button.Host().ToWorld()[0]));
    return glm::distance(vec2(button.Host().Position()), point) < radius;
}

}  // namespace

// The old list goes first, so a second call doesn't keep the buttons of an earlier screen.
void ClearingButtons::Attach(engine::Object& stageUI) {
    _buttons.clear();
    const auto add = [this](const auto& buttons) {
        for (const auto* button : buttons) _buttons.emplace_back(button->Host().template Get<ui::Widget>());
    };
    for (const char* path : {"ControlPanel/ClassicBackground", "ControlPanel/ActionButton",
                             "UIPanel-Portrait/Background", "UIPanel-Landscape/Background"})
        if (const engine::Object* panel = stageUI.Find(path)) {
            add(panel->GetAllInChildren<RepeatButton>());
            add(panel->GetAllInChildren<ui::Button>());
        }
}

std::vector<vec2> ClearingButtons::WhatMustBeSeen() const {
    std::vector<vec2> points;
    const engine::Camera *lens = Floor().Camera().Lens(), *screen = engine::Camera::Drawing(engine::layers::UI);
    if (!lens || !screen || !Hero()) return points;
    // Read from right to left: from the floor's world through its camera to clip space, then back
    // out through the UI camera into the world where the buttons stand.
    const mat4 toScreen = glm::inverse(screen->Projection() * screen->View()) * lens->Projection() * lens->View();
    const auto add = [&](vec3 place) {
        const vec4 seen = toScreen * vec4(place, 1);
        // A point behind the camera has no positive w and would land mirrored on the screen after
        // the division.
        if (seen.w > 0) points.emplace_back(vec2(seen) / seen.w);
    };
    for (const auto& unit : Floor().Units()) {
        if (!unit || !unit->IsAlive() || !Hero()->IsEnemy(unit)) continue;
        const vec3 feet = unit->Host().Position(), height(0, unit->Desc()->_hudPositionY, 0);
        // Feet, middle and head, so a tall enemy counts even when only its upper part is covered.
        for (const float part : {0.f, 0.5f, 1.f}) add(feet + height * part);
    }
    for (const auto& tile : FloorMap()->HighlightTiles())
        if (tile) add(tile->Host().Position());
    return points;
}

void ClearingButtons::Update() {
    const std::vector<vec2> points = WhatMustBeSeen();
    // At 0.02 seconds a frame the step is 0.1, which leads from 1 to 0.3 in about seven frames.
    const float step = engine::Clock::Current().RealDelta() / SECONDS;
    for (const auto& button : _buttons) {
        if (!button || !button->Running()) continue;
        const bool clears = std::ranges::any_of(points, [&](vec2 point) { return LiesOver(*button, point); });
        const float alpha = std::clamp(button->tint.a + (clears ? -step : step), CLEAR, 1.f);
        if (alpha == button->tint.a) continue;
        for (ui::Widget* part : button->Host().GetAllInChildren<ui::Widget>()) part->tint.a = alpha;
    }
}
