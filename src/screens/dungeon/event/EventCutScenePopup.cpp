/*
 * Shows a cutscene picture that drifts sideways while lines of chat fade in on a label it doesn't
 * own. Setup comes first, since the frames do nothing without a descriptor; SetText then changes
 * the line, and Close fades the picture out.
 */
#include "screens/dungeon/event/EventCutScenePopup.h"

#include "core/ResourceManager.h"
#include "data/world/EventSceneDescriptor.h"
#include "engine/Clock.h"
#include "engine/files/Localization.h"
#include "engine/ui/Sprite.h"
#include "screens/dungeon/event/NextLine.h"
#include "shell/SceneManagerGame.h"

namespace {

REGISTER_COMPONENT(EventCutScenePopup);

constexpr float SPEED = 10;  // units a second

}  // namespace

void EventCutScenePopup::Setup(const EventSceneSequenceDescriptor& sequenceDesc, ui::Label& sceneLabel) {
    // Only the addresses are kept, so the descriptor and the label must outlive their use here.
    _desc = &sequenceDesc;
    _sceneLabel = &sceneLabel;
    Host().Get<ui::Picture>()->SetTexture(ResourceManager::Load<engine::Texture>("UI/CutScene/" + _desc->_cutscene));
}

void EventCutScenePopup::SetText(const EventSceneChatDescriptor* chatDesc) {
    // Stored before the fade starts, because UpdateSceneLabel reads it when the fade calls back.
    _chatDesc = chatDesc;
    if (_sceneLabel) FadeIntoNextLine(*_sceneLabel, engine::Bind(this, &EventCutScenePopup::UpdateSceneLabel));
}

void EventCutScenePopup::UpdateSceneLabel() {
    if (_sceneLabel) _sceneLabel->SetText(_chatDesc ? engine::Localized(_chatDesc->_chat) : "");
}

void EventCutScenePopup::OnFrame() {
    if (!_desc) return;
    // With _cutsceneSpeed 2 the picture moves 20 units a second to the left and stops at
    // -OVERHANG. In landscape _sx runs on, but the picture stays at 0.
    _sx = std::max(_sx - SPEED * engine::Clock::Current().Delta() * _desc->_cutsceneSpeed, -OVERHANG);
    Host().SetLocalPosition({SceneManagerGame::Instance()->IsLandscape() ? 0 : _sx, 0, 0});
}

// It lets go of the label at once: the next picture writes there while this one fades.
void EventCutScenePopup::Close() {
    // Only the first call acts; another would clear a label and start the fade again.
    if (std::exchange(_closing, true)) return;
    if (_sceneLabel) _sceneLabel->SetText("");
    _sceneLabel = nullptr;
    ui::Tween& tween = *Host().Get<ui::Tween>();
    tween.finished.Set(engine::Bind(this, &EventCutScenePopup::OnEndTweenFinished));
    tween.PlayBackward();
}
