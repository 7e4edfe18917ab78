/*
 * Reads, for each template, which template replaces it under which preset number. The outer table
 * is keyed by _name, the inner one by the number.
 */
#include "data/economy/PresetDescriptor.h"

#include "data/store/XmlTable.h"

OrderedMap<std::string, PresetDescriptor> PresetDescriptor::Parse(std::string_view text) {
    return ParseRecords(text, &PresetDescriptor::_name);
}

PresetDescriptor::PresetDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("name", _name);
    for (const XmlElement& child : xml.Children()) {
        int preset = 0;
        std::string name;
        RecordXml{child}("preset", preset)("name", name);
        _presetDict.Add(preset, name);
    }
}
