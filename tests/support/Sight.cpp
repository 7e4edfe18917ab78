/*
 * Judges by geometry whether texts can be read and buttons touched. Widgets are turned into
 * rectangles in the units of their UI root, cut by the clipping panels around them, and compared
 * with whatever the draw order puts on top. ExpectClear walks a screen and sends its labels and
 * buttons to the two checks above it, while WhatHides and ReadLabel look at a single label. The
 * limits are shares of an area, so small overlaps at the edges are forgiven.
 */
#include "support/Sight.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/ui/Button.h"
#include "engine/ui/DrawOrder.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"

namespace {

constexpr float TOUCHING = 0.15f;  // of a text: its box is a little larger than its letters
constexpr float OPAQUE = 0.7f;
constexpr float SHRUNK = 0.7f;  // of the size that a text was meant to have

const ui::Root& RootOf(const engine::Object& object) {
    const ui::Root* root = object.GetInParents<ui::Root>();
    if (!root) throw std::runtime_error(object.Path() + " is on no screen");
    return *root;
}

Rect WholeScreen(const engine::Object& part) {
    const vec2 size(RootOf(part).Width(), RootOf(part).Height());
    return {-size.x / 2, -size.y / 2, size.x, size.y};
}

// The part of the first rectangle that the second covers, from 0 to 1. The order matters: a text
// of 100 by 20 under a strip that covers 100 by 10 of it gives 0.5, whatever the size of the
// strip. The first must have an area, as it is divided by it.
float Share(const Rect& rect, const Rect& within) { return ui::Overlap(rect, within) / (rect.width * rect.height); }

Rect Common(const Rect& a, const Rect& b) {
    const vec2 low(std::max(a.x, b.x), std::max(a.y, b.y));
    const vec2 high(std::min(a.x + a.width, b.x + b.width), std::min(a.y + a.height, b.y + b.height));
    // Rectangles that lie apart would give a negative size, so it stops at zero. Spans from 0 to
    // 10 and from 6 to 16 share a width of 4.
    return {low.x, low.y, std::max(high.x - low.x, 0.f), std::max(high.y - low.y, 0.f)};
}

// What the lists around a widget leave of it.
Rect Unclipped(const ui::Widget& widget) {
    Rect rect = OnScreen(widget.Host());
    // Goes outwards through nested panels, since each one that clips can take away more. Every
    // clip area is first brought into the units of the root, where the widget's rectangle already
    // is.
    for (const ui::Panel* panel = widget.GetPanel(); panel; panel = panel->Around())
        if (panel->clips)
            rect = Common(rect, ui::Placed(panel->ClipArea(), panel->Host(), RootOf(panel->Host()).Host()));
    return rect;
}

// Partly cut counts as scrolled away too: with 2 of 100 units hidden the share is 0.98, and
// ExpectClear passes over the widget.
bool IsScrolledAway(const ui::Widget& widget) { return Share(OnScreen(widget.Host()), Unclipped(widget)) < 0.99f; }

// Grounds, buttons, maps and pictures. Of other sprites it isn't known where they are clear.
bool IsSolid(const ui::Widget& widget) {
    if (widget.Alpha() < OPAQUE) return false;
    if (const auto* picture = dynamic_cast<const ui::Picture*>(&widget)) return picture->GetTexture() != nullptr;
    const auto* sprite = dynamic_cast<const ui::Sprite*>(&widget);
    // Reads the sprite without a check, so it may only be called once the sprite is known not to
    // be null, as the line below does.
    const auto named = [&](const char* start) { return sprite->Name().starts_with(start); };
    return sprite && (widget.Host().Name() == "Map" ||
                      std::ranges::any_of(std::array{"frame_", "button_", "btn_", "bar_plate", "white"}, named));
}

std::vector<const ui::Widget*> DrawnAfter(const ui::Widget& widget) {
    ui::DrawOrder& order = ui::DrawOrder::Current();
    // The order must be brought up to date before its items are read, or recent changes to the
    // screen could be missed.
    order.Update();
    std::vector<const ui::Widget*> later;
    bool passed = false;
    for (const ui::DrawOrder::Item& item : order.Items()) {
        // Tested before the flag is set, so the widget itself stays out of the list. Widgets
        // without a root are dropped, because OnScreen throws for them.
        if (passed && item.widget && item.widget->Host().GetInParents<ui::Root>()) later.push_back(item.widget);
        passed |= item.widget == &widget;
    }
    return later;
}

bool HasText(const ui::Label* label) { return label && label->Running() && label->TextSize().x > 0; }

void ExpectReadable(const ui::Label& label, const engine::Object& screen) {
    const std::string what = label.Host().Path() + " \"" + label.Text() + "\"";
    const Rect text = OnScreen(label.Host());
    EXPECT_EQ(WhatHides(label.Host()), "") << what;
    EXPECT_GT(Share(text, WholeScreen(screen)), 1 - TOUCHING) << what << " leaves the screen";
    const bool listsWhatFits = label.Host().Name() == "QuestLabel";  // of however many quests
    EXPECT_TRUE(listsWhatFits || !label.IsCut()) << what << " is cut";
    // A text meant to have size 20 may shrink to about 14.
    EXPECT_GE(label.ShownSize(), SHRUNK * label.FontSize()) << what << " has too little room";
    for (const ui::Widget* above : DrawnAfter(label)) {
        // Another text matters only on the same screen, while something solid counts wherever it
        // belongs. Either may cover up to 15% of the text: 10 of 100 units in width pass, 20 fail.
        const bool runsInto = above->Host().IsInside(screen) && HasText(dynamic_cast<const ui::Label*>(above));
        if ((runsInto || IsSolid(*above)) && Share(text, Unclipped(*above)) > TOUCHING)
            ADD_FAILURE() << what << " lies under " << above->Host().Path();
    }
}

void ExpectInReach(const ui::Widget& button) {
    const Rect rect = OnScreen(button.Host());
    // Only the middle of the button is tested, so a covered or cut edge is accepted.
    const vec2 middle(rect.x + rect.width / 2, rect.y + rect.height / 2);
    EXPECT_TRUE(WholeScreen(button.Host()).Contains(middle)) << button.Host().Path() << " is off the screen";
    for (const ui::Widget* above : DrawnAfter(button))
        if (!above->Host().IsInside(button.Host()) && above->Host().Get<engine::BoxCollider>() && IsSolid(*above))
            EXPECT_FALSE(Unclipped(*above).Contains(middle))
                << button.Host().Path() << " lies under " << above->Host().Path();
}

}  // namespace

