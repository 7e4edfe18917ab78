/*
 * Turns four events into something on the screen: a skill popup, a quest banner, a story scene
 * that may hold such a banner in reserve, or the entry into a stage. Listen goes through one table
 * of event types and handlers both when the component is enabled and when it is disabled. Each
 * handler reads what it needs from the event by key, so keys and value types have to match those
 * of the sender.
 */
#include "screens/AccountNews.h"

#include "account/heroes/SkillItem.h"
#include "account/heroes/SkillManager.h"
#include "account/quests/EventSceneStart.h"
#include "account/quests/QuestManager.h"
#include "core/EventManager.h"
#include "data/world/EventSceneDescriptor.h"
#include "screens/character/skills/SKillInfoPopup.h"
#include "screens/dungeon/event/EventPopup.h"
#include "screens/dungeon/quest/QuestPopup.h"
#include "shell/OpenPopup.h"
#include "shell/SceneManagerGame.h"
#include "stage/StageInstance.h"

namespace {

REGISTER_COMPONENT(AccountNews);

// The banner to open for the event's objective. None while it is open anyway: then it tells of this one next.
engine::Object* BannerFor(const CustomEvent& event) {
    const auto* done = event.Get<const QuestObjectiveDescriptor*>("objDesc");
    engine::Object* banner = done ? SceneManagerGame::Instance()->QuestPopup() : nullptr;
    if (!banner) return nullptr;
    // Stays ahead of the test for Active: a banner that is already open gets the objective here
    // too, though the caller then receives null.
    banner->Get<QuestPopup>()->Setup(done, true, event.Get<bool>("paysExp"));
    return banner->Active() ? nullptr : banner;
}

}  // namespace

void AccountNews::Listen(bool listen) {
    // The handler is bound anew for the removal, so it has to count as equal to the one that was
    // added.
    const std::pair<const char*, void (AccountNews::*)(CustomEvent&)> news[] = {
        {SkillManager::SKILL_LEARNED, &AccountNews::OnSkillLearned},
        {QuestManager::QUEST_OBJECTIVE_DONE, &AccountNews::OnObjectiveDone},
        {PLAY_EVENT_SCENE, &AccountNews::OnPlayEventScene},
        {ENTER_EVENT_STAGE, &AccountNews::OnEnterEventStage}};
    for (const auto& [type, method] : news) {
        if (listen)
            EventManager::Instance().AddEventListener(type, engine::Bind(this, method));
        else
            EventManager::Instance().RemoveEventListener(type, engine::Bind(this, method));
    }
}

void AccountNews::OnSkillLearned(CustomEvent& event) {
    SKillInfoPopup::Open(event.Get<std::shared_ptr<SkillItem>>("skill"));
}

void AccountNews::OnObjectiveDone(CustomEvent& event) {
    SceneManagerGame::Instance()->PushModal(BannerFor(event), {.reserved = true});
}

void AccountNews::OnPlayEventScene(CustomEvent& event) {
    const PopupOptions options{.fade = event.Get<bool>("fade"), .noCollider = true, .smartClose = false};
    const EventSceneDescriptor& scene = *event.Get<const EventSceneDescriptor*>("scene");
    // BannerFor runs only if the popup could be made; otherwise the banner isn't set up either.
    if (auto* player = OpenPopupWith<EventPopup>(options, "Prefab/UI/EventPopup", nullptr, scene))
        player->SetReservePopup(BannerFor(event));
}

void AccountNews::OnEnterEventStage(CustomEvent& event) {
    const EventSceneDescriptor& scene = *event.Get<const EventSceneDescriptor*>("scene");
    SceneManagerGame& manager = *SceneManagerGame::Instance();
    // Stored before ENTER_STAGE is sent, so that the setup is there when the state changes.
    manager.SetSetupJson(
        StageInstance::MakeSetupJson({.spotId = scene._dungeonId, .levelId = scene._levelId, .eventId = scene._id}));
    manager.State().SendEvent("ENTER_STAGE");
}
