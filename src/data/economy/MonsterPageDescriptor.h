#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Xml.h"

// A page of the monster book.
class MonsterPageDescriptor final {
public:
    static std::vector<MonsterPageDescriptor> Parse(std::string_view text);
    explicit MonsterPageDescriptor(const XmlElement& element);

    std::string _name, _desc, _charDesc;  // localization keys
    std::string _icon, _portrait;
    int _quest = 0, _objective = 0;
};
