/*
 * Reads influences from the text of tables, like "Attack+5;MaxHp*1.1". Each part is split at its
 * operator into a parameter and a value, and a value may be a range that is drawn once, while
 * reading. What can't be read is logged and left out.
 */
#include "actors/Influence.h"

#include <charconv>
#include <cmath>
#include <optional>

#include "core/StringHelper.h"
#include "core/Well512.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"

namespace {

// The first of these that a text has anywhere is its operator: so "Attack+-5" adds -5, and "Attack=-5" sets it.
constexpr std::pair<char, CalculateType> OPERATORS[] = {{'+', CalculateType::ADD},
                                                        {'*', CalculateType::MULTIPLY_TYPE_ADD},
                                                        {'=', CalculateType::TOVALUE},
                                                        {'-', CalculateType::MINUS}};

// Rolled numbers are kept as players see them, with seven digits.
float SevenDigits(float value) {
    // Writes the number and reads it back, so 12.3456789 becomes 12.34568.
    char text[32];
    const auto end = std::to_chars(text, text + sizeof text, value, std::chars_format::general, 7).ptr;
    std::from_chars(text, end, value);
    return value;
}

// A number, or two joined by "~" to draw one between them.
std::optional<float> ReadValue(std::string_view text) {
    float from = 0, to = 0;
    const auto tilde = text.find('~');
    // Without a tilde this takes the whole text. Only drawn numbers are rounded; a single one is
    // returned as it was read.
    if (!engine::ReadNumber(text.substr(0, tilde), from)) return std::nullopt;
    if (tilde == text.npos) return from;
    if (!engine::ReadNumber(text.substr(tilde + 1), to)) return std::nullopt;
    return SevenDigits(Well512::Next(from, to));
}

}  // namespace

std::shared_ptr<const Influence> Influence::CreateFromString(std::string_view text) {
    if (text.empty()) return nullptr;
    const auto found = std::find_if(std::begin(OPERATORS), std::end(OPERATORS),
                                    [&](const auto& entry) { return text.find(entry.first) != text.npos; });
    if (found == std::end(OPERATORS)) {
        engine::log::Warning("Influence Operator parsing Error. influenceStr=" + std::string(text));
        return nullptr;
    }
    const auto at = text.find(found->first);
    std::string_view valueText = text.substr(at + 1);
    // The remark has to go before the value is read as a number: "Attack+5@boots" leaves "5".
    if (const auto remark = valueText.find('@'); remark != valueText.npos) {
        valueText = valueText.substr(0, remark);
        engine::log::Info(valueText);
    }

    ActorParameterType parameterType{};
    const bool known = StringHelper::StringToEnum(text.substr(0, at), parameterType);
    // Nothing is drawn for an unknown parameter, so such a text doesn't advance the random
    // numbers.
    const std::optional<float> value = known ? ReadValue(valueText) : std::nullopt;
    if (!value) {
        engine::log::Error("\"" + std::string(text) + "\" changes no parameter");
        return nullptr;
    }
    // Each call makes an object of its own, so the same text read twice counts twice in a
    // FloatingValue.
    return std::make_shared<Influence>(parameterType, found->second, *value);
}

Influence::List Influence::CreateListFromString(std::string_view text) {
    List list;
    // One bad part doesn't spoil the rest: "Attack+5;bogus;MaxHp*1.1" gives two influences.
    for (const std::string_view part : StringHelper::Split(text, ";"))
        if (auto influence = CreateFromString(part)) list.push_back(std::move(influence));
    return list;
}

std::string Influence::ToString() const {
    // The sign is written by hand, and the absolute value keeps a second minus out: -5 on Attack
    // reads "Attack-5".
    return EnumName(_parameterType) + (_bendingValue < 0 ? "-" : "+") + engine::NumberText(std::abs(_bendingValue));
}
