/*
 * Runs the stack of floors. Pushing closes the popups, switches the floor below off and sets up a
 * new one on top; popping ends the top, starts the event scene it may have reserved, and switches
 * the floor below on again. With no floor left, EXIT_STAGE goes to the manager's state machine.
 */
#include "stage/Stage.h"

#include "account/quests/EventQuestTrigger.h"
#include "core/ResourceManager.h"
#include "engine/Runtime.h"
#include "shell/SceneManagerBase.h"
#include "stage/StageInstance.h"
#include "stage/hud/StageHud.h"
#include "stage/play/StageExits.h"

REGISTER_COMPONENT(Stage);

void Stage::OnEnable() {
    if (engine::Object* camera = _manager->GameRoot()->Find("Main Camera")) camera->SetActive(true);
    PushInstance(_setupJson);
}

void Stage::PushInstance(const std::string& setupJson) {
    CloseAllPopups();
    if (StageInstance* below = CurrentStageInstance()) below->Host().SetActive(false);

    engine::Object* hud = ResourceManager::Create("Prefab/UI/StageUI", _manager->UIRoot());
    engine::Object* object = ResourceManager::Create("Prefab/StageInstance", &Host());
    if (!object) throw std::runtime_error("there is no template Prefab/StageInstance");
    auto& instance = *object->Get<StageInstance>();
    instance.SetParent(this);
    instance.Hud().SetStageUI(hud);
    // The count only grows, which lets PopInstance see by comparing it whether a floor was pushed
    // meanwhile.
    instance.SetInstanceId(++_idCount);
    instance.Setup(*_manager, setupJson);
    // Joins the stack after Setup: until here CurrentStageInstance gives the floor below, or null
    // for the first.
    _instances.emplace_back(&instance);
}

void Stage::PopInstance() {
    StageInstance* top = CurrentStageInstance();
    if (!top) return;
    CloseAllPopups();
    _instances.pop_back();
    End(*top);

    // The scene that follows may come on a floor of its own. One that doesn't, or can't be played, leaves the player
    // where this one would have.
    const int pushed = _idCount;
    // Cleared before the call, so that an id reserved during it isn't lost.
    if (const int eventId = std::exchange(_reservedEventId, 0)) EventQuestTrigger::ExecuteEventScene(eventId);
    if (_idCount != pushed) return;
    if (StageInstance* below = CurrentStageInstance())
        below->Host().SetActive(true);
    else
        _manager->State().SendEvent("EXIT_STAGE");
}

StageInstance* Stage::CurrentStageInstance() const { return _instances.empty() ? nullptr : _instances.back().Get(); }

void Stage::PlayOut() {
    constexpr int mostFrames = 100;
    constexpr float seconds = 0.1f;
    // A frame may end the floor, so the loop tests it before going on; at most 100 * 0.1 = 10
    // seconds are played.
    const engine::Ref<StageInstance> floor = CurrentStageInstance();
    if (floor) floor->Exits().LeaveWithTheGame();
    for (int i = 0; i < mostFrames && floor && floor->Exits().IsAwaited(); ++i)
        engine::Runtime::Current().Frame(seconds);
}

bool Stage::FogEnabled() const {
    const StageInstance* top = CurrentStageInstance();
    return top ? top->FogEnabled() : _fogEnabled;
}

bool Stage::IsCalm() const { return !CurrentStageInstance() || CurrentStageInstance()->IsCalm(); }

void Stage::Cleanup() {
    // The stack is emptied first: while the floors end, CurrentStageInstance gives null.
    for (const auto& instance : std::exchange(_instances, {}))
        if (instance) End(*instance);
}

void Stage::CloseAllPopups() {
    while (_manager->PopModal()) {
    }
}

// Switched off first: it lets go of the screen and of the events while it still stands.
void Stage::End(StageInstance& instance) {
    instance.Host().SetActive(false);
    instance.Cleanup();
    instance.Host().Destroy();
}
