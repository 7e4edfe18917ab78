/*
 * Checks how labels break their lines, measure themselves and fit their room, and how floating
 * texts stack. Expected sizes are worked out from the font size: a full-width character takes 20
 * units, so a width of n * Size holds n of them. Labels are measured right after they are set,
 * without a frame in between, so their layout has to be up to date whenever it is asked for.
 */
#include "engine/ui/Label.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Font.h"
#include "support/FreshWorld.h"

namespace label_test {

using ui::Label;
using ui::Overflow;

constexpr float Size = 20, Line = Size * ui::LineHeight;

class Labels : public FreshWorld {
protected:
    // Ideographs are as wide as the font is high: lines can be counted.
    Label& Write(std::string_view text, float width, Overflow overflow = Overflow::GrowDown) {
        Label& label = Make("Label").Add<Label>();
        label.SetFontSize(Size);
        label.SetOverflow(overflow);
        // With GrowDown the height of 100 gives way to that of the text; with Clamp it is the room
        // that the text may fill.
        label.SetSize({width, 100});
        label.SetText(text);
        return label;
    }
};

TEST_F(Labels, AreAsHighAsTheirLinesInTheSameCall) {
    const struct {
        const char* text;
        float width;  // in characters of full width
        int lines;
    } cases[] = {
        {"", 10, 0},
        {"one", 10, 1},
        {"one\ntwo\\nthree", 10, 3},
        {"a few words that need two lines", 10, 2},
        {"Donaudampfschifffahrt", 5, 3},    // no place to break: it breaks anywhere
        {"가나다 라마바 사아자", 6.5f, 2},  // between words
        {"가나다라 마바", 5, 2},
        {"一二三四五六七八九十", 5, 2},  // between any two
        {"一二三四五。", 5, 2},
        {"一二三四「五六」", 5, 2},
        {"一二三", 1, 3},
        {"trailing gaps     ", 6, 1},
    };
    // Three ideographs in a width of 1 have 20 units and need three lines. An empty text has no
    // line and a height of 0, and blanks at the end of a line neither start another nor widen the
    // text.
    for (const auto& [text, width, lines] : cases) {
        const Label& label = Write(text, width * Size);
        EXPECT_EQ(label.LineCount(), lines) << text;
        EXPECT_FLOAT_EQ(label.Height(), static_cast<float>(lines) * Line) << text;
        EXPECT_LE(label.TextSize().x, width * Size + 0.01f) << text;
    }
}

// TextSize gives the width of the widest line and so shows where the break was made. In the last
// case thirteen characters are split into nine and four, which makes 9 * 20 = 180 units.
TEST_F(Labels, FollowTheRulesForMarksAtTheEndsOfLines) {
    // The mark may not begin a line, so the character before it goes along; the bracket may not end one.
    EXPECT_FLOAT_EQ(Write("一二三四五。", 5 * Size).TextSize().x, 4 * Size);
    // The opening bracket would be the fifth character. It moves down, which leaves two lines of
    // four, each 80 units wide.
    EXPECT_FLOAT_EQ(Write("一二三四「五六」", 5 * Size).TextSize().x, 4 * Size);
    // Nor does a single one make the last line.
    EXPECT_FLOAT_EQ(Write("一二三四五六七八九十ます。", 12 * Size).TextSize().x, 9 * Size);
}

TEST_F(Labels, TakeNoRoomForMarkup) {
    // The width of 0 has no effect, since Grow takes the width from the text.
    const float width = Write("12 gold", 0, Overflow::Grow).Width();
    // The hex digits may be of either case, tags may stand inside a word, and a [-] without a
    // colour before it is hidden too.
    for (const char* text : {"[FF0000]12[-] gold", "[ff0000]1[00ff00]2[-] go[-]ld", "12[-] gold"})
        EXPECT_FLOAT_EQ(Write(text, 0, Overflow::Grow).Width(), width) << text;
    EXPECT_GT(Write("12 gold [n]", 0, Overflow::Grow).Width(), width) << "a bracket that is no colour is shown";

    Label& chat = Write("", 0, Overflow::Grow);
    chat.markup = false;
    chat.SetText("[FF0000]12[-] gold");
    EXPECT_GT(chat.Width(), 2 * width) << "what players write is shown as it is";
}

TEST_F(Labels, HaveTheirDotsWhereTheLettersBesideThemStand) {
    // Beside Latin or Korean letters an ellipsis must be as wide as three full stops, and a
    // doubled one as wide as six.
    const std::pair<const char*, const char*> onTheLine[] = {{"So…", "So..."},
                                                             {"…The quiet type.", "...The quiet type."},
                                                             {"Well.\n[ff0000]……[-]과묵한", "Well.\n......과묵한"}};
    for (const auto& [text, dots] : onTheLine)
        EXPECT_FLOAT_EQ(Write(text, 0, Overflow::Grow).Width(), Write(dots, 0, Overflow::Grow).Width()) << text;
    // Beside ideographs and kana, or alone, it takes a full character instead: the widest line of
    // each text has four characters, 80 units.
    for (const char* text : {"鈍い音…", "…無口だ", "一\n……無口", "…………"})
        EXPECT_FLOAT_EQ(Write(text, 0, Overflow::Grow).Width(), Size * 4) << text << " is at half height";
}

TEST_F(Labels, FitTheirRoomAsTheyAreTold) {
    Label& label = Write("一二三四五六七八九十", 5 * Size, Overflow::Clamp);
    EXPECT_EQ(label.LineCount(), 2);
    // The width is the same but there is only height for one line, so the second one goes.
    label.SetSize({5 * Size, Line});
    EXPECT_EQ(label.LineCount(), 1) << "what has no room is cut";
    EXPECT_LE(label.TextSize().x, 5 * Size);

    label.SetOverflow(Overflow::Shrink);
    EXPECT_LE(label.TextSize().x, 5 * Size + 0.01f);
    // Two lines at full size would be 2 * Line high, so this bound shows that the text was really
    // made smaller.
    EXPECT_LT(label.TextSize().y, 1.5f * Line);

    label.SetOverflow(Overflow::Grow);
    EXPECT_FLOAT_EQ(label.Width(), 10 * Size) << "its natural size";
    label.SetOverflow(Overflow::GrowDown);
    label.SetWidth(2 * Size);
    // Ten characters, two to a line.
    EXPECT_FLOAT_EQ(label.Height(), 5 * Line);
}

TEST_F(Labels, FloatingTextsStackAndGo) {
    engine::Object& host = Make("Floating");
    auto& floating = host.Add<ui::FloatingText>();
    floating.Add("-12", {1, 0, 0, 1}, 0.4f);
    Pass(0.1f);
    floating.Add("-7", {1, 0, 0, 1}, 0.4f);
    Pass(0.3f);
    // The texts are now 0.4 and 0.3 seconds old and both must still be there. This is an ASSERT
    // because the lines below use both children.
    ASSERT_EQ(host.ChildCount(), 2);
    const auto bottom = [&](int i) { return host.Child(i)->LocalPosition().y; };
    // The older text, child 0, is pushed above the newer one by at least 0.8 of its height.
    EXPECT_GE(bottom(0), bottom(1) + host.Child(1)->Get<Label>()->Height() * 0.8f) << "they don't cover each other";
    Pass(1);
    EXPECT_EQ(host.ChildCount(), 0);
}

TEST_F(Labels, TellAllSyllablesApart) {
    ui::Font& font = ui::Font::Current();
    for (const bool bold : {false, true}) {
        // The two syllables differ only in the vowel, by a single short stroke, which must still
        // show in the drawn shape in both weights.
        const auto wrong = font.Draw(U'냰', bold, 40, 0).cover;
        EXPECT_NE(font.Draw(U'낸', bold, 40, 0).cover, wrong);
    }
}

}  // namespace label_test
