/*
 * Finds an event scene and starts it, either as a stage of its own or as a popup. ReadyEventScene
 * supplies the descriptor that EnterEventStage and PlayEventScene take.
 */
#include "account/EventSceneStart.h"

#include "account/EgoPlayer.h"
#include "core/ResourceManager.h"
#include "data/store/TableManager.h"
#include "data/world/EventSceneDescriptor.h"
#include "engine/base/Log.h"
#include "screens/dungeon/event/EventPopup.h"
#include "shell/SceneManagerGame.h"
#include "stage/StageInstance.h"

const EventSceneDescriptor* ReadyEventScene(int sceneId) {
    constexpr int SmartControls = 1001, ClassicControls = 1002;
    // Callers can ask for 1001 whatever the controls are; the scene they get may then be 1002.
    if (sceneId == SmartControls && EgoPlayer::Instance().ControlType() == 1) sceneId = ClassicControls;
    TableManager& tables = TableManager::Instance();
    if (!tables.LoadEventSceneXml(sceneId)) return nullptr;
    engine::log::Info("EventScene READY. id=" + std::to_string(sceneId));
    return tables.EventScenes().Find(sceneId);
}

void EnterEventStage(const EventSceneDescriptor& scene) {
    SceneManagerGame* manager = SceneManagerGame::Instance();
    // The setup is stored before the event goes out, so it is in place for whatever handles the
    // event.
    manager->SetSetupJson(
        StageInstance::MakeSetupJson({.spotId = scene._dungeonId, .levelId = scene._levelId, .eventId = scene._id}));
    manager->State().SendEvent("ENTER_STAGE");
}

void PlayEventScene(const EventSceneDescriptor& scene, bool fade, engine::Object* nextPopup) {
    SceneManagerGame* manager = SceneManagerGame::Instance();
    engine::Object* player = ResourceManager::Create("Prefab/UI/EventPopup", manager->UIRoot());
    // Without the popup nothing is shown, and nextPopup isn't handed on either.
    if (!player) return;
    auto* popup = player->Get<EventPopup>();
    popup->Setup(nullptr, scene);
    popup->SetReservePopup(nextPopup);
    manager->PushModal(player, {.fade = fade, .noCollider = true, .smartClose = false});
}
