#pragma once

#include <string>
#include <vector>

#include "core/OrderedMap.h"
#include "data/store/RecordXml.h"

// What an ability of a hero gains with its levels.
class SkillInfoDescriptor {
public:
    struct Info {
        int level = 0;
        std::string desc;  // a localization key
    };

    SkillInfoDescriptor() = default;
    explicit SkillInfoDescriptor(const XmlElement& element);
    static OrderedMap<int, SkillInfoDescriptor> Parse(std::string_view text);

    int _setId = 0;
    std::string _name;
    std::vector<Info> _infos;
};
