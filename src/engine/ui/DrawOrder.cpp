/*
 * Flattens the scene's panels into three lists, from back to front. Update sorts the panels into
 * sheets, then Collect walks the tree below each one and appends its widgets, particles and
 * colliders, so that a sheet owns one unbroken range of items and one of spots. Each range is
 * sorted by depth once its sheet is collected. The result is kept until the tree's version or a
 * stored depth differs.
 */
#include "engine/ui/DrawOrder.h"

#include <algorithm>
#include <climits>
#include <tuple>

#include "engine/Runtime.h"
#include "engine/scene/Scene.h"

namespace ui {

using engine::Object;

bool StandsBefore(const Object& a, const Object& b) {
    // An object doesn't stand before itself: std::sort needs a strict order.
    if (&a == &b) return false;
    if (b.IsInside(a)) return true;
    if (a.IsInside(b)) return false;
    // The two branches part below the nearest common ancestor.
    const Object *left = &a, *right = &b;
    while (left->Parent() && !b.IsInside(*left->Parent())) left = left->Parent();
    while (right->Parent() != left->Parent()) right = right->Parent();
    // Both now hang on the same parent, or are both roots, so whichever comes first in this list
    // decides.
    const auto& siblings = left->Parent() ? left->Parent()->Children() : engine::Scene::Current().Roots();
    for (const auto& sibling : siblings)
        if (sibling.get() == left || sibling.get() == right) return sibling.get() == left;
    return false;
}

DrawOrder& DrawOrder::Current() { return engine::Runtime::Current().Single<DrawOrder>(); }

void DrawOrder::Update() {
    const unsigned version = engine::Scene::Current().TreeVersion();
    // The version is compared first, because Holds follows stored pointers that a changed tree may
    // have left behind.
    if (_known && version == _treeVersion && Holds()) return;
    _known = true;
    _treeVersion = version;
    _sheets.clear();
    _items.clear();
    _spots.clear();
    for (Panel* panel : Panel::All()) {
        if (panel->Destroyed()) continue;  // it has its last hooks before it, but is gone for a finger
        _sheets.push_back(
            {panel, panel->Around(), panel->Host().GetInParents<Root>(), panel->SortingOrder(), panel->Depth()});
    }
    std::sort(_sheets.begin(), _sheets.end(), [](const Sheet& a, const Sheet& b) {
        if (a.sortingOrder != b.sortingOrder) return a.sortingOrder < b.sortingOrder;
        if (a.depth != b.depth) return a.depth < b.depth;
        return StandsBefore(a.panel->Host(), b.panel->Host());
    });
    for (Sheet& sheet : _sheets) {
        sheet.first = static_cast<int>(_items.size());
        sheet.firstSpot = static_cast<int>(_spots.size());
        // INT_MAX is the depth of particles with no widget above them, which puts them on top of
        // the sheet.
        Collect(sheet.panel->Host(), sheet.panel, INT_MAX);
        sheet.count = static_cast<int>(_items.size()) - sheet.first;
        // The range is still the tail of the list, so earlier sheets stay as they are. Place
        // settles equal depths: depths 2, 1, 1 at places 0, 1, 2 are drawn in the order 1, 2, 0.
        std::sort(_items.begin() + sheet.first, _items.end(),
                  [](const Item& a, const Item& b) { return std::tie(a.depth, a.place) < std::tie(b.depth, b.place); });
        sheet.spotCount = static_cast<int>(_spots.size()) - sheet.firstSpot;
        // Spots carry no place, so a stable sort must keep the tree's order among equal depths.
        std::stable_sort(_spots.begin() + sheet.firstSpot, _spots.end(),
                         [](const Spot& a, const Spot& b) { return a.depth < b.depth; });
    }
}

bool DrawOrder::Holds() const {
    for (const Sheet& sheet : _sheets)
        if (sheet.sortingOrder != sheet.panel->SortingOrder() || sheet.depth != sheet.panel->Depth()) return false;
    for (const Item& item : _items)
        if (item.widget && item.widget->Depth() != item.depth) return false;
    return true;
}

// Particles have no depth of their own: they lie on the widget that they hang on, or else above the whole panel.
void DrawOrder::Collect(const Object& node, const Panel* of, int depth) {
    if (const Panel* panel = node.Get<Panel>(); panel && panel != of) return;  // a sheet of its own
    const std::size_t firstItem = _items.size(), firstSpot = _spots.size();
    for (const auto& component : node.Components()) {
        if (!component->Running()) continue;
        const int place = static_cast<int>(_items.size());
        if (auto* widget = dynamic_cast<Widget*>(component.get())) {
            // Passes on to later components and to the children. Particles listed before the
            // widget on the same object still get the depth from above.
            depth = widget->Depth();
            _items.push_back({widget, nullptr, depth, place});
        } else if (auto* particles = dynamic_cast<engine::Particles*>(component.get())) {
            _items.push_back({nullptr, particles, depth, place});
        } else if (auto* collider = dynamic_cast<engine::BoxCollider*>(component.get())) {
            _spots.push_back({collider, 0});
        }
    }
    // The children append their own spots and set their depths themselves, so this object's end
    // here.
    const std::size_t endSpot = _spots.size();
    for (const auto& child : node.Children())
        if (child->Active()) Collect(*child, of, depth);

    // Runs after the children, whose items it searches, and before Update sorts them, while this
    // branch is still the tail of the list. Without a widget beside it, a collider above widgets
    // of depth 5 and 3 gets 3; above nothing it gets 0.
    for (std::size_t spot = firstSpot; spot < endSpot; ++spot) {
        const auto* beside = node.Get<Widget>();
        const auto lowest = std::min_element(_items.begin() + static_cast<std::ptrdiff_t>(firstItem), _items.end(),
                                             [](const Item& a, const Item& b) { return a.depth < b.depth; });
        _spots[spot].depth = beside ? beside->Depth() : lowest != _items.end() ? lowest->depth : 0;
    }
}

}  // namespace ui
