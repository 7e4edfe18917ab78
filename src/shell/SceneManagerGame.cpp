/*
 * Ties the states of the game to its scenes through two tables: how each state is entered, and
 * which event leads from one state to another. SetupFSM hands both to the state machine, so it has
 * to run before StartFSM enters Loading. Entering a state normally ends in ChangeScene of the base
 * class. A stage may instead be stacked on the one being played, and then the scene stays.
 */
#include "shell/SceneManagerGame.h"

#include "core/ResourceManager.h"
#include "shell/ResourceUI.h"
#include "stage/Stage.h"
#include "stage/StageInstance.h"

using engine::Object;

namespace {

REGISTER_COMPONENT(SceneManagerGame);

using States = SceneManagerGame::States;

// How each scene is entered: its screen, and what covers the change.
struct Entry {
    // Its enumerator name is also the name FindScene looks for, so the scene object has to be
    // renamed along with it.
    States state;
    const char* sceneUIPrefab;
    const char* fadeTexture;
    float fadeTime;
};
constexpr Entry ENTRIES[] = {
    {States::Loading, "Prefab/UI/LoadingUI", "", 1},
    {States::Login, "Prefab/UI/LoginUI", "", 1},
    {States::World, "Prefab/UI/WorldUI", "UI/Scene/stamped_brush", 0.8f},
    {States::Town, "Prefab/UI/TownUI", "UI/Scene/stamped_brush", 0.8f},
    {States::Stage, "", "UI/Scene/stamped_blood", 1},
};

struct Transition {
    States from, to;
    const char* event;
};
// The same event can lead to different places: COMPLETED goes from Loading to Login, but from
// Login to World.
constexpr Transition TRANSITIONS[] = {
    {States::Loading, States::Login, "COMPLETED"}, {States::Login, States::World, "COMPLETED"},
    {States::Login, States::Stage, "ENTER_STAGE"}, {States::World, States::Town, "ENTER_TOWN"},
    {States::World, States::Stage, "ENTER_STAGE"}, {States::Town, States::World, "EXIT_TOWN"},
    {States::Town, States::Stage, "ENTER_STAGE"},  {States::Stage, States::World, "EXIT_STAGE"},
    {States::Stage, States::Stage, "CLEAR_STAGE"}, {States::Stage, States::Stage, "ENTER_STAGE"},
    {States::Stage, States::Town, "TOWN_PORTAL"},
};

}  // namespace

void SceneManagerGame::OnStart() {
    SceneManagerBase::OnStart();
    const std::pair<engine::Ref<engine::Object>*, const char*> screens[] = {
        {&_itemPopup, "ItemPopup"},   {&_inventoryPopup, "InventoryPopup"},  {&_characterPopup, "CharacterPopup"},
        {&_skillPopup, "SkillPopup"}, {&_skillInfoPopup, "SkillInfoPopup"},  {&_skillEnhancePopup, "SkillEnhancePopup"},
        {&_questPopup, "QuestPopup"}, {&_resourceOverlay, "ResourceOverlay"}};
    for (const auto& [screen, name] : screens) *screen = UIRoot()->Find(name);
}

// Null when the overlay is missing, so callers have to check.
ResourceUI* SceneManagerGame::ResourceOverlay() const {
    return _resourceOverlay ? _resourceOverlay->Get<ResourceUI>() : nullptr;
}

void SceneManagerGame::SetupFSM() {
    _state.Setup<States>();
    for (const Entry& entry : ENTRIES) {
        // The callback outlives this loop and keeps a reference to its entry, which holds because
        // ENTRIES is static. A local table would leave it dangling.
        _state.SetState(entry.state, [this, &entry] {
            if (entry.state == States::Stage && PushEventStage()) return;
            ChangeScene({.scene = FindScene(EnumName(entry.state).c_str()),
                         .sceneUIPrefab = entry.sceneUIPrefab,
                         .fadeTexture = ResourceManager::Load<engine::Texture>(entry.fadeTexture),
                         .fadeTime = entry.fadeTime});
        });
    }
    for (const Transition& way : TRANSITIONS) _state.AddTransition(way.from, way.to, way.event);
}

// An event scene that begins in a stage gets a floor of its own, above the one that is played. A stage that fades out
// would take it along.
bool SceneManagerGame::PushEventStage() {
    // Coming from the world or the town the cast gives null, and the ordinary change of scene
    // follows.
    auto* stage = dynamic_cast<Stage*>(CurrentScene());
    // The setup JSON is parsed last, only when a stage is there to take the floor. An event id of
    // 0 means an ordinary stage.
    if (!stage || IsFadingOut() || StageInstance::ParseSetupJson(SetupJson()).eventId == 0) return false;
    stage->PushInstance(SetupJson());
    return true;
}

void SceneManagerGame::StartFSM() { _state.Init(States::Loading); }
