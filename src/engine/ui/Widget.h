#pragma once

#include <optional>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Math.h"
#include "engine/scene/Component.h"
#include "engine/scene/Object.h"

namespace ui {

class Canvas;
class Panel;

// The point of a widget that lies on its object's place.
ENUM(Pivot, int, TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight)

// Anything with a size that a panel draws: labels, sprites, pictures. Within a panel, widgets of a greater depth lie
// above, and those of one depth in the order of the tree.
class Widget : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    float Width() const { return _size.x; }
    float Height() const { return _size.y; }
    virtual void SetSize(vec2 size);
    void SetWidth(float width) { SetSize({width, _size.y}); }
    void SetHeight(float height) { SetSize({_size.x, height}); }
    Rect LocalRect() const;  // around the object's place, by the pivot

    Pivot GetPivot() const { return _pivot; }
    void SetPivot(Pivot pivot);
    int Depth() const { return _depth; }
    void SetDepth(int depth) { _depth = depth; }

    const Color& GetColor() const { return _color; }
    virtual void SetColor(Color color) { _color = color; }
    float Alpha() const { return _color.a; }
    void SetAlpha(float alpha) { SetColor(_color.WithAlpha(alpha)); }
    Color tint;  // over its own colour: a button darkens all that stands on it, and a fade takes it along

    // An edge that follows one of another rectangle: `relative` of the way across it (0 left or bottom, 1 right or top)
    // plus `absolute` units. The rectangle is that of the anchor target, or else the whole screen. When its size
    // changes, this one changes in the same call.
    enum class Side { Left, Right, Bottom, Top };
    struct Anchor {
        bool used = false;
        float relative = 0, absolute = 0;
        float On(float from, float length) const { return from + length * relative + absolute; }
    };
    void SetAnchor(Side side, float relative, float absolute);
    void UpdateAnchors();

    Panel* GetPanel() const;  // the one that draws it
    bool IsVisible() const;   // running, not fully transparent, and inside its panel's clip area

    void OnEnable() override;

    // Adds what it looks like to the canvas.
    virtual void Paint(Canvas& canvas) = 0;

protected:
    vec2 _size{100, 100};
    Color _color;

private:
    friend class Canvas;
    struct Seen {  // in the last picture, in pixels
        vec2 origin{0}, x{0}, y{0};
    };

    std::optional<Rect> AnchorRect() const;
    void PlaceByAnchors();
    void LeadFollowers();
    void SetLeft(vec2 anchor) { SetAnchor(Side::Left, anchor.x, anchor.y); }
    void SetRight(vec2 anchor) { SetAnchor(Side::Right, anchor.x, anchor.y); }
    void SetBottom(vec2 anchor) { SetAnchor(Side::Bottom, anchor.x, anchor.y); }
    void SetTop(vec2 anchor) { SetAnchor(Side::Top, anchor.x, anchor.y); }

    Pivot _pivot = Pivot::Center;
    int _depth = 0;
    Anchor _anchors[4];
    engine::Ref<engine::Object> _anchorTarget;
    std::vector<engine::Ref<Widget>> _followers;  // whose edges follow this one's
    bool _leading = false;
    Seen _seen;
};

}  // namespace ui
