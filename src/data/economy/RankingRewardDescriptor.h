#pragma once

#include <string_view>
#include <vector>

#include "engine/base/Xml.h"

// What the ranks from _min to _max are given.
class RankingRewardDescriptor final {
public:
    static std::vector<RankingRewardDescriptor> Parse(std::string_view text);
    explicit RankingRewardDescriptor(const XmlElement& element);

    int _min = 0, _max = 0;
    int _gold = 0, _crystal = 0;
    int _elvenPowder = 0, _redSpinel = 0, _blueSpinel = 0, _greenSpinel = 0;
};
