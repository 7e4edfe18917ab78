#include "core/ResourceManager.h"
#include "data/store/TableManager.h"
#include "data/world/NpcDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Tween.h"
#include "screens/dungeon/event/EventPopup.h"
#include "shell/SceneManagerGame.h"

using engine::Bind;
using engine::Localized;

// One line fades into the next. Without a line the window goes, and the speaker with it.
void EventPopup::SetText(const Chat* chatDesc) {
    _chatDesc = chatDesc;
    auto& label = Part<ui::Label>("ChatWindow/ChatLabel");
    Part("ChatWindow").SetActive(chatDesc);
    if (!chatDesc) {
        label.SetText("");
        if (_speaker) _speaker->SetActive(false);
    } else if (label.Text().empty()) {
        UpdateChatLabel();
    } else {
        auto& tween = Part<ui::Tween>("ChatWindow/ChatLabel");
        tween.finished.Set(Bind(this, &EventPopup::UpdateChatLabel));
        tween.PlayBackward();
        tween.ResetToBeginning();
    }
}

void EventPopup::UpdateChatLabel() {
    if (!_chatDesc) return;
    ShowSpeaker();
    Text("ChatWindow/ChatLabel", Localized(_chatDesc->_chat));
    Text("ChatWindow/NameLabel", Localized(_chatDesc->_name));
    auto& tween = Part<ui::Tween>("ChatWindow/ChatLabel");
    tween.finished.Clear();
    tween.PlayForward();
    tween.ResetToBeginning();
}

void EventPopup::OfferAnswers(const Entity& entity) {
    const auto* question = dynamic_cast<const EventSceneQuestionDescriptor*>(&entity);
    Part("ChatWindow/More").SetActive(!question);
    std::size_t index = 0;
    for (const char* name : {"Answer/A", "Answer/B", "Answer/C", "Answer/D"}) {
        const bool offered = question && index < question->_answers.size();
        Part(name).SetActive(offered);
        if (offered) Text(std::string(name) + "/Label", question->_answers[index]._chat);
        ++index;
    }
}

// The figure stays as long as the same one speaks.
void EventPopup::ShowSpeaker() {
    const NpcDescriptor* npc = TableManager::Instance().NpcData().Find(_chatDesc->_spine);
    if (npc != _currentNpc && _speaker) _speaker->Destroy();
    _currentNpc = npc;
    if (!npc) return;
    if (!_speaker) {
        _speaker = ResourceManager::Create("Prefab/Spine/" + npc->_spine, &Host());
        if (!_speaker) return;
        _speaker->Get<ui::Panel>()->SetSortingOrder(Host().Get<ui::Panel>()->SortingOrder() - 1);
    }
    _speaker->SetActive(true);
    LayOutSpeaker();
}

void EventPopup::LayOutSpeaker() {
    if (!_speaker || !_currentNpc || !_chatDesc) return;
    constexpr float FromMiddleWide = 400, FromMiddleTall = 130, Height = -130;
    const float side = SceneManagerGame::Instance()->IsLandscape() ? FromMiddleWide : FromMiddleTall;
    const NpcDescriptor& npc = *_currentNpc;
    const float x = _chatDesc->_position == Chat::Position::RIGHT    ? side - npc._offsetX
                    : _chatDesc->_position == Chat::Position::CENTER ? npc._offsetX
                                                                     : npc._offsetX - side;
    _speaker->SetLocalPosition({x, npc._offsetY + Height, 0});
    _speaker->SetLocalScale(vec3(_chatDesc->_flip ? -npc._scale : npc._scale, npc._scale, npc._scale));
}
