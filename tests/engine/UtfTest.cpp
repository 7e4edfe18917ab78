/*
 * Checks the way from UTF-8 to UTF-16 and back, with broken bytes replaced by U+FFFD, and that the
 * length counted without converting agrees with the converted text.
 */
#include "engine/base/Utf.h"

#include <gtest/gtest.h>

namespace utf_test {

TEST(Utf, TextsAreCountedIn16BitUnits) {
    struct Case {
        std::string text;
        std::u16string units;
    };
    const Case cases[] = {
        {"aé한", u"aé한"},
        {"\U0001F600!", u"\U0001F600!"},          // a pair of units
        {"a\xFFz", u"a\uFFFDz"},                  // a stray byte
        {"\xED\x95", u"\uFFFD"},                  // cut short
        {"\xED\xA0\x80", u"\uFFFD\uFFFD\uFFFD"},  // half a pair
        {"\xC0\xAF/", u"\uFFFD\uFFFD/"},          // longer than needed
    };
    for (const Case& c : cases) {
        EXPECT_EQ(engine::ToUtf16(c.text), c.units) << c.text;
        EXPECT_EQ(engine::Length16(c.text), static_cast<int>(c.units.size())) << c.text;
        // TextFrom must yield text that reads the same, with the replacements already in it for
        // broken input.
        EXPECT_EQ(engine::ToUtf16(engine::TextFrom(c.text)), c.units) << c.text;
    }
}

TEST(Utf, CharactersGoInAsTheyCameOut) {
    const std::string text = "aé한\U0001F600";
    std::string again;
    // TakeCharacter shortens rest from the front, which is what ends the loop.
    for (std::string_view rest = text; !rest.empty();) engine::AppendCharacter(again, engine::TakeCharacter(rest));
    EXPECT_EQ(again, text);
}

}  // namespace utf_test
