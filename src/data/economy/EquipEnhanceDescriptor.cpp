/*
 * Reads the gains of single enhancement levels and groups them into one vector for each set. The
 * set's id is the key of the map and no field of the record.
 */
#include "data/economy/EquipEnhanceDescriptor.h"

#include "data/store/PackedTable.h"
#include "data/store/RecordXml.h"

// EnhancedGear finds a level by its index and not by _level, so each vector has to run upward from
// level 1 without gaps.
OrderedMap<int, std::vector<EquipEnhanceDescriptor>> EquipEnhanceDescriptor::Load(std::string_view bytes) {
    return LoadSets<EquipEnhanceDescriptor>("EquipEnhanceDescriptor", bytes);
}

EquipEnhanceDescriptor::EquipEnhanceDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("level", _level)("needGold", _needGold)("prob", _prob)("adjProb", _adjProb)("enAddProb", _enAddProb);
    xml("AtkMin", _atkMin)("AtkMax", _atkMax)("Defense", _defense);
    xml("optionCost", _optionCost)("sellPrice", _sellPrice)("slotCount", _slotCount);
}

void EquipEnhanceDescriptor::Fields(BinaryHelper& packed) {
    // The wrappers are part of the packed layout and must stay with their fields; the XML path
    // reads the same fields without them.
    packed.Serialize(AsByte(_level), _needGold, _prob, _adjProb, _enAddProb, Int16(_atkMin), Int16(_atkMax),
                     Int16(_defense), Int16(_optionCost), _sellPrice, AsByte(_slotCount));
}
