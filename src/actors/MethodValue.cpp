#include "actors/MethodValue.h"

#include <algorithm>
#include <cmath>
#include <limits>

// What lasts for ever may be prolonged all the same.
int Rounded(float value) {
    using Int = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<long>(std::lrint(value), Int::min(), Int::max()));
}

int MethodValue::Calc(std::vector<MethodValue> list, int input) {
    // Rounding makes the order count within a method as well: larger values first.
    std::ranges::sort(list, {}, [](const MethodValue& entry) {
        const int turn = entry._type == MethodType::FORCE ? 0 : entry._type == MethodType::RATIO ? 1 : 2;
        return std::pair(turn, -entry._value);
    });

    float gain = 1, loss = 1;
    for (const auto& [type, value] : list) {
        if (type == MethodType::FORCE) input = Rounded(value);
        if (type == MethodType::ADJUST) input = Rounded(value + input);
        if (type == MethodType::RATIO) (value > 1 ? gain : loss) += value - 1;
    }
    if (gain != 1) input = Rounded(gain * input);
    if (loss != 1) input = Rounded(loss * input);
    return input;
}
