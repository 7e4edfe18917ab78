/*
 * Reads the abilities of heroes from XML, each with its levels and what a level costs or requires.
 * PcSkillLevelInfo builds one PcSkillLevelDescriptor per child element, in document order.
 */
#include "data/battle/PcSkillLevelDescriptor.h"

#include "data/store/XmlTable.h"

PcSkillLevelDescriptor::PcSkillLevelDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("level", _level)("skillId", _skillId)("rp", _rp)("gold", _gold);
    xml("playerLv", _playerLevel)("playerAdvLv", _playerAdvLevel);
    // A level without an "items" element keeps an empty list.
    if (const XmlElement items = xml.Child("items"))
        for (const XmlElement& item : RecordXml(items).Children()) _items.emplace_back(item);
}

PcSkillLevelInfo::PcSkillLevelInfo(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id).ByNumber("useClass", _useClass)("kind", _kind);
    for (const XmlElement& level : xml.Children()) _levels.emplace_back(level);
}

OrderedMap<int, PcSkillLevelInfo> PcSkillLevelInfo::Parse(std::string_view text) {
    return ParseRecords<PcSkillLevelInfo>(text);
}
