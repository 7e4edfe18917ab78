/*
 * Loads drop tables and draws from them in two stages: a weighted draw picks a pocket id here,
 * then the pocket itself picks the item. The pocket is looked up in TableManager at the time of
 * the draw, so both tables must be loaded by then.
 */
#include "data/economy/RewardDescriptor.h"

#include "data/WeightedPick.h"
#include "data/economy/RewardPocketDescriptor.h"
#include "data/store/PackedTable.h"
#include "data/store/RecordXml.h"
#include "data/store/TableManager.h"

OrderedMap<int, RewardDescriptor> RewardDescriptor::Load(std::string_view bytes) {
    return LoadRecords<RewardDescriptor>("RewardDescriptor", bytes);
}

RewardDescriptor::RewardDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("sumProb", _sumProb);
    for (const XmlElement& child : xml.Children()) {
        IdProbInfo& pocket = _rewardPocket.emplace_back();
        RecordXml{child}("pocketId", pocket._id)("prob", pocket._prob);
    }
}

std::optional<ItemData> RewardDescriptor::PickRewardItem(ActorClass limitClass, int limitLevel) const {
    // With _sumProb 1 and weights 0.2 and 0.3, a draw of 0.1 takes the first pocket, 0.4 the
    // second, and 0.7 none.
    const IdProbInfo* drawn = PickByWeight(_rewardPocket, &IdProbInfo::_prob, Well512::Next(0.f, _sumProb));
    if (!drawn) return {};
    const RewardPocketDescriptor* pocket = TableManager::Instance().RewardPocketData().Find(drawn->_id);
    // A pocket id that the table doesn't know counts as no drop, just like an empty pocket.
    return pocket ? pocket->GetRewardItemId(limitClass, limitLevel) : std::nullopt;
}

void RewardDescriptor::Fields(BinaryHelper& packed) { packed.Serialize(_id, _sumProb, UInt16Count(_rewardPocket)); }
