#pragma once

#include <string>
#include <vector>

#include "data/Kinds.h"
#include "data/world/DungeonFloorDescriptor.h"
#include "engine/draw/Environment.h"

// Makes a level one that is offered only during a quest, in place of another.
class DungeonLevelConditionDescriptor final : public DescriptorBase {
public:
    DungeonLevelConditionDescriptor() = default;
    explicit DungeonLevelConditionDescriptor(const XmlElement& element);

    int _questId = 0;                  // 0: a regular level
    std::vector<int> _questObjectIds;  // one of them must be current
    int _replaceLevelId = 0;

protected:
    void Fields(BinaryHelper& packed) override;
};

// A boss that the entry screen of a level shows.
class DungeonBossInfoDescriptor final : public DescriptorBase {
public:
    MEMBER_ENUM(BossType, int, NORMAL = 0, HARD, NIGHTMARE)

    DungeonBossInfoDescriptor() = default;
    explicit DungeonBossInfoDescriptor(const XmlElement& element);
    static std::vector<DungeonBossInfoDescriptor> Parse(const XmlElement& element);

    int _id = 0;  // boss rooms name it
    std::string _bossName;
    std::string _icon;
    BossType _type = BossType::NORMAL;

protected:
    void Fields(BinaryHelper& packed) override;
};

// The chests whose contents the booty screen lists.
class DungeonTreasureInfoDescriptor final : public DescriptorBase {
public:
    DungeonTreasureInfoDescriptor() = default;
    explicit DungeonTreasureInfoDescriptor(const XmlElement& element);
    static std::vector<DungeonTreasureInfoDescriptor> Parse(const XmlElement& element);

    std::vector<int> _propIds;

protected:
    void Fields(BinaryHelper& packed) override;
};

// One level of a dungeon: how it is played, its light and its floors. Passage floors stand beside the others and aren't
// counted.
class DungeonLevelDescriptor final : public DescriptorBase {
public:
    MEMBER_ENUM(EffectTypeEnum, int, GLOBAL = 0, LOCAL_ROOM_AND_INTERSECTION)

    DungeonLevelDescriptor() = default;
    explicit DungeonLevelDescriptor(const XmlElement& element);

    const DungeonFloorDescriptor* FindFloor(int floorId) const;  // the first for 0
    const DungeonFloorDescriptor* FindNextFloor(const DungeonFloorDescriptor* floor) const;
    int FloorCount() const;
    int GetFloorNumber(const DungeonFloorDescriptor* floor) const;  // from 1; 0 for one of another level
    bool IsLastFloor(const DungeonFloorDescriptor* floor) const { return GetFloorNumber(floor) >= FloorCount(); }

    DungeonLevelConditionDescriptor _condition;
    int _id = 0;
    std::string _name;
    int _descId = 0;  // of its texts
    StagePlayMode _mode = StagePlayMode::NORMAL;
    int _openLevel = 0;              // the player's level from which it may be entered
    int _offsetX = 0, _offsetY = 0;  // of its marker on the entry screen

    Color32 _ambientLightColor{51, 51, 51, 255};
    Color32 _dirLightColor{32, 22, 16, 255};
    float _dirLightIntensity = 2.45f;
    Color32 _pointLightColor{23, 111, 118, 255};
    float _pointLightIntensity = 1.95f;
    bool _fogEnabled = false;
    engine::FogMode _fogType = engine::FogMode::ExponentialSquared;
    Color32 _fogColor{3, 144, 255, 255};
    float _fogDensity = 0, _fogStart = 0, _fogEnd = 0;
    bool _fogBackground = false;  // the sky has the colour of the fog
    bool _dungeonMask = true;
    std::string _effect;  // all around, or over each room and crossing
    EffectTypeEnum _effectType = EffectTypeEnum::GLOBAL;
    std::string _skybox;

    MapGeneratorType _genType = MapGeneratorType::NORMAL;  // for floors that choose none
    std::vector<DungeonFloorDescriptor> _floors;
    std::vector<DungeonBossInfoDescriptor> _bossInfos;
    std::vector<DungeonTreasureInfoDescriptor> _treasureInfos;

    // The levels to clear before this one and to go on with after it. Levels of a quest have neither.
    const DungeonLevelDescriptor *_prevLevel = nullptr, *_nextLevel = nullptr;
    int _prevLevelId = -1, _nextLevelId = -1;

protected:
    void Fields(BinaryHelper& packed) override;
};
