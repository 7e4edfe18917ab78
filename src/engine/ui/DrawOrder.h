#pragma once

#include <vector>

#include "engine/draw/Particles.h"
#include "engine/scene/Collider.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

namespace ui {

// What panels and figures show, and what can be touched there, from the back to the front. It is worked out anew only
// when the scene's tree, or a depth, has changed.
class DrawOrder {
public:
    static DrawOrder& Current();

    struct Item {
        Widget* widget = nullptr;                // either this
        engine::Particles* particles = nullptr;  // or that
        int depth = 0, place = 0;                // place: in the tree
    };
    struct Spot {
        engine::BoxCollider* collider;
        int depth;  // of the widget beside it, or else of the lowest one below it
    };
    struct Sheet {
        Panel* panel;
        Panel* around;  // the panel that this one lies in; may be none
        Root* root;     // may be none
        int sortingOrder, depth;
        int first = 0, count = 0;  // of the items
        int firstSpot = 0, spotCount = 0;
    };

    void Update();
    const std::vector<Sheet>& Sheets() const { return _sheets; }
    const std::vector<Item>& Items() const { return _items; }
    const std::vector<Spot>& Spots() const { return _spots; }

private:
    bool Holds() const;
    void Collect(const engine::Object& node, const Panel* of, int depth);

    std::vector<Sheet> _sheets;
    std::vector<Item> _items;
    std::vector<Spot> _spots;
    unsigned _treeVersion = 0;
    bool _known = false;
};

// Whether a stands before b in the tree: what comes later is drawn above.
bool StandsBefore(const engine::Object& a, const engine::Object& b);

}  // namespace ui
