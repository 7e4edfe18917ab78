#pragma once

#include <string_view>

#include "shell/PopupBase.h"

// The short note above everything: it shows for a while and goes by itself. Show it with SceneManagerBase::ShowMessage.
class MessagePopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as) { PopupBase::Describe(as); }

    bool Reusable() const override { return true; }
    void Setup(std::string_view message, float delay = 1);
    void Close() override;

    void OnEnable() override {}  // Setup plays the opening
    void OnFrame() override;

private:
    void OnEndTweenFinished() override;
    double _startTime = 0;
    float _delayTime = 0;
};
