#pragma once

#include <vector>

#include "data/world/EventSceneDescriptor.h"
#include "engine/scene/Deferred.h"
#include "engine/sound/Audio.h"
#include "engine/ui/Pointer.h"
#include "shell/PopupBase.h"

class Actor;
class EventCutScenePopup;
class NpcDescriptor;
class StageInstance;

// Plays one event scene over whatever is on the screen, entry by entry: talk, questions, pictures, sounds and music,
// and on a stage what its actors do, the player's hero among them. Make one from "Prefab/UI/EventPopup", set it up, and
// push it without a collider and without a smart close; it closes itself, or its stage does.
class EventPopup final : public PopupBase, public ui::Touchable {
public:
    static void Describe(engine::ClassInfo& as);

    // Sent once: "finishMode" (EventSceneDescriptor::FinishModeType), "eventId" (the scene to play next, or 0) and
    // "dungeonId" (of the scene).
    static constexpr const char* EVENT_SCENE_FINISHED = "EVENT_SCENE_FINISHED";

    // Without a stage there are no actors, and what they should do is left out; but a <play> lasts until the scene is
    // skipped.
    void Setup(StageInstance* stage, const EventSceneDescriptor& desc);
    const EventSceneDescriptor* Desc() const { return *_desc; }

    // The player steers the hero, with or without skills.
    bool IsPlayMode() const { return _controlEnabled; }
    bool ControlEnabled() const { return _controlEnabled; }
    bool SkillEnabled() const { return _skillEnabled; }

    bool RequestFinishEvent();  // ends the scene now; always true, which closes the dialog that asked
    bool CanUseBackButton() const override { return false; }

    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;
    void OnClick() override;  // on with the talk

private:
    using Entity = EventSceneEntityDescriptor;
    using EntityType = Entity::EntityType;
    using Chat = EventSceneChatDescriptor;

    // The panels of a scene, counted down from that of the chat window. The dim layer lies below them all.
    enum Layer { SPEAKER = 1, FIGURES, CUT_SCENE };
    void PutOn(Layer layer, engine::Object& panel) const;

    template <class Descriptor>
    static const Descriptor& As(const Entity& entity) {  // what its type says that it is
        return static_cast<const Descriptor&>(entity);
    }

    // An entry that waits stays the current one until something calls NextStep.
    void Begin();
    void Jump(int sequence);
    bool Enter(int sequence);
    void PlayOn();
    void NextStep();
    bool Play(const Entity& entity);  // whether the next one follows at once
    const Entity* Current() const;
    bool IsOver(const Entity& entity) const;                 // what waits for a time, or for the hero
    void GiveControl(const EventScenePlayDescriptor* play);  // none takes it back

    void ShowCutScene();
    void Fade(const EventSceneFadeDescriptor& fade);
    engine::Routine FadeTo(bool black, float time);
    void AddFigure(const EventSceneSpineDescriptor& spine);
    void PlaySound(const EventSceneSoundDescriptor& sound);
    bool End(int uid);  // whether an entry has begun anything under it
    void SendFinishEvent();
    void OnClickAnswerButton(engine::Object& button);
    void OnClickSkipButton();

    // EventPopupChat.cpp: who speaks, and what they say
    bool IsCaption(const Entity& entity) const;
    void Talk(const Entity& entity);
    void SetText(const Chat* chatDesc);
    void UpdateChatLabel();
    void OfferAnswers(const EventSceneQuestionDescriptor* question);  // with its words, not before them
    void ShowSpeaker();
    void LayOutSpeaker();

    // EventPopupStage.cpp: what happens on the stage
    Actor* FindActor(int uid) const;
    void Act(const Entity& entity);
    void Spawn(const EventSceneSpawnDescriptor& spawn);
    void Kill(int uid, const EventSceneDieDescriptor& die);
    void Say(const EventSceneBalloonDescriptor& balloon);
    void CloseBalloon();
    void AddEffect(const EventSceneEffectDescriptor& effect);
    void MoveCamera(const EventSceneCameraDescriptor& camera);
    bool ProcessEventSceneSkill(const EventSceneSkillDescriptor& cast);  // whether there is such an actor
    void RepeatSkills(float seconds);
    void StopIntervalAction(int uid);
    bool IsMet(const EventScenePlayDescriptor& play) const;

    engine::Ref<StageInstance> _stage;
    engine::Deferred<const EventSceneDescriptor*> _desc{this, &EventPopup::Begin};
    const EventSceneSequenceDescriptor* _sequence = nullptr;
    std::size_t _count = 0;  // the entry that is played
    float _timeCount = 0;    // since it began
    bool _controlEnabled = false, _skillEnabled = false;
    bool _isFinished = false;
    bool _resourceOverlayEnabled = false;  // before the scene
    engine::RoutineId _fade = 0;

    const Chat* _chatDesc = nullptr;
    const NpcDescriptor* _currentNpc = nullptr;
    engine::Ref<engine::Object> _speaker;
    engine::Ref<engine::Object> _lastBalloonObj;  // the one that waits for a tap
    engine::Ref<EventCutScenePopup> _currentCutScene;

    // What entries have begun, by uid. It ends with the scene at the latest.
    template <class T>
    using Kept = std::vector<std::pair<int, engine::Ref<T>>>;
    Kept<engine::Object> _gameObjs;
    Kept<engine::AudioSource> _sounds;
    struct Interval {
        const EventSceneSkillDescriptor* cast;
        float left;  // seconds until the next one
    };
    std::vector<Interval> _intervalEvents;  // one for an actor at most
};
