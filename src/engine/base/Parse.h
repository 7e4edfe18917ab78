#pragma once

#include <string>
#include <string_view>
#include <type_traits>

#include "engine/base/Enum.h"
#include "engine/base/Math.h"

// Values as they stand in templates and settings. What can't be read raises std::invalid_argument.
namespace engine {

// The text without the blanks around it.
std::string_view Trimmed(std::string_view text);
// In lower case, for names, paths and addresses: only A to Z change.
std::string Lowered(std::string_view text);

// The whole text as a decimal number, whatever the language of the device. False, and `out` as it was, when it is none.
bool ReadNumber(std::string_view text, int& out);
bool ReadNumber(std::string_view text, long long& out);
bool ReadNumber(std::string_view text, float& out);
// Several, separated by blanks or commas: how many there were, or -1 for anything else or more than `most`.
int ReadNumbers(std::string_view text, float* out, int most);

// A number as people read it, in up to seven digits: "12", "0.5", "-3".
std::string NumberText(float value);

[[noreturn]] void BadValue(std::string_view text, std::string_view expected);

// Where something stands: x, y and z, of which the last may be left out.
vec3 ParsePlace(std::string_view text);
// Angles about the three axes; a single one turns about the view axis, as pictures do.
vec3 ParseTurn(std::string_view text);

// Gives a colour a name that templates and label texts may use in place of its digits.
void NameColor(std::string name, Color color);
// "rrggbb" or "rrggbbaa", or the name of a colour of the palette. False, and `out` as it was, for anything else.
bool ReadColor(std::string_view text, Color& out);

namespace detail {
bool ParseBool(std::string_view text);
int ParseInt(std::string_view text);
Color ParseColor(std::string_view text);
}  // namespace detail

template <class V>
V ParseValue(std::string_view text) {
    using namespace detail;
    float f[4] = {};
    if constexpr (std::is_same_v<V, bool>) {
        return ParseBool(text);
    } else if constexpr (NamedEnum<V>) {
        V value{};
        if (!EnumFromName(text, value)) BadValue(text, EnumMembersText(V{}));
        return value;
    } else if constexpr (std::is_integral_v<V>) {
        return static_cast<V>(ParseInt(text));
    } else if constexpr (std::is_floating_point_v<V>) {
        if (ReadNumbers(text, f, 1) != 1) BadValue(text, "a number");
        return f[0];
    } else if constexpr (std::is_same_v<V, vec2>) {
        const int count = ReadNumbers(text, f, 2);
        if (count < 1) BadValue(text, "one or two numbers");
        return count == 1 ? vec2(f[0]) : vec2(f[0], f[1]);
    } else if constexpr (std::is_same_v<V, vec3>) {  // one number stands for all three, two leave z at 0
        const int count = ReadNumbers(text, f, 3);
        if (count < 1) BadValue(text, "one, two or three numbers");
        return count == 1 ? vec3(f[0]) : vec3(f[0], f[1], f[2]);
    } else if constexpr (std::is_same_v<V, vec4>) {
        if (ReadNumbers(text, f, 4) != 4) BadValue(text, "four numbers");
        return {f[0], f[1], f[2], f[3]};
    } else if constexpr (std::is_same_v<V, Rect>) {
        if (ReadNumbers(text, f, 4) != 4) BadValue(text, "four numbers");
        return {f[0], f[1], f[2], f[3]};
    } else if constexpr (std::is_same_v<V, Color>) {
        return ParseColor(text);
    } else {
        return V(text);
    }
}

}  // namespace engine
