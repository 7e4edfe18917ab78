#pragma once

#include <vector>

#include "core/OrderedMap.h"
#include "data/Kinds.h"
#include "data/economy/ItemSlotDescriptor.h"

// One level of an ability: the skill that it is, and what a hero must be and give for it.
class PcSkillLevelDescriptor {
public:
    PcSkillLevelDescriptor() = default;
    explicit PcSkillLevelDescriptor(const XmlElement& element);

    int _level = 0;
    int _skillId = 0;
    int _rp = 0, _gold = 0;
    int _playerLevel = 0, _playerAdvLevel = 0;
    std::vector<ItemSlotDescriptor> _items;
};

// The levels of an ability of a hero.
class PcSkillLevelInfo {
public:
    PcSkillLevelInfo() = default;
    explicit PcSkillLevelInfo(const XmlElement& element);
    static OrderedMap<int, PcSkillLevelInfo> Parse(std::string_view text);

    int _id = 0;
    ActorClass _useClass = ActorClass::ALL;
    int _kind = 0;
    std::vector<PcSkillLevelDescriptor> _levels;
};
