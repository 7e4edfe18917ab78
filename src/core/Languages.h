#pragma once

#include <string_view>

// A language that the game speaks. docs/content.md tells how to add one.
struct Language {
    std::string_view name;             // heads its column of texts, and is stored as the player's choice
    std::string_view key;              // of the text that names it in the menu
    std::string_view country = "";     // whose prices and pages are shown in Asia
    std::string_view ideographs = "";  // the font for them, where they have other shapes than in China
};

// The place of each is its number in the chat, and that of its column of texts: a new one goes to the end.
inline constexpr Language LANGUAGES[] = {{"English", "ENGLISH"},
                                         {"Korean", "KOREAN", "kr"},
                                         {"Japanese", "JAPANESE", "jp", "VL Gothic"},
                                         {"ChineseSimplified", "CHINESE_SIMPLIFIED"},
                                         {"ChineseTraditional", "CHINESE_TRADITIONAL"},
                                         {"Spanish", "SPANISH"}};

// English for a name that is none.
constexpr const Language& FindLanguage(std::string_view name) {
    for (const Language& language : LANGUAGES)
        if (language.name == name) return language;
    return LANGUAGES[0];
}
