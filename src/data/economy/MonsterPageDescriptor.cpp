/*
 * Turns each XML record into a page of the book and returns the pages as a list, since a page
 * carries no id to look it up by.
 */
#include "data/economy/MonsterPageDescriptor.h"

#include "data/store/XmlTable.h"

std::vector<MonsterPageDescriptor> MonsterPageDescriptor::Parse(std::string_view text) {
    return ParseList<MonsterPageDescriptor>(text);
}

MonsterPageDescriptor::MonsterPageDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("name", _name)("desc", _desc)("charDesc", _charDesc)("icon", _icon)("portrait", _portrait);
    xml("quest", _quest)("objective", _objective);
}
