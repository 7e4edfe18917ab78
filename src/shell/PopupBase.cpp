/*
 * Gives modal screens their common life: opening animation and sound, closing through the manager,
 * and handing over to a reserved popup. OnEnable starts the opening; Close plays the sound and
 * calls Leave, which takes the popup off the manager's stack. The dim layer and the ground are
 * separate components that turn taps and swipes into calls on their owner, which decides what they
 * mean.
 */
#include "shell/PopupBase.h"

#include "core/SoundManager.h"
#include "engine/Input.h"
#include "engine/base/Log.h"
#include "engine/scene/Collider.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/Tween.h"
#include "shell/SceneManagerBase.h"

namespace {

REGISTER_COMPONENT(PopupFade);
REGISTER_COMPONENT(PopupBackground);

void Play(const std::string& sound) {
    if (sound.empty()) return;
    if (SoundManager* sounds = SoundManager::Instance()) sounds->PlaySound(sound);
}

}  // namespace

// PopupBase

void PopupBase::Describe(engine::ClassInfo& as) {
    as.Field("openSound", &PopupBase::_openSound).Field("closeSound", &PopupBase::_closeSound);
    as.Field("useBackButton", &PopupBase::_useBackButton);
    as.Method("Close", &PopupBase::Close);
}

void PopupBase::SetManager(SceneManagerBase* manager) { _manager = manager; }

int PopupBase::Depth() const {
    const auto* panel = Host().Get<ui::Panel>();
    return panel ? panel->Depth() : 0;
}

void PopupBase::OnEnable() {
    auto* tween = Host().Get<ui::Tween>();
    if (_skipTweening) {
        if (tween) {  // it stands open at once
            // Played backward, the tween begins at its open end, so the reset puts it there and
            // switching it off holds it. No opening sound is played on this way.
            tween->PlayBackward();
            tween->ResetToBeginning();
            tween->SetEnabled(false);
        }
    } else {
        if (tween) {
            tween->finished.Set(engine::Bind(this, &PopupBase::OnStartTweenFinished));
            tween->PlayForward();
            tween->ResetToBeginning();
        }
        Play(_openSound);
    }
    // Allows Close again for a popup that is switched on a second time.
    _closing = false;
}

void PopupBase::Close() {
    if (_closing) return;
    Play(_closeSound);
    Leave();
}

void PopupBase::Leave() {
    // Without a manager nothing happens, and the reserved popup stays noted.
    if (!_manager) return;
    _manager->PopModal(&Host());
    engine::Object* next = _reservePopup;
    // Cleared before the push, so a popup that is used again doesn't bring the same follower
    // twice.
    _reservePopup = nullptr;
    if (next) _manager->PushModal(next);
}

void PopupBase::OnSwipeDetected(SwipeDirection direction) {
    engine::log::Info("SWIPE DETECTED !! dir=" + EnumName(direction));
}

void PopupBase::OnStartTweenFinished() {
    if (auto* tween = Host().Get<ui::Tween>())
        tween->finished.Remove(engine::Bind(this, &PopupBase::OnStartTweenFinished));
}

void PopupBase::OnEndTweenFinished() {
    if (auto* tween = Host().Get<ui::Tween>())
        tween->finished.Remove(engine::Bind(this, &PopupBase::OnEndTweenFinished));
    Leave();
}

void PopupBase::Text(std::string_view path, std::string_view text) { Part<ui::Label>(path).SetText(text); }

void PopupBase::ShowAnswers(std::string_view confirm, std::string_view cancel) {
    Text("Background/ConfirmButton/Label", confirm);
    Text("Background/CancelButton/Label", cancel);
    Find("Background/CancelButton")->SetActive(!cancel.empty());
    if (!cancel.empty()) return;
    engine::Object* alone = Find("Background/ConfirmButton");
    // Only x becomes zero: a button at (-120, -190, 0) goes to (0, -190, 0).
    alone->SetLocalPosition(alone->LocalPosition() * vec3(0, 1, 1));
}

// PopupFade

void PopupFade::Setup(PopupBase& owner, bool fade, bool noCollider, bool smartClose) {
    _owner = &owner;
    _smartClose = smartClose;
    auto* panel = Host().Get<ui::Panel>();
    // The owner must have its panel, with its final depth, before this runs: an owner at depth 50
    // puts the layer at 40.
    panel->SetDepth(owner.Depth() - BELOW_POPUP);
    panel->SetSortingOrder(owner.Host().Get<ui::Panel>()->SortingOrder() - BELOW_POPUP);
    // Without the fade the layer is invisible but still there, and its collider still catches
    // taps.
    Find("Sprite")->Get<ui::Sprite>()->SetAlpha(fade ? 0.5f : 0);
    // Far larger than the visible picture, so that taps miss it nowhere; without it they go
    // through to what lies below.
    if (!noCollider) Host().Add<engine::BoxCollider>().size = vec3(5120, 5120, 0);
}

void PopupFade::OnClick() {
    if (!_owner) return;
    if (_smartClose)
        _owner->Close();
    else
        _owner->OnClickFade();
}

// PopupBackground

void PopupBackground::OnCreate() {
    // An owner given through Setup before this is kept.
    if (!_owner) _owner = Host().GetInParents<PopupBase>();
}

void PopupBackground::OnClick() {
    if (_owner) _owner->OnClickBackground();
}

void PopupBackground::OnDragStart() { _dragStartPos = engine::Input::Current().PointerPosition(); }

void PopupBackground::OnDragEnd() {
    const vec2 way = engine::Input::Current().PointerPosition() - _dragStartPos;
    const vec2 length = glm::abs(way);
    // One axis over the threshold is enough.
    if (!_owner || (length.x < SWIPE_THRESHOLD && length.y < SWIPE_THRESHOLD)) return;
    // The longer axis decides, and a tie counts as vertical: (100, -80) is RIGHT, (-80, 80) is
    // TOP.
    if (length.x > length.y)
        _owner->OnSwipeDetected(way.x > 0 ? SwipeDirection::RIGHT : SwipeDirection::LEFT);
    else
        _owner->OnSwipeDetected(way.y > 0 ? SwipeDirection::TOP : SwipeDirection::BOTTOM);
}
