#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Object.h"

class CustomEvent;

// Is there while SceneManagerBase::IsWaiting, above the popups, and after a moment shows that something is under way.
class WaitPopup final : public engine::Component {
public:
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
