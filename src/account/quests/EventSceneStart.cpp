/*
 * Finds the event scene that suits the player's controls, and announces on the event bus how it is
 * to be shown.
 */
#include "account/quests/EventSceneStart.h"

#include "core/EventManager.h"
#include "core/PlayerSettings.h"
#include "data/economy/QuestDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/EventSceneDescriptor.h"
#include "engine/base/Log.h"

const EventSceneDescriptor* ReadyEventScene(int sceneId) {
    constexpr int smartControls = 1001, classicControls = 1002;
    // Swapped before anything is loaded, so that loading, log and lookup all use the same id. With
    // control type 1, scene 1001 becomes 1002; the scene returned may thus differ from the one
    // asked for.
    if (sceneId == smartControls && PlayerSettings::Instance().ControlType() == 1) sceneId = classicControls;
    TableManager& tables = TableManager::Instance();
    if (!tables.LoadEventSceneXml(sceneId)) return nullptr;
    engine::log::Info("EventScene READY. id=" + std::to_string(sceneId));
    return tables.EventScenes().Find(sceneId);
}

void EnterEventStage(const EventSceneDescriptor& scene) {
    // The event carries the address of the scene and no copy, so the scene has to outlive whatever
    // its listeners do with it.
    EventManager::Instance().DispatchEvent({ENTER_EVENT_STAGE, {{"scene", &scene}}});
}

void PlayEventScene(const EventSceneDescriptor& scene, bool fade, const QuestObjectiveDescriptor* done, bool paysExp) {
    EventManager::Instance().DispatchEvent(
        {PLAY_EVENT_SCENE, {{"scene", &scene}, {"fade", fade}, {"objDesc", done}, {"paysExp", paysExp}}});
}
