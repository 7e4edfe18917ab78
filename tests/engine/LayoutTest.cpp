/*
 * Checks where a grid places its children and how a scroll view moves by code, finger, wheel and
 * bar. Screens are built from short markup texts, then driven by gestures and frames, and the
 * results are read from local positions. Scrolling raises the view's object and lowers its clip
 * area by the same amount, so the window stays where it is while the content passes through it.
 * The scrolling tests share one list of ten rows.
 */
#include "engine/ui/Layout.h"

#include "engine/Input.h"
#include "engine/ui/Button.h"
#include "support/UiWorld.h"

namespace layout_test {

using engine::Object;
using ui::Grid;
using ui::ScrollView;

class Layouts : public UiWorld {
protected:
    static std::string Places(const Grid& grid) {
        std::string places;
        for (const Object* child : grid.GetChildList()) {
            const vec3 at = child->LocalPosition();
            places += child->Name() + engine::NumberText(at.x) + "," + engine::NumberText(at.y) + " ";
        }
        return places;
    }
};

TEST_F(Layouts, AGridPlacesWhatIsShown) {
    Object& shown = Show(R"(
        <grid cell="10 20" perLine="2"><object name="A"/><object name="B" active="false"/><object name="C"/><object name="D"/></grid>)");
    Grid& grid = *shown.Get<Grid>();
    // With two cells of 10 x 20 to a line, the hidden B takes no cell, so C stands beside A and D
    // begins the second line at -20.
    EXPECT_EQ(Places(grid), "A0,0 C10,0 D0,-20 ");

    Object& cell = Make("E");
    cell.SetLocalScale(3);
    grid.AddChild(cell);
    EXPECT_EQ(Places(grid), "A0,0 C10,0 D0,-20 E10,-20 ");
    // Taking the cell in also sets its scale back from 3 to 1.
    EXPECT_EQ(cell.LocalScale(), vec3(1));

    shown.Find("A")->Destroy();
    grid.Reposition();
    EXPECT_EQ(Places(grid), "C0,0 D10,0 E0,-20 ") << "in the same call";
    cell.Destroy();
    shown.Find("B")->SetActive(true);

    grid.arrange = ui::Arrange::Columns;
    grid.pivot = ui::Pivot::Center;
    grid.Reposition();
    EXPECT_EQ(Places(grid), "B-5,10 C-5,-10 D5,10 ");
}

class Scrolling : public Layouts {
protected:
    // Ten rows of 100 units in a window of 400 x 300; the first one lies 10 units below the upper edge.
    Scrolling() {
        std::string rows;
        for (int i = 0; i < 10; ++i) rows += "<button name=\"Row" + std::to_string(i) + "\" size=\"300 100\"/>";
        list = &Show(R"(
            <panel><scroll name="View" size="400 300" bar="../Bar"><grid at="0 90" cell="300 100" perLine="1">)" +
                     rows + R"(</grid></scroll>
              <scrollbar name="Bar" at="300 0" size="10 300"><sprite name="Thumb" size="10 10"/></scrollbar></panel>)");
        view = list->Find("View")->Get<ScrollView>();
        // The panel that clips sits on the same object as the scroll view.
        panel = view->Host().Get<ui::Panel>();
    }
    // Grows as the content moves up, that is, towards the last row.
    float Moved() const { return view->Host().LocalPosition().y; }

    Object* list;
    ScrollView* view;
    ui::Panel* panel;
};
// 1000 units of rows and two gaps of 10 make 1020, of which 300 are in sight: 720.
constexpr float Most = 1000 - 300 + 20;  // the gap of 10 units is kept at both ends

TEST_F(Scrolling, MovesTheObjectAndTheClipAreaAgainstEachOther) {
    // The sideways 50 is ignored; only the upward 100 counts.
    view->MoveBy({50, 100});
    EXPECT_EQ(view->Host().LocalPosition(), vec3(0, 100, 0));
    EXPECT_EQ(panel->clipOffset, vec2(0, -100));
    view->MoveBy({0, 5000});
    EXPECT_EQ(Moved(), Most);
    EXPECT_EQ(view->Progress().y, 1);
    view->ResetPosition();
    EXPECT_EQ(Moved(), 0);
    EXPECT_EQ(panel->clipOffset, vec2(0));

    // A place that code has kept and brings back.
    view->Host().SetLocalPosition({0, 200, 0});
    panel->clipOffset = {0, -200};
    // The view has to accept the place set from outside and go on from there, so 10 more make 210.
    Pass(0.1f);
    EXPECT_EQ(Moved(), 200);
    view->MoveBy({0, 10});
    EXPECT_EQ(Moved(), 210);
}

