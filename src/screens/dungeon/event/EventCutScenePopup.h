#pragma once

#include "shell/PopupBase.h"

struct EventSceneChatDescriptor;
struct EventSceneSequenceDescriptor;
namespace ui {
class Label;
}

// The picture over which a sequence of an event scene plays, with its captions. It is wider than an upright screen, and
// passes by slowly there. It lies inside the EventPopup, and is never on the stack of popups.
class EventCutScenePopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as) { PopupBase::Describe(as); }

    void Setup(const EventSceneSequenceDescriptor& sequenceDesc, ui::Label& sceneLabel);
    void SetText(const EventSceneChatDescriptor* chatDesc);  // none takes the caption away

    bool Reusable() const override { return true; }
    void Close() override;  // fades, and is gone then

    void OnFrame() override;

private:
    static constexpr float OVERHANG = 280;  // on each side of an upright screen

    void UpdateSceneLabel();
    void OnEndTweenFinished() override { Host().Destroy(); }

    const EventSceneSequenceDescriptor* _desc = nullptr;
    const EventSceneChatDescriptor* _chatDesc = nullptr;
    engine::Ref<ui::Label> _sceneLabel;
    float _sx = OVERHANG;
};
