#pragma once

#include "core/OrderedMap.h"
#include "data/economy/QuestDescriptor.h"
#include "engine/base/Json.h"
#include "engine/base/Ref.h"

class EventQuestTriggerDescriptor;
class QuestManager;

// Where the game reports what happens, by way of EgoPlayer::Trigger. The quests hear of it first. An arrival that none
// of them took may start one of the story's event scenes: the table of triggers tells which, where, how often, and
// after what. Switches remember on this device what was played.
class EventQuestTrigger final {
public:
    static constexpr const char* EVENT_SWITCH = "EVENT_SWITCH";  // the switches, in the device's preferences

    // Before this, everything that is reported is forgotten.
    void Setup(const Json& playerObj, QuestManager& questManager);
    Json GetJsonObject() const;  // the switches as they are stored
    void Reset();                // for developers: nothing was played

    void UpdateEnterWorld();
    void UpdateEnterTown(int townId, int shopId);
    void UpdateEnterDungeon(int dungeonId, int levelId, int floorId, int roomId);
    void UpdateKillMonster(int monsterId, int dungeonId, int levelId, int floorId);
    void UpdateActiveGimmick(int gimmickCatId, int dungeonId, int levelId, int floorId);
    void UpdateClearRoom(int dungeonId, int levelId, int floorId, int roomId);
    void UpdateGetItem(ItemDescriptor::ItemType itemType, int itemId);
    void UpdateGetSkill(int skillSetId);

    bool CheckSwitchOn(int switchId) const;
    bool CheckAvailableEventTrigger(const EventQuestTriggerDescriptor& trigger) const;

    // Starts an event scene: in its own stage, or over what is on the screen. False when there is no such scene.
    static bool ExecuteEventScene(int eventSceneId);

private:
    template <class Test>
    void Arrive(QuestConditionType condition, bool all, Test isHere);  // starts what waits here: one scene, or all

    engine::Ref<QuestManager> _questManager;
    OrderedMap<int, int> _eventSwitches;  // how often each was set
};