Rect OnScreen(const engine::Object& widget) {
    const auto* label = widget.Get<ui::Label>();
    // A label is measured by its letters rather than by its whole box, which may be far larger. An
    // object that is no label must have another widget.
    return ui::Placed(label ? label->TextRect() : widget.Get<ui::Widget>()->LocalRect(), widget, RootOf(widget).Host());
}

std::string WhatHides(const engine::Object& object) {
    const ui::Label& label = *object.Get<ui::Label>();
    if (!label.Running()) return "it is switched off";
    if (label.Alpha() <= 0) return "it is clear";
    const Rect text = Unclipped(label);
    // Returns before Share would divide by an empty area below.
    if (text.width <= 0 || text.height <= 0) return "";  // a finger brings it into sight
    if (ui::Overlap(text, WholeScreen(object)) <= 0) return "it is off the screen";
    // Measures only the part of the text that its lists leave visible, and more than half of that
    // must be covered. ExpectReadable is stricter about overlaps.
    for (const ui::Widget* above : DrawnAfter(label))
        if (IsSolid(*above) && Share(text, Unclipped(*above)) > 0.5f) return "it lies under " + above->Host().Path();
    return "";
}

const std::string& ReadLabel(const engine::Object& label) {
    const std::string& text = label.Get<ui::Label>()->Text();
    // An empty text has nothing to be seen, so it is returned without a check.
    if (!text.empty()) EXPECT_EQ(WhatHides(label), "") << label.Path() << " \"" << text << "\" can't be seen";
    return text;
}

void ExpectClear(const engine::Object& screen) {
    for (const ui::Widget* widget : screen.GetAllInChildren<ui::Widget>()) {
        if (!widget->Running() || widget->Alpha() <= 0 || IsScrolledAway(*widget)) continue;
        if (const auto* label = dynamic_cast<const ui::Label*>(widget); HasText(label)) ExpectReadable(*label, screen);
        // Not an alternative to the line above: a label whose object is also a button must pass
        // both checks.
        if (widget->Host().Get<ui::Button>()) ExpectInReach(*widget);
    }
}
