/*
 * Reads the help pages from XML and returns them as a plain list, because a record has no id to
 * key it by.
 */
#include "data/economy/GuideDescriptor.h"

#include "data/store/XmlTable.h"

std::vector<GuideDescriptor> GuideDescriptor::Parse(std::string_view text) { return ParseList<GuideDescriptor>(text); }

GuideDescriptor::GuideDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("name", _name)("dungeonId", _dungeonId)("levelId", _levelId)("floorId", _floorId)("roomId", _roomId);
    xml("class", _classType)("url", _url);
}
