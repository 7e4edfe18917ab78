/*
 * Reads markets made of slots, each with weighted goods, and draws one good for each slot. A slot
 * adds up its weights while it is read, and the draw relies on that sum.
 */
#include "data/economy/BlackMarketDescriptor.h"

#include "data/WeightedPick.h"
#include "data/store/XmlTable.h"

BlackMarketItemDescriptor::BlackMarketItemDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("itemType", _itemType)("itemId", _itemId)("itemCount", _itemCount);
    xml("sellPriceType", _sellPriceType)("sellPrice", _sellPrice)("prob", _prob);
}

BlackMarketSlotDescriptor::BlackMarketSlotDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id);
    // _sumProb has to stay the sum over _items: with weights 1 and 3 it is 4, and the draw ranges
    // from 0 to 4. Code that changes the goods must change it too.
    for (const XmlElement& child : xml.Children()) _sumProb += _items.emplace_back(child)._prob;
}

int BlackMarketSlotDescriptor::PickupItem() const {
    const auto* item = PickByWeight(_items, &BlackMarketItemDescriptor::_prob, Well512::Next(0.f, _sumProb));
    // The distance from the start of the vector is the index. A draw that finds nothing gives 0 as
    // well, so check that the slot has goods before indexing with it.
    return item ? static_cast<int>(item - _items.data()) : 0;
}

OrderedMap<int, BlackMarketDescriptor> BlackMarketDescriptor::Parse(std::string_view text) {
    return ParseRecords<BlackMarketDescriptor>(text);
}

BlackMarketDescriptor::BlackMarketDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("refresh", _refresh);
    for (const XmlElement& slot : xml.Children()) _slots.emplace_back(slot);
}

std::vector<int> BlackMarketDescriptor::PickupItems() const {
    std::vector<int> indices;
    // Entry i belongs to slot i; slots without goods keep their place.
    for (const BlackMarketSlotDescriptor& slot : _slots) indices.push_back(slot.PickupItem());
    return indices;
}
