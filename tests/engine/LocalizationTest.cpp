/*
 * Checks how comma-separated tables are read and merged, and which text a key gives in the chosen
 * language.
 */
#include "engine/files/Localization.h"

#include "support/FreshWorld.h"

namespace localization_test {

using engine::Localization;
using engine::Localized;

class Texts : public FreshWorld {
protected:
    Localization& texts = Localization::Current();
};

TEST_F(Texts, AreReadFromTheFormThatSpreadsheetsWrite) {
    // The table starts with a UTF-8 byte order mark, which must not become part of the first
    // heading.
    texts.Merge(
        "\xEF\xBB\xBFKEY,English,Korean\r\n"
        "HELLO,\"Hello, \"\"friend\"\"\",안녕\r\n"
        "\r\n"
        "LINES,one\\ntwo,\"하나\n둘\"\r\n"
        "OPEN,\"never closed,x\r\n"
        "SHORT,only English\r\n"
        "LAST,last,마지막");
    EXPECT_EQ(Localized("HELLO"), "Hello, \"friend\"");
    EXPECT_EQ(Localized("LINES"), "one\ntwo");
    // A quote that is never closed is kept as a plain character and ends with its line, so the
    // rows after it are still read.
    EXPECT_EQ(Localized("OPEN"), "\"never closed");
    texts.SetLanguage("Korean");
    EXPECT_EQ(Localized("HELLO"), "안녕");
    EXPECT_EQ(Localized("LINES"), "하나\n둘");
    EXPECT_EQ(Localized("SHORT"), "only English");
    EXPECT_EQ(Localized("LAST"), "마지막");
    EXPECT_FALSE(texts.Has(""));
}

TEST_F(Texts, MayComeLaterWithOtherColumns) {
    texts.Merge("KEY,English,Korean\nA,a,가\nB,b,나\n");
    texts.SetLanguage("Japanese");
    EXPECT_EQ(Localized("A"), "a");
    int told = 0;
    texts.languageChanged.Add([&] { ++told; });
    // Columns are matched by heading, not by position. Japanese was chosen before it had any
    // texts, so this merge alone triggers the event.
    texts.Merge("KEY,Japanese,Korean,English\nA,あ,,new a\nC,う,,c\n");
    EXPECT_EQ(told, 1);
    EXPECT_EQ(Localized("A"), "あ");
    EXPECT_EQ(Localized("B"), "b");
    texts.SetLanguage("Korean");
    EXPECT_EQ(Localized("A"), "가") << "an empty text replaces none";
    texts.SetLanguage("English");
    EXPECT_EQ(Localized("A"), "new a");
}

TEST_F(Texts, AnUnknownKeyShowsItself) {
    // Both references are in use together, so the second lookup must not overwrite the text behind
    // the first.
    const std::string &first = Localized("NO_SUCH_KEY"), &second = Localized("NOR_THIS");
    EXPECT_EQ(first + second, "NO_SUCH_KEYNOR_THIS");
    EXPECT_FALSE(texts.Has("NO_SUCH_KEY"));
}

}  // namespace localization_test
