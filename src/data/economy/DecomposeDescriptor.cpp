/*
 * Reads what taking an item apart costs and yields, from packed records or from XML, where the
 * products lie in a nested element.
 */
#include "data/economy/DecomposeDescriptor.h"

#include "data/store/PackedTable.h"
#include "data/store/RecordXml.h"

OrderedMap<int, DecomposeDescriptor> DecomposeDescriptor::Load(std::string_view bytes) {
    return LoadRecords<DecomposeDescriptor>("DecomposeDescriptor", bytes);
}

DecomposeDescriptor::DecomposeDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("useGold", _useGold)("rp", _rp);
    for (const XmlElement& item : RecordXml(xml.Child("items")).Children()) _items.emplace_back(item);
}

// ByteCount belongs to the packed layout of this list; recipes pass their materials without it.
void DecomposeDescriptor::Fields(BinaryHelper& packed) { packed.Serialize(_id, _useGold, _rp, ByteCount(_items)); }
