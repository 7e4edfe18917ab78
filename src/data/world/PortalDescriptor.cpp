/*
 * Turns the XML records of portal destinations into descriptors, in a map by number.
 */
#include "data/world/PortalDescriptor.h"

#include "data/store/XmlTable.h"

PortalDescriptor::PortalDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("type", _type)("kind", _kind)("spotId", _spotId)("levelId", _levelId)("floorId", _floorId);
    xml("icon", _icon)("name", _name);
}

OrderedMap<int, PortalDescriptor> PortalDescriptor::Parse(std::string_view text) {
    // No key member is named here, so ParseRecords uses its own default.
    return ParseRecords<PortalDescriptor>(text);
}
