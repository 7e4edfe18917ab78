#pragma once

#include <string>
#include <vector>

#include "engine/base/Handler.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Widget.h"

namespace ui {

class ScrollBar;

ENUM(Arrange, int, Rows, Columns)

// Lays its children out in cells, in their order; hidden ones take no room. Reposition works at once.
class Grid final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);
    vec2 cell{100, 100};
    int perLine = 0;  // cells of a row, or of a column when it arranges columns; 0: all in one
    Arrange arrange = Arrange::Rows;
    Pivot pivot = Pivot::TopLeft;  // which cell lies on the grid's own place: the first, or the middle of all, …

    void AddChild(engine::Object& child);  // at scale 1, and lays out again
    engine::Object* GetChild(int index) const { return Host().Child(index); }
    std::vector<engine::Object*> GetChildList() const;  // the active ones
    void Reposition();

    void OnStart() override { Reposition(); }
};

ENUM(Movement, int, Vertical, Horizontal, Free)

// Moves the content of its panel under a finger, as far as there is any. Its object moves, and the panel's clip offset
// the other way: code may set both itself, to bring back a place that it has kept.
class ScrollView final : public engine::Component, public Draggable {
public:
    static void Describe(engine::ClassInfo& as);
    Movement movement = Movement::Vertical;
    void SetSize(vec2 size);  // of what is seen

    void ResetPosition();        // back to the start of the content: its top, or its left
    void MoveBy(vec2 offset);    // as far as the content allows
    Rect ContentBounds() const;  // in the panel's units
    vec2 Progress() const;       // 0 at the start, 1 at the end
    vec2 VisiblePart() const;    // 0 to 1 of the content
    void SetProgress(vec2 progress);

    void OnCreate() override;
    void OnStart() override { ShowBar(); }
    void OnFrame() override;
    bool WantsDrag(vec2 way) const override;
    void OnDragStart() override;
    void OnDrag(vec2 move) override;  // beyond the ends it follows with half the way
    void OnDragEnd() override;        // runs on, and springs back
    bool OnScroll(float wheel) override;

private:
    struct Range {
        vec2 start, end;  // how far it is moved when the start or the end of the content is in sight
    };
    Range GetRange() const;
    vec2 Moved() const;
    void MoveTo(vec2 moved);
    void ShowBar();

    engine::Ref<ScrollBar> _bar;
    vec2 _speed{0};  // of the content, in units a second
    bool _dragged = false;
};

// Lets something outside a scroll view drag it: the view that it is given. What lies in a view needs none.
class DragScroll final : public engine::Component, public Draggable {
public:
    static void Describe(engine::ClassInfo& as);
    engine::Ref<ScrollView> target;
    bool WantsDrag(vec2 way) const override { return target && target->WantsDrag(way); }
    void OnDragStart() override;
    void OnDrag(vec2 move) override;
    void OnDragEnd() override;
    bool OnScroll(float wheel) override { return target && target->OnScroll(wheel); }
};

// Shows how far a scroll view stands, and moves it. Its child "Thumb" is as long as the visible part.
class ScrollBar final : public engine::Component, public Touchable, public Draggable {
public:
    static void Describe(engine::ClassInfo& as);
    engine::Handlers<float> changed;        // by the finger or by code; heard in the next per-frame hooks
    float Value() const { return _value; }  // 0 the start, 1 the end
    float Size() const { return _size; }    // of the visible part, 0 to 1
    void OnPress(bool pressed) override;
    bool WantsDrag(vec2) const override { return true; }
    void OnDrag(vec2 move) override;

private:
    friend class ScrollView;
    struct Measures {
        float length = 0, thumb = 0, thumbStart = 0, finger = 0;
    };
    Measures Measure() const;
    void Show(ScrollView& view, float value, float size);
    void TellChange();
    void FollowPointer();
    engine::Ref<ScrollView> _view;
    std::string _change;
    float _value = 0, _size = 1;
    vec2 _told{-1};   // value and size
    float _grip = 0;  // where on the thumb the finger holds it
    bool _horizontal = false;
};

}  // namespace ui
