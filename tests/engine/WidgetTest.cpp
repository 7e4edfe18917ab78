/*
 * Checks widgets in two ways. The first tests need no picture: they build a tree from XML and ask
 * for edges, sizes and visibility. The others run an offscreen runtime and read single pixels, so
 * that order, clipping, fill and text are judged by what is really drawn. Two of them skip the
 * tree and ask the atlas directly how it redraws a picture as its scale changes.
 */
#include "engine/ui/Widget.h"

#include "core/GlobalConfiguration.h"
#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Display.h"
#include "engine/scene/Template.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Sprite.h"
#include "support/FreshWorld.h"

namespace widget_test {

using engine::Object;
using ui::Widget;

Object& Instance(std::string_view xml) {
    // The pointer to the template is dropped at the end of this line, so the instance must stand
    // without it.
    return *engine::Scene::Current().Instantiate(engine::Template::Parse(xml, "Screen").get());
}

class Widgets : public FreshWorld {
protected:
    static vec2 LowOf(const Widget& widget) {  // the lower left corner, seen from the middle of the screen
        const Rect rect = widget.LocalRect();
        return vec2(widget.Host().LocalPosition()) + vec2(rect.x, rect.y);
    }
};

TEST_F(Widgets, KeepTheirEdgesWhenTheScreenTurns) {
    Object& screen = Instance(R"(
        <root width="1280" height="720"><panel name="P">
            <sprite name="Bar" left="0 10" right="1 -10" top="1 0" bottom="1 -60"/>
            <sprite name="Corner" size="50 40" pivot="TopRight" right="1 -5" bottom="0 5"/>
        </panel></root>)");
    const Widget& bar = *screen.Find("P/Bar")->Get<Widget>();
    const Widget& corner = *screen.Find("P/Corner")->Get<Widget>();
    // An edge is a share of the parent and an offset. From 0 + 10 to 1280 - 10 leaves 1260, and
    // from 720 - 60 to 720 leaves 60.
    EXPECT_EQ(vec2(bar.Width(), bar.Height()), vec2(1260, 60));
    EXPECT_EQ(LowOf(bar), vec2(-630, 300));

    screen.Get<ui::Root>()->SetSize(720, 1280);
    // No frame has run since SetSize, so the edges must follow at once: 720 - 20 is 700.
    EXPECT_EQ(vec2(bar.Width(), bar.Height()), vec2(700, 60));
    EXPECT_EQ(LowOf(bar), vec2(-350, 580));
    EXPECT_EQ(LowOf(corner), vec2(360 - 5 - 50, -640 + 5));
}

TEST_F(Widgets, GrowWithTheTextThatTheySurround) {
    Object& screen = Instance(R"(
        <root><panel name="P" scale="0.5">
            <label name="Text" width="200" overflow="GrowDown" fontSize="20" top="1 -20"/>
            <sprite name="Bubble" anchor="../Text" left="0 -10" right="1 10" bottom="0 -10" top="1 10"/>
        </panel></root>)");
    auto& text = *screen.Find("P/Text")->Get<ui::Label>();
    const Widget& bubble = *screen.Find("P/Bubble")->Get<Widget>();
    for (const char* words : {"short", "one\ntwo\nthree"}) {
        text.SetText(words);
        EXPECT_FLOAT_EQ(bubble.Height(), text.Height() + 20);
        // Measured in units of the panel, whose scale of 0.5 therefore doesn't show: the upper
        // edge lies at 360 less the 20 of top. More lines may only push the lower edge down.
        EXPECT_FLOAT_EQ(LowOf(text).y + text.Height(), 340) << "the text keeps its upper edge";
        EXPECT_FLOAT_EQ(LowOf(bubble).y, LowOf(text).y - 10);
    }
}

TEST_F(Widgets, AreVisibleInsideTheClipAreaOfTheirPanel) {
    Object& screen = Instance(R"(
        <root><panel name="P" clips="true" clipSize="200 100"><sprite name="Spot" size="20 20"/></panel></root>)");
    const Widget& spot = *screen.Find("P/Spot")->Get<Widget>();
    auto& panel = *screen.Find("P")->Get<ui::Panel>();
    const auto visibleAt = [&](vec3 place) {
        spot.Host().SetLocalPosition(place);
        return spot.IsVisible();
    };
    EXPECT_TRUE(visibleAt({0, 0, 0}));
    // The area reaches to x = 100 and the spot 10 to either side of its place. At 105 it covers 95
    // to 115, at 115 only 105 to 125. The offset of 50 below moves the edge to 150.
    EXPECT_TRUE(visibleAt({105, 0, 0})) << "in part";
    EXPECT_FALSE(visibleAt({115, 0, 0}));
    panel.clipOffset = {50, 0};
    EXPECT_TRUE(visibleAt({115, 0, 0}));
    spot.Host().SetActive(false);
    EXPECT_FALSE(spot.IsVisible());
}

// Real pictures, without a display.
class Pictures : public testing::Test {
protected:
    static Object& Show(std::string_view content) {
        // The root is as large as the picture, 200 by 100, so that a unit is a pixel and ColorAt
        // can use places as they are.
        return Instance(R"(<root width="200" height="100"><camera name="Camera" panels="true" orthographic="true"
            size="1" near="-10" far="10"/>)" +
                        std::string(content) + "</root>");
    }
    // The colour at a place in UI units from the middle.
    std::string ColorAt(vec2 place) {
        // Draws first, so that what the test has just changed is in the picture.
        runtime.Frame(0.02f);
        const engine::Pixels picture = engine::Display::Current().Picture();
        // The middle is pixel 100, 50. Rows count downwards and UI units upwards, hence the minus.
        const int x = static_cast<int>(100 + place.x), y = static_cast<int>(50 - place.y);
        const std::uint8_t* pixel = &picture.rgba[(static_cast<std::size_t>(y) * picture.width + x) * 4];
        std::string name;
        // One sign for each of red, green and blue. Anything between 50 and 200 becomes '?', so a
        // blended colour can't pass for a pure one.
        for (int c = 0; c < 3; ++c) name += pixel[c] > 200 ? '1' : pixel[c] < 50 ? '0' : '?';
        return name;
    }
    engine::Runtime runtime{{.mode = engine::Runtime::Mode::Offscreen,
                             .width = 200,
                             .height = 100,
                             .content = PROJECT_ROOT "/tests/content"}};
};

