/*
 * Reads and writes lists, grids and numbers as text, measures how far two words are apart, and
 * fills in translated texts. The list and grid readers build on Split, whose parts point into the
 * text they were given, so that text must outlive them. Lists and grids raise a DataError for bad
 * data, whereas ParseBool and the localization helpers fall back to something usable.
 * SmartLocalization joins the helpers above it: it finds the key, cuts out the arguments, turns
 * times of day into local ones and puts them into the translation.
 */
#include "core/StringHelper.h"

#include "core/DataError.h"
#include "engine/Clock.h"
#include "engine/base/Parse.h"
#include "engine/base/Utf.h"
#include "engine/files/Localization.h"

namespace {

template <class N>
std::string Join(const std::vector<N>& list, char delimiter) {
    std::string text;
    for (const N number : list) {
        // A number never gives an empty text, so this is false only before the first one: 3, -1
        // and 7 become "3,-1,7", and an empty list gives "".
        if (!text.empty()) text += delimiter;
        text += std::to_string(number);
    }
    return text;
}

template <class N>
N WholeNumber(std::string_view text) {
    N number = 0;
    if (!engine::ReadNumber(text, number)) throw DataError("\"" + std::string(text) + "\" is not a whole number");
    return number;
}

void ReplaceAll(std::string& text, std::string_view what, std::string_view with) {
    // The search goes on behind what was put in, so replacing "a" with "aa" ends. The text to look
    // for must have at least one character: an empty one is found at every place, and the loop
    // wouldn't end.
    for (auto at = text.find(what); at != text.npos; at = text.find(what, at + with.size())) {
        text.replace(at, what.size(), with);
    }
}

// "12:30" or "12:30:00" of UTC as local hours and minutes; anything else as it is.
std::string LocalTimeOfDay(std::string_view text) {
    const auto parts = StringHelper::Split(engine::Trimmed(text), ":");
    const int limits[] = {24, 60, 60};
    int time[3] = {};
    if (parts.size() < 2 || parts.size() > 3) return std::string(text);
    // Seconds are checked like the rest but don't appear in the result. One part out of range, as
    // in "24:00", gives back the whole text unchanged.
    for (std::size_t i = 0; i < parts.size(); ++i) {
        if (!engine::ReadNumber(parts[i], time[i]) || time[i] < 0 || time[i] >= limits[i]) return std::string(text);
    }
    constexpr int day = 24 * 60;
    const auto offset = engine::Clock::Current().UtcOffsetTicks() / (60 * engine::Clock::TicksPerSecond);
    // The added day keeps the sum from going below 0 west of UTC: "01:00" at -5 hours is 60 - 300
    // + 1440 = 1200, so "20:00". The remainder takes it off again: "23:30" at +9 hours is 3390,
    // which leaves 510, so "08:30".
    const int minutes = (time[0] * 60 + time[1] + static_cast<int>(offset) + day) % day;
    const auto twoDigits = [](int number) { return (number < 10 ? "0" : "") + std::to_string(number); };
    return twoDigits(minutes / 60) + ":" + twoDigits(minutes % 60);
}

// Each argument begins after an "@" and ends before the blank in front of the next one.
std::vector<std::string_view> LocalizationArguments(std::string_view text) {
    std::vector<std::string_view> arguments;
    // "KEY @a b @c" gives "a b" and "c": an argument may hold blanks. The one character before the
    // next "@" is cut off whatever it is; when "@" follows "@" at once, there is none to cut and
    // the argument is empty.
    for (auto at = text.find('@'); at != text.npos;) {
        text.remove_prefix(at + 1);
        at = text.find('@');
        arguments.push_back(text.substr(0, at == text.npos || at == 0 ? at : at - 1));
    }
    return arguments;
}

}  // namespace

bool StringHelper::ParseBool(std::string_view text, bool fallback) {
    const std::string lower = engine::Lowered(text);
    if (lower == "true" || lower == "1") return true;
    if (lower == "false" || lower == "0") return false;
    return fallback;
}

std::string StringHelper::MakeListString(const std::vector<int>& list, char delimiter) { return Join(list, delimiter); }
std::string StringHelper::MakeListString(const std::vector<std::int64_t>& list, char delimiter) {
    return Join(list, delimiter);
}

std::vector<int> StringHelper::ParseIntList(std::string_view text, char delimiter) {
    std::vector<int> list;
    // Split gives one empty part for an empty text, which would be read as a number.
    if (text.empty()) return list;
    for (const std::string_view part : Split(text, {&delimiter, 1})) list.push_back(WholeNumber<int>(part));
    return list;
}

std::vector<std::int64_t> StringHelper::ParseLongList(std::string_view text, char delimiter) {
    std::vector<std::int64_t> list;
    if (text.empty()) return list;
    for (const std::string_view part : Split(text, {&delimiter, 1})) list.push_back(WholeNumber<long long>(part));
    return list;
}

