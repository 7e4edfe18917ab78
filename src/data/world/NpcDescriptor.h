#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/OrderedMap.h"
#include "data/store/RecordXml.h"

// A character of the town, who runs a shop or speaks in an event scene.
class NpcDescriptor {
public:
    // The buttons of the shop screen go by it.
    MEMBER_ENUM(NpcType, int, NORMAL = 0, SHOPKEEPER, INNKEEPER, BLACKSMITH, ENCHANTER, ARENA_MANAGER, MINER,
                GUILD_MANAGER, PUB_MANAGER)

    NpcDescriptor() = default;
    explicit NpcDescriptor(const XmlElement& element);
    static OrderedMap<std::string, NpcDescriptor> Parse(std::string_view text);

    std::string _key;
    std::string _name;  // a localization key
    NpcType _type = NpcType::NORMAL;
    std::string _illust;
    std::string _spine;  // the figure
    int _width = 0, _height = 0;
    float _scale = 0;
    int _offsetX = 0, _offsetY = 0;
    std::vector<std::string> _greetings, _gossips;  // localization keys, of which one is drawn
};
