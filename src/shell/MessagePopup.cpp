#include "shell/MessagePopup.h"

#include "engine/Clock.h"
#include "engine/ui/Label.h"
#include "engine/ui/Tween.h"

namespace {
const engine::Registered<MessagePopup> registered{"MessagePopup"};
}

void MessagePopup::Setup(std::string_view message, float delay) {
    _startTime = engine::Clock::Current().RealNow();
    _delayTime = delay;
    _closing = false;
    Find("Label")->Get<ui::Label>()->SetText(message);
    auto* tween = Host().Get<ui::Tween>();
    tween->finished.Set(engine::Bind(this, &MessagePopup::OnStartTweenFinished));
    tween->PlayForward();
    tween->ResetToBeginning();
}

void MessagePopup::OnFrame() {
    if (engine::Clock::Current().RealNow() - _startTime >= _delayTime) Close();
}

void MessagePopup::Close() {
    if (_closing) return;
    _closing = true;
    auto* tween = Host().Get<ui::Tween>();
    tween->finished.Set(engine::Bind(this, &MessagePopup::OnEndTweenFinished));
    tween->PlayBackward();
}

void MessagePopup::OnEndTweenFinished() {
    Host().Get<ui::Tween>()->finished.Clear();
    if (_closing) Host().SetActive(false);
}
