/*
 * Reads one material of a recipe, by attribute names from XML or by position from a packed record.
 */
#include "data/economy/CraftMaterialDescriptor.h"

#include "data/store/RecordXml.h"

CraftMaterialDescriptor::CraftMaterialDescriptor(const XmlElement& element) {
    RecordXml{element}("itemType", _itemType)("itemId", _itemId)("itemCount", _itemCount);
}

void CraftMaterialDescriptor::Fields(BinaryHelper& packed) { packed.Serialize(_itemType, _itemId, _itemCount); }
