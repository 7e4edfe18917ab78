/*
 * Gives widgets their rectangle and keeps their edges tied to another widget or to the screen.
 * UpdateAnchors enters the widget in its leader's list of followers, works out the size where
 * opposite edges are both tied, and then has PlaceByAnchors move the object. SetSize passes a
 * change on through LeadFollowers, so a chain of widgets is laid out within one call. Anchors take
 * effect only while the widget is running, and OnEnable catches up on those set before.
 */
#include "engine/ui/Widget.h"

#include <algorithm>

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

void Widget::SetSize(vec2 size) {
    // An unchanged size ends here, which also stops needless rounds among followers.
    if (size == _size) return;
    _size = glm::max(size, vec2(0));
    if (Running()) PlaceByAnchors();
    if (!_followers.empty()) LeadFollowers();
}

void Widget::LeadFollowers() {
    // If A and B follow each other, A's new size updates B, B's updates A, and the second call for
    // A stops here instead of going on without end.
    if (_leading) return;  // two that follow each other
    _leading = true;
    // Drops followers that are gone or have since taken another target.
    std::erase_if(_followers, [&](const auto& follower) { return !follower || follower->_anchorTarget != &Host(); });
    // Goes by index because UpdateAnchors may add to a list of followers, and growth would
    // invalidate iterators.
    for (std::size_t i = 0; i < _followers.size(); ++i) _followers[i]->UpdateAnchors();
    _leading = false;
}

namespace {

// How far the lower left corner lies from the pivot, in widths and heights.
vec2 CornerOf(Pivot pivot) {
    // Relies on the order of Pivot, three to a row from the top. TopLeft is 0 and gives (0, -1),
    // Center is 4 and gives (-0.5, -0.5), BottomRight is 8 and gives (-1, 0).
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

// The rectangle that the edges follow, as the parent of this widget sees it. Scales on the way don't count: what is
// laid out while its screen grows into view must fit when that has its full size.
std::optional<Rect> Widget::AnchorRect() const {
    const Object* target = _anchorTarget;
    Rect rect;
    if (const Widget* widget = target ? target->Get<Widget>() : nullptr) {
        rect = widget->LocalRect();
    } else {
        // Also taken when the target has no widget. The screen's rectangle is centred on the
        // root's object.
        const Root* root = Host().GetInParents<Root>();
        if (!root) return {};
        target = &root->Host();
        rect = {-0.5f * root->Width(), -0.5f * root->Height(), float(root->Width()), float(root->Height())};
    }
    const auto move = [&](const Object* node, float sign) {
        for (; node; node = node->Parent()) {
            rect.x += sign * node->LocalPosition().x;
            rect.y += sign * node->LocalPosition().y;
        }
    };
    // Up from the target to the top of the tree, then down to this widget's parent; ancestors that
    // both share cancel out. With a common parent at 40, a target at 100 whose rectangle starts at
    // -50 comes to 90 and then to 50.
    move(target, 1);
    move(Host().Parent(), -1);
    return rect;
}

void Widget::UpdateAnchors() {
    if (!Running()) return;
    const auto& [left, right, bottom, top] = _anchors;
    if (!left.used && !right.used && !bottom.used && !top.used) return;
    if (Widget* leader = _anchorTarget ? _anchorTarget->Get<Widget>() : nullptr) {
        auto& followers = leader->_followers;
        // Entered once only, although this runs again at each change of the leader.
        if (std::find(followers.begin(), followers.end(), this) == followers.end()) followers.push_back(this);
    }
    const std::optional<Rect> rect = AnchorRect();
    if (!rect) return;  // not on a screen yet
    vec2 size = _size;
    // Two tied edges decide the size. In a rectangle from -100 to 100, a left of (0, 10) and a
    // right of (1, -10) lie at -90 and 90, so the width is 180.
    if (left.used && right.used) size.x = right.On(rect->x, rect->width) - left.On(rect->x, rect->width);
    if (bottom.used && top.used) size.y = top.On(rect->y, rect->height) - bottom.On(rect->y, rect->height);
    SetSize(size);
    // SetSize returns early when the size is the same, but the rectangle may have moved.
    PlaceByAnchors();
}

// Keeps the edges where they belong, whatever size the widget has.
void Widget::PlaceByAnchors() {
    const auto& [left, right, bottom, top] = _anchors;
    if (!left.used && !right.used && !bottom.used && !top.used) return;
    const std::optional<Rect> rect = AnchorRect();
    if (!rect) return;
    vec3 place = Host().LocalPosition();
    const vec2 corner = CornerOf(_pivot) * _size;
    // With both edges tied the left one is enough, as the width already fits. An edge at -90 with
    // a centred pivot and a width of 180 puts the object at 0. An axis without anchors keeps its
    // place.
    if (left.used)
        place.x = left.On(rect->x, rect->width) - corner.x;
    else if (right.used)
        place.x = right.On(rect->x, rect->width) - corner.x - _size.x;
    if (bottom.used)
        place.y = bottom.On(rect->y, rect->height) - corner.y;
    else if (top.used)
        place.y = top.On(rect->y, rect->height) - corner.y - _size.y;
    Host().SetLocalPosition(place);
}

Panel* Widget::GetPanel() const { return Host().GetInParents<Panel>(); }

bool Widget::IsVisible() const {
    if (!Running() || _color.a <= 0) return false;
    const Panel* panel = GetPanel();
    if (!panel || !panel->clips) return true;
    const Rect rect = Placed(LocalRect(), Host(), panel->Host()), area = panel->ClipArea();
    // Rectangles that merely touch don't count as overlapping.
    return rect.x < area.x + area.width && rect.x + rect.width > area.x && rect.y < area.y + area.height &&
           rect.y + rect.height > area.y;
}

void Widget::OnEnable() { UpdateAnchors(); }

}  // namespace ui