TEST_F(Pictures, PanelsLieBySortingOrderThenDepthThenTree) {
    Object& screen = Show(R"(
        <panel name="Red"><sprite name="A" sprite="white" color="ff0000" depth="5"/></panel>
        <panel name="Green"><sprite name="A" sprite="white" color="00ff00"/></panel>
        <figure name="Blue" order="-1"><sprite name="A" sprite="white" color="0000ff"/></figure>)");
    // The depth of 5 belongs to the sprite and doesn't lift its panel. Red and Green are equal as
    // panels, and Blue, though last, lies below both through its order of -1.
    EXPECT_EQ(ColorAt({0, 0}), "010") << "the later one in the tree";
    screen.Find("Red")->Get<ui::Panel>()->SetDepth(1);
    EXPECT_EQ(ColorAt({0, 0}), "100");
    screen.Find("Blue")->Get<ui::Panel>()->SetSortingOrder(1);
    EXPECT_EQ(ColorAt({0, 0}), "001") << "figures lie among the panels";
    screen.Find("Blue")->SetActive(false);
    EXPECT_EQ(ColorAt({0, 0}), "100");
    screen.Find("Red")->Get<ui::Panel>()->alpha = 0;
    EXPECT_EQ(ColorAt({0, 0}), "010");
}

TEST_F(Pictures, WidgetsLieByDepthThenTreeAndEndAtTheClipArea) {
    Object& screen = Show(R"(
        <panel name="P" clips="true" clipSize="60 60">
            <sprite name="Red" sprite="white" color="ff0000"><sprite name="Blue" sprite="white" color="0000ff" size="20 20"/></sprite>
            <sprite name="Green" sprite="white" color="00ff00" size="20 20" at="10"/>
            <panel name="Inner"><sprite name="White" sprite="white" size="10 100" at="-25"/></panel>
        </panel>)");
    EXPECT_EQ(ColorAt({-5, 0}), "001") << "a child above its parent";
    // Blue covers -10 to 10 and Green 0 to 20, so both claim x = 5. Green wins as the later one
    // until Blue gets the greater depth.
    EXPECT_EQ(ColorAt({5, 0}), "010");
    screen.Find("P/Red/Blue")->Get<Widget>()->SetDepth(1);
    EXPECT_EQ(ColorAt({5, 0}), "001");
    EXPECT_EQ(ColorAt({-28, 28}), "111");
    // White reaches 50 up, but the outer panel ends at 30, so 28 is seen and 35 isn't.
    EXPECT_EQ(ColorAt({-28, 35}), "000") << "a panel is seen through the one around it";
    EXPECT_EQ(ColorAt({35, 0}), "000");
}

TEST_F(Pictures, SpritesKeepTheirBordersFillAndMirror) {
    Object& screen = Show(R"(
        <panel name="P">
            <sprite name="Frame" sprite="frame" size="80 40" at="-50"/>
            <sprite name="Half" sprite="halves" size="40 40" at="50"/>
        </panel>)");
    // Frame spans -90 to -10. At -88 lies the border, which ends at -86 however wide the sprite is
    // stretched; -83 is inside.
    EXPECT_EQ(ColorAt({-88, 0}), "100") << "a border of 4 units";
    EXPECT_EQ(ColorAt({-83, 0}), "111");
    auto& half = *screen.Find("P/Half")->Get<ui::Sprite>();
    EXPECT_EQ(ColorAt({40, 0}), "010");
    EXPECT_EQ(ColorAt({60, 0}), "001");
    half.flipX = true;
    EXPECT_EQ(ColorAt({40, 0}), "001");
    half.fill = ui::Fill::FromLeft;
    half.fillAmount = 0.5f;
    // Half spans 30 to 70, and half of it from the left ends at 50. The mirror swaps the colours
    // but not the side where the fill begins.
    EXPECT_EQ(ColorAt({60, 0}), "000");
    half.fill = ui::Fill::Clockwise;  // from the top over the right side
    EXPECT_EQ(ColorAt({40, 0}), "000");
    EXPECT_EQ(ColorAt({60, 0}), "010");
}

