/*
 * Reads recipes from packed records or from XML. XML gives the crafting time in milliseconds,
 * whereas the field and the packed record hold ticks.
 */
#include "data/economy/CraftDescriptor.h"

#include "data/store/PackedTable.h"
#include "data/store/RecordXml.h"

OrderedMap<int, CraftDescriptor> CraftDescriptor::Load(std::string_view bytes) {
    return LoadRecords<CraftDescriptor>("CraftDescriptor", bytes);
}

CraftDescriptor::CraftDescriptor(const XmlElement& element) {
    constexpr std::int64_t ticksPerMillisecond = 10'000;
    // Ten minutes, which stand unless the read below sets another time.
    std::int64_t milliseconds = 600'000;

    RecordXml xml(element);
    xml("id", _id)("needGold", _needGold)("needRp", _needRp)("craftTime", milliseconds);
    xml("craftItemType", _craftItemType)("craftItemId", _craftItemId)("itemCount", _itemCount);
    xml("randomItemId", _randomItemId);
    // Those ten minutes make 6,000,000,000 ticks, more than 32 bits hold, hence the 64-bit
    // operands.
    _craftTimeTicks = milliseconds * ticksPerMillisecond;
    for (const XmlElement& material : RecordXml(xml.Child("needItems")).Children()) _needItems.emplace_back(material);
}

void CraftDescriptor::Fields(BinaryHelper& packed) {
    packed.Serialize(_id, _needGold, _needRp, _craftItemType, _craftItemId, _itemCount, _craftTimeTicks, _randomItemId,
                     _needItems);
}
