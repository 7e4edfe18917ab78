#include "screens/dungeon/event/EventPopup.h"

#include "core/EventManager.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "data/store/TableManager.h"
#include "engine/Clock.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "engine/scene/Collider.h"
#include "engine/ui/Sprite.h"
#include "shell/ResourceUI.h"
#include "shell/SceneManagerGame.h"
#include "shell/TutorialPopup.h"

using engine::Bind;
using engine::Localized;
using EntityType = EventSceneEntityDescriptor::EntityType;

namespace {

const engine::Registered<EventPopup> registered{"EventPopup"};

constexpr float HalfDark = 128 / 255.f;
constexpr float TapDelay = 0.4f;  // a tap right after the last one was meant for it

template <class Descriptor>
const Descriptor& As(const EventSceneEntityDescriptor& entity) {
    return static_cast<const Descriptor&>(entity);
}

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

void EventPopup::OnStart() {
    if (engine::Object* bar = ResourceBar()) {
        _resourceOverlayEnabled = bar->Active();
        bar->SetActive(false);
    }
    EventManager::Instance().AddEventListener(SceneManagerBase::DEVICE_ORIENTATION_CHANGED,
                                              Bind(this, &EventPopup::LayOutSpeaker));
}

void EventPopup::Begin() {
    Part<PopupFade>("Fade").Setup(*this, true, true, false);
    const EventSceneDescriptor& desc = *Desc();
    Part<ui::Sprite>("Fade/Sprite").SetAlpha(desc._fade ? HalfDark : desc._dungeonId ? 1 : 0);
    Part("SkipButton").SetActive(desc._skippable);
    if (Enter(EventSceneDescriptor::FirstSequence))
        PlayOn();
    else
        RequestFinishEvent();
}

// The entries

bool EventPopup::Enter(int sequence) {
    _sequence = Desc()->_sequences.Find(sequence);
    _count = 0;
    return _sequence;
}

const EventSceneEntityDescriptor* EventPopup::Current() const {
    return _sequence && _count < _sequence->_entities.size() ? _sequence->_entities[_count].get() : nullptr;
}

void EventPopup::PlayOn() {
    for (int jumps = 1000; jumps > 0;) {  // a script that goes round and round without ever waiting must end
        const Entity* entity = Current();
        if (!entity) {
            if (!Enter(_sequence->_next)) break;
            --jumps;
        } else if (Play(*entity)) {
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
    const EntityType type = entity._type;
    const bool plays = type == EntityType::PLAY;
    _timeCount = 0;
    _controlEnabled = plays;
    _skillEnabled = plays && As<EventScenePlayDescriptor>(entity)._skill;
    Host().Get<engine::BoxCollider>()->SetEnabled(!plays);  // taps reach the stage
    const bool talks = type == EntityType::CHAT || type == EntityType::QUESTION;
    SetText(talks ? &As<Chat>(entity) : nullptr);
    OfferAnswers(entity);

    switch (type) {
        case EntityType::WAIT:
        case EntityType::CHAT:
        case EntityType::QUESTION:
        case EntityType::COLOR:
        case EntityType::PLAY:
            return false;
        case EntityType::BALLOON: {
            const auto& balloon = As<EventSceneBalloonDescriptor>(entity);
            return balloon._time > 0 || balloon._chat.empty();
        }
        case EntityType::MESSAGE: {
            const auto& message = As<EventSceneMessageDescriptor>(entity);
            SceneManagerGame::Instance()->ShowMessage(Localized(message._text), message._time);
            return true;
        }
        case EntityType::DIE:
            for (const int uid : As<EventSceneDieDescriptor>(entity)._uids) End(uid);
            return true;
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
            return As<EventSceneFadeDescriptor>(entity)._async;
        case EntityType::TUTORIAL:
            return !ShowTutorial(As<EventSceneTutorialDescriptor>(entity));
        default:
            return true;  // for the actors of a stage
    }
}

void EventPopup::OnFrame() {
    _timeCount += engine::Clock::Current().Delta();
    const Entity* entity = Current();
    if (!entity) return;
    const bool over =
        (entity->_type == EntityType::WAIT && _timeCount >= As<EventSceneWaitDescriptor>(*entity)._time) ||
        (entity->_type == EntityType::COLOR && _timeCount >= As<EventSceneColorDescriptor>(*entity)._time) ||
        (entity->_type == EntityType::FADE && _timeCount > As<EventSceneFadeDescriptor>(*entity)._time);
    if (over) NextStep();
}

void EventPopup::OnClick() {
    const Entity* entity = Current();
    const bool waits = entity && (entity->_type == EntityType::CHAT || entity->_type == EntityType::BALLOON);
    if (waits && _timeCount > TapDelay) NextStep();
}

void EventPopup::OnClickAnswerButton(engine::Object& button) {
    const Entity* entity = Current();
    if (!entity || entity->_type != EntityType::QUESTION) return;
    const auto& answers = As<EventSceneQuestionDescriptor>(*entity)._answers;
    const std::size_t index = button.Name().front() - 'A';
    if (index >= answers.size()) return;
    if (Enter(answers[index]._next))
        PlayOn();
    else
        RequestFinishEvent();
}

void EventPopup::OnClickSkipButton() {
    SceneManagerGame::Instance()->ShowAlertPopup({.title = Localized("SKIP_EVENT"),
                                                  .message = Localized("SKIP_EVENT_DESC"),
                                                  .confirmStr = Localized("YES"),
                                                  .cancelStr = Localized("NO"),
                                                  .confirmCallback = Bind(this, &EventPopup::RequestFinishEvent)});
}

void EventPopup::Fade(const EventSceneFadeDescriptor& fade) {
    Stop(_fade);
    _fade = Run(FadeTo(fade._fadeOut, fade._time));
}

engine::Routine EventPopup::FadeTo(bool black, float time) {
    auto& darkness = Part<ui::Sprite>("Fade/Sprite");
    for (float age = 0; age < time; age += engine::Clock::Current().Delta()) {
        darkness.SetAlpha(black ? age / time : 1 - age / time);
        co_await engine::NextFrame();
    }
    darkness.SetAlpha(black);
}

bool EventPopup::ShowTutorial(const EventSceneTutorialDescriptor& tutorial) {
    const TutorialDescriptor* desc = TableManager::Instance().FindTutorialData(tutorial._id);
    engine::Object* page = desc ? ResourceManager::Create("Prefab/UI/TutorialPopup") : nullptr;
    if (!page) return false;
    page->Get<TutorialPopup>()->Setup({desc, Bind(this, &EventPopup::NextStep), tutorial._waitTime});
    return SceneManagerGame::Instance()->PushModal(page);
}

void EventPopup::AddFigure(const EventSceneSpineDescriptor& spine) {
    engine::Object* figure = ResourceManager::Create("Prefab/Spine/" + spine._prefab, &Part("GameObjects"));
    if (!figure) return;
    figure->SetLocalPosition({spine._x, spine._y, 0});
    figure->SetLocalAngles({0, 0, spine._rot});
    if (spine._flip) figure->SetLocalScale(figure->LocalScale() * vec3(-1, 1, 1));
    _gameObjs.emplace_back(spine._uid, figure);
}

void EventPopup::PlaySound(const EventSceneSoundDescriptor& sound) {
    engine::AudioSource* source = SoundManager::Instance()->PlaySound("Sound/" + sound._name, 1, sound._loop);
    if (source && sound._loop) _sounds.emplace_back(sound._uid, source);
}

void EventPopup::End(int uid) {
    std::erase_if(_gameObjs, [uid](const auto& kept) {
        if (kept.first == uid && kept.second) kept.second->Destroy();
        return kept.first == uid;
    });
    std::erase_if(_sounds, [uid](const auto& kept) {
        if (kept.first == uid && kept.second) kept.second->Stop();
        return kept.first == uid;
    });
}

// The end

bool EventPopup::RequestFinishEvent() {
    using enum EventSceneDescriptor::FinishModeType;
    const EventSceneDescriptor& desc = *Desc();
    // A scene with a stage of its own is closed by that; any other closes itself, and then tells.
    const bool stageGoesOn = desc._finishMode == STAY || (desc._finishMode == EVENT && !desc._eventId);
    if (desc._finishMode == EXIT || (desc._dungeonId && !stageGoesOn))
        SendFinishEvent();
    else
        Close();
    return true;
}

void EventPopup::SendFinishEvent() {
    if (std::exchange(_isFinished, true)) return;
    const EventSceneDescriptor& desc = *Desc();
    EventManager::Instance().DispatchEvent(
        {EVENT_SCENE_FINISHED,
         {{"finishMode", desc._finishMode}, {"eventId", desc._eventId}, {"dungeonId", desc._dungeonId}}});
}

void EventPopup::OnDisable() {
    if (!_desc) return;
    if (engine::Object* bar = _resourceOverlayEnabled ? ResourceBar() : nullptr) bar->SetActive(true);
    for (const auto& [uid, source] : _sounds)
        if (source) source->Stop();
    EventManager::Instance().RemoveEventListener(SceneManagerBase::DEVICE_ORIENTATION_CHANGED,
                                                 Bind(this, &EventPopup::LayOutSpeaker));
    SendFinishEvent();
}
