#pragma once

#include <vector>

#include "data/battle/EffectTypes.h"

// The numbers of a fight are whole ones: to the nearest, halves to the even neighbour.
int Rounded(float value);

// One of the adjustments that passives and abnormalities make to a damage or a healing.
struct MethodValue {
    MethodType _type{};
    float _value = 0;

    float Calc(float input) const { return CalMethodValue(_type, _value, input); }

    // All of them on one number: the least of the set values replaces it, then come the additions, then what raises it
    // (50% and 20% more are 70% more), then what lowers it. Each step is rounded.
    static int Calc(std::vector<MethodValue> list, int input);
};
