/*
 * Turns texts and lasting effects into modifiers of actor parameters. A text is cut at its
 * operator into a parameter's name and a number; a lasting effect finds its parameters by its type
 * and its calculation by its method. Both paths give shared, constant modifiers, so a number drawn
 * from a range is fixed when the text is read and is the same for all who hold it. What can't be
 * read is logged and left out, without stopping the caller.
 */
#include "data/battle/Influence.h"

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

// A number, or two joined by "~" to draw one between them.
std::optional<float> ReadValue(std::string_view text) {
    float from = 0, to = 0;
    const auto tilde = text.find('~');
    // Without a tilde the position is npos, and substr then takes the whole text.
    if (!engine::ReadNumber(text.substr(0, tilde), from)) return std::nullopt;
    if (tilde == text.npos) return from;
    if (!engine::ReadNumber(text.substr(tilde + 1), to)) return std::nullopt;
    float rolled = Well512::Next(from, to);
    engine::ReadNumber(engine::NumberText(rolled), rolled);  // kept as players see it, with seven digits
    return rolled;
}

// The parameters that an effect changes; none for what acts in another way.
std::vector<ActorParameterType> ParametersOf(AbnormalityEffectType type) {
    using enum ActorParameterType;
    // Attack stands for three parameters, so one attack effect becomes three modifiers; the other
    // types listed change one.
    switch (type) {
        case AbnormalityEffectType::PHYSICAL_ATTACK:
            return {Attack, AttackMin, AttackMax};
        case AbnormalityEffectType::PHYSICAL_DEFENSE:
            return {Defense};
        case AbnormalityEffectType::MAX_HP:
            return {MaxHp};
        case AbnormalityEffectType::CRITICAL_RATE:
            return {Critical};
        case AbnormalityEffectType::CRITICAL_DAMAGE_RATIO:
            return {CriDamageRate};
        case AbnormalityEffectType::HIT_RATIO:
            return {Accuracy};
        case AbnormalityEffectType::DODGE_RATIO:
            return {Dodge};
        case AbnormalityEffectType::HP_RESTORATION:
            return {Restoration};
        default:
            return {};
    }
}

// Without a method, only the sign of a negative value tells what to do with it.
std::optional<CalculateType> CalculationOf(MethodType method, float value) {
    // A ratio is of the type that "*" gives in a text, and a forced value of the type of "=".
    // MULTIPLY_TYPE_MUL comes from neither path.
    switch (method) {
        case MethodType::FORCE:
            return CalculateType::TOVALUE;
        case MethodType::ADJUST:
            return CalculateType::ADD;
        case MethodType::RATIO:
            return CalculateType::MULTIPLY_TYPE_ADD;
    }
    // A value of -10 is added and so lowers the parameter by 10. A plain 10 could be a sum or a
    // factor, so it gives no calculation.
    return value < 0 ? std::optional(CalculateType::ADD) : std::nullopt;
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
    // The operator itself is cut off: "Defense-5" leaves "5" with the type MINUS, while
    // "Defense+-5" leaves "-5" with ADD.
    std::string_view valueText = text.substr(at + 1);
    if (const auto remark = valueText.find('@'); remark != valueText.npos) {
        valueText = valueText.substr(0, remark);
        engine::log::Info(valueText);
    }

    ActorParameterType parameterType{};
    const bool known = StringHelper::StringToEnum(text.substr(0, at), parameterType);
    // The number is read after the name is known, so a misspelt parameter doesn't use up a random
    // draw.
    const std::optional<float> value = known ? ReadValue(valueText) : std::nullopt;
    if (!value) {
        engine::log::Error("\"" + std::string(text) + "\" changes no parameter");
        return nullptr;
    }
    return std::make_shared<Influence>(parameterType, found->second, *value);
}

Influence::List Influence::CreateListFromString(std::string_view text) {
    List list;
    // "AttackMin+12;Defense-5" gives two modifiers. An empty part, as after a last semicolon, is
    // dropped without a line in the log.
    for (const std::string_view part : StringHelper::Split(text, ";"))
        if (auto influence = CreateFromString(part)) list.push_back(std::move(influence));
    return list;
}

Influence::List Influence::Of(AbnormalityEffectType effect, MethodType method, float value) {
    const std::optional<CalculateType> type = CalculationOf(method, value);
    List list;
    // An effect that changes no parameter skips the loop, so it gives an empty list without a
    // warning, even when it has no method.
    for (const ActorParameterType parameter : ParametersOf(effect)) {
        if (type)
            list.push_back(std::make_shared<Influence>(parameter, *type, value));
        else
            engine::log::Warning(EnumName(parameter) + " " + engine::NumberText(value) +
                                 " has no method, and changes nothing");
    }
    return list;
}

std::string Influence::ToString() const {
    // The sign is written apart from the number, so the number goes in without its own: -5 gives
    // "-5", and 0 gives "+0".
    return EnumName(_parameterType) + (_bendingValue < 0 ? "-" : "+") + engine::NumberText(std::abs(_bendingValue));
}
