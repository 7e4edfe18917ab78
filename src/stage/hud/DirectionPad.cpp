/*
 * The arrows report by name to the methods that Describe registers, and these only store a
 * direction and a count for others to read. Attach finds the parts and connects them, so it comes
 * before SetupControlLayout, which places the pad for the screen's shape and then shows and scales
 * it. Visibility depends on the chosen control, the event mode and the last layout together, so it
 * is worked out anew in Show.
 */
#include "stage/hud/DirectionPad.h"

#include "actors/control/PlayerInputController.h"
#include "core/PlayerSettings.h"
#include "core/RepeatButton.h"
#include "engine/ui/Button.h"
#include "engine/ui/Widget.h"
#include "stage/StageInstance.h"
#include "units/Unit.h"

// The direction is part of the type because an arrow passes on nothing but its count. Describe
// needs one instance for each name.
template <Direction direction>
void DirectionPad::Hold(int count) {
    _controlDirection = direction;
    _controlCount = count;
}

// What the arrows send.
void DirectionPad::Describe(engine::ClassInfo& as) {
    as.Method("MoveTop", &DirectionPad::Hold<Direction::TOP>)
        .Method("MoveTopRight", &DirectionPad::Hold<Direction::TOP_RIGHT>)
        .Method("MoveRight", &DirectionPad::Hold<Direction::RIGHT>)
        .Method("MoveBottomRight", &DirectionPad::Hold<Direction::BOTTOM_RIGHT>)
        .Method("MoveBottom", &DirectionPad::Hold<Direction::BOTTOM>)
        .Method("MoveBottomLeft", &DirectionPad::Hold<Direction::BOTTOM_LEFT>)
        .Method("MoveLeft", &DirectionPad::Hold<Direction::LEFT>)
        .Method("MoveTopLeft", &DirectionPad::Hold<Direction::TOP_LEFT>)
        .Method("Stop", &DirectionPad::Hold<Direction::NONE>);
}

void DirectionPad::Attach(engine::Object& stageUI) {
    _pad = stageUI.Find("ControlPanel/ClassicBackground");
    _actionButton = stageUI.Find("ControlPanel/ActionButton");
    // One button lies inside the pad and one beside it. Both lead to the same Action, and the
    // layout decides which of them is seen.
    for (const char* path : {"ControlPanel/ClassicBackground/Action", "ControlPanel/ActionButton"})
        if (auto* button = stageUI.Find<ui::Button>(path))
            button->clicked.Add(engine::Bind(this, &DirectionPad::Action));
    if (_pad)
        for (RepeatButton* arrow : _pad->GetAllInChildren<RepeatButton>()) arrow->Target = &Host();
}

void DirectionPad::SetupControlLayout(bool landscape) {
    using Side = ui::Widget::Side;
    // Stored before the test for a pad, since Show needs it for the separate action button as
    // well.
    _isWide = landscape;
    if (!_pad) return;
    if (auto* widget = _pad->Get<ui::Widget>()) {
        // Its middle: by the left thumb, or between both.
        const vec2 middle = landscape ? vec2(240, 210) : vec2(0, 354);
        const vec2 half = landscape ? vec2(2, 2) : vec2(1, 1);
        const float column = landscape ? 0 : 0.5f;
        // Each side is an anchor share plus a distance. In landscape the left and right edges lie
        // at 238 and 242 from the left; in portrait at 1 unit to each side of the centre.
        widget->SetAnchor(Side::Left, column, middle.x - half.x);
        widget->SetAnchor(Side::Right, column, middle.x + half.x);
        widget->SetAnchor(Side::Bottom, 0, middle.y - half.y);
        widget->SetAnchor(Side::Top, 0, middle.y + half.y);
    }
    engine::Show(_pad->Find("Action"), !landscape);
    // This doesn't force the pad on screen: Show still asks for the chosen control and the event
    // mode.
    Show(true);
    Scale(PlayerSettings::Instance().ControlScale());
}

void DirectionPad::Show(bool show) {
    const bool shown = show && IsChosen() && !Floor().IsEventMode();
    engine::Show(_pad, shown);
    engine::Show(_actionButton, shown && _isWide);
}

bool DirectionPad::IsChosen() const {
    return PlayerSettings::Instance().ControlType() == static_cast<int>(PlayerInputController::ControlType::CLASSIC);
}

void DirectionPad::Scale(float setting) {
    // The setting runs around the normal size: 0 gives 0.8, 0.5 gives 1 and 1 gives 1.2.
    if (_pad) _pad->SetLocalScale(0.8f + 0.4f * setting);
}

bool DirectionPad::Action() {
    // False without a hero or its controller, so a press at such a moment does nothing.
    PlayerInputController* control = Hero() ? Hero()->PlayerControl() : nullptr;
    return control && control->Action();
}
