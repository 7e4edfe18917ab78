/*
 * Builds a catalogue from one XML element: its attributes describe the catalogue, and each child
 * element, whatever its tag, becomes one ResourceTier.
 */
#include "data/economy/ResourceShopDescriptor.h"

#include "data/store/RecordXml.h"

ResourceShopDescriptor::ResourceTier::ResourceTier(const XmlElement& element) {
    RecordXml xml(element);
    xml("level", _level)("id", _id)("price", _price)("crystal", _crystal)("gold", _gold)("bonus", _bonus);
    xml("event", _event);
}

ResourceShopDescriptor::ResourceShopDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("platform", _platform)("currency", _currency)("label", _label);
    for (const XmlElement& tier : xml.Children()) _tiers.emplace_back(tier);
}
