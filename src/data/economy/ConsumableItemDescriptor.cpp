/*
 * Reads materials and other plain items from packed records or from XML. On both paths the base
 * class reads its share before the two fields of this class.
 */
#include "data/economy/ConsumableItemDescriptor.h"

#include "data/store/PackedTable.h"
#include "data/store/RecordXml.h"

OrderedMap<int, ConsumableItemDescriptor> ConsumableItemDescriptor::Load(std::string_view bytes) {
    return LoadRecords<ConsumableItemDescriptor>("ConsumableItemDescriptor", bytes);
}

ConsumableItemDescriptor::ConsumableItemDescriptor(const XmlElement& element) : ItemDescriptor(element) {
    RecordXml{element}("enhanceUpProb", _enhanceUpProb)("prefab", _prefab);
}

void ConsumableItemDescriptor::Fields(BinaryHelper& packed) {
    // The base fields lead the packed record, so this call has to stay first.
    ItemDescriptor::Fields(packed);
    packed.Serialize(_enhanceUpProb, _prefab);
}
