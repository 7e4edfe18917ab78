/*
 * Reads and packs the blocks of a floor, and makes the random choices for their stages. A block
 * builds its stages from its "platformingSettings" children, and a stage its challenges from its
 * "set" children; children of other names are passed over. For a stage, PickRandomSetId comes
 * first, as the category getters need the record that belongs to the picked id. That record picks
 * a number and the stage adds its own start, so one challenge can serve many blocks.
 */
#include "data/world/DungeonFloorBlockDescriptor.h"

#include "data/WeightedPick.h"
#include "data/world/PlatformingDescriptor.h"

PlatformingSetDescriptor::PlatformingSetDescriptor(const XmlElement& element) {
    RecordXml{element}("setId", _id)("prob", _prob);
}

void PlatformingSetDescriptor::Fields(BinaryHelper& packed) { packed.Serialize(_id, _prob); }

PlatformingSettingsDescriptor::PlatformingSettingsDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("propInitId", _propInitId)("unitInitId", _unitInitId)("treasureInitId", _treasureInitId);
    xml("gimmickInitId", _gimmickInitId)("waitTurn", _waitTurn)("score", _score);
    for (const XmlElement& child : xml.Children("set")) _sets.emplace_back(child);
}

void PlatformingSettingsDescriptor::Fields(BinaryHelper& packed) {
    packed.Serialize(_propInitId, _unitInitId, _treasureInitId, _gimmickInitId, _waitTurn, _score, _sets);
}

// Each call picks anew, so the result must be kept if more than one step depends on it.
int PlatformingSettingsDescriptor::PickRandomSetId() const {
    const PlatformingSetDescriptor* set = PickByWeight(_sets, &PlatformingSetDescriptor::_prob);
    return set ? set->_id : 0;
}

// With a _propInitId of 100 and a pick of 3, the category is 103. This one and the three below
// pick again on every call, and each kind counts from its own start.
int PlatformingSettingsDescriptor::GetPropCategoryId(const PlatformingDescriptor& record) const {
    return _propInitId + record.PickRandomProp();
}
int PlatformingSettingsDescriptor::GetUnitCategoryId(const PlatformingDescriptor& record) const {
    return _unitInitId + record.PickRandomUnit();
}
int PlatformingSettingsDescriptor::GetTreasureCategoryId(const PlatformingDescriptor& record) const {
    return _treasureInitId + record.PickRandomTreasure();
}
int PlatformingSettingsDescriptor::GetGimmickCategoryId(const PlatformingDescriptor& record) const {
    return _gimmickInitId + record.PickRandomGimmick();
}

DungeonFloorBlockDescriptor::DungeonFloorBlockDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("block_id", _blockId)("prob", _probs)("isBoss", _isBoss)("doorType", _doorType);
    xml.List("doorCategory", _doorCategory, ',')("bossInfoId", _bossInfoId)("prevRoomId", _prevRoomId);
    // The list has one chance for each copy of the block, so a block without any stands for a
    // single copy of weight 1.
    if (_probs.empty()) _probs = {1};
    for (const XmlElement& child : xml.Children("platformingSettings")) _platformingList.emplace_back(child);
}

// The door categories come before the door type here, unlike in the XML constructor. The packed
// layout follows this order alone.
void DungeonFloorBlockDescriptor::Fields(BinaryHelper& packed) {
    packed.Serialize(_id, _blockId, _probs, _isBoss, _doorCategory, AsByte(_doorType), _bossInfoId, _prevRoomId,
                     _platformingList);
}

// Expects an index from 0 on. The pointer leads into _platformingList and lasts only while that
// list is unchanged.
const PlatformingSettingsDescriptor* DungeonFloorBlockDescriptor::GetPlatforming(int index) const {
    return index < GetPlatformingCount() ? &_platformingList[index] : nullptr;
}
