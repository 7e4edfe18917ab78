/*
 * Shows a row of blinking lights once a wait has lasted more than half a second, so that short
 * waits don't flicker. OnFrame counts the time and, while the background is visible, moves on to
 * the next light after each TURN_TIME; ShowTurn lights the one that _tweenCount points at.
 * OnEnable starts all counts afresh.
 */
#include "shell/WaitPopup.h"

#include "core/EventManager.h"
#include "engine/Clock.h"
#include "engine/Screen.h"
#include "engine/ui/Tween.h"
#include "shell/SceneManagerBase.h"

REGISTER_COMPONENT(WaitPopup);

void WaitPopup::OnCreate() {
    _background = Find("Background");
    // Lights that aren't found are left out, so ShowTurn can use the entries without checking
    // them.
    for (const char* name : {"Sprite_flic_1", "Sprite_flic_2", "Sprite_flic_3"})
        if (engine::Object* light = _background->Find(name)) _tweenList.push_back(light);
}

void WaitPopup::OnEnable() {
    EventManager::Instance().AddEventListener(SceneManagerBase::DEVICE_ORIENTATION_CHANGED,
                                              engine::Bind(this, &WaitPopup::OnDeviceOrientationChanged));
    _waitTime = _tweenTime = 0;
    _tweenCount = 0;
    _background->SetActive(false);
}

void WaitPopup::OnDisable() {
    EventManager::Instance().RemoveEventListener(SceneManagerBase::DEVICE_ORIENTATION_CHANGED,
                                                 engine::Bind(this, &WaitPopup::OnDeviceOrientationChanged));
}

void WaitPopup::OnFrame() {
    const float seconds = engine::Clock::Current().RealDelta();
    // Without the indicator the time stays at 0, which keeps the background hidden; switching it
    // on again starts a full wait.
    _waitTime = _showIndicator ? _waitTime + seconds : 0;
    if (_waitTime <= WAIT_THRESHOLD_TIME) return _background->SetActive(false);
    if (!_background->Active()) {
        _background->SetActive(true);
        _tweenTime = 0;
        ShowTurn();
        return;
    }
    _tweenTime += seconds;
    if (_tweenTime <= TURN_TIME) return;
    // Starts from 0 and drops the excess, so a long frame moves on by one light, not several.
    _tweenTime = 0;
    ++_tweenCount;
    ShowTurn();
}

void WaitPopup::ShowTurn() {
    for (std::size_t i = 0; i < _tweenList.size(); ++i) {
        // With three lights the counts 0, 1, 2, 3 light the first, second, third and first again.
        // An empty list never gets here, so there is no division by zero.
        const bool on = i == _tweenCount % _tweenList.size();
        _tweenList[i]->SetActive(on);
        if (!on) continue;
        for (ui::Tween* tween : _tweenList[i]->GetAllInChildren<ui::Tween>()) {
            tween->PlayForward();
            tween->ResetToBeginning();
        }
    }
}

void WaitPopup::OnDeviceOrientationChanged(CustomEvent& event) {
    const auto orientation = event.Get<engine::Orientation>("orientation");
    const bool landscape =
        orientation == engine::Orientation::LandscapeLeft || orientation == engine::Orientation::LandscapeRight;
    _background->SetLocalPosition({0, landscape ? -284 : -279, 0});
}
