/*
 * Feeds mouse, wheel and finger input into small screens built from markup and checks which object
 * Pointer picks and which callbacks follow. The test components append a line per callback to one
 * shared list, which Told() hands over and empties, so each check sees just what came since the
 * last. Pointer looks at the input when a frame runs, so tests that set the input by hand must run
 * a frame before they check.
 */
#include "engine/ui/Pointer.h"

#include "engine/Input.h"
#include "engine/scene/Collider.h"
#include "engine/ui/Button.h"
#include "support/UiWorld.h"

namespace pointer_test {

using engine::Object;
using ui::Pointer;

// One list for all components, so that the order between different objects can be checked too. It
// outlives a single test, hence the clearing in the fixture's constructor.
std::vector<std::string> told;

// Writes down what its object feels.
class Skin : public engine::Component, public ui::Touchable {
public:
    // Gives the component its tag in the markup, and makes holds settable there, as in
    // holds="true".
    static void Describe(engine::ClassInfo& as) { as.Inline("skin").Field("holds", &Skin::holds); }
    void OnPress(bool pressed) override { Tell(pressed ? "press" : "release"); }
    void OnClick() override { Tell("click"); }
    // The answer decides how the touch ends: true takes the long press and no click follows, false
    // leaves it a slow tap that still clicks.
    bool OnLongPress() override {
        if (holds) Tell("hold");
        return holds;
    }
    void OnHover(bool over) override { Tell(over ? "over" : "out"); }
    bool holds = false;

private:
    void Tell(const char* what) { told.push_back(Host().Name() + " " + what); }
};
const engine::Registered<Skin> skin{"TestSkin"};

// Takes drags and the wheel. Moves are only summed up in way and not written down, so the expected
// lines don't depend on how many steps a drag is split into.
class Sledge : public engine::Component, public ui::Draggable {
public:
    static void Describe(engine::ClassInfo& as) { as.Inline("sledge"); }
    void OnDragStart() override { told.push_back(Host().Name() + " start"); }
    void OnDrag(vec2 move) override { way += move; }
    void OnDragEnd() override { told.push_back(Host().Name() + " end"); }
    // True means that the wheel has been used up; nothing else may then zoom with it.
    bool OnScroll(float wheel) override {
        way.y += wheel;
        return true;
    }
    vec2 way{0};
};
const engine::Registered<Sledge> sledge{"TestSledge"};

class Touches : public UiWorld {
protected:
    using Lines = std::vector<std::string>;
    Touches() { told.clear(); }
    Lines Told() { return std::exchange(told, {}); }
    // The frame makes Pointer look again at the new place. Lines written by hovering on the way
    // are dropped, so that they don't turn up in a later check.
    std::string HitAt(vec2 place) {  // in UI units from the middle of the screen
        engine::Input::Current().Point(vec2(640, 360) + place);
        runtime.Frame(0.02f);
        Told();
        const Object* hit = Pointer::Current().HitObject();
        return hit ? hit->Name() : "";
    }
};

// The order of the panel decides first, then the depth of the widget, then the later place in the
// markup. At 0 all four sprites overlap: High wins by its order, B and D share depth 2, and D
// comes later. D reaches 30 units from the middle, B and C reach 40, A reaches 50, so 35 finds B
// and 45 only A. Cell has no widget itself and takes depth 5 from its child, which beats the 3 of
// Ground.
TEST_F(Touches, TheUpperColliderIsHit) {
    const Object& shown = Show(R"(
        <object>
          <panel name="Low"  depth="9"><sprite name="A" size="100 100" depth="50"><collider/></sprite></panel>
          <panel name="High" depth="1" order="1">
            <sprite name="B" size="80 80" depth="2" alpha="0"><collider/></sprite>
            <sprite name="C" size="80 80" depth="1"><collider/></sprite>
            <sprite name="D" size="60 60" depth="2"><collider/></sprite>
            <object name="Cell" at="200 0"><collider size="100 100 0"/><sprite size="100 100" depth="5"/></object>
            <sprite name="Ground" at="200 0" size="120 120" depth="3"><collider/></sprite>
          </panel>
        </object>)");
    EXPECT_EQ(HitAt({0, 0}), "D") << "of one depth the later one lies above";
    EXPECT_EQ(HitAt({35, 0}), "B") << "a clear widget catches touches too";
    EXPECT_EQ(HitAt({45, 0}), "A") << "the sorting order counts before the depth";
    EXPECT_EQ(HitAt({200, 0}), "Cell") << "without a widget of its own it lies where its lowest one does";
    EXPECT_EQ(HitAt({0, 300}), "UI Root") << "over nothing";

    // A disabled collider and an inactive object are both passed over, which leaves C on top
    // although its depth is the lowest in High.
    shown.Find("High/D")->Get<engine::BoxCollider>()->SetEnabled(false);
    shown.Find("High/B")->SetActive(false);
    EXPECT_EQ(HitAt({0, 0}), "C");
}

// The inner panel with List names neither depth nor order and still lies above Ground. The other
// one is marked as behind, so its depth of 2 doesn't lift it over Ground: Dim is hit only at y =
// 100, beyond the 50 units that Ground reaches.
TEST_F(Touches, APanelLiesAboveTheOneThatHoldsItUnlessItSaysOtherwise) {
    Show(R"(
        <panel depth="7" order="3">
          <sprite name="Ground" size="400 100"><collider/></sprite>
          <panel><sprite name="List" at="-100 0"><collider/></sprite></panel>
          <panel depth="2" behind="true"><sprite name="Dim" at="100 0" size="100 300"><collider/></sprite></panel>
        </panel>)");
    EXPECT_EQ(HitAt({-100, 0}), "List");
    EXPECT_EQ(HitAt({100, 0}), "Ground");
    EXPECT_EQ(HitAt({100, 100}), "Dim");
}

// The area reaches 50 units from the middle, so y = 40 lies inside and y = 60 outside, though both
// sprites reach 200. Inner shows that the area also binds a panel within the panel.
TEST_F(Touches, NothingOutsideAClipAreaIsHit) {
    Show(R"(
        <panel clips="true" clipSize="100 100">
          <sprite name="Long" size="100 400"><collider/></sprite>
          <panel><sprite name="Inner" at="30 0" size="20 400"><collider/></sprite></panel>
        </panel>)");
    EXPECT_EQ(HitAt({0, 40}), "Long");
    EXPECT_EQ(HitAt({0, 60}), "UI Root");
    EXPECT_EQ(HitAt({30, 40}), "Inner");
    EXPECT_EQ(HitAt({30, 60}), "UI Root");
}

TEST_F(Touches, ATapALongPressAndASlideOff) {
    Show(R"(<panel><sprite name="A"><collider/><skin/></sprite>
                   <sprite name="B" at="200 0"><collider/><skin holds="true"/></sprite></panel>)");
    Tap("A");
    EXPECT_EQ(Told(), (Lines{"A press", "A release", "A click"}));
    Hold("A", 1);
    EXPECT_EQ(Told(), (Lines{"A press", "A release", "A click"})) << "a slow tap, where a long press means nothing";
    Hold("B", 1);
    EXPECT_EQ(Told(), (Lines{"B press", "B hold", "B release"}));
    // B lies 200 to the right, so the finger goes up over it. A gets its release but no click, and
    // B hears nothing. LastHitObject stays with the object that was pressed, while HitObject
    // follows the finger.
    Drag("A", {200, 0});
    EXPECT_EQ(Told(), (Lines{"A press", "A release"})) << "let go over another object";
    EXPECT_EQ(Pointer::Current().LastHitObject()->Name(), "A");
    EXPECT_EQ(Pointer::Current().HitObject()->Name(), "B");
}

// Item can't be dragged, so the search goes up through its parents and stops at Page; the sledge
// of the panel further up gets nothing. The release comes before the start, because the press is
// called off once the move counts as a drag.
TEST_F(Touches, ADragGoesToTheNearestThatWantsIt) {
    const Object& shown = Show(R"(
        <panel><sledge/><sprite name="Page"><collider/><sledge/><sprite name="Item" size="50 50"><collider/><skin/></sprite></sprite></panel>)");
    Drag("Item", {100, 20});
    EXPECT_EQ(Told(), (Lines{"Item press", "Item release", "Page start", "Page end"})) << "and no click";
    const vec2 way = shown.Find("Page")->Get<Sledge>()->way;
    // Less than the full 100 is asked for, which leaves room for the stretch the finger covers
    // before it counts as a drag.
    EXPECT_GT(way.x, 80);
    EXPECT_EQ(shown.Get<Sledge>()->way, vec2(0));

    // Five units are too few for a drag, so the press goes on and ends in a click.
    Drag("Item", {5, 0});
    EXPECT_EQ(Told(), (Lines{"Item press", "Item release", "Item click"})) << "no finger stands quite still";
}

TEST_F(Touches, TheWheelBelongsToTheListUnderIt) {
    const Object& shown = Show(R"(
        <panel><sprite name="List"><collider/><sledge/></sprite> <sprite name="Page" at="200 0"><collider/></sprite></panel>)");
    engine::Input& input = engine::Input::Current();
    float zoomed = 0;
    input.AddPinch([&](float change) { zoomed += change; });
    input.Point({640, 360});
    input.Roll(1);
    runtime.Frame(0.02f);
    EXPECT_EQ(shown.Find("List")->Get<Sledge>()->way.y, 1);
    EXPECT_EQ(zoomed, 0);
    // The first place is on Page, which has a collider but nothing that scrolls, and the second is
    // over no widget. The check at the top of each pass judges the roll before it, so only the
    // last roll may zoom, by 0.1.
    for (const vec2 place : {vec2(840, 360), vec2(10, 10)}) {
        EXPECT_EQ(zoomed, 0) << "what lies behind a screen stays as it is";
        input.Point(place);
        input.Roll(1);
        runtime.Frame(0.02f);
    }
    EXPECT_FLOAT_EQ(zoomed, 0.1f);
}

TEST_F(Touches, TwoFingersOnAScreenZoomNothingBehindIt) {
    Show(R"(<panel><sprite name="Page"><collider/></sprite></panel>)");
    engine::Input& input = engine::Input::Current();
    float zoomed = 0;
    input.AddPinch([&](float change) { zoomed += change; });
    // At 640 the fingers stand on Page, at 100 beside it. The check at the top of the second pass
    // proves that the pair on Page zoomed nothing. Beside it the distance doubles from 20 to 40,
    // which adds up to a change of 1.
    for (const float x : {640.f, 100.f}) {
        EXPECT_EQ(zoomed, 0);
        for (const float apart : {20.f, 40.f}) {
            input.Touch(1, {x, 360}, true);
            input.Touch(2, {x + apart, 360}, true);
            for (int frames = 0; frames < 3; ++frames) runtime.Frame(0.02f);
        }
        // Both fingers are lifted, with frames to notice it, so that the pair at the next place
        // begins anew.
        for (const int finger : {1, 2}) input.Touch(finger, {x, 360}, false);
        for (int frames = 0; frames < 3; ++frames) runtime.Frame(0.02f);
    }
    EXPECT_FLOAT_EQ(zoomed, 1);
}

// When a click closes something, a quick further tap at that place must not click what has come to
// light beneath. The exceptions follow one by one: the same button, a drag, another place and a
// later time.
TEST_F(Touches, TheSecondTapOfADoubleTapAnswersNothingNew) {
    const Object& shown = Show(R"(<panel>
        <sprite name="List" size="400 400"><collider/><skin/><sledge/></sprite>
        <button name="Close" size="80 80" depth="1"/></panel>)");
    auto& close = shown.Part<ui::Button>("Close");
    int clicks = 0;
    // The first click leaves the button open and the second hides it, since 2 < 2 is false. Any
    // later click hides it at once.
    close.clicked.Add([&](ui::Button&) { close.Host().SetActive(++clicks < 2); });
    const auto tap = [](vec2 place, vec2 way = vec2(0)) {
        Finger::Down(place);
        if (way != vec2(0)) Finger::MoveTo(place + way);
        Finger::Up();
    };
    tap({640, 360});
    tap({640, 360});
    EXPECT_EQ(clicks, 2) << "one button may be tapped as quickly as anybody can";
    Told();

    // The button is gone and List lies bare. This tap is about 14 units from the last one and
    // follows at once, so List feels the press but gets no click.
    tap({650, 350});
    EXPECT_EQ(Told(), (Lines{"List press", "List release"}));
    tap({650, 350}, {60, 0});
    EXPECT_EQ(Told(), (Lines{"List press", "List release", "List start", "List end"})) << "a drag is meant so";
    // 100 units from the middle is outside the button, which reached 40, but still on List.
    tap({740, 360});
    EXPECT_EQ(Told(), (Lines{"List press", "List release", "List click"})) << "so is a tap elsewhere";

    close.Host().SetActive(true);
    tap({640, 360});
    Pass(0.4f);
    tap({640, 360});
    EXPECT_EQ(Told(), (Lines{"List press", "List release", "List click"})) << "by now it has been seen";
}

// The mouse brings one "over". The finger ends the hovering after its click and starts none of its
// own.
TEST_F(Touches, OnlyAMouseHovers) {
    Show(R"(<panel><sprite name="A"><collider/><skin/></sprite></panel>)");
    engine::Input::Current().Point({640, 360});
    runtime.Frame(0.02f);
    EXPECT_EQ(Told(), Lines{"A over"});
    Tap("A");
    EXPECT_EQ(Told(), (Lines{"A press", "A release", "A click", "A out"}));
}

// The object still gets its release, so it doesn't stay pressed, but no click.
TEST_F(Touches, AForgottenTouchDoesNothingMore) {
    Show(R"(<panel><sprite name="A"><collider/><skin/></sprite></panel>)");
    Finger::Down({640, 360});
    Pointer::Current().ForgetTouch();
    Finger::Up();
    EXPECT_EQ(Told(), (Lines{"A press", "A release"}));
}

// Dim covers the whole screen while the finger is down. A is no longer under the finger when it
// lifts, and Dim was never pressed, so neither is clicked.
TEST_F(Touches, WhatOpensUnderTheFingerIsNotClicked) {
    Show(R"(<panel><sprite name="A"><collider/><skin/></sprite></panel>)");
    Finger::Down({640, 360});
    Show(R"(<panel depth="10"><sprite name="Dim" size="1280 720"><collider/><skin/></sprite></panel>)");
    Finger::Up();
    EXPECT_EQ(Told(), (Lines{"A press", "A release"}));
}

}  // namespace pointer_test
