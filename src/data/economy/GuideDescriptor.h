#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "data/Kinds.h"
#include "engine/base/Xml.h"

// A page on the web that helps with a place of a dungeon.
class GuideDescriptor final {
public:
    static std::vector<GuideDescriptor> Parse(std::string_view text);
    explicit GuideDescriptor(const XmlElement& element);

    std::string _name;
    int _dungeonId = 0, _levelId = 0, _floorId = 0, _roomId = 0;
    ActorClass _classType = ActorClass::ALL;
    std::string _url;
};
