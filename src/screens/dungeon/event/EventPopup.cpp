/*
 * Runs a scene as a small interpreter. A sequence is a list of entries; Play starts one and tells
 * whether the next may follow at once, and PlayOn loops until an entry has to wait. That entry
 * stays at _count until a frame, a tap, an answer or the end of a tutorial moves on through
 * NextStep or Jump. A sequence that runs out leads to its _next, and without one
 * RequestFinishEvent ends the scene. Figures, effects and looped sounds begun under a uid are
 * kept, so that a later entry or OnDisable can end them.
 */
#include "screens/dungeon/event/EventPopup.h"

#include "actors/Actor.h"
#include "core/EventManager.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "engine/Clock.h"
#include "engine/files/Localization.h"
#include "engine/scene/Collider.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Sprite.h"
#include "screens/dungeon/event/EventCutScenePopup.h"
#include "shell/ResourceUI.h"
#include "shell/SceneManagerGame.h"
#include "shell/Tell.h"
#include "shell/TutorialPopup.h"
#include "stage/StageInstance.h"

using engine::Bind;
using engine::Localized;

namespace {

REGISTER_COMPONENT(EventPopup);

constexpr float HALF_DARK = 128 / 255.f;
constexpr float TAP_DELAY = 0.4f;  // a tap right after the last one was meant for it
constexpr int MOST_JUMPS = 1000;   // a script that goes round and round without ever waiting must end

// Null without a scene manager or without an overlay, so callers must check. It is looked up anew
// each time instead of being kept.
engine::Object* ResourceBar() {
    const SceneManagerGame* manager = SceneManagerGame::Instance();
    ResourceUI* bar = manager ? manager->ResourceOverlay() : nullptr;
    return bar ? &bar->Host() : nullptr;
}

}  // namespace

void EventPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickAnswerButton", &EventPopup::OnClickAnswerButton);
    as.Method("OnClickSkipButton", &EventPopup::OnClickSkipButton);
}

// Only the address of the descriptor is kept, and the current sequence and entries point into it,
// so it must outlive the popup. The stage goes in first because _desc is tied to Begin, and what
// Begin plays already asks for _stage.
void EventPopup::Setup(StageInstance* stage, const EventSceneDescriptor& desc) {
    _stage = stage;
    _desc = &desc;
}

void EventPopup::OnStart() {
    if (engine::Object* bar = ResourceBar()) {
        // Remembered so that OnDisable shows the bar again only if it was showing before.
        _resourceOverlayEnabled = bar->Active();
        bar->SetActive(false);
    }
    EventManager::Instance().AddEventListener(SceneManagerBase::DEVICE_ORIENTATION_CHANGED,
                                              Bind(this, &EventPopup::LayOutSpeaker));
}

void EventPopup::Begin() {
    Part<PopupFade>("Fade").Setup(*this, true, true, false);
    const EventSceneDescriptor& desc = *Desc();
    // Half dark if the scene asks for _fade, else black if it has a dungeon of its own, else
    // clear. _fade wins when both are set.
    Part<ui::Sprite>("Fade/Sprite").SetAlpha(desc._fade ? HALF_DARK : desc._dungeonId ? 1 : 0);
    Part("SkipButton").SetActive(desc._skippable);
    PutOn(CUT_SCENE, Part("CutScenes"));
    Jump(EventSceneDescriptor::FirstSequence);
}

// A higher layer number lies further back: with the chat window at order 10, the speaker gets 9,
// figures 8 and the cut-scene 7. An object without a panel is left as it is.
void EventPopup::PutOn(Layer layer, engine::Object& panel) const {
    auto* sheet = panel.Get<ui::Panel>();
    if (!sheet) return;
    sheet->behind = true;
    sheet->SetSortingOrder(Host().Get<ui::Panel>()->SortingOrder() - layer);
}

// The entries

void EventPopup::Jump(int sequence) {
    if (Enter(sequence))
        PlayOn();
    else
        RequestFinishEvent();
}

