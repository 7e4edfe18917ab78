#pragma once

#include <string>

#include "engine/scene/Deferred.h"
#include "engine/scene/Object.h"

class Unit;

// The large bar of the hero or of a boss, with its level, its name and its conditions.
class UnitHpBar final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    void Setup(Unit* unit, std::string name);  // without a name: that of the record
    Unit* TargetUnit() const;
};
