#pragma once

#include <vector>

#include "data/world/EventSceneDescriptor.h"
#include "engine/scene/Deferred.h"
#include "engine/sound/Audio.h"
#include "engine/ui/Pointer.h"
#include "shell/PopupBase.h"

class NpcDescriptor;

// Plays one event scene over whatever is on the screen, entry by entry: talk, questions, figures, sounds and music.
// What the actors of a stage would do is left out. Make one from "Prefab/UI/EventPopup", set it up, and push it without
// a collider and without a smart close; it closes itself.
class EventPopup final : public PopupBase, public ui::Touchable {
public:
    static void Describe(engine::ClassInfo& as);

    // Sent once: "finishMode" (EventSceneDescriptor::FinishModeType), "eventId" (the scene to play next, or 0) and
    // "dungeonId" (of the scene).
    static constexpr const char* EVENT_SCENE_FINISHED = "EVENT_SCENE_FINISHED";

    void Setup(const EventSceneDescriptor& desc) { _desc = &desc; }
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
    using Chat = EventSceneChatDescriptor;

    // An entry that waits stays the current one until something calls NextStep.
    void Begin();
    bool Enter(int sequence);
    void PlayOn();
    void NextStep();
    bool Play(const Entity& entity);  // whether the next one follows at once
    const Entity* Current() const;

    void Fade(const EventSceneFadeDescriptor& fade);
    engine::Routine FadeTo(bool black, float time);
    bool ShowTutorial(const EventSceneTutorialDescriptor& tutorial);
    void AddFigure(const EventSceneSpineDescriptor& spine);
    void PlaySound(const EventSceneSoundDescriptor& sound);
    void End(int uid);
    void SendFinishEvent();
    void OnClickAnswerButton(engine::Object& button);
    void OnClickSkipButton();

    // EventPopupChat.cpp: who speaks, and what they say
    void SetText(const Chat* chatDesc);
    void UpdateChatLabel();
    void OfferAnswers(const Entity& entity);
    void ShowSpeaker();
    void LayOutSpeaker();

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

    // What entries have begun, by uid. It ends with the scene at the latest.
    template <class T>
    using Kept = std::vector<std::pair<int, engine::Ref<T>>>;
    Kept<engine::Object> _gameObjs;
    Kept<engine::AudioSource> _sounds;
};
