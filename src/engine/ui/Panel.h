#pragma once

#include "engine/base/Math.h"
#include "engine/scene/Component.h"
#include "engine/scene/Object.h"
#include "engine/scene/Roster.h"

namespace ui {

// The top of the UI: one logical screen of so many units, however many pixels there are. Its object's scale makes the
// height two world units, centred, for a camera of size 1.
class Root final : public engine::Enlisted<Root> {
public:
    static void Describe(engine::ClassInfo& as);
    static Root* First();  // the one that is hit when nothing else is

    int Width() const { return _width; }
    int Height() const { return _height; }
    void SetSize(int width, int height);  // everything anchored below moves at once

    void OnCreate() override;

private:
    int _width = 1280, _height = 720;
};

// Draws the widgets below it, up to the next panel, as one sheet. Sheets lie on each other by sorting order, then by
// depth, then by their place in the tree; the upper one gets the clicks. Whatever its own numbers are, a
// panel lies above the one that holds it, and rises with it, unless it says that it belongs `behind`.
class Panel : public engine::Enlisted<Panel> {
public:
    static void Describe(engine::ClassInfo& as);

    int Depth() const;
    void SetDepth(int depth) { _depth = depth; }
    int SortingOrder() const;
    void SetSortingOrder(int order) { _sortingOrder = order; }

    bool behind = false;  // its own numbers hold, even where they put it below the panel around it
    float alpha = 1;

    // Nothing outside the clip area is drawn or hit. It is a rectangle around a centre, in the panel's own units.
    bool clips = false;
    vec2 clipCenter{0}, clipSize{0};
    vec2 clipOffset{0};  // moves the area; a scroll view moves its object the other way
    Rect ClipArea() const;
    Panel* Around() const;  // the panel that it lies in, through whose clip area it is seen

private:
    int _depth = 0, _sortingOrder = 0;
};

// A rectangle as it lies after a transform that doesn't turn it.
Rect Placed(const Rect& rect, const mat4& place);

// Where a rectangle in the units of one object lies in those of another.
Rect Placed(const Rect& rect, const engine::Object& from, const engine::Object& to);
// The area that two rectangles have in common.
float Overlap(const Rect& a, const Rect& b);

// A jointed paper figure: sprites on nodes, moved by clips. It lies among the panels by its own sorting order.
class Figure final : public Panel {
public:
    static void Describe(engine::ClassInfo& as);
    bool mirrored = false;
};

}  // namespace ui
