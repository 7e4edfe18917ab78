#pragma once

#include <string>
#include <string_view>

#include "core/OrderedMap.h"
#include "data/world/DungeonLevelDescriptor.h"

// A floor that portals lead to.
class PortalDescriptor {
public:
    PortalDescriptor() = default;
    explicit PortalDescriptor(const XmlElement& element);
    static OrderedMap<int, PortalDescriptor> Parse(std::string_view text);

    int _id = 0;
    DungeonBossInfoDescriptor::BossType _type{};
    int _kind = 0;                                // players buy portals by their kind
    int _spotId = 0, _levelId = 0, _floorId = 0;  // dungeon, level and floor
    std::string _icon;                            // the boss
    std::string _name;                            // a localization key
};
