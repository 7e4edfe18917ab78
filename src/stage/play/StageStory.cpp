/*
 * Runs a floor's event scene from its loading to its end and settles where the player goes next.
 * The event id tells that the scene is still going on, the popup reference that it is still shown;
 * the questions about skills, UI and items are answered from these two. Load must come before
 * StartEventScene, which finds the scene through the id. A scene that follows on another floor is
 * stored as a setup first and used up later by a separate call.
 */
#include "stage/play/StageStory.h"

#include "account/log/UserlogManager.h"
#include "core/SoundManager.h"
#include "data/store/TableManager.h"
#include "data/world/EventSceneDescriptor.h"
#include "engine/Runtime.h"
#include "screens/dungeon/event/EventPopup.h"
#include "shell/OpenPopup.h"
#include "stage/Stage.h"
#include "stage/StageInstance.h"
#include "stage/StageSetup.h"
#include "stage/play/Reach.h"
#include "stage/play/StageExits.h"
#include "stage/view/StageAtmosphere.h"
#include "units/Unit.h"

namespace {

// Such a scene ends the music before it by itself; when that is the same piece, it goes on.
bool BeginsWithMusic(const EventSceneDescriptor& scene) {
    const auto* first = scene._sequences.Find(EventSceneDescriptor::FirstSequence);
    return first && !first->_entities.empty() &&
           first->_entities.front()->_type == EventSceneEntityDescriptor::EntityType::BGM;
}

}  // namespace

// The scene that plays here

void StageStory::Load(int eventId) {
    _eventId = eventId;
    // The scene must be loaded first, since Scene() only looks it up in the table. With id 0 or a
    // failed load, _charDesc stays as it was.
    if (_eventId && TableManager::Instance().LoadEventSceneXml(_eventId)) _charDesc = Scene()->_characters.Find(1);
}

const EventSceneDescriptor* StageStory::Scene() const {
    return _eventId ? TableManager::Instance().EventScenes().Find(_eventId) : nullptr;
}

// Without a scene the music is still stopped, but no popup opens.
void StageStory::StartEventScene() {
    const EventSceneDescriptor* scene = Scene();
    if (SoundManager::HasInstance() && !(scene && BeginsWithMusic(*scene))) SoundManager::Instance()->StopBGM();
    if (scene)
        _eventPopup = OpenPopupWith<EventPopup>(*Manager(), {.fade = false, .noCollider = true, .smartClose = false},
                                                "Prefab/UI/EventPopup", &Floor(), *scene);
}

void StageStory::OnEventSceneFinished(CustomEvent& event) {
    using Mode = EventSceneDescriptor::FinishModeType;
    const auto mode = event.Get<Mode>("finishMode");
    // This returns before the id is cleared, so IsPlaying() stays true while the stage is being
    // left.
    if (mode == Mode::EXIT) return Floor().Exits().ExitStage();  // on the way out, nothing is left to the player
    _eventId = 0;
    Floor().InvalidateUI();
    // The parent is fetched before PopInstance, so that nothing need be asked of this floor
    // afterwards. The next id is likewise reserved before the pop.
    const engine::Ref<Stage> stack = Floor().Parent();
    const int nextId = event.Get<int>("eventId");
    if (mode == Mode::EVENT && nextId != 0) {
        stack->SetReservedEventId(nextId);
        stack->PopInstance();
    } else if (mode == Mode::NORMAL && event.Get<int>("dungeonId") != 0) {
        stack->PopInstance();
    }
}

// What it leaves to the player

bool StageStory::IsEventMode() const { return IsPlaying() && !IsEventPlayMode(); }

// This asks the popup alone, not the id: a popup still in play mode keeps its own rules in force
// even after the id is cleared.
bool StageStory::IsEventPlayMode() const { return _eventPopup && _eventPopup->IsPlayMode(); }

bool StageStory::AllowsSkills() const { return IsEventPlayMode() ? _eventPopup->SkillEnabled() : !IsPlaying(); }

bool StageStory::AllowsPlayUI() const { return IsEventPlayMode() ? _eventPopup->Desc()->_showPlayUI : !IsPlaying(); }

bool StageStory::SkipGetItemMode() const { return IsPlaying() && !AllowsPlayUI(); }

// The scene that follows

// What lies around the hero comes along.
void StageStory::OnExecuteEventScene(CustomEvent& event) {
    // The collapse stops even when the event names no spot and nothing gets reserved.
    Floor().Atmosphere().StopCollapse();
    if (!event.Has("spotId")) return;
    if (Hero()) reach::PickAllNearbyItems(Floor(), *Hero());
    // A later event replaces a reservation that has not been used yet.
    _reservedEvent = SetupTarget{.spotId = event.Get<int>("spotId"),
                                 .levelId = event.Get<int>("levelId"),
                                 .floorId = event.Get<int>("floorId"),
                                 .eventId = event.Get<int>("eventId")};
    UserlogManager::Instance().SendToSyncUserlog(true);
}

bool StageStory::ExecuteReservedEvent() {
    if (!_reservedEvent || engine::Runtime::Current().Quitting()) return false;  // nobody would see it
    // The exchange empties the reservation as it is read, so a second call returns false. When
    // quitting, the line above leaves it in place.
    Manager()->SetSetupJson(StageSetup::MakeSetupJson(*std::exchange(_reservedEvent, std::nullopt)));
    Manager()->State().SendEvent("ENTER_STAGE");
    return true;
}
