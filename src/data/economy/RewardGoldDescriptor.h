#pragma once

#include <string_view>

#include "core/OrderedMap.h"
#include "engine/base/Xml.h"

// How much gold a monster or a chest drops.
class RewardGoldDescriptor final {
public:
    static constexpr int MAX_GOLD = 10000;  // in one drop

    static OrderedMap<int, RewardGoldDescriptor> Parse(std::string_view text);
    explicit RewardGoldDescriptor(const XmlElement& element);

    int GenerateRewardGold() const;

    int _id = 0;
    float _prob = 0;  // that there is any
    int _goldValue = 0;
    float _minNormalize = 0, _maxNormalize = 0;  // the amount is multiplied by something in between
};
