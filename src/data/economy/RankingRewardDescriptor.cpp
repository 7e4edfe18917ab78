/*
 * Turns XML text into a plain list of rank bands; a record has no id, so a band is found by
 * comparing a rank with _min and _max.
 */
#include "data/economy/RankingRewardDescriptor.h"

#include "data/store/XmlTable.h"

std::vector<RankingRewardDescriptor> RankingRewardDescriptor::Parse(std::string_view text) {
    return ParseList<RankingRewardDescriptor>(text);
}

RankingRewardDescriptor::RankingRewardDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("min", _min)("max", _max)("gold", _gold)("crystal", _crystal)("elvenPowder", _elvenPowder);
    xml("redSpinel", _redSpinel)("blueSpinel", _blueSpinel)("greenSpinel", _greenSpinel);
}
