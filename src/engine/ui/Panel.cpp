#include "engine/ui/Panel.h"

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
    as.Element("panel");
}

Rect Panel::ClipArea() const {
    const vec2 corner = clipCenter + clipOffset - clipSize * 0.5f;
    return {corner.x, corner.y, clipSize.x, clipSize.y};
}

Panel* Panel::Around() const {
    const Object* parent = Host().Parent();
    return parent ? parent->GetInParents<Panel>() : nullptr;
}

Rect Placed(const Rect& rect, const mat4& place) {
    const vec2 a(place * vec4(rect.x, rect.y, 0, 1));
    const vec2 b(place * vec4(rect.x + rect.width, rect.y + rect.height, 0, 1));
    const vec2 low = glm::min(a, b), size = glm::abs(b - a);
    return {low.x, low.y, size.x, size.y};
}

void Figure::Describe(ClassInfo& as) {
    Panel::Describe(as);
    as.Field("mirrored", &Figure::mirrored);
    as.Element("figure");
}

}  // namespace ui
