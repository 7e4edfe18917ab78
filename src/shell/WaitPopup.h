#pragma once

#include <vector>

#include "shell/PopupBase.h"

class CustomEvent;

// Keeps every touch away while something is under way, and after a moment shows that it is. Show it with
// SceneManagerBase::ShowWait.
class WaitPopup final : public PopupBase {
public:
    bool Reusable() const override { return true; }
    void Setup(bool showIndicator) { _showIndicator = showIndicator; }

    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    static constexpr float WAIT_THRESHOLD_TIME = 0.5f, TURN_TIME = 0.4f;
    void ShowTurn();  // of the three lights that blink one after another
    void OnDeviceOrientationChanged(CustomEvent& event);

    bool _showIndicator = true;
    engine::Ref<engine::Object> _background;
    std::vector<engine::Ref<engine::Object>> _tweenList;
    float _waitTime = 0, _tweenTime = 0;
    std::size_t _tweenCount = 0;
};
