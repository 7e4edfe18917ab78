#pragma once

#include <array>
#include <string>
#include <vector>

#include "core/OrderedMap.h"
#include "data/battle/TargetData.h"

ENUM(AITransferType, int, BELOW_HP_PERCENT = 1, TURN, ACCUMULATE_DAMAGE, POSITION, KILL_SPAWN_MONSTER, DAMAGE,
     END_ACTION, SKILL_CATEGORY_DAMAGE, SKILL_DAMAGE, USE_SKILL, BELOW_PLAYER_HP_PERCENT, TARGET_IN_RANGE,
     TARGET_OUT_OF_RANGE, ABNORMALITY = 15)

// When an AI leaves its phase or its set, and for which other one.
struct AITransferDescriptor {
    AITransferDescriptor() = default;
    explicit AITransferDescriptor(const XmlElement& element);
    // What the value says to a condition of this type: up to two numbers. Anything else is a DataError.
    std::array<double, 2> Numbers() const;

    int _id = 0;
    AITransferType _type{};
    std::string _value;            // of the condition: a percentage, a number of turns, a skill …
    std::vector<int> _targetType;  // one is drawn: 0 one of the ids, 1 the previous phase or last set, 2 the saved one
    int _saveId = 0, _saveAiSetId = 0;  // above 0: saved for such a transfer
    int _count = 0;                     // how often it may happen; 0: always
    bool _preserveValue = false;        // turns, damage and cool-downs of what is left aren't reset
    std::vector<int> _phaseId;
    bool _nextLoadAiSet = false;             // the new phase begins with the saved set, not with its first
    std::vector<std::vector<int>> _aiSetId;  // a group for each target type
};

// One thing to do: whom to aim at, where to go, which skill to use.
struct AIActionDescriptor {
    MEMBER_ENUM(UseSkillConditionType, int, NORMAL = 0, FORCE)

    AIActionDescriptor() = default;
    explicit AIActionDescriptor(const XmlElement& element);
    bool IsNoAttack() const { return _useSkillId == -1; }

    int _id = 0;
    std::string _desc;
    std::string _dialogue;     // said while acting
    int _turn = 0;             // the turns between two uses
    bool _isPriority = false;  // ready from the start, and once, as the set begins, used before all others
    TargetData::TargetType _targetType = TargetData::TargetType::NONE;
    std::string _targetValue;  // a number, or several with ','
    int _targetCondition = 0, _targetConditionValue = 0;
    int _moveType = 0;  // 0: none
    int _moveValue = 0;
    int _moveCondition = 0, _moveConditionValue = 0;  // the place as seen from the target, and its distance
    bool _dirTarget = false;                          // faces the target afterwards
    UseSkillConditionType _useSkillCondition = UseSkillConditionType::NORMAL;
    int _useSkillId = 0;
    bool _savePosition = false;
    bool _loadPosition = false;          // goes to the cell that was remembered
    std::vector<int> _transferAiSetIds;  // one of them follows
    int _saveAiSetId = 0;
};

// Actions that belong together, in the order in which they are tried.
struct AISetDescriptor {
    AISetDescriptor() = default;
    explicit AISetDescriptor(const XmlElement& element);

    int _id = 0;
    std::vector<int> _passiveIds, _effects;  // while the set is current
    int _dialogue = 0;
    std::string _ani;
    bool _savePosition = false;  // remembers the target's cell
    std::vector<AITransferDescriptor> _transferSets;
    std::vector<AIActionDescriptor> _actions;
};

struct AIPhaseDescriptor {
    AIPhaseDescriptor() = default;
    explicit AIPhaseDescriptor(const XmlElement& element);
    std::string GaugeDesc() const;  // beside the gauge of a boss

    int _id = 0;
    int _gaugeConditionId = 0;  // the transfer that the gauge shows
    int _gaugeDesc = 0;
    std::vector<AITransferDescriptor> _transfers;  // to other phases
    std::vector<AISetDescriptor> _aiSets;          // the first begins
};

// How a monster fights: phases, in each of them sets of actions, and what leads from one to another.
class AIDescriptor {
public:
    MEMBER_ENUM(AIMoveType, int, DYNAMIC = 0, STATIC)

    AIDescriptor() = default;
    explicit AIDescriptor(const XmlElement& element);
    static OrderedMap<int, AIDescriptor> Parse(std::string_view text);

    int _id = 0;
    AIMoveType _moveType = AIMoveType::DYNAMIC;  // when no action is ready: chooses a skill by itself, or waits
    std::string _desc;
    std::vector<AIPhaseDescriptor> _phases;
};