TEST_F(Scrolling, IsDraggedByItsButtonsAndRunsOn) {
    int clicks = 0;
    engine::Scene::Current().Find("Row1")->Get<ui::Button>()->clicked.Add([&] { ++clicks; });
    // The drag starts on a button, which must leave the movement to the view and not count it as a
    // click.
    Drag("Row1", {0, 100}, 0.1f);
    EXPECT_EQ(clicks, 0);
    const float there = Moved();
    EXPECT_NEAR(there, 100, 25);
    Pass(0.2f);
    EXPECT_GT(Moved(), there + 20) << "it was thrown";
    Pass(3);
    // After three seconds the throw has died down, so two readings 0.1 s apart must be equal.
    const float rest = Moved();
    Pass(0.1f);
    EXPECT_EQ(Moved(), rest);
}

TEST_F(Scrolling, SpringsBackFromItsEnds) {
    Finger::Down(Finger::MiddleOf(*engine::Scene::Current().Find("Row1")));
    // The finger pulls about 100 units down although the list is already at its start. At half the
    // way it ends near -50, within the bounds below.
    for (int i = 1; i <= 10; ++i) Finger::MoveTo({640, 360 - 10.f * static_cast<float>(i)});
    EXPECT_LT(Moved(), -20);
    EXPECT_GT(Moved(), -60) << "it follows half the way";
    Finger::Up();
    Pass(1);
    EXPECT_EQ(Moved(), 0);
}

TEST_F(Scrolling, ItsBarShowsAndMovesIt) {
    auto& bar = *list->Find("Bar")->Get<ui::ScrollBar>();
    const Object& thumb = *list->Find("Bar/Thumb");
    // The visible share: 300 of 1020 units, about 0.29, which makes a thumb of about 88 units on a
    // bar of 300.
    EXPECT_NEAR(bar.Size(), 300.f / 1020, 1e-4f);
    const float length = thumb.Get<ui::Widget>()->Height();
    EXPECT_NEAR(length, 300 * bar.Size(), 0.1f);
    // The bar's upper end is at 150, so at the start the thumb's middle lies half its length below
    // that.
    EXPECT_NEAR(thumb.LocalPosition().y, 150 - length / 2, 0.1f);

    float told = -1;
    // -1 is outside the range of the bar's values and stands for not having been told yet.
    bar.changed.Add([&](float value) { told = value; });
    view->MoveBy({0, Most / 2});
    EXPECT_EQ(told, -1) << "a screen may scroll while it is set up";
    runtime.Frame(0.02f);
    EXPECT_NEAR(told, 0.5f, 1e-4f);
    EXPECT_NEAR(thumb.LocalPosition().y, 0, 0.1f);
    // From the middle the thumb has about 106 units to go, so a drag of 300 takes it to the end.
    Drag("Bar", {0, -300});  // by the thumb, which is in the middle
    EXPECT_NEAR(Moved(), Most, 0.01f);

    // Three rows of 100 and the two gaps make 320 units, so in a window of 300 the view can be
    // moved by 20 at most.
    for (int i = 3; i < 10; ++i) engine::Scene::Current().Find("Row" + std::to_string(i))->Destroy();
    Pass(1);
    EXPECT_EQ(Moved(), 20) << "less content: it comes back into sight";
}

TEST_F(Scrolling, TurnsWithTheWheelAndLeavesSidewaysDragsToOthers) {
    engine::Input& input = engine::Input::Current();
    input.Point({640, 360});
    input.Roll(-1);
    Pass(0.02f);
    EXPECT_GT(Moved(), 40);
    const float there = Moved();
    // Mostly sideways, so not even its 20 units upwards may move the view.
    Drag("Row1", {150, 20});
    EXPECT_EQ(Moved(), there);
}

}  // namespace layout_test