// Zero or an unknown number leaves no current sequence and returns false, which callers take as
// the end of the scene. ShowCutScene reads _sequence, so it has to come after the lookup.
bool EventPopup::Enter(int sequence) {
    _sequence = sequence ? Desc()->_sequences.Find(sequence) : nullptr;
    _count = 0;
    if (_sequence) ShowCutScene();
    return _sequence;
}

const EventSceneEntityDescriptor* EventPopup::Current() const {
    return _sequence && _count < _sequence->_entities.size() ? _sequence->_entities[_count].get() : nullptr;
}

void EventPopup::PlayOn() {
    // The budget counts changes of sequence, not entries, and each call starts with a full one.
    // Two sequences that lead to each other without a wait therefore end the scene after 1000
    // changes.
    for (int jumps = MOST_JUMPS; _sequence && jumps > 0;) {
        const Entity* entity = Current();
        if (!entity) {
            if (!Enter(_sequence->_next)) break;
            --jumps;
        } else if (Play(*entity)) {
            // Moves on only after an entry that doesn't wait. One that waits keeps its place, and
            // NextStep steps over it later.
            ++_count;
        } else {
            return;
        }
    }
    RequestFinishEvent();
}

void EventPopup::NextStep() {
    ++_count;
    PlayOn();
}

bool EventPopup::Play(const Entity& entity) {
    _timeCount = 0;
    // The cast gives null for whatever isn't a PLAY entry, so the next entry of another kind takes
    // control back from the player.
    GiveControl(dynamic_cast<const EventScenePlayDescriptor*>(&entity));
    Talk(entity);

    switch (entity._type) {
        case EntityType::WAIT:
        case EntityType::QUESTION:
        case EntityType::COLOR:
        case EntityType::PLAY:
            return false;
        case EntityType::CHAT:
            // Only a caption can be _async. A line in the chat window waits for a tap even if it
            // is marked so.
            return IsCaption(entity) && As<Chat>(entity)._async;
        case EntityType::BALLOON: {
            const auto& balloon = As<EventSceneBalloonDescriptor>(entity);
            if (_stage) Say(balloon);
            // Only a balloon with words and without a time of its own waits for a tap.
            return balloon._time > 0 || balloon._chat.empty();
        }
        case EntityType::MESSAGE: {
            const auto& message = As<EventSceneMessageDescriptor>(entity);
            Tell(Localized(message._text), message._time);
            return true;
        }
        case EntityType::DIE: {
            const auto& die = As<EventSceneDieDescriptor>(entity);
            // A uid may stand for a figure, an effect or a sound as well as for an actor. What the
            // scene keeps under it is ended first, and only if there is nothing does the order go
            // to an actor.
            for (const int uid : die._uids)
                if (!End(uid)) Kill(uid, die);
            return true;
        }
        case EntityType::SPINE:
            AddFigure(As<EventSceneSpineDescriptor>(entity));
            return true;
        case EntityType::SOUND:
            PlaySound(As<EventSceneSoundDescriptor>(entity));
            return true;
        case EntityType::BGM: {
            const auto& music = As<EventSceneBGMDescriptor>(entity);
            if (music._name.empty())
                SoundManager::Instance()->StopBGM();
            else
                SoundManager::Instance()->PlayBGM("BGM/" + music._name, music._loop);
            return true;
        }
        case EntityType::FADE:
            Fade(As<EventSceneFadeDescriptor>(entity));
            // An _async fade runs on in its routine while later entries play; otherwise IsOver
            // holds the scene until its time has passed.
            return As<EventSceneFadeDescriptor>(entity)._async;
        case EntityType::TUTORIAL: {
            const auto& tutorial = As<EventSceneTutorialDescriptor>(entity);
            // If Open returns false the scene goes straight on; otherwise it waits for NextStep,
            // which is handed over as the callback.
            return !TutorialPopup::Open(tutorial._id, tutorial._waitTime, Bind(this, &EventPopup::NextStep));
        }
        default:
            if (_stage) Act(entity);
            return true;
    }
}

void EventPopup::GiveControl(const EventScenePlayDescriptor* play) {
    _controlEnabled = play;
    _skillEnabled = play && play->_skill;
    Host().Get<engine::BoxCollider>()->SetEnabled(!play);  // taps reach the stage
    if (!_stage) return;
    _stage->InvalidateUI();
    if (play) _stage->UpdateVisibility();
}

