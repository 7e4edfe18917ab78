/*
 * Passes what happens in the game on to the quest manager, and looks in the table of triggers for
 * arrivals that it didn't take. When the quest manager returns true for an arrival, that is the
 * end of it; otherwise Arrive goes through the table with a test for the place. The counts in
 * _eventSwitches do two things: they limit how often a trigger fires, and they open other triggers
 * that require the switch. Setup takes these counts in the form that GetJsonObject writes.
 */
#include "account/quests/EventQuestTrigger.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/quests/EventSceneStart.h"
#include "account/quests/QuestManager.h"
#include "core/JsonHelper.h"
#include "data/economy/EventQuestTriggerDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/EventSceneDescriptor.h"
#include "engine/base/Log.h"
#include "shell/SceneManagerGame.h"

namespace {

using Trigger = EventQuestTriggerDescriptor;

// A 0 in the table stands for any place: floor 0 fits every floor, floor 3 only the third. Towns
// and dungeons themselves are compared directly, without this.
bool Fits(int wanted, int id) { return wanted == 0 || wanted == id; }

}  // namespace

void EventQuestTrigger::Setup(const Json& playerObj, QuestManager& questManager) {
    _questManager = &questManager;
    const Json* switches;
    if (JsonHelper::GetArrayField(playerObj, "event_switch", switches)) {
        for (const Json& entry : *switches) {
            int id, count;
            if (JsonHelper::GetIntField(entry, "id", id) && JsonHelper::GetIntField(entry, "count", count))
                _eventSwitches[id] = count;
        }
    }
}

Json EventQuestTrigger::GetJsonObject() const {
    Json switches = Json::array();
    for (const auto& [id, count] : _eventSwitches) switches.push_back({{"id", id}, {"count", count}});
    return {{"event_switch", std::move(switches)}};
}

void EventQuestTrigger::Reset() {
    _eventSwitches.clear();
    EgoPlayer::Instance().EventTriggerSync();
}

// Arrivals

template <class Test>
void EventQuestTrigger::Arrive(QuestConditionType condition, bool all, Test isHere) {
    // While an event scene is playing, the arrival is dropped, and PlayFoundScene isn't even
    // asked.
    if (SceneManagerGame::Instance()->IsPlayingEventScene() || _questManager->PlayFoundScene()) return;
    for (const auto& [id, trigger] : TableManager::Instance().Triggers()) {
        if (trigger._condition != condition || !CheckAvailableEventTrigger(trigger) || !isHere(trigger)) continue;
        // Counted only once a scene was found and started. A trigger whose scene is missing keeps
        // its count, and the search goes on with the next one.
        if (!ExecuteEventScene(trigger._eventSceneId)) continue;
        ++_eventSwitches[trigger._targetEventSwitch];
        EgoPlayer::Instance().EventTriggerSync();
        // With `all`, one trigger can open a later one in the same pass: if the first sets switch
        // 10 and has a repeat of 1, a trigger further down that requires switch 10 starts now as
        // well.
        if (!all) return;
    }
}

void EventQuestTrigger::UpdateEnterWorld() {
    if (!_questManager || _questManager->UpdateEnterWorld()) return;
    Arrive(QuestConditionType::ENTER_WORLD, false, [](const Trigger&) { return true; });
}

void EventQuestTrigger::UpdateEnterTown(int townId, int shopId) {
    if (!_questManager || _questManager->UpdateEnterTown(townId, shopId)) return;
    Arrive(QuestConditionType::ENTER_TOWN, false,
           [&](const Trigger& trigger) { return trigger._townId == townId && Fits(trigger._shopId, shopId); });
}

void EventQuestTrigger::UpdateEnterDungeon(int dungeonId, int levelId, int floorId, int roomId) {
    if (!_questManager || _questManager->UpdateEnterDungeon(dungeonId, levelId, floorId, roomId)) return;
    Arrive(QuestConditionType::ENTER_DUNGEON, true, [&](const Trigger& trigger) {
        return trigger._dungeonId == dungeonId && Fits(trigger._levelId, levelId) && Fits(trigger._floorId, floorId) &&
               Fits(trigger._roomId, roomId);
    });
}

bool EventQuestTrigger::CheckSwitchOn(int switchId) const {
    const int* count = _eventSwitches.Find(switchId);
    // A switch that was never set is off, even if its trigger has a repeat of 0.
    if (!count) return false;
    // On means played as often as the trigger wants, not just once: with a repeat of 3, a count of
    // 2 is still off. The first trigger in the table with this switch decides; a switch that no
    // trigger sets is off.
    for (const auto& [id, trigger] : TableManager::Instance().Triggers())
        if (trigger._targetEventSwitch == switchId) return *count >= trigger._repeat;
    return false;
}

bool EventQuestTrigger::CheckAvailableEventTrigger(const Trigger& trigger) const {
    // Empty lists of requirements are met, and a quest id of 0 asks for nothing. A repeat of 0 or
    // less sets no limit.
    return std::ranges::all_of(trigger._requiredEventSwitches, [this](int id) { return CheckSwitchOn(id); }) &&
           std::ranges::all_of(trigger._requiredQuestIds,
                               [this](int id) { return !id || _questManager->IsCompleteQuest(id); }) &&
           (trigger._repeat <= 0 || _eventSwitches.Get(trigger._targetEventSwitch) < trigger._repeat);
}

bool EventQuestTrigger::ExecuteEventScene(int eventSceneId) {
    engine::log::Info("EventSceneTrigger FIRED. eventSceneId=" + std::to_string(eventSceneId));
    const EventSceneDescriptor* scene = ReadyEventScene(eventSceneId);
    if (!scene) return false;
    // A stage of its own needs both a dungeon and a level; with only one of them the scene plays
    // over the screen. The switches aren't touched here: Arrive counts them when this returns
    // true.
    if (scene->_dungeonId && scene->_levelId)
        EnterEventStage(*scene);
    else
        PlayEventScene(*scene, false);
    return true;
}

// What only quests care for

void EventQuestTrigger::UpdateKillMonster(int monsterId, int dungeonId, int levelId, int floorId) {
    if (_questManager) _questManager->UpdateKillMonster(monsterId, dungeonId, levelId, floorId);
}

void EventQuestTrigger::UpdateActiveGimmick(int gimmickCatId, int dungeonId, int levelId, int floorId) {
    if (_questManager) _questManager->UpdateActiveGimmick(gimmickCatId, dungeonId, levelId, floorId);
}

void EventQuestTrigger::UpdateClearRoom(int dungeonId, int levelId, int floorId, int roomId) {
    if (_questManager) _questManager->UpdateClearRoom(dungeonId, levelId, floorId, roomId);
}

void EventQuestTrigger::UpdateGetItem(ItemDescriptor::ItemType itemType, int itemId) {
    if (_questManager) _questManager->UpdateGetItem(itemType, itemId);
}

void EventQuestTrigger::UpdateGetSkill(int skillSetId) {
    if (_questManager) _questManager->UpdateGetSkill(skillSetId);
}
