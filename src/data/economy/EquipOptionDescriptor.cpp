/*
 * Reads a group of passives and its chance, either from an XML element by attribute name or from
 * the packed table by the order in Fields.
 */
#include "data/economy/EquipOptionDescriptor.h"

#include "data/store/PackedTable.h"
#include "data/store/RecordXml.h"

OrderedMap<int, EquipOptionDescriptor> EquipOptionDescriptor::Load(std::string_view bytes) {
    return LoadRecords<EquipOptionDescriptor>("EquipOptionDescriptor", bytes);
}

EquipOptionDescriptor::EquipOptionDescriptor(const XmlElement& element) {
    RecordXml{element}("id", _id)("prob", _prob).List("passiveId", _passiveIds, ',');
}

void EquipOptionDescriptor::Fields(BinaryHelper& packed) { packed.Serialize(_id, _prob, ByteCount(_passiveIds)); }
