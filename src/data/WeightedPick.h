#pragma once

#include <functional>

#include "core/Well512.h"

// The first entry at which the running sum of the weights reaches one draw; none when the draw lies beyond them all.
// So weights needn't add up to 1: what is missing is the chance of nothing.
template <class List, class Weight>
auto PickByWeight(List& list, Weight weight, float roll = Well512::Next01()) -> decltype(&*list.begin()) {
    float sum = 0;
    for (auto& entry : list) {
        sum += std::invoke(weight, entry);
        if (roll <= sum) return &entry;
    }
    return nullptr;
}
