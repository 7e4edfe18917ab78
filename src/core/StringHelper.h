#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/Grid.h"
#include "engine/base/Enum.h"

// Values that stand as text in tables, settings and server messages. Numbers that can't be read raise a DataError: such
// a list is broken as a whole.
class StringHelper {
public:
    static bool ParseBool(std::string_view text, bool fallback);  // "true" or "1", "false" or "0", in any case

    // Whether a member is called exactly so; `out` changes only then.
    template <NamedEnum T>
    static bool StringToEnum(std::string_view name, T& out) {
        return EnumFromName(name, out);
    }

    static std::string MakeListString(const std::vector<int>& list, char delimiter);
    static std::string MakeListString(const std::vector<std::int64_t>& list, char delimiter);
    static std::vector<int> ParseIntList(std::string_view text, char delimiter);
    static std::vector<std::int64_t> ParseLongList(std::string_view text, char delimiter);
    // Numbers row by row, separated by blanks, line breaks, ";" or ","; reversed, the first row is the top one. False,
    // and a grid of zeros, for an empty text.
    static bool ParseIntArray(std::string_view text, Grid<int>& out, int width, int height, bool reverse);

    // The parts between any of the delimiters, empty ones too.
    static std::vector<std::string_view> Split(std::string_view text, std::string_view delimiters);
    static std::string GroupDigits(std::int64_t number);                                         // "1,234,567"
    static std::string Replace(std::string text, std::string_view what, std::string_view with);  // wherever it stands

    // How many characters must be added, dropped, replaced or swapped with their neighbour to make one text the other.
    static int DamerauLevenshteinDistance(std::string_view a, std::string_view b);

    // Titles and messages from the server are plain text, a localization key, or a key with the arguments that fill
    // the places "@1" to "@9" of its text: "NOTICE_KEY @Alpha @12:30". A time of day in them is UTC, and shown as
    // local.
    static bool IsLocalizationKey(std::string_view text);
    static bool HasLocalizationArguments(std::string_view text);
    static std::string SmartLocalization(std::string_view text);

    // Where the character at this position stands, from 1; or the same as "[line,column]".
    static void GetLineAndColumnNumber(std::string_view text, int position, int& line, int& column);
    static std::string GetLineAndColumnNumber(std::string_view text, int position);
};
