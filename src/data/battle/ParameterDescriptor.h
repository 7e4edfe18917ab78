#pragma once

#include "core/OrderedMap.h"
#include "data/store/RecordXml.h"

ENUM(ActorParameterType, int, Attack = 1, AttackMin, AttackMax, Defense, Restoration, MaxHp, Move, Critical,
     CriDamageRate, Accuracy, Dodge)

// The bounds that a parameter of an actor is kept in.
class ParameterDescriptor {
public:
    ParameterDescriptor() = default;
    explicit ParameterDescriptor(const XmlElement& element);
    static OrderedMap<ActorParameterType, ParameterDescriptor> Parse(std::string_view text);

    ActorParameterType _type{};
    int _min = 0, _max = 0;
};
