#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "data/battle/EffectTypes.h"
#include "data/battle/ParameterDescriptor.h"

// How a modifier changes a value. The types act in this order, whatever the order in which modifiers came.
enum class CalculateType { TOVALUE, ADD, MINUS, MULTIPLY_TYPE_MUL, MULTIPLY_TYPE_ADD };

struct FloatingValueBender {
    float _bendingValue = 0;
    CalculateType _bendingType{};
};

// A modifier of one parameter of an actor. Items, passives and abnormalities write theirs as text:
//
//   AttackMin+12   Defense-5   Dodge*1.1   Move=0   Critical+0.5~1.5 (each reading draws a number between the two)
struct Influence : FloatingValueBender {
    using List = std::vector<std::shared_ptr<const Influence>>;

    Influence(ActorParameterType parameterType, CalculateType type, float value)
        : FloatingValueBender{value, type}, _parameterType(parameterType) {}

    // None, and a line in the log, when the text names no parameter, no operator or no number. An empty text is none
    // as well. What follows an "@" is a remark of the author.
    static std::shared_ptr<const Influence> CreateFromString(std::string_view text);
    // Separated by ';'. What can't be read is left out.
    static List CreateListFromString(std::string_view text);
    // What a lasting effect changes: that of an abnormality, or a passive, whose types have the same numbers here.
    // Nothing when it acts in another way.
    static List Of(AbnormalityEffectType effect, MethodType method, float value);

    // The parameter and the number with its sign, whatever the operator: "AttackMin+12".
    std::string ToString() const;

    ActorParameterType _parameterType;
};
