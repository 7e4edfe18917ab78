/*
 * Extends the common item record with the data of gems, both from XML and from packed tables. In
 * each case the ItemDescriptor part is handled first, then the fields added here.
 */
#include "data/economy/SpinelItemDescriptor.h"

#include <algorithm>

#include "data/store/PackedTable.h"
#include "data/store/RecordXml.h"

OrderedMap<int, SpinelItemDescriptor> SpinelItemDescriptor::Load(std::string_view bytes) {
    return LoadRecords<SpinelItemDescriptor>("SpinelItemDescriptor", bytes);
}

SpinelItemDescriptor::SpinelItemDescriptor(const XmlElement& element) : ItemDescriptor(element) {
    RecordXml xml(element);
    xml("minOptionCost", _minOptionCost)("maxOptionCost", _maxOptionCost);
    xml("mountPrice", _mountPrice)("removePrice", _removePrice)("category", _category);
    xml("mountKind", _mountKinds)("passiveId", _passiveIds)("slotIconName", _slotIconName);
}

// A gem with an empty list of kinds fits nothing.
bool SpinelItemDescriptor::HasMountKind(ItemKind kind) const {
    return std::ranges::find(_mountKinds, kind) != _mountKinds.end();
}

void SpinelItemDescriptor::Fields(BinaryHelper& packed) {
    // The base fields lead the packed record; calling this later would shift every field after
    // them. The option costs below are stored in 16 bits, so they must not exceed 32767.
    ItemDescriptor::Fields(packed);
    packed.Serialize(Int16(_minOptionCost), Int16(_maxOptionCost), _mountPrice, _removePrice, _category, _passiveIds,
                     Bytes(_mountKinds), _slotIconName);
}
