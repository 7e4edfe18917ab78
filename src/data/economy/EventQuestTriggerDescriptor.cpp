/*
 * Reads the triggers from XML into a table with number keys. Each holds a condition, what must be
 * met beforehand, the place, and the switch or scene that follows.
 */
#include "data/economy/EventQuestTriggerDescriptor.h"

#include "data/store/XmlTable.h"

OrderedMap<int, EventQuestTriggerDescriptor> EventQuestTriggerDescriptor::Parse(std::string_view text) {
    return ParseRecords<EventQuestTriggerDescriptor>(text);
}

EventQuestTriggerDescriptor::EventQuestTriggerDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("condition", _condition)("repeat", _repeat);
    // Both members are lists, so a trigger can require several switches and quests.
    xml("requiredEventSwitch", _requiredEventSwitches)("requiredQuestId", _requiredQuestIds);
    xml("targetEventSwitch", _targetEventSwitch)("eventSceneId", _eventSceneId)("townId", _townId)("shopId", _shopId);
    xml("dungeonId", _dungeonId)("levelId", _levelId)("floorId", _floorId)("roomId", _roomId);
}
