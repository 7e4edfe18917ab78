#pragma once

#include <string_view>

// The constants of the damage rules.
class ConstValueDescriptor {
public:
    // Raises a DataError unless each of them is there once, as a number.
    static ConstValueDescriptor Parse(std::string_view text);

    float _criticalDamageRatio = 0;
    float _defenseConst = 0, _defenseAdjust = 0;
    float _sideDamageRatio = 0, _backDamageRatio = 0;
    float _accuracyConst = 0, _dodgeConst = 0;
    float _criticalRateConst = 0;
};
