#pragma once

#include <optional>

#include "core/EventManager.h"
#include "stage/Places.h"
#include "stage/StagePart.h"

class EventPopup;
class EventSceneDescriptor;
struct EventSceneCharacterDescriptor;

// The story's hold on a floor: the event scene that plays here, if any, and the one that is to follow on a floor of its
// own. An EventPopup plays the scene.
class StageStory final : public StagePart {
public:
    void Load(int eventId);  // 0: none
    void StartEventScene();
    void OnEventSceneFinished(CustomEvent& event);

    const EventSceneDescriptor* Scene() const;
    const EventSceneCharacterDescriptor* HeroRole() const { return _charDesc; }  // none: the player's own hero
    bool IsPlaying() const { return _eventId != 0; }                             // until the scene has finished
    bool IsOnScreen() const { return _eventPopup; }                              // until its popup has gone

    // What a scene leaves to the player: nothing in event mode; in play mode the hero, and what else it allows.
    bool IsEventMode() const;
    bool IsEventPlayMode() const;
    bool AllowsSkills() const;
    bool AllowsPlayUI() const;
    bool SkipGetItemMode() const;  // nobody leaves anything behind

    // The next scene is reserved, since it must wait for a boss's end, or at least for the next frame.
    void OnExecuteEventScene(CustomEvent& event);
    bool HasReservedEvent() const { return _reservedEvent.has_value(); }
    bool ExecuteReservedEvent();  // false when there is none

private:
    int _eventId = 0;
    const EventSceneCharacterDescriptor* _charDesc = nullptr;
    engine::Ref<EventPopup> _eventPopup;
    std::optional<SetupTarget> _reservedEvent;
};
