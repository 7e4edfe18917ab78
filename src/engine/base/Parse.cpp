/*
 * Text from templates and settings becomes numbers, vectors and colours here. The Read functions
 * report failure by their result, while the Parse functions build on them and raise through
 * BadValue. Numbers go through from_chars and to_chars, which ignore the locale. Named colours
 * live in one palette that NameColor fills and ReadColor searches first, so a name must be given
 * before a text that uses it is read.
 */
#include "engine/base/Parse.h"

#include <charconv>
#include <map>
#include <stdexcept>

namespace engine {

namespace {

template <class N>
bool Read(std::string_view text, N& out) {
    // from_chars takes no leading plus, so one is dropped. "+-5" keeps its plus and fails, where
    // dropping it would let it pass as -5.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    N value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (text.empty() || error != std::errc() || end != text.data() + text.size()) return false;
    out = value;
    return true;
}

// Made on first use, so colours can be named even while other globals are still being set up.
std::map<std::string, Color, std::less<>>& Palette() {
    static std::map<std::string, Color, std::less<>> palette;
    return palette;
}

}  // namespace

std::string_view Trimmed(std::string_view text) {
    const auto isBlank = [](char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; };
    while (!text.empty() && isBlank(text.front())) text.remove_prefix(1);
    while (!text.empty() && isBlank(text.back())) text.remove_suffix(1);
    return text;
}

std::string Lowered(std::string_view text) {
    std::string lower(text);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return lower;
}

bool ReadNumber(std::string_view text, int& out) { return Read(Trimmed(text), out); }
bool ReadNumber(std::string_view text, long long& out) { return Read(Trimmed(text), out); }
bool ReadNumber(std::string_view text, float& out) { return Read(Trimmed(text), out); }

int ReadNumbers(std::string_view text, float* out, int most) {
    int count = 0;
    while (!(text = Trimmed(text)).empty()) {
        const std::string_view part = text.substr(0, text.find_first_of(" ,\t\r\n"));
        // Takes one separator along with the number. "1, 2" gives two numbers, but "1,,2" leaves
        // an empty part, which is no number and yields -1.
        text.remove_prefix(std::min(text.size(), part.size() + 1));
        // The count is tested first, so nothing is written past `most`. Numbers read before a
        // failure stay in `out`.
        if (count == most || !ReadNumber(part, out[count++])) return -1;
    }
    return count;
}

std::string NumberText(float value) {
    char text[32];
    // to_chars writes no closing zero, so `end` marks the length. Large values get an exponent:
    // 12345678 becomes "1.234568e+07".
    const auto end = std::to_chars(text, text + sizeof text, value, std::chars_format::general, 7).ptr;
    return std::string(text, end);
}

void BadValue(std::string_view text, std::string_view expected) {
    throw std::invalid_argument("\"" + std::string(text) + "\" is not " + std::string(expected));
}

vec3 ParsePlace(std::string_view text) {
    float f[3] = {};
    // Numbers left out stay 0: "5" gives (5, 0, 0), whereas ParseValue<vec3> gives (5, 5, 5).
    if (ReadNumbers(text, f, 3) < 1) BadValue(text, "one, two or three numbers");
    return {f[0], f[1], f[2]};
}

vec3 ParseTurn(std::string_view text) {
    float f[3] = {};
    const int count = ReadNumbers(text, f, 3);
    if (count != 1 && count != 3) BadValue(text, "one or three numbers");
    return count == 1 ? vec3(0, 0, f[0]) : vec3(f[0], f[1], f[2]);
}

void NameColor(std::string name, Color color) { Palette()[std::move(name)] = color; }

bool ReadColor(std::string_view text, Color& out) {
    // Names match exactly, with case and blanks counting, and win over digits that spell the same.
    if (const auto named = Palette().find(text); named != Palette().end()) {
        out = named->second;
        return true;
    }
    if (text.starts_with('#')) text.remove_prefix(1);
    unsigned value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, 16);
    if ((text.size() != 6 && text.size() != 8) || error != std::errc() || end != text.data() + text.size())
        return false;
    // Six digits get full alpha: ff8000 becomes ff8000ff, which is red 1, green about 0.5, blue 0,
    // alpha 1.
    if (text.size() == 6) value = value << 8 | 0xff;
    out = {(value >> 24) / 255.f, (value >> 16 & 0xff) / 255.f, (value >> 8 & 0xff) / 255.f, (value & 0xff) / 255.f};
    return true;
}

namespace detail {

bool ParseBool(std::string_view text) {
    if (text == "true" || text == "1") return true;
    if (text != "false" && text != "0") BadValue(text, "true or false");
    return false;
}

int ParseInt(std::string_view text) {
    int value = 0;
    if (!ReadNumber(text, value)) BadValue(text, "a whole number");
    return value;
}

Color ParseColor(std::string_view text) {
    Color color;
    if (!ReadColor(text, color)) BadValue(text, "a colour (rrggbb, rrggbbaa, or a name of the palette)");
    return color;
}

}  // namespace detail

}  // namespace engine
