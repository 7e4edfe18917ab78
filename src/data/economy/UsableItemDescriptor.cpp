/*
 * Adds the data of usable items to the common item record, for XML and packed tables alike; fields
 * that don't concern an item's use are simply carried along.
 */
#include "data/economy/UsableItemDescriptor.h"

#include "data/store/PackedTable.h"
#include "data/store/RecordXml.h"

OrderedMap<int, UsableItemDescriptor> UsableItemDescriptor::Load(std::string_view bytes) {
    return LoadRecords<UsableItemDescriptor>("UsableItemDescriptor", bytes);
}

UsableItemDescriptor::UsableItemDescriptor(const XmlElement& element) : ItemDescriptor(element) {
    RecordXml xml(element);
    xml("skillId", _skillId)("skillSetId", _skillSetId)("craftingId", _craftingId)("craftSpot", _craftSpot);
    xml("keyCategory", _keyCategory)("prefab", _prefab)("questId", _questId);
}

void UsableItemDescriptor::Fields(BinaryHelper& packed) {
    // Must stay first: packed fields have no names, and the base part stands ahead of these in
    // each record.
    ItemDescriptor::Fields(packed);
    packed.Serialize(_skillId, _skillSetId, _craftingId, AsByte(_craftSpot), _keyCategory, _prefab, _questId);
}