TEST_F(Pictures, AMissingSpriteShowsAStandInAndOneLine) {
    engine::log::Capture log;
    Show(R"(<panel name="P"><sprite sprite="nowhere"/><sprite sprite="nowhere"/><sprite sprite=""/></panel>)");
    EXPECT_NE(ColorAt({0, 0}), "000");
    // A second frame, to show that the warning isn't repeated with each drawing.
    ColorAt({0, 0});
    EXPECT_EQ(log.Count(engine::log::Level::Warning), 1);
}

TEST_F(Pictures, OnceSharpAreNeverCoarserOrGone) {
    engine::Display& display = engine::Display::Current();
    ui::Atlas& atlas = ui::Atlas::Current();
    ui::Atlas::Picture& person = atlas.Find("Sprites", "person");
    float scale = 1, sharp = 0;
    // Enlarges the picture by a tenth and draws until the newest drawing is finished. Meanwhile no
    // image may be narrower than the one that was sharp before; a missing one, of width 0, would
    // fail too. Scale and sharp live outside, so each call goes on from the last. The body runs at
    // least once, as drawn may be empty before the first Draw.
    const auto watch = [&](const char* when) {
        display.keepsPace = true;
        float width = 0;
        scale *= 1.1f;
        do {
            const ui::Canvas::Image image = atlas.Draw(person, scale);
            width = image.to.x - image.from.x;
            ASSERT_GE(width, sharp) << when;
        } while (person.drawn.back().drawing);
        sharp = width;
    };
    atlas.Fit({1280, 720});
    watch("at first");
    watch("in another size");
    atlas.Fit({720, 1280});
    watch("when the device has turned");
    display.keepsPace = false;
    // Ten sizes, from 5 to 5.099, crowd the atlas before the next frame begins. What the last
    // watch gets must still be no narrower than before.
    for (float large = 5; large < 5.1f; large += 0.011f) atlas.Draw(person, large);
    atlas.BeginFrame();
    watch("when too much has come together");
}

TEST_F(Pictures, AreNotDrawnInSizesThatADraggedWindowNoLongerHas) {
    engine::Display::Current().keepsPace = true;
    ui::Atlas& atlas = ui::Atlas::Current();
    ui::Atlas::Picture& person = atlas.Find("Sprites", "person");
    atlas.Fit({1280, 720});
    // With keepsPace a first Draw may come back without a texture, so the test waits here for
    // something to show.
    while (!atlas.Draw(person, 1).texture) {
    }
    for (float scale = 1.02f; scale < 2; scale += 0.02f) {
        atlas.BeginFrame();
        EXPECT_TRUE(atlas.Draw(person, scale).texture) << "gone at " << scale;
        // A new size is asked for in every frame, but no more than two drawings may be under way,
        // or sizes already passed would pile up.
        EXPECT_LE(std::ranges::count_if(person.drawn, [](const auto& drawn) { return drawn.drawing.has_value(); }), 2);
    }
}

TEST_F(Pictures, MarkupColoursUpToItsOwnEnd) {
    Object& screen = Show(R"(<panel name="P"><label name="L" size="200 40" fontSize="40" color="0000ff"/></panel>)");
    auto& label = *screen.Find("P/L")->Get<ui::Label>();
    label.SetText("[ff0000]■[00FF00]■[-]■[-]■");
    std::string seen;
    // The text is four squares wide, so their middles lie half and one and a half squares from the
    // centre. The first end returns from green to red, the second to the blue of the label. Marks
    // that took up room would shift the squares.
    for (const float square : {-1.5f, -0.5f, 0.5f, 1.5f}) seen += ColorAt({square * label.TextSize().x / 4, 0}) + " ";
    EXPECT_EQ(seen, "100 010 100 001 ");
}

TEST_F(Pictures, JapaneseBringsItsOwnIdeographsAtOnce) {
    Object& screen = Show(R"(<panel name="P"><label name="L" size="200 60" fontSize="40"/></panel>)");
    auto& label = *screen.Find("P/L")->Get<ui::Label>();
    const auto drawnIn = [&](std::string_view language) {
        GlobalConfiguration::SetLocalization(language);
        runtime.Frame(0.02f);
        return engine::Display::Current().Picture().rgba;
    };
    // Chinese and Japanese share the codes of these ideographs but not their shapes, so the
    // pictures must differ. Text without ideographs has to look the same, and Korean must match
    // the Chinese picture in both cases.
    for (const auto& [text, differs] : {std::pair("直骨かな", true), {"Lv.10 한국어", false}}) {
        label.SetText(text);
        // Drawn anew for each text, as the turn before has left the language at Korean.
        const auto usual = drawnIn("ChineseSimplified");
        EXPECT_EQ(drawnIn("Japanese") != usual, differs) << text;
        EXPECT_TRUE(drawnIn("Korean") == usual) << text;
    }
}

}  // namespace widget_test
