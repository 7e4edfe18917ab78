/*
 * Reads gold drops from XML and rolls them: first whether there is any gold, then a random factor
 * that scales _goldValue, rounded and capped at MAX_GOLD.
 */
#include "data/economy/RewardGoldDescriptor.h"

#include <cmath>

#include "core/Well512.h"
#include "data/store/XmlTable.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"

OrderedMap<int, RewardGoldDescriptor> RewardGoldDescriptor::Parse(std::string_view text) {
    return ParseRecords<RewardGoldDescriptor>(text);
}

RewardGoldDescriptor::RewardGoldDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("prob", _prob)("goldValue", _goldValue);
    xml("MoneyMinNormalize", _minNormalize)("MoneyMaxNormalize", _maxNormalize);
}

int RewardGoldDescriptor::GenerateRewardGold() const {
    // With _prob 0.3 a roll of 0.31 gives nothing, while 0.3 itself still goes on.
    if (Well512::Next01() > _prob) return 0;
    const float normalize = Well512::Next(_minNormalize, _maxNormalize);
    // 0.5 times 25 is 12.5 and becomes 12; 1.5 times 25 is 37.5 and becomes 38.
    const float gold = std::nearbyint(normalize * static_cast<float>(_goldValue));  // a half goes to the even neighbour
    // Compared while still a float, since converting a value too large for int is undefined.
    if (gold <= MAX_GOLD) return static_cast<int>(gold);
    engine::log::Error("gold generation is failed !! gold=" + engine::NumberText(gold) +
                       ", normalize=" + engine::NumberText(normalize) + ", rewardGoldId=" + std::to_string(_id));
    return MAX_GOLD;
}
