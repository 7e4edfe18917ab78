#pragma once

#include "core/OrderedMap.h"
#include "data/economy/QuestDescriptor.h"

// Plays an event scene or sets a switch when something happens at a place.
class EventQuestTriggerDescriptor final {
public:
    static OrderedMap<int, EventQuestTriggerDescriptor> Parse(std::string_view text);
    explicit EventQuestTriggerDescriptor(const XmlElement& element);

    int _id = 0;
    QuestConditionType _condition = QuestConditionType::NONE;
    int _repeat = 0;  // fires at most so often, as its switch counts; 0 or less: without end
    std::vector<int> _requiredEventSwitches, _requiredQuestIds;
    int _targetEventSwitch = 0;
    int _eventSceneId = 0;
    int _townId = 0, _shopId = 0, _dungeonId = 0, _levelId = 0, _floorId = 0, _roomId = 0;
};
