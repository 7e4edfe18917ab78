#pragma once

#include <limits>
#include <string>

#include "data/battle/Influence.h"
#include "data/battle/PassiveDescriptor.h"

// A passive that an actor carries, with the value that this very one has. Monsters have them from their tables, heroes
// from their equipment and its gems.
class PassiveSkill {
public:
    static constexpr float RANDOM_VALUE = std::numeric_limits<float>::lowest();  // draws one that the record allows

    explicit PassiveSkill(const PassiveDescriptor& desc, float value = RANDOM_VALUE);

    const PassiveDescriptor& Desc() const { return _desc; }
    float Value() const { return _value; }
    const Influence::List& GetInfluenes() const { return _influences; }  // what it does to the parameters of its owner
    float CalMethodValue(float input) const { return ::CalMethodValue(_desc._method, _value, input); }
    std::string GetLocalizedStr() const;  // its description, with the numbers

private:
    const PassiveDescriptor& _desc;
    float _value;
    Influence::List _influences;
};