void EventPopup::OnFrame() {
    const float seconds = engine::Clock::Current().Delta();
    _timeCount += seconds;
    // Repeated skills run on while the current entry waits, even for a tap.
    RepeatSkills(seconds);
    if (const Entity* entity = Current(); entity && IsOver(*entity)) NextStep();
}

// Only entries that wait for a time or for the hero can end here. Talk, questions and tutorials
// give false on every frame and are moved on by their own callbacks.
bool EventPopup::IsOver(const Entity& entity) const {
    switch (entity._type) {
        case EntityType::WAIT:
            return _timeCount >= As<EventSceneWaitDescriptor>(entity)._time;
        case EntityType::COLOR:
            return _timeCount >= As<EventSceneColorDescriptor>(entity)._time;
        case EntityType::FADE:
            return _timeCount > As<EventSceneFadeDescriptor>(entity)._time;
        case EntityType::PLAY:
            return IsMet(As<EventScenePlayDescriptor>(entity));
        default:
            return false;
    }
}

void EventPopup::OnClick() {
    const Entity* entity = Current();
    const bool waits = entity && (entity->_type == EntityType::CHAT || entity->_type == EntityType::BALLOON);
    if (!waits || _timeCount <= TAP_DELAY) return;
    // Must come before NextStep, which may put up the next balloon that waits; closing afterwards
    // would take that one away.
    CloseBalloon();
    NextStep();
}

void EventPopup::OnClickAnswerButton(engine::Object& button) {
    const Entity* entity = Current();
    if (!entity || entity->_type != EntityType::QUESTION) return;
    const auto& answers = As<EventSceneQuestionDescriptor>(*entity)._answers;
    // The first letter of the button's name is the index: "C" gives 2, the third answer. A letter
    // before 'A' wraps round to a huge number and fails the check below. An answer whose _next is
    // 0 ends the scene through Jump.
    const std::size_t index = button.Name().front() - 'A';
    if (index < answers.size()) Jump(answers[index]._next);
}

void EventPopup::OnClickSkipButton() {
    SceneManagerGame::Instance()->ShowAlertPopup({.title = Localized("SKIP_EVENT"),
                                                  .message = Localized("SKIP_EVENT_DESC"),
                                                  .confirmStr = Localized("YES"),
                                                  .cancelStr = Localized("NO"),
                                                  .confirmCallback = Bind(this, &EventPopup::RequestFinishEvent)});
}

// Pictures and sounds

// That of the sequence, if it has one. The screen stays black behind it, and after it, until the script fades in.
void EventPopup::ShowCutScene() {
    if (_currentCutScene) _currentCutScene->Close();
    // The old picture may still be fading, but from here on it no longer counts, so captions don't
    // go to it and a speaker may be shown again.
    _currentCutScene = nullptr;
    if (_sequence->_cutscene.empty()) return;
    // A fade still running would write its own alpha over this black on the next frame.
    Stop(_fade);
    Part<ui::Sprite>("Fade/Sprite").SetAlpha(1);
    engine::Object* picture = ResourceManager::Create("Prefab/UI/EventCutScene", &Part("CutScenes"));
    if (!picture) return;
    _currentCutScene = picture->Get<EventCutScenePopup>();
    _currentCutScene->Setup(*_sequence, Part<ui::Label>("CutSceneLabel"));
}

void EventPopup::Fade(const EventSceneFadeDescriptor& fade) {
    Stop(_fade);
    _fade = Run(FadeTo(fade._fadeOut, fade._time));
}

// After 0.5 of 2 seconds the alpha is 0.25 on the way to black and 0.75 on the way to clear. The
// loop stops short of the end, so the last line sets exactly 1 or 0. With a time of 0 the loop is
// skipped, and nothing is divided by it.
engine::Routine EventPopup::FadeTo(bool black, float time) {
    auto& darkness = Part<ui::Sprite>("Fade/Sprite");
    for (float age = 0; age < time; age += engine::Clock::Current().Delta()) {
        darkness.SetAlpha(black ? age / time : 1 - age / time);
        co_await engine::NextFrame();
    }
    darkness.SetAlpha(black);
}

