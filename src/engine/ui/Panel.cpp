/*
 * Sizes the UI to its logical screen, works out how high a panel lies and what it clips, and
 * carries rectangles between the units of objects. Depth and sorting order are not kept as
 * results: each call climbs through the holding panels, so a new number or parent counts at once.
 * Rectangles have their low corner in x and y.
 */
#include "engine/ui/Panel.h"

#include <algorithm>

#include "engine/ui/DrawOrder.h"
#include "engine/ui/Widget.h"

namespace ui {

using engine::ClassInfo;
using engine::Object;

REGISTER_COMPONENT(Root);
REGISTER_COMPONENT(Panel);
REGISTER_COMPONENT(Figure);

void Root::Describe(ClassInfo& as) {
    as.Field("width", &Root::_width).Field("height", &Root::_height);
    as.Element("root");
}

Root* Root::First() {
    Root* first = nullptr;
    for (Root* root : All())
        if (!first || StandsBefore(root->Host(), first->Host())) first = root;
    return first;
}

// Only the height sets the scale: 720 gives 1/360, so that a y of 360 lies one world unit up.
void Root::SetSize(int width, int height) {
    _width = width;
    _height = height;
    Host().SetLocalScale(2.f / static_cast<float>(height));
    // Parents come first, so that what hangs on an anchored widget finds it in its new place.
    for (Widget* widget : Host().GetAllInChildren<Widget>()) widget->UpdateAnchors();
}

void Root::OnCreate() { SetSize(_width, _height); }

void Panel::Describe(ClassInfo& as) {
    as.Field("depth", &Panel::_depth).Field("order", &Panel::_sortingOrder).Field("alpha", &Panel::alpha);
    as.Field("clips", &Panel::clips).Field("clipCenter", &Panel::clipCenter).Field("clipSize", &Panel::clipSize);
    as.Field("behind", &Panel::behind);
    as.Element("panel");
}

// A panel of depth 0 held by one of depth 5 answers 6; with a 9 of its own it stays at 9.
int Panel::Depth() const {
    const Panel* holder = behind ? nullptr : Around();
    return holder ? std::max(_depth, holder->Depth() + 1) : _depth;
}

// Nothing is added here: a panel may share the order of its holder, as Depth then puts it above.
int Panel::SortingOrder() const {
    const Panel* holder = behind ? nullptr : Around();
    return holder ? std::max(_sortingOrder, holder->SortingOrder()) : _sortingOrder;
}

Rect Panel::ClipArea() const {
    const vec2 corner = clipCenter + clipOffset - clipSize * 0.5f;
    return {corner.x, corner.y, clipSize.x, clipSize.y};
}

Panel* Panel::Around() const {
    // The search begins at the parent, or a panel would find itself.
    const Object* parent = Host().Parent();
    return parent ? parent->GetInParents<Panel>() : nullptr;
}

Rect Placed(const Rect& rect, const mat4& place) {
    const vec2 a(place * vec4(rect.x, rect.y, 0, 1));
    const vec2 b(place * vec4(rect.x + rect.width, rect.y + rect.height, 0, 1));
    // A negative scale swaps the corners, so the low one and the size are taken anew.
    const vec2 low = glm::min(a, b), size = glm::abs(b - a);
    return {low.x, low.y, size.x, size.y};
}

Rect Placed(const Rect& rect, const Object& from, const Object& to) {
    return Placed(rect, glm::inverse(to.ToWorld()) * from.ToWorld());
}

float Overlap(const Rect& a, const Rect& b) {
    const float across = std::min(a.x + a.width, b.x + b.width) - std::max(a.x, b.x);
    const float up = std::min(a.y + a.height, b.y + b.height) - std::max(a.y, b.y);
    // Each side is cut off at 0 before they are multiplied: rectangles 10 apart in both directions
    // would otherwise share -10 * -10 = 100.
    return std::max(across, 0.f) * std::max(up, 0.f);
}

void Figure::Describe(ClassInfo& as) {
    Panel::Describe(as);
    as.Field("mirrored", &Figure::mirrored);
    as.Element("figure");
}

}  // namespace ui