bool StringHelper::ParseIntArray(std::string_view text, Grid<int>& out, int width, int height, bool reverse) {
    // Set up before anything can fail, so even for an empty text the caller has a grid of the full
    // size.
    out = Grid<int>(width, height);
    if (text.empty()) return false;
    std::vector<std::string_view> tokens = Split(text, " \r\n\t;,");
    // Separators in a row, such as a comma and a line break, leave empty parts between them that
    // aren't cells.
    std::erase(tokens, std::string_view{});
    // Numbers beyond the last cell are ignored.
    if (tokens.size() < out.Cells().size()) {
        throw DataError("fewer than " + std::to_string(width) + " x " + std::to_string(height) + " numbers in a grid");
    }
    auto token = tokens.begin();
    // The text is read row by row. With reverse, its first row goes to the highest index: of 3
    // rows, row 0 goes to 2.
    for (int row = 0; row < height; ++row)
        for (int column = 0; column < width; ++column)
            engine::ReadNumber(*token++, out(column, reverse ? height - 1 - row : row));
    return true;
}

// Each character of the delimiters splits by itself. Empty parts are kept, so "a,,b" gives three,
// and the result has at least one part.
std::vector<std::string_view> StringHelper::Split(std::string_view text, std::string_view delimiters) {
    std::vector<std::string_view> parts;
    const char* begin = text.data();
    for (const char& c : text) {
        if (std::find(delimiters.begin(), delimiters.end(), c) == delimiters.end()) continue;
        parts.emplace_back(begin, &c - begin);
        begin = &c + 1;
    }
    parts.emplace_back(begin, text.data() + text.size() - begin);
    return parts;
}

std::string StringHelper::Replace(std::string text, std::string_view what, std::string_view with) {
    ReplaceAll(text, what, with);
    return text;
}

std::string StringHelper::GroupDigits(std::int64_t number) {
    std::string digits = std::to_string(number);
    // Goes from the right, so a comma put in doesn't shift the places still to come. The
    // comparison counts as 1 for a negative number and keeps a comma from following the sign:
    // -123456 becomes "-123,456", not "-,123,456".
    for (int at = static_cast<int>(digits.size()) - 3; at > (number < 0); at -= 3) digits.insert(at, 1, ',');
    return digits;
}

// Fills a table in which each cell builds on shorter beginnings of both words; the last cell is
// the answer. It counts UTF-16 units, so a character that takes two of them can cost two steps.
int StringHelper::DamerauLevenshteinDistance(std::string_view first, std::string_view second) {
    const std::u16string a = engine::ToUtf16(first), b = engine::ToUtf16(second);
    const int width = static_cast<int>(a.size()), height = static_cast<int>(b.size());
    Grid<int> distance(width + 1, height + 1);  // of the first x characters of a to the first y of b
    // Against an empty beginning, each character costs one step.
    for (int x = 0; x <= width; ++x) distance(x, 0) = x;
    for (int y = 0; y <= height; ++y) distance(0, y) = y;
    for (int y = 1; y <= height; ++y) {
        for (int x = 1; x <= width; ++x) {
            const int replaced = distance(x - 1, y - 1) + (a[x - 1] != b[y - 1]);
            int least = std::min({distance(x - 1, y) + 1, distance(x, y - 1) + 1, replaced});
            // Two neighbours in the other order cost one step instead of two: "ab" to "ba" is 1. A
            // swapped pair can't be edited further, so "ca" to "abc" is 3.
            const bool swapped = x > 1 && y > 1 && a[x - 1] == b[y - 2] && a[x - 2] == b[y - 1];
            if (swapped) least = std::min(least, distance(x - 2, y - 2) + 1);
            distance(x, y) = least;
        }
    }
    return distance(width, height);
}

// Capitals, digits, "-" and "_" alone make a key, so a plain number and an empty text count as one
// too.
bool StringHelper::IsLocalizationKey(std::string_view text) {
    return HasLocalizationArguments(text) ||
           text.find_first_not_of("-0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ_") == text.npos;
}

bool StringHelper::HasLocalizationArguments(std::string_view text) {
    return text.find(' ') != text.npos && text.find('@') != text.npos;
}

std::string StringHelper::SmartLocalization(std::string_view text) {
    if (!IsLocalizationKey(text)) return std::string(text);
    if (!HasLocalizationArguments(text)) return engine::Localized(text);
    std::string result = engine::Localized(text.substr(0, text.find(' ')));
    std::vector<std::string_view> arguments = LocalizationArguments(text);
    // With a tenth, "@1" would also match the beginning of "@10".
    if (arguments.size() > 9) arguments.resize(9);
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        // An argument that isn't a time of day goes in as it is. One that the translation has no
        // place for is left out.
        ReplaceAll(result, "@" + std::to_string(i + 1), LocalTimeOfDay(arguments[i]));
    }
    return result;
}

void StringHelper::GetLineAndColumnNumber(std::string_view text, int position, int& line, int& column) {
    line = column = 1;
    for (; position > 0 && !text.empty(); --position) {
        const bool lineEnds = engine::TakeCharacter(text) == '\n';
        line += lineEnds;
        column = lineEnds ? 1 : column + 1;
    }
}

std::string StringHelper::GetLineAndColumnNumber(std::string_view text, int position) {
    int line, column;
    GetLineAndColumnNumber(text, position, line, column);
    return "[" + std::to_string(line) + "," + std::to_string(column) + "]";
}
