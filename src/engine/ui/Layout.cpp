/*
 * Places objects in a grid, and scrolls a clipped panel by moving its object one way and the clip
 * window back the other. ScrollView reads its position from the panel's clipOffset, and each move
 * goes through MoveTo, mostly within limits that GetRange works out anew from the content. A drag
 * sets a speed that OnFrame then carries on and brakes, in real time. The view tells its bar where
 * it stands, and the bar, when pressed or dragged, answers with SetProgress.
 */
#include "engine/ui/Layout.h"

#include <cmath>

#include "engine/Clock.h"
#include "engine/scene/Collider.h"
#include "engine/ui/Report.h"

namespace ui {

using engine::ClassInfo;
using engine::Object;

REGISTER_COMPONENT(Grid);
REGISTER_COMPONENT(ScrollView);
REGISTER_COMPONENT(DragScroll);
REGISTER_COMPONENT(ScrollBar);

// Grid

void Grid::Describe(ClassInfo& as) {
    as.Field("cell", &Grid::cell).Field("perLine", &Grid::perLine);
    as.Field("arrange", &Grid::arrange).Field("pivot", &Grid::pivot);
    as.Element("grid");
}

std::vector<Object*> Grid::GetChildList() const {
    std::vector<Object*> shown;
    for (const auto& child : Host().Children())
        if (child->Active()) shown.push_back(child.get());
    return shown;
}

void Grid::AddChild(Object& child) {
    child.SetParent(&Host());
    child.SetLocalScale(1);
    Reposition();
}

void Grid::Reposition() {
    const std::vector<Object*> shown = GetChildList();
    const int count = static_cast<int>(shown.size());
    if (count == 0) return;
    // A line is no longer than the count, so that a single short one is centred by what it holds.
    // Seven children at perLine 3 make (7 + 2) / 3 = 3 lines.
    const int length = perLine > 0 ? std::min(perLine, count) : count, lines = (count + length - 1) / length;
    const bool rows = arrange == Arrange::Rows;
    const vec2 cells = rows ? vec2(length, lines) : vec2(lines, length);
    const int corner = static_cast<int>(pivot);
    const vec2 before =
        (cells - 1.f) * vec2(corner % 3, corner / 3) * 0.5f;  // cells left of and above the grid's place
    // In 3 by 3 cells, pivot 4 gives before = (1, 1), so child 6, at (0, 2), goes to (-1, 1) cells
    // from the grid's place. Rows run down, hence the turned sign of y.
    for (int i = 0; i < count; ++i) {
        const vec2 at = rows ? vec2(i % length, i / length) : vec2(i / length, i % length);
        const vec2 place = (at - before) * cell;
        shown[i]->SetLocalPosition({place.x, 0 - place.y, shown[i]->LocalPosition().z});
    }
}

// ScrollView

void ScrollView::Describe(ClassInfo& as) {
    as.Field("movement", &ScrollView::movement).Field("size", &ScrollView::SetSize).Field("bar", &ScrollView::_bar);
    as.Element("scroll", {"Panel", "BoxCollider"});
}

void ScrollView::SetSize(vec2 size) {
    if (auto* panel = Host().Get<Panel>()) panel->clipSize = size;
}

void ScrollView::OnCreate() {
    if (auto* panel = Host().Get<Panel>()) panel->clips = true;
    // Moves nothing, but fits the collider to the clip window.
    MoveTo(Moved());
}

vec2 ScrollView::Moved() const {
    const auto* panel = Host().Get<Panel>();
    return panel ? -panel->clipOffset : vec2(0);
}

void ScrollView::MoveTo(vec2 moved) {
    auto* panel = Host().Get<Panel>();
    if (!panel) return;
    // Moved reads clipOffset, so the object has to move before that is written. With an unscaled
    // object both changes cancel out: the window stays put while the content passes under it.
    Host().SetLocalPosition(Host().LocalPosition() + vec3(moved - Moved(), 0));
    panel->clipOffset = -moved;
    if (auto* collider = Host().Get<engine::BoxCollider>()) {  // gaps between the cells can be dragged too
        collider->center = vec3(panel->clipCenter - moved, 0);
        collider->size = vec3(panel->clipSize, 0);
    }
}

// In the panel's own coordinates, so scrolling doesn't change the result. The view's own widget is
// left out, and objects without a widget are looked through. With nothing found, low stays above
// high and a default Rect comes back.
Rect ScrollView::ContentBounds() const {
    const mat4 toPanel = glm::inverse(Host().ToWorld());
    vec2 low(1e9f), high(-1e9f);
    // A widget stands for all that is on it.
    const auto measure = [&](const auto& self, const Object& node) -> void {
        if (!node.Active()) return;
        const auto* widget = &node != &Host() ? node.Get<Widget>() : nullptr;
        if (!widget) {
            for (const auto& child : node.Children()) self(self, *child);
            return;
        }
        const Rect rect = Placed(widget->LocalRect(), toPanel * node.ToWorld());
        low = glm::min(low, vec2(rect.x, rect.y));
        high = glm::max(high, vec2(rect.x + rect.width, rect.y + rect.height));
    };
    measure(measure, Host());
    return low.x > high.x ? Rect() : Rect{low.x, low.y, high.x - low.x, high.y - low.y};
}

ScrollView::Range ScrollView::GetRange() const {
    const vec2 moved = Moved();
    const auto* panel = Host().Get<Panel>();
    const Rect content = ContentBounds();
    Range range{moved, moved};
    if (!panel || content.height <= 0) return range;
    const vec2 low = panel->clipCenter - panel->clipSize * 0.5f, high = low + panel->clipSize;
    // The gap that the author left before the content is kept behind it too.
    if (movement != Movement::Horizontal) {
        // A window from -100 to 100 and content from -210 to 90 leave a gap of 10: the range goes
        // from 0 to -100 + 210 + 10 = 120. Content that begins above the window makes the start
        // negative; content that fits makes the end equal to the start.
        const float gap = high.y - (content.y + content.height);
        range.start.y = std::min(gap, 0.f);
        range.end.y = std::max(range.start.y, low.y - content.y + std::max(gap, 0.f));
    }
    if (movement != Movement::Vertical) {
        // Sideways the content moves left, so the end lies below the start; whoever clamps has to
        // sort the two first.
        const float gap = content.x - low.x;
        range.start.x = std::max(-gap, 0.f);
        range.end.x = std::min(range.start.x, high.x - (content.x + content.width) - std::max(gap, 0.f));
    }
    return range;
}

void ScrollView::ResetPosition() { SetProgress(vec2(0)); }

void ScrollView::SetProgress(vec2 progress) {
    const Range range = GetRange();
    _speed = vec2(0);
    MoveTo(glm::mix(range.start, range.end, progress));
    ShowBar();
}

void ScrollView::MoveBy(vec2 offset) {
    const Range range = GetRange();
    _speed = vec2(0);
    MoveTo(glm::clamp(Moved() + offset, glm::min(range.start, range.end), glm::max(range.start, range.end)));
    ShowBar();
}

vec2 ScrollView::Progress() const {
    const Range range = GetRange();
    const vec2 way = range.end - range.start, gone = Moved() - range.start;
    const auto part = [](float gone, float way) { return way != 0 ? glm::clamp(gone / way, 0.f, 1.f) : 0; };
    return {part(gone.x, way.x), part(gone.y, way.y)};
}

vec2 ScrollView::VisiblePart() const {
    const auto* panel = Host().Get<Panel>();
    if (!panel || panel->clipSize.x <= 0 || panel->clipSize.y <= 0) return vec2(1);
    const Range range = GetRange();
    // A window of 200 with 120 to go shows 200 / 320 = 0.625 of the way.
    return panel->clipSize / (panel->clipSize + glm::abs(range.end - range.start));
}

// An axis counts only if it can move, the finger has passed TapReach, and it is the main direction
// or movement is Free: a vertical list doesn't want a mostly sideways drag.
bool ScrollView::WantsDrag(vec2 way) const {
    const Range range = GetRange();
    const vec2 far = glm::abs(way);
    const bool across =
        range.start.x != range.end.x && far.x > TapReach && (far.x >= far.y || movement == Movement::Free);
    const bool along =
        range.start.y != range.end.y && far.y > TapReach && (far.y >= far.x || movement == Movement::Free);
    return across || along;
}

void ScrollView::OnDragStart() {
    _dragged = true;
    _speed = vec2(0);
}

void ScrollView::OnDrag(vec2 move) {
    const Range range = GetRange();
    const vec2 low = glm::min(range.start, range.end), high = glm::max(range.start, range.end);
    vec2 moved = Moved();
    for (int axis = 0; axis < 2; ++axis) {
        if (low[axis] == high[axis]) move[axis] = 0;
        const float next = moved[axis] + move[axis];
        // Moves that end outside and lead further out count half, those that lead back count in
        // full: at 110 of 120, a move of 20 ends at 120.
        const bool beyond = (next < low[axis] && move[axis] < 0) || (next > high[axis] && move[axis] > 0);
        moved[axis] += beyond ? move[axis] / 2 : move[axis];
    }
    const float seconds = std::max(engine::Clock::Current().RealDelta(), 0.001f);
    _speed = glm::mix(_speed, move / seconds, 0.5f);
    MoveTo(moved);
}

void ScrollView::OnDragEnd() { _dragged = false; }

bool ScrollView::OnScroll(float wheel) {
    const Range range = GetRange();
    if (range.start == range.end) return false;
    constexpr float step = 80;
    // Either way a positive wheel leads back to the start, since sideways the end is the smaller
    // number. With both axes open, the wheel moves the vertical one.
    MoveBy(range.start.y != range.end.y ? vec2(0, -wheel * step) : vec2(wheel * step, 0));
    return true;
}

void ScrollView::OnFrame() {
    const float seconds = engine::Clock::Current().RealDelta();
    if (_dragged) {
        _speed *= std::exp(-8 * seconds);  // a finger that rests before it lets go throws nothing
    } else {
        const Range range = GetRange();
        const vec2 low = glm::min(range.start, range.end), high = glm::max(range.start, range.end);
        vec2 moved = Moved() + _speed * seconds;
        for (int axis = 0; axis < 2; ++axis) {
            const float end = glm::clamp(moved[axis], low[axis], high[axis]);
            if (moved[axis] != end) {
                // The way beyond the end shrinks by the same share per second at any frame rate:
                // 40 beyond becomes about 32 after 1/60 s, and under half a unit it snaps to the
                // end.
                const float beyond = (moved[axis] - end) * std::exp(-14 * seconds);
                moved[axis] = std::abs(beyond) < 0.5f ? end : end + beyond;
                _speed[axis] *= std::exp(-20 * seconds);
            }
            _speed[axis] *= std::exp(-3 * seconds);
            if (std::abs(_speed[axis]) < 8) _speed[axis] = 0;
        }
        MoveTo(moved);
    }
    ShowBar();
    if (_bar) _bar->TellChange();
}

void ScrollView::ShowBar() {
    if (!_bar) return;
    const int axis = movement == Movement::Horizontal ? 0 : 1;
    _bar->Show(*this, Progress()[axis], VisiblePart()[axis]);
}

// DragScroll

void DragScroll::Describe(ClassInfo& as) {
    as.Field("target", &DragScroll::target);
    as.Inline("dragscroll");
}

void DragScroll::OnDragStart() {
    if (target) target->OnDragStart();
}
void DragScroll::OnDrag(vec2 move) {
    if (target) target->OnDrag(move);
}
// Without the end passed on, the target would stay _dragged and neither glide nor spring back.
void DragScroll::OnDragEnd() {
    if (target) target->OnDragEnd();
}

// ScrollBar

void ScrollBar::Describe(ClassInfo& as) {
    as.Field("horizontal", &ScrollBar::_horizontal).Field("change", &ScrollBar::_change);
    as.Element("scrollbar", {"Panel", "Sprite", "BoxCollider"});
}

// Where the thumb begins, how long it is, and where the finger is: from the start of the bar.
ScrollBar::Measures ScrollBar::Measure() const {
    const auto* own = Host().Get<Widget>();
    if (!own) return {};
    const Rect rect = own->LocalRect();
    Measures m;
    m.length = _horizontal ? rect.width : rect.height;
    m.thumb = std::min(std::max(m.length * _size, 28.f), m.length);  // long enough for a finger
    // The thumb travels over what it leaves free: length 200 and thumb 28 at value 0.5 give 172 *
    // 0.5 = 86.
    m.thumbStart = (m.length - m.thumb) * _value;
    const vec2 finger = Pointer::Current().PlaceOn(Host());
    m.finger = _horizontal ? finger.x - rect.x : rect.y + rect.height - finger.y;
    return m;
}

void ScrollBar::Show(ScrollView& view, float value, float size) {
    if (_view == &view && value == _value && size == _size) return;
    _view = &view;
    _value = value;
    _size = size;
    if (auto* panel = Host().Get<Panel>()) panel->alpha = size < 1 ? 1 : 0;  // nothing to scroll
    auto* thumb = Find<Widget>("Thumb");
    if (const auto* own = Host().Get<Widget>(); own && thumb) {
        const Measures m = Measure();
        const Rect rect = own->LocalRect();
        thumb->SetSize(_horizontal ? vec2(m.thumb, thumb->Height()) : vec2(thumb->Width(), m.thumb));
        const float middle = m.thumbStart + m.thumb / 2;
        vec3 place = thumb->Host().LocalPosition();
        if (_horizontal)
            place.x = rect.x + middle;
        else
            place.y = rect.y + rect.height - middle;
        thumb->Host().SetLocalPosition(place);
    }
}

// Not from Show: a screen that is still being set up may scroll, and has no ears yet.
void ScrollBar::TellChange() {
    const vec2 now(_value, _size);
    // _told is replaced before the report, so a listener that leads back here doesn't set off the
    // same one again.
    if (std::exchange(_told, now) != now) Report(*this, changed, _change, _value, _value);
}

void ScrollBar::OnPress(bool pressed) {
    if (!pressed) return;
    const Measures m = Measure();
    const bool onThumb = m.finger >= m.thumbStart && m.finger <= m.thumbStart + m.thumb;
    // A gripped thumb keeps its place under the finger: a thumb from 30 and a finger at 40 give a
    // grip of 10. Pressed elsewhere, the bar brings the thumb's middle to the finger.
    _grip = onThumb ? m.finger - m.thumbStart : m.thumb / 2;
    FollowPointer();
}

void ScrollBar::OnDrag(vec2) { FollowPointer(); }

void ScrollBar::FollowPointer() {
    const Measures m = Measure();
    // A thumb as long as the bar has no way to go, and the division below would have zero under
    // it.
    if (!_view || m.length <= m.thumb) return;
    vec2 progress = _view->Progress();
    progress[_horizontal ? 0 : 1] = glm::clamp((m.finger - _grip) / (m.length - m.thumb), 0.f, 1.f);
    _view->SetProgress(progress);
}

}  // namespace ui
