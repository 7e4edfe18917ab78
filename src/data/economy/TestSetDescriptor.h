/*
 * Declares a plain record of levels, quest progress and id lists, which its constructor fills from
 * XML and which users read directly.
 */
#pragma once

#include <string_view>
#include <vector>

#include "core/OrderedMap.h"
#include "engine/base/Xml.h"

// An account as testers want it at once.
class TestSetDescriptor final {
public:
    static OrderedMap<int, TestSetDescriptor> Parse(std::string_view text);
    explicit TestSetDescriptor(const XmlElement& element);

    int _id = 0;
    int _level = 0, _skillLevel = 0;
    int _clearQuest = 0, _clearQuestObject = 0;
    std::vector<int> _skills, _items;
};
