/*
 * Fills the effects of a skill on its targets from either of two sources: XML, where an
 * attribute's name selects the field, or a packed record, where the place in one long list does. A
 * field that is to come from both needs an entry in both lists.
 */
#include "data/battle/TargetData.h"

TargetData::TargetData(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("type", _type)("typeMethod", _typeMethod)("typeValue", _typeValue);
    xml("condition", _condition)("conditionValue", _conditionValue)("perfectHit", _perfectHit)("atk", _atk);
    xml("efAbnormalProb", _efAbnormalProb)("efAbnormalId", _efAbnormalId);
    xml("efHpDiffMethod", _efHpDiffMethod)("efHpDiffValue", _efHpDiffValue);
    xml("efMinAdjAtk", _efMinAdjAtk)("efMaxAdjAtk", _efMaxAdjAtk)("efDir", _efDir)("efPos", _efPos);
    xml("efMoveBalanceLv", _efMoveBalanceLv)("efDirBalanceLv", _efDirBalanceLv);
    xml("efKnockBack", _efKnockBack)("efKnockBackValue", _efKnockBackValue);
    xml("efMonSpawnType", _efMonSpawnType)("efMonSpawnValue", _efMonSpawnValue);
    xml("efMonSpawnCount", _efMonSpawnCount)("efMonSpawnArea", _efMonSpawnArea);
    xml("efPropSpawnType", _efPropSpawnType)("efPropSpawnValue", _efPropSpawnValue);
    xml("efPropSpawnCount", _efPropSpawnCount)("efChangePos", _efChangePos)("efMoveBackPos", _efMoveBackPos);
    xml("efPullCount", _efPullCount)("efPullType", _efPullType)("efPullRange", _efPullRange)("hitEffect", _hitEffect);
}

std::vector<TargetData> TargetData::Parse(const XmlElement& element) {
    // Kept in a local so that both iterators below come from the same living range.
    const auto entries = RecordXml(element).Children();
    // Builds each element in place through the explicit constructor, in the order of the children;
    // no children give an empty vector.
    return {entries.begin(), entries.end()};
}

void TargetData::Fields(BinaryHelper& packed) {
    // This order is the record's layout, and it isn't the order of the declarations: _efChangePos
    // comes before _efMoveBackPos here and after it in the class. Swapping two fields of one type
    // still compiles, but gives each the other's value.
    packed.Serialize(_id, AsByte(_type), _typeMethod, _typeValue, _condition, _conditionValue, _perfectHit, _atk,
                     _efAbnormalProb, _efAbnormalId, _efHpDiffMethod, _efHpDiffValue, _efMinAdjAtk, _efMaxAdjAtk,
                     _efDir, _efPos, _efMoveBalanceLv, _efDirBalanceLv, _efKnockBack, _efKnockBackValue,
                     _efMonSpawnType, _efMonSpawnValue, _efMonSpawnCount, AsByte(_efMonSpawnArea), _efPropSpawnType,
                     _efPropSpawnValue, _efPropSpawnCount, _efChangePos, _efMoveBackPos, _efPullCount, _efPullType,
                     _efPullRange, _hitEffect);
}
