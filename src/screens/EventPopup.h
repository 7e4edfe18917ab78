#pragma once

#include <map>
#include <vector>

#include "data/world/EventSceneDescriptor.h"
#include "engine/scene/Deferred.h"
#include "engine/sound/Audio.h"
#include "shell/PopupBase.h"

class CustomEvent;
class EventCutScenePopup;
class NpcDescriptor;
class StageInstance;

namespace ui {
class Label;
class Sprite;
}  // namespace ui

// Plays one event scene, entry by entry: talk and questions over whatever is on the screen, and with a stage also what
// its actors do, up to stretches in which the player steers the hero. Make one from "Prefab/UI/EventPopup", set it up,
// and push it without a collider and without a smart close; it closes itself.
class EventPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as);

    // Sent once: "finishMode" (EventSceneDescriptor::FinishModeType), "eventId" (the scene to play next, or 0) and
    // "dungeonId" (of the scene). The stage then closes itself, stays, or goes on to the next scene.
    static constexpr const char* EVENT_SCENE_FINISHED = "EVENT_SCENE_FINISHED";

    // Without a stage, what needs one is left out.
    void Setup(StageInstance* stage, const EventSceneDescriptor* desc,
               int sequence = EventSceneDescriptor::FirstSequence);
    const EventSceneDescriptor* Desc() const;

    // The player steers the hero until a condition is met; with or without skills.
    bool IsPlayMode() const;
    bool ControlEnabled() const { return _controlEnabled; }
    bool SkillEnabled() const { return _skillEnabled; }

    bool RequestFinishEvent();  // ends the scene now
    bool CanUseBackButton() const override { return false; }

private:
    struct Script {
        engine::Ref<StageInstance> stage;
        const EventSceneDescriptor* desc;
        int sequence;
    };
    void Show();

    engine::Deferred<Script> _script{this, &EventPopup::Show};
    bool _controlEnabled = false, _skillEnabled = false;
};