void EventPopup::AddFigure(const EventSceneSpineDescriptor& spine) {
    engine::Object* figure = TutorialPopup::CreateFigure(spine, Part("GameObjects"));
    if (!figure) return;
    PutOn(FIGURES, *figure);
    _gameObjs.emplace_back(spine._uid, figure);
}

// From an actor, from a cell, or from nowhere.
void EventPopup::PlaySound(const EventSceneSoundDescriptor& sound) {
    SoundManager& sounds = *SoundManager::Instance();
    const std::string path = "Sound/" + sound._name;
    engine::AudioSource* source = nullptr;
    // A sound from an actor is played once and not kept, whatever _loop says, and if the actor
    // isn't found there is no sound. Without a stage the target is ignored and the cell decides.
    if (sound._target && _stage) {
        if (const Actor* actor = FindActor(sound._target)) sounds.PlaySound(path, actor->Host().Position());
    } else if (sound._x == -1 || sound._y == -1) {
        source = sounds.PlaySound(path, 1, sound._loop);
    } else {
        source = sounds.PlaySound(path, StageInstance::GetActorPosition(sound._x, sound._y), 1, sound._loop);
    }
    // Only loops need ending, so only they are kept under their uid.
    if (source && sound._loop) _sounds.emplace_back(sound._uid, source);
}

// Everything under the uid goes, as several things may share one. An entry whose object is already
// gone is still removed and counts as found. Sounds are looked at only if no object had the uid.
bool EventPopup::End(int uid) {
    const auto end = [uid](auto& things, auto how) {
        return std::erase_if(things, [&](const auto& kept) {
            if (kept.first == uid && kept.second) how(*kept.second);
            return kept.first == uid;
        });
    };
    return end(_gameObjs, [](engine::Object& object) { object.Destroy(); }) ||
           end(_sounds, [](engine::AudioSource& source) { source.Stop(); });
}

// The end

bool EventPopup::RequestFinishEvent() {
    using enum EventSceneDescriptor::FinishModeType;
    const EventSceneDescriptor& desc = *Desc();
    // Leaving a stage may take its time: nothing more is played meanwhile.
    _sequence = nullptr;
    // Otherwise RepeatSkills would go on casting from OnFrame while the stage is being left.
    _intervalEvents.clear();
    CloseBalloon();
    GiveControl(nullptr);

    // A scene with a stage of its own is closed by that; any other closes itself, and then tells.
    const bool stageGoesOn = desc._finishMode == STAY || (desc._finishMode == EVENT && !desc._eventId);
    // With a stage and a dungeon of its own, mode EVENT and _eventId 12 only send the event and
    // leave the closing to the stage; with _eventId 0 the popup closes itself. EXIT on a stage
    // always leaves it to the stage.
    if (_stage && (desc._finishMode == EXIT || (desc._dungeonId && !stageGoesOn)))
        SendFinishEvent();
    else
        Close();
    return true;
}

void EventPopup::SendFinishEvent() {
    // Both RequestFinishEvent and OnDisable come here, and only the first call sends.
    if (std::exchange(_isFinished, true)) return;
    const EventSceneDescriptor& desc = *Desc();
    EventManager::Instance().DispatchEvent(
        {EVENT_SCENE_FINISHED,
         {{"finishMode", desc._finishMode}, {"eventId", desc._eventId}, {"dungeonId", desc._dungeonId}}});
}

void EventPopup::OnDisable() {
    if (!_desc) return;
    if (engine::Object* bar = _resourceOverlayEnabled ? ResourceBar() : nullptr) bar->SetActive(true);
    for (const auto& [uid, object] : _gameObjs)
        if (object) object->Destroy();
    for (const auto& [uid, source] : _sounds)
        if (source) source->Stop();
    EventManager::Instance().RemoveEventListener(SceneManagerBase::DEVICE_ORIENTATION_CHANGED,
                                                 Bind(this, &EventPopup::LayOutSpeaker));
    // Comes after the tidying, so if the event hasn't been sent yet, its listeners find the bar
    // back and the sounds stopped.
    SendFinishEvent();
}
