#pragma once

#include <limits>
#include <string>
#include <string_view>
#include <vector>

#include "core/OrderedMap.h"
#include "data/store/DescriptorBase.h"
#include "data/store/RecordXml.h"

// A category of groups in the template of a block, with its chance.
class DungeonFloorBlockTemplateDescriptor final : public DescriptorBase {
public:
    DungeonFloorBlockTemplateDescriptor() = default;
    explicit DungeonFloorBlockTemplateDescriptor(const XmlElement& element);

    int _categoryId = 0;
    float _prob = 0;

protected:
    void Fields(BinaryHelper& packed) override;
};

// What comes into a room while it is played, and when.
class SpawnDescriptor final : public DescriptorBase {
public:
    MEMBER_ENUM(Type, int, NONE = 0, UNIT, PROP, TREASURE, GIMMICK)
    MEMBER_ENUM(Condition, int, NONE = 0, KILL_MONSTER, ELIMINATE_MONSTER, TURN, ACTIVE_ALL_GIMMICK, CLEAR = 51)

    SpawnDescriptor() = default;
    SpawnDescriptor(Type type, const XmlElement& element);

    // One of the entities, or none. A bonus (1: none) is added to the chance of _adjProbId and taken from each other.
    const DungeonFloorBlockTemplateDescriptor* PickRandomSpawn(float adjProb) const;

    int _id = 0;
    Type _spawnType = Type::NONE;
    float _prob = 0;
    Condition _spawnCondition = Condition::NONE;
    std::string _spawnValue;  // the number that the condition needs
    int _spawnTurn = 0;
    bool _blocking = false;
    int _repeat = 0;     // how often it may happen in one room
    int _limit = 0;      // the most units at a time; 0: as many as there are
    int _nextId = 0;     // the rule that follows after the last time
    int _adjProbId = 0;  // the category that a bonus favours
    std::vector<DungeonFloorBlockTemplateDescriptor> _entities;

protected:
    void Fields(BinaryHelper& packed) override;
};

// What must be done in a room to clear it.
class ClearConditionDescriptor final : public DescriptorBase {
public:
    MEMBER_ENUM(ClearType, int, SAVEPROP = 0, SAVEGIMMICK, SAVEME, SAVEACTOR, DESTROYPROP, DESTROYGIMMICK,
                ACTIVEGIMMICK, ACTIVEALLGIMMICKS, INACTIVEALLGIMMICKS, ACTIVETRESSURE, SPAWN_AND_DESTROY, KILLACTOR)

    ClearConditionDescriptor() = default;
    explicit ClearConditionDescriptor(const XmlElement& element);

    ClearType _clearType = ClearType::SAVEME;
    int _method = 0;  // 0: this or no enemy left; 1: this and no enemy left
    int _value = 0;   // the actor, prop or category that it is about

protected:
    void Fields(BinaryHelper& packed) override;
};

// A room challenge: what stands in the room, what comes later, and what must be done.
class PlatformingDescriptor final : public DescriptorBase {
public:
    static constexpr int NO_TURN_LIMIT = std::numeric_limits<int>::max();

    PlatformingDescriptor() = default;
    explicit PlatformingDescriptor(const XmlElement& element);
    static OrderedMap<int, PlatformingDescriptor> Parse(std::string_view text);
    using DescriptorBase::Load;
    static OrderedMap<int, PlatformingDescriptor> Load(std::string_view bytes);

    bool HasClearCondition() const;
    const std::vector<SpawnDescriptor>* GetSpawnList(SpawnDescriptor::Type type) const;  // of units or treasures
    // A category each; 0 for none.
    int PickRandomProp() const;
    int PickRandomUnit() const;
    int PickRandomTreasure() const;
    int PickRandomGimmick() const;

    int _setId = 0;
    std::vector<DungeonFloorBlockTemplateDescriptor> _propTemplates, _unitTemplates, _treasureTemplates,
        _gimmickTemplates;
    std::vector<SpawnDescriptor> _spawnTreasureList, _spawnUnitList;
    int _clearConditionTurn = 0;
    int _clearScore = 0;
    int _clearDescNo = 0;           // of the text that tells what to do; 0: none
    std::vector<int> _tipDescList;  // of the tips for a hero who fell here
    bool _die = false;              // who fails has lost the hero
    bool _reset = false;            // who is resurrected starts the room anew
    std::vector<ClearConditionDescriptor> _clearConditions;
    bool _skippable = false;  // the player may give up

protected:
    void Fields(BinaryHelper& packed) override;

private:
    void ReadClearConditions(const XmlElement& element);
};
