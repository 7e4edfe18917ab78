/*
 * Reads typed values from XML attributes. Text fetches the raw attribute for the single values and
 * the colour, while the lists go through Parts, and those of numbers on through Numbers. Bad input
 * is treated in three ways: single values fall back, lists of numbers log and skip, and a colour
 * out of range throws.
 */
#include "core/XMLHelper.h"

#include "core/DataError.h"
#include "core/StringHelper.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"

namespace {

std::string_view Text(const XmlElement& element, const char* name) { return element.attribute(name).value(); }

std::vector<std::string_view> Parts(const XmlElement& element, const char* name, char delimiter) {
    const std::string_view text = Text(element, name);
    // Split keeps empty parts, so an empty text would come out as a list with one empty part. The
    // parts are views into the attribute's text, not copies.
    return text.empty() ? std::vector<std::string_view>{} : StringHelper::Split(text, {&delimiter, 1});
}

template <class N>
std::vector<N> Numbers(const XmlElement& element, const char* name, char delimiter,
                       std::string (*complaint)(std::string_view part)) {
    std::vector<N> list;
    // "1,x,3" gives {1, 3} and one logged error. Later numbers move up, so a position in the list
    // needn't be the position in the attribute.
    for (const std::string_view part : Parts(element, name, delimiter)) {
        N value = 0;
        if (engine::ReadNumber(part, value))
            list.push_back(value);
        else
            engine::log::Error(complaint(part));
    }
    return list;
}

}  // namespace

bool XMLHelper::ParseBool(const XmlElement& element, const char* name, bool fallback) {
    return StringHelper::ParseBool(Text(element, name), fallback);
}

int XMLHelper::ParseInt(const XmlElement& element, const char* name, int fallback) {
    // The fallback is also the output, so it comes back unchanged unless a number is read into it.
    engine::ReadNumber(Text(element, name), fallback);
    return fallback;
}

float XMLHelper::ParseFloat(const XmlElement& element, const char* name, float fallback) {
    engine::ReadNumber(Text(element, name), fallback);
    return fallback;
}

std::string XMLHelper::ParseString(const XmlElement& element, const char* name, std::string_view fallback) {
    const std::string_view text = Text(element, name);
    return std::string(text.empty() ? fallback : text);
}

bool XMLHelper::ParseColor(const XmlElement& element, const char* name, Color32& color) {
    const auto parts = StringHelper::Split(Text(element, name), ",;");
    if (parts.size() != 3) return false;
    // Gathered here first, so that a bad part leaves the caller's colour untouched: "255,300,0"
    // throws at its second part, with nothing assigned yet.
    std::uint8_t bytes[3];
    for (int i = 0; i < 3; ++i) {
        int value = -1;
        if (!engine::ReadNumber(parts[i], value) || value < 0 || value > 255) {
            throw DataError(std::string(name) + ": \"" + std::string(parts[i]) + "\" is not 0 to 255");
        }
        bytes[i] = static_cast<std::uint8_t>(value);
    }
    color = {bytes[0], bytes[1], bytes[2], 255};
    return true;
}

std::vector<int> XMLHelper::ParseIntList(const XmlElement& element, const char* name, char delimiter) {
    return Numbers<int>(element, name, delimiter,
                        [](std::string_view part) { return "Parse Error : " + std::string(part); });
}

std::vector<float> XMLHelper::ParseFloatList(const XmlElement& element, const char* name, char delimiter) {
    return Numbers<float>(element, name, delimiter, [](std::string_view) { return std::string("Parse Error"); });
}

std::vector<std::string> XMLHelper::ParseStringList(const XmlElement& element, const char* name, char delimiter) {
    const auto parts = Parts(element, name, delimiter);
    // Copies the views into strings of their own. Empty parts stay, so "a,,b" gives three entries.
    return {parts.begin(), parts.end()};
}
