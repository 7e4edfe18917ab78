#pragma once

#include <string>
#include <string_view>

#include "core/OrderedMap.h"
#include "engine/base/Xml.h"

// The templates that take the place of one template in dungeons with a preset number.
class PresetDescriptor final {
public:
    static OrderedMap<std::string, PresetDescriptor> Parse(std::string_view text);
    explicit PresetDescriptor(const XmlElement& element);

    std::string _name;
    OrderedMap<int, std::string> _presetDict;
};
