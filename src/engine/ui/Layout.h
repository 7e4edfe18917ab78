#pragma once

#include <string>
#include <vector>

#include "engine/base/Handler.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Pointer.h"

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
    Pivot pivot = Pivot::TopLeft;  // where the first cell, or the middle of all, lies

    void AddChild(engine::Object& child);  // at scale 1, and lays out again
    void RemoveChild(engine::Object& child);
    engine::Object* GetChild(int index) const { return Host().Child(index); }
    std::vector<engine::Object*> GetChildList() const;  // the active ones
    void Reposition();
    void RepositionLater() { _later = true; }  // in the next frame

    void OnStart() override { Reposition(); }
    void OnFrame() override;

private:
    bool _later = false;
};

ENUM(Movement, int, Vertical, Horizontal, Free)

// Moves the content of its panel under a finger. Its object moves, and the panel's clip offset the other way.
class ScrollView final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);
    Movement movement = Movement::Vertical;

    void ResetPosition();          // back to the start of the content
    void MoveBy(vec2 offset);      // as far as the content allows
    void Drag(vec2 offset);        // by a finger: gives a little at the ends
    void Release();                // runs on, and springs back
    Rect ContentBounds() const;    // in the panel's units
    vec2 Progress() const;         // 0 at the start, 1 at the end
    vec2 VisiblePart() const;      // 0 to 1 of the content
    void SetProgress(vec2 progress);

    void OnStart() override;
    void OnFrame() override;

private:
    vec2 Excess() const;  // how far it stands beyond an end
    engine::Ref<ScrollBar> _bar;
    vec2 _speed{0};
    vec2 _start{0};
    bool _dragged = false;
};

// Lets a widget drag a scroll view: the one that it lies in, unless it is given another.
class DragScroll final : public engine::Component, public Touchable {
public:
    static void Describe(engine::ClassInfo& as);
    engine::Ref<ScrollView> target;
    void OnDrag(vec2 move) override;
    void OnDragEnd() override;
    void OnScroll(float wheel) override;

private:
    ScrollView* View() const;
};

// Shows how far a scroll view stands, and moves it. Its child "Thumb" is as long as the visible part.
class ScrollBar final : public engine::Component, public Touchable {
public:
    static void Describe(engine::ClassInfo& as);
    engine::Handlers<float> changed;
    float Value() const { return _value; }  // 0 the start, 1 the end
    float Size() const { return _size; }    // of the visible part, 0 to 1
    void Set(float value, float size);      // by its scroll view
    void OnPress(bool pressed) override;
    void OnDrag(vec2 move) override;

private:
    friend class ScrollView;
    void FollowPointer();
    engine::Ref<ScrollView> _view;
    std::string _change;
    float _value = 0, _size = 1;
    bool _horizontal = false;
};

}  // namespace ui
