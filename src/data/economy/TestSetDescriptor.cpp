/*
 * Reads test sets from XML, where each child of a set is a group of elements that carry ids.
 */
#include "data/economy/TestSetDescriptor.h"

#include "data/store/XmlTable.h"

OrderedMap<int, TestSetDescriptor> TestSetDescriptor::Parse(std::string_view text) {
    return ParseRecords<TestSetDescriptor>(text);
}

TestSetDescriptor::TestSetDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("lv", _level)("skillLv", _skillLevel);
    xml("clearQuest", _clearQuest)("clearQuestObject", _clearQuestObject);
    for (const XmlElement& group : xml.Children()) {
        // Only the tag "skills" selects the skills; a group with any other name lands in the
        // items.
        std::vector<int>& ids = std::string_view(group.name()) == "skills" ? _skills : _items;
        for (const XmlElement& child : RecordXml(group).Children()) RecordXml{child}("id", ids.emplace_back());
    }
}
