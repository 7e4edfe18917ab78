#pragma once

#include <limits>
#include <string>
#include <vector>

#include "core/OrderedMap.h"
#include "data/store/RecordXml.h"

// How a gimmick behaves: what switches it on and off, how often, and which skills it casts.
class GimmickPatternDescriptor {
public:
    MEMBER_ENUM(ActiveType, int, Active = 0, inActive, TURN = 10, EACH, ALL, HITSKILL, RECEIVE_SKILL, ACTIVE_GIMMICK,
                REACH_PLAYER, REACH_GIMMICK, REACH_ALL, INACTIVE_GIMMICK, LEAVE_PLAYER, LEAVE_GIMMICK, LEAVE_ALL)
    static constexpr int ALWAYS = std::numeric_limits<int>::max();

    GimmickPatternDescriptor() = default;
    explicit GimmickPatternDescriptor(const XmlElement& element);
    static OrderedMap<int, GimmickPatternDescriptor> Parse(std::string_view text);

    // Draws one of the skills; 0 when there is none.
    int GetSkillId() const;

    int _setId = 0;
    int _category_id = 0;
    ActiveType _defaultState = ActiveType::Active;  // any other: it starts switched off
    int _repeat = ALWAYS;                           // how often it may be switched on
    bool _clearInactive = false;

    ActiveType _actType = ActiveType::Active;  // what switches it on
    int _actCondition = 0;                     // for HITSKILL the category of the skills that count
    std::string _actValue;                     // for HITSKILL how many of them it takes
    int _actEffect = 0;
    bool _actVisibleValue = false;

    ActiveType _inActType = ActiveType::Active;  // what switches it off, in the same way
    int _inActCondition = 0;
    std::string _inActValue;
    int _inActEffect = 0;
    bool _inActVisibleValue = false;

    ActiveType _effMethod = ActiveType::Active;
    int _effTurn = ALWAYS;
    std::vector<int> _skillIds;
    std::vector<float> _prob;  // of each skill
};
