#include "engine/ui/Widget.h"

#include "engine/ui/Panel.h"

namespace ui {

using engine::Object;

void Widget::Describe(engine::ClassInfo& as) {
    as.Field("size", &Widget::SetSize).Field("width", &Widget::SetWidth).Field("height", &Widget::SetHeight);
    as.Field("pivot", &Widget::_pivot).Field("depth", &Widget::_depth);
    as.Field("color", &Widget::SetColor).Field("alpha", &Widget::SetAlpha);
    as.Field("left", &Widget::SetLeft).Field("right", &Widget::SetRight);
    as.Field("bottom", &Widget::SetBottom).Field("top", &Widget::SetTop);
    as.Field("anchor", &Widget::_anchorTarget);
    as.Method("OnColorUpdated", &Widget::SetColor);
}

void Widget::SetSize(vec2 size) { _size = glm::max(size, vec2(0)); }

namespace {

// How far the lower left corner lies from the pivot, in widths and heights.
vec2 CornerOf(Pivot pivot) {
    const int column = static_cast<int>(pivot) % 3, row = static_cast<int>(pivot) / 3;
    return {-0.5f * static_cast<float>(column), -0.5f * static_cast<float>(2 - row)};
}

}  // namespace

Rect Widget::LocalRect() const {
    const vec2 corner = CornerOf(_pivot) * _size;
    return {corner.x, corner.y, _size.x, _size.y};
}

void Widget::SetPivot(Pivot pivot) { _pivot = pivot; }

void Widget::SetAnchor(Side side, float relative, float absolute) {
    _anchors[static_cast<int>(side)] = {true, relative, absolute};
    UpdateAnchors();
}

void Widget::SetAnchorTarget(Object* target) {
    _anchorTarget = target;
    UpdateAnchors();
}

// The rectangle that the edges follow, as the parent of this widget sees it.
Rect Widget::AnchorRect() const {
    const Object* target = _anchorTarget;
    Rect rect;
    if (const Widget* widget = target ? target->Get<Widget>() : nullptr) {
        rect = widget->LocalRect();
    } else {
        const Root* root = Host().GetInParents<Root>();
        if (!root) return {};
        target = &root->Host();
        rect = {-0.5f * root->Width(), -0.5f * root->Height(), float(root->Width()), float(root->Height())};
    }
    const Object* parent = Host().Parent();
    if (target == parent) return rect;
    const mat4 toParent = parent ? glm::inverse(parent->ToWorld()) * target->ToWorld() : target->ToWorld();
    const vec2 low(toParent * vec4(rect.x, rect.y, 0, 1));
    const vec2 high(toParent * vec4(rect.x + rect.width, rect.y + rect.height, 0, 1));
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void Widget::UpdateAnchors() {
    if (!Running()) return;
    const auto& [left, right, bottom, top] = _anchors;
    if (!left.used && !right.used && !bottom.used && !top.used) return;
    const Rect rect = AnchorRect();
    if (rect.height == 0) return;  // not on a screen yet

    vec2 size = _size;
    vec3 place = Host().LocalPosition();
    const vec2 corner = CornerOf(_pivot);
    const auto follow = [&](int axis, const Anchor& low, const Anchor& high, float from, float length) {
        const float a = from + length * low.relative + low.absolute, b = from + length * high.relative + high.absolute;
        if (low.used && high.used) size[axis] = std::max(b - a, 0.f);
        if (low.used)
            place[axis] = a - corner[axis] * size[axis];
        else if (high.used)
            place[axis] = b - (1 + corner[axis]) * size[axis];
    };
    follow(0, left, right, rect.x, rect.width);
    follow(1, bottom, top, rect.y, rect.height);
    if (size != _size) SetSize(size);
    Host().SetLocalPosition(place);
}

Panel* Widget::GetPanel() const { return Host().GetInParents<Panel>(); }

bool Widget::IsVisible() const {
    if (!Running() || _color.a <= 0) return false;
    const Panel* panel = GetPanel();
    if (!panel || !panel->clips) return true;
    const mat4 toPanel = glm::inverse(panel->Host().ToWorld()) * Host().ToWorld();
    const Rect rect = LocalRect(), area = panel->ClipArea();
    const vec2 low(toPanel * vec4(rect.x, rect.y, 0, 1));
    const vec2 high(toPanel * vec4(rect.x + rect.width, rect.y + rect.height, 0, 1));
    return low.x < area.x + area.width && high.x > area.x && low.y < area.y + area.height && high.y > area.y;
}

void Widget::OnEnable() { UpdateAnchors(); }

}  // namespace ui
