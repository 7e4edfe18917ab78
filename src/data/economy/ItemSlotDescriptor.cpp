/*
 * Reads an item's type, id and count from XML or packed form, where the count takes 16 bits.
 */
#include "data/economy/ItemSlotDescriptor.h"

#include "data/store/RecordXml.h"

ItemSlotDescriptor::ItemSlotDescriptor(const XmlElement& element) {
    RecordXml{element}("type", _type)("id", _id)("count", _count);
}

void ItemSlotDescriptor::Fields(BinaryHelper& packed) { packed.Serialize(AsByte(_type), _id, Int16(_count)); }
