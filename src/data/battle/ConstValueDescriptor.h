#pragma once

#include <string_view>

// The constants of the damage rules.
class ConstValueDescriptor {
public:
    // Raises a DataError unless each of them is there once, as a number.
    static ConstValueDescriptor Parse(std::string_view text);

    // Of an actor's parameters: how likely a blow is critical, and what that adds to the damage, 1 being all of it
    // again.
    float CriticalChance(float critical) const { return critical * _criticalRateConst; }
    float CriticalDamage(float rate) const { return rate * _criticalDamageRatio; }

    float _criticalDamageRatio = 0;
    float _defenseConst = 0, _defenseAdjust = 0;
    float _sideDamageRatio = 0, _backDamageRatio = 0;
    float _accuracyConst = 0, _dodgeConst = 0;
    float _criticalRateConst = 0;
};
