/*
 * Shows what is said, either as a caption over a cut-scene or in the chat window with a figure
 * beside it. Talk chooses between the two and clears the other. SetText first lets the old line
 * fade out; then UpdateChatLabel writes the words, the name, the speaker and the answers from
 * _chatDesc.
 */
#include "core/ResourceManager.h"
#include "data/store/TableManager.h"
#include "data/world/NpcDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "screens/dungeon/event/EventCutScenePopup.h"
#include "screens/dungeon/event/EventPopup.h"
#include "screens/dungeon/event/NextLine.h"
#include "shell/SceneManagerGame.h"

using engine::Bind;
using engine::Localized;

// A line needs both a picture in its sequence and an empty name to be a caption. A question is a
// chat too, but its type differs, so it goes to the window.
bool EventPopup::IsCaption(const Entity& entity) const {
    return entity._type == EntityType::CHAT && !_sequence->_cutscene.empty() && As<Chat>(entity)._name.empty();
}

// A caption stays while other things happen; the chat window doesn't.
void EventPopup::Talk(const Entity& entity) {
    const auto* chat = dynamic_cast<const Chat*>(&entity);
    const bool isCaption = IsCaption(entity);
    if (chat && _currentCutScene) _currentCutScene->SetText(isCaption ? chat : nullptr);
    Part("CutSceneLabel/More").SetActive(isCaption && !chat->_async);
    // The old answers go at once, not with the fading line, so none can be tapped for the new one.
    OfferAnswers(nullptr);
    SetText(isCaption ? nullptr : chat);
}

// Without a line the window goes, and the speaker with it.
void EventPopup::SetText(const Chat* chatDesc) {
    _chatDesc = chatDesc;
    auto& label = Part<ui::Label>("ChatWindow/ChatLabel");
    Part("ChatWindow").SetActive(chatDesc);
    if (chatDesc) return FadeIntoNextLine(label, Bind(this, &EventPopup::UpdateChatLabel));
    // An empty label makes FadeIntoNextLine write the next line at once instead of fading out an
    // old one.
    label.SetText("");
    engine::Show(_speaker, false);
}

void EventPopup::UpdateChatLabel() {
    // The fade may end after the line was taken away.
    if (!_chatDesc) return;
    ShowSpeaker();
    Text("ChatWindow/ChatLabel", Localized(_chatDesc->_chat));
    Text("ChatWindow/NameLabel", Localized(_chatDesc->_name));
    Part("ChatWindow/Ribbon").SetActive(!_chatDesc->_name.empty());
    OfferAnswers(dynamic_cast<const EventSceneQuestionDescriptor*>(_chatDesc));
}

void EventPopup::OfferAnswers(const EventSceneQuestionDescriptor* question) {
    Part("ChatWindow/More").SetActive(!question);
    std::size_t index = 0;
    for (const char* name : {"Answer/A", "Answer/B", "Answer/C", "Answer/D"}) {
        const bool offered = question && index < question->_answers.size();
        Part(name).SetActive(offered);
        if (offered) Text(std::string(name) + "/Label", question->_answers[index]._chat);
        ++index;
    }
}

// The figure stays as long as the same one speaks. None stands before a cut-scene.
void EventPopup::ShowSpeaker() {
    const NpcDescriptor* npc = _currentCutScene ? nullptr : TableManager::Instance().NpcData().Find(_chatDesc->_spine);
    if (npc != _currentNpc && _speaker) _speaker->Destroy();
    _currentNpc = npc;
    if (!npc) return;
    if (!_speaker) {
        _speaker = ResourceManager::Create("Prefab/Spine/" + npc->_spine, &Host());
        if (!_speaker) return;
        PutOn(SPEAKER, *_speaker);
    }
    _speaker->SetActive(true);
    LayOutSpeaker();
}

void EventPopup::LayOutSpeaker() {
    if (!_speaker || !_currentNpc || !_chatDesc) return;
    constexpr float fromMiddleWide = 400, fromMiddleTall = 130, height = -130;
    const float side = SceneManagerGame::Instance()->IsLandscape() ? fromMiddleWide : fromMiddleTall;
    const NpcDescriptor& npc = *_currentNpc;
    // Offsets are measured towards the middle: in landscape an _offsetX of 50 puts the figure at
    // -350 on the left and at 350 on the right. In the centre it is used as it is.
    const float x = _chatDesc->_position == Chat::Position::RIGHT    ? side - npc._offsetX
                    : _chatDesc->_position == Chat::Position::CENTER ? npc._offsetX
                                                                     : npc._offsetX - side;
    _speaker->SetLocalPosition({x, npc._offsetY + height, 0});
    _speaker->SetLocalScale(vec3(_chatDesc->_flip ? -npc._scale : npc._scale, npc._scale, npc._scale));
}
