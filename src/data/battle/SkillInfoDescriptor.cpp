/*
 * Reads skill descriptions from XML into a map keyed by the set id; each child element of a record
 * becomes one entry of a level and its text key.
 */
#include "data/battle/SkillInfoDescriptor.h"

#include "data/store/XmlTable.h"

SkillInfoDescriptor::SkillInfoDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("setId", _setId)("name", _name);
    for (const XmlElement& child : xml.Children()) {
        Info& info = _infos.emplace_back();
        RecordXml{child}("level", info.level)("desc", info.desc);
    }
}

OrderedMap<int, SkillInfoDescriptor> SkillInfoDescriptor::Parse(std::string_view text) {
    return ParseRecords<SkillInfoDescriptor>(text, &SkillInfoDescriptor::_setId);
}
