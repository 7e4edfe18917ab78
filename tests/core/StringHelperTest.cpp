/*
 * Pins down how text becomes enums, numbers, lists, grids, colours and shown messages, and where a
 * bad value is refused, skipped or replaced by a default. StringHelper throws DataError for a
 * broken list entry, while the XMLHelper lists log it and carry on. Only the localization case
 * needs a world, since it must fill the text table and set the clock before SmartLocalization is
 * called.
 */
#include "core/StringHelper.h"

#include "core/DataError.h"
#include "core/XMLHelper.h"
#include "engine/files/Localization.h"
#include "support/FreshWorld.h"

namespace string_helper_test {

using engine::log::Level;

ENUM(Move, int, Attack, Wait)

TEST(StringHelper, EnumsAndFlagsAreReadByTheirExactText) {
    Move move = Move::Wait;
    // Names must match in case, and a number is no name. A refused text leaves the variable alone,
    // so it starts as Wait to show that nothing was written.
    EXPECT_FALSE(StringHelper::StringToEnum("attack", move));
    EXPECT_FALSE(StringHelper::StringToEnum("0", move));
    EXPECT_EQ(move, Move::Wait);
    EXPECT_TRUE(StringHelper::StringToEnum("Attack", move));
    EXPECT_EQ(move, Move::Attack);

    EXPECT_TRUE(StringHelper::ParseBool("yes", true));
    EXPECT_FALSE(StringHelper::ParseBool("0", true));
    EXPECT_FALSE(StringHelper::ParseBool("False", true));
}

TEST(StringHelper, ListsComeBackAsTheyWereWritten) {
    const std::vector<std::int64_t> ids{-1, 9000000000};
    EXPECT_EQ(StringHelper::MakeListString(ids, ';'), "-1;9000000000");
    EXPECT_EQ(StringHelper::ParseLongList("-1;9000000000", ';'), ids);
    EXPECT_TRUE(StringHelper::ParseIntList("", ';').empty());
    // An empty entry, a word and a number above 2147483647 each spoil the whole list, whereas the
    // empty text above is a list without entries.
    for (const char* broken : {"3;;4", "3;x", "3;99999999999"}) {
        EXPECT_THROW(StringHelper::ParseIntList(broken, ';'), DataError) << broken;
    }
}

TEST(StringHelper, GridsAreReadRowByRow) {
    Grid<int> grid;
    // Blanks, commas, semicolons and line breaks all separate cells, and a cell that is no number,
    // like x, becomes 0.
    EXPECT_TRUE(StringHelper::ParseIntArray("1 2;\r\n 3,x", grid, 2, 2, false));
    EXPECT_EQ(grid.Cells(), (std::vector{1, 2, 3, 0}));
    // With the last argument true the first written row ends up last: 1 2 goes to row 1 and 3 4 to
    // row 0. The fifth number has no cell and is dropped.
    EXPECT_TRUE(StringHelper::ParseIntArray("1 2 3 4 5", grid, 2, 2, true));
    EXPECT_EQ(grid(0, 0), 3);
    EXPECT_EQ(grid(1, 1), 2);
    // Empty text returns false, yet the grid still takes the requested size with cleared cells.
    // Too few numbers, as in the last check, throw instead.
    EXPECT_FALSE(StringHelper::ParseIntArray("", grid, 3, 1, false));
    EXPECT_EQ(grid, Grid<int>(3, 1));
    EXPECT_THROW(StringHelper::ParseIntArray("1 2 3", grid, 2, 2, false), DataError);
}

TEST(StringHelper, DistanceCountsTheEditsBetweenTwoTexts) {
    struct Case {
        std::string a, b;
        int distance;
    };
    // Swapping two neighbours is one edit, but a swapped pair can't be edited again: "ca" to "abc"
    // costs 3, not the 2 of a swap followed by an insertion. The Korean pair differs in one
    // syllable, though in two UTF-8 bytes, so characters are counted.
    const Case cases[] = {
        {"", "", 0}, {"", "abc", 3}, {"ab", "ba", 1}, {"ca", "abc", 3}, {"kitten", "sitting", 3}, {"한글", "한국", 1},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(StringHelper::DamerauLevenshteinDistance(c.a, c.b), c.distance) << c.a << " " << c.b;
        EXPECT_EQ(StringHelper::DamerauLevenshteinDistance(c.b, c.a), c.distance) << c.b << " " << c.a;
    }
}

class ServerTexts : public FreshWorld {};

TEST_F(ServerTexts, KeysAreLocalizedAndFilled) {
    engine::Localization::Current().Merge(
        "KEY,English\nTITLE-1,Hello\nNOTICE,@1 opens at @2 (@1)\nMANY,@1@2@3@4@5@6@7@8@9\n");
    // The local offset is minus 5:30, so 12:30 is shown as 07:00, and 3:05:59 wraps back past
    // midnight to 21:35 without its seconds.
    engine::Clock::Current().SetWallClock(engine::Clock::UnixEpochTicks,
                                          -(5 * 60 + 30) * 60 * engine::Clock::TicksPerSecond);
    // Each @ starts an argument that may contain blanks and may be empty. 24:00 is no valid time
    // and stays text, a slot without an argument keeps its mark, and a tenth argument is ignored.
    const std::pair<const char*, const char*> cases[] = {
        {"Welcome back.", "Welcome back."},
        {"TITLE-1", "Hello"},
        {"NOTICE @The fen @12:30", "The fen opens at 07:00 (The fen)"},
        {"NOTICE @A:B @3:05:59", "A:B opens at 21:35 (A:B)"},
        {"NOTICE @24:00", "24:00 opens at @2 (24:00)"},
        {"NOTICE @@x", " opens at x ()"},
        {"MANY @1 @2 @3 @4 @5 @6 @7 @8 @9 @10", "123456789"},
    };
    for (const auto& [text, shown] : cases) EXPECT_EQ(StringHelper::SmartLocalization(text), shown) << text;
}

TEST(XMLHelper, WhatIsMissingOrNoNumberGivesTheDefault) {
    const XmlDocument document = engine::ParseXml(R"(<a word="abc" none="" n="12" f="1.5e2"/>)");
    const XmlElement a = document->document_element();
    for (const char* name : {"word", "none", "absent"}) {
        EXPECT_EQ(XMLHelper::ParseInt(a, name, 7), 7) << name;
        EXPECT_EQ(XMLHelper::ParseFloat(a, name, 0.5f), 0.5f) << name;
        EXPECT_TRUE(XMLHelper::ParseBool(a, name, true)) << name;
    }
    EXPECT_EQ(XMLHelper::ParseInt(a, "n", 7), 12);
    EXPECT_EQ(XMLHelper::ParseFloat(a, "f"), 150);
    EXPECT_EQ(XMLHelper::ParseString(a, "none", "x"), "x");
}

TEST(XMLHelper, ListsLeaveOutWhatIsNoNumber) {
    engine::log::Capture log;
    const XmlDocument document = engine::ParseXml(R"(<a list="3;;4.5;6"/>)");
    const XmlElement a = document->document_element();
    // The empty entry and 4.5 are both dropped from the whole numbers. The float list loses only
    // the empty one, and the string list keeps all four.
    EXPECT_EQ(XMLHelper::ParseIntList(a, "list", ';'), (std::vector{3, 6}));
    EXPECT_TRUE(log.Has(Level::Error, "Parse Error : "));
    EXPECT_TRUE(log.Has(Level::Error, "Parse Error : 4.5"));
    EXPECT_EQ(XMLHelper::ParseFloatList(a, "list", ';'), (std::vector<float>{3, 4.5f, 6}));
    EXPECT_EQ(XMLHelper::ParseStringList(a, "list", ';'), (std::vector<std::string>{"3", "", "4.5", "6"}));
    EXPECT_TRUE(XMLHelper::ParseIntList(a, "absent", ';').empty());
}

TEST(XMLHelper, ColorsHaveThreeParts) {
    const XmlDocument document = engine::ParseXml(R"(<a red="255,0;9" two="1,2" high="256,0,0"/>)");
    const XmlElement a = document->document_element();
    Color32 color;
    // A failed read leaves the colour untouched. A successful one sets alpha to 255, and a part
    // above 255 throws rather than returning false.
    EXPECT_FALSE(XMLHelper::ParseColor(a, "two", color));
    EXPECT_FALSE(XMLHelper::ParseColor(a, "absent", color));
    EXPECT_EQ(color, Color32());
    EXPECT_TRUE(XMLHelper::ParseColor(a, "red", color));
    EXPECT_EQ(color, (Color32{255, 0, 9, 255}));
    EXPECT_THROW(XMLHelper::ParseColor(a, "high", color), DataError);
}

}  // namespace string_helper_test
