/*
 * Keeps the stack of popups, decides who alone may take touches, and opens the shared dialogs. The
 * list holds the ordinary popups first and the urgent alerts behind them; counting, depths and
 * closing all build on that split. PushModal prepares a popup, shows it and puts it in its place,
 * while PopModal takes it off the list before it is hidden or destroyed. Reserved popups wait in a
 * second list until nothing is open and the scene is calm. Requests, waiters and scene changes
 * block touches, unless an urgent alert is on top.
 */
#include "core/EventManager.h"
#include "core/ResourceManager.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/base/Log.h"
#include "engine/ui/Panel.h"
#include "screens/character/shop/InAppPopup.h"
#include "screens/dungeon/event/EventPopup.h"
#include "screens/items/dialogs/ItemCountPopup.h"
#include "screens/items/dialogs/ItemMultiSellPopup.h"
#include "shell/MessagePopup.h"
#include "shell/OpenPopup.h"
#include "shell/SceneBase.h"
#include "shell/SceneManagerBase.h"
#include "shell/WaitPopup.h"
#include "shell/net/NetworkManager.h"

using engine::Object;

namespace {

// PutAway finds the fade that PushModal created by this name, so it has to match the template
// "Prefab/UI/Fade".
constexpr const char* FADE_NAME = "Fade(Clone)";
constexpr double FIRST_LOOK = 0.8;  // seconds

// Such as that about a lost connection: until it is answered, no request leaves.
bool IsUrgent(const Object* popup) {
    const auto* alert = popup ? popup->Get<AlertPopup>() : nullptr;
    return alert && !alert->CanUseBackButton();
}

// What opens now: by a tap, a long press or the back key.
bool IsAskedFor() {
    return ui::Pointer::Current().TellsChoice() || engine::Input::Current().KeyDown(engine::Key::Escape);
}

bool AwaitsServer() { return NetworkManager::HasInstance() && NetworkManager::Instance()->HasForegroundRequests(); }

}  // namespace

// Who takes a touch

Object* SceneManagerBase::SoleTaker() const {
    // On an empty stack the time left over from a closed popup counts for nothing.
    const bool isUnread = !_popupList.empty() && engine::Clock::Current().RealNow() < _unreadUntil;
    // Null would leave touches to whatever lies on top, so the manager's own object stands in
    // where there is no wait popup.
    if (IsWaiting() || isUnread) return _waitPopup ? &_waitPopup->Host() : &Host();
    // The resource bar lies over the popups, but is no way around a question.
    const PopupBase* top = TopPopup();
    const bool asks = top && !top->_noCollider && (!top->CanUseBackButton() || top->Host().Get<AlertPopup>());
    return asks ? &top->Host() : nullptr;
}

bool SceneManagerBase::IsWaiting() const {
    // An urgent alert ends the waiting even while a request is open, or the player could not
    // answer it. Urgent ones lie at the end, so looking at the last is enough.
    if (!_popupList.empty() && IsUrgent(_popupList.back())) return false;
    return _fadeState != FadeStates::NONE || AwaitsServer() ||
           std::ranges::any_of(_waiters, [](const Waiter& waiter) { return waiter.who != nullptr; });
}

void SceneManagerBase::ShowWait(const engine::Component& waiter, bool showIndicator) {
    _waiters.push_back({&waiter, showIndicator});
}

void SceneManagerBase::HideWait(const engine::Component& waiter) {
    // Calls are not counted: after two ShowWait of one waiter, a single HideWait removes both
    // entries.
    std::erase_if(_waiters, [&](const Waiter& other) { return other.who == &waiter; });
}

void SceneManagerBase::UpdateWaitPopup() {
    // Waiters that have ended go first, because the test for the indicator below looks only at the
    // flag.
    std::erase_if(_waiters, [](const Waiter& waiter) { return !waiter.who; });
    if (!_waitPopup) return;
    // The indicator is separate from the blocking: a mere scene change switches the popup on
    // without it.
    _waitPopup->Setup(AwaitsServer() || std::ranges::any_of(_waiters, &Waiter::showIndicator));
    _waitPopup->Host().SetActive(IsWaiting());
}

// The stack

PopupBase* SceneManagerBase::TopPopup() const {
    return _popupList.empty() || !_popupList.back() ? nullptr : _popupList.back()->Get<PopupBase>();
}

// The bool adds one: two popups during a wait give 3.
int SceneManagerBase::PopupCount() const { return static_cast<int>(_popupList.size()) + IsWaiting(); }

int SceneManagerBase::OrdinaryPopupCount() const {
    // The index of the first urgent alert is the number of ordinary popups before it; with no
    // urgent one it is the whole size.
    return static_cast<int>(std::ranges::find_if(_popupList, IsUrgent) - _popupList.begin());
}

int SceneManagerBase::NextPopupDepth(bool urgent) const {
    const int below = urgent ? static_cast<int>(_popupList.size()) : OrdinaryPopupCount();
    // Ordinary depths start at 100 and rise by 100. If 100, 200 and 300 are open and the first
    // closes, two are left and the floor is 300; the top is not below it, so the next gets 400 and
    // no depth is used twice. Urgent ones start at 4500, then 4600.
    const int floor = urgent ? URGENT_DEPTH : POPUP_DEPTH_STRIDE * (below + 1);
    if (below == 0) return floor;
    const int top = _popupList[below - 1]->Get<PopupBase>()->Depth();
    return top < floor ? floor : top + POPUP_DEPTH_STRIDE;
}

bool SceneManagerBase::PushModal(Object* popup, PopupOptions options) {
    if (!popup) return false;
    if (std::find(_popupList.begin(), _popupList.end(), popup) != _popupList.end()) {
        engine::log::Warning("[SceneManager] " + popup->Name() + " DUPLICATED.");
        return false;
    }
    // True here means accepted, not open: the popup stays hidden until OpenReserved takes its
    // turn.
    if (options.reserved && !HasRoomForReserved()) {
        popup->SetActive(false);
        _reservedPopup.push_back({popup, options});
        return true;
    }
    auto* panel = popup->Get<ui::Panel>();
    auto* base = popup->Get<PopupBase>();
    if (!panel || !base) return false;

    // A reusable popup keeps its place in the tree; any other is moved under the UI root.
    if (!base->Reusable()) {
        popup->SetParent(_uiRoot);
        popup->SetLocalScale(1);
    }
    // A scene may leave the floor to the player. The offer to get up also lies over the bag, where he is still busy,
    // but below an urgent alert.
    const PopupBase* top = TopPopup();
    const bool offersToGetUp = options.categoryId == SceneManagerGame::RESURRECTION_CATEGORY;
    if (!top || top->_noCollider || (offersToGetUp && !IsUrgent(&top->Host()))) {
        // The popup is not on the list yet, so the top above is still the former one. Opening
        // unasked in a stage at 50.0 keeps touches off until 50.8; a tap sets 0, which means no
        // delay.
        const bool opensByItself = _state.IsCurrentState(SceneManagerGame::States::Stage) && !IsAskedFor();
        _unreadUntil = opensByItself ? engine::Clock::Current().RealNow() + FIRST_LOOK : 0;
    }
    const bool urgent = IsUrgent(popup);
    // Has to come before the insertion, or the popup would be counted among those below itself.
    const int depth = NextPopupDepth(urgent);
    panel->SetDepth(depth);
    panel->SetSortingOrder(depth);
    base->SetManager(this);
    base->_skipTweening = options.skipTweening;
    base->_noCollider = options.noCollider;
    base->_categoryId = options.categoryId;
    if (Object* fade = ResourceManager::Create("Prefab/UI/Fade", popup)) {
        fade->SetLocalScale(1);
        fade->Get<PopupFade>()->Setup(*base, options.fade, options.noCollider, options.smartClose);
    }
    // Switched on only now, so that whatever runs on activation finds the depth, the manager and
    // the options set.
    popup->SetActive(true);
    // With a bag and an urgent alert open, a shop goes between them. The place is counted afresh,
    // after the activation.
    _popupList.insert(urgent ? _popupList.end() : _popupList.begin() + OrdinaryPopupCount(), popup);
    EventManager::Instance().DispatchEvent({PUSH_MODAL, {{"PushObject", popup}}});
    return true;
}

void SceneManagerBase::PutAway(Object& popup) {
    // Each push creates a new fade, so a reusable popup would otherwise gather them.
    if (Object* fade = popup.Find(FADE_NAME)) fade->Destroy();
    if (popup.Get<PopupBase>()->Reusable())
        popup.SetActive(false);
    else
        popup.Destroy();
}

// True only if the popup was on the stack. One that is not listed is left alone while others are
// open.
bool SceneManagerBase::PopModal(Object* popup) {
    if (!popup) return false;
    const auto at = std::find(_popupList.begin(), _popupList.end(), popup);
    if (at == _popupList.end()) {
        if (_popupList.empty()) PutAway(*popup);  // one that was only switched on
        return false;
    }
    // Off the stack first: what a popup does when it is hidden may open and close others.
    _popupList.erase(at);
    EventManager::Instance().DispatchEvent(
        {POP_MODAL, {{"PopObject", popup}}});  // while it can still be asked what it is
    PutAway(*popup);
    return true;
}

// Urgent alerts are passed over.
bool SceneManagerBase::PopModal() {
    const int count = OrdinaryPopupCount();
    if (count == 0) return false;
    // Taken before the erase, which drops the list's reference. With a bag, a shop and an urgent
    // alert the count is 2, so the shop goes.
    Object* top = _popupList[count - 1];
    _popupList.erase(_popupList.begin() + count - 1);
    PutAway(*top);
    return true;
}

bool SceneManagerBase::IsTopModal(const Object* popup, bool excludeWaitPopup) const {
    return popup && !_popupList.empty() && _popupList.back() == popup && (excludeWaitPopup || !IsWaiting());
}

// Category 0 stands for none and never blocks. Popups still waiting in reserve are not looked at.
bool SceneManagerBase::CanAddPopup(int categoryId) const {
    return categoryId == 0 || std::none_of(_popupList.begin(), _popupList.end(), [&](const auto& popup) {
               return popup->template Get<PopupBase>()->CategoryId() == categoryId;
           });
}

bool SceneManagerBase::IsPlayingEventScene() const {
    return std::ranges::any_of(_popupList,
                               [](const auto& popup) { return popup && popup->template Get<EventPopup>(); });
}

void SceneManagerBase::CloseAllPopup() {
    // Walks over a copy, since closing one popup may change the list; the null check passes over
    // those that are gone by then.
    const auto open = _popupList;
    for (const auto& popup : open)
        if (popup && !IsUrgent(popup)) popup->Get<PopupBase>()->Close();
}

void SceneManagerBase::CloseQuestions() {
    const auto open = _popupList;
    for (const auto& popup : open)
        if (auto* alert = popup && !IsUrgent(popup) ? popup->Get<AlertPopup>() : nullptr) alert->Close();
}

bool SceneManagerBase::HasRoomForReserved() const {
    // A wait counts as a popup, so nothing reserved opens during one.
    return PopupCount() == 0 && (!CurrentScene() || CurrentScene()->IsCalm());
}

void SceneManagerBase::OpenReserved() {
    if (_reservedPopup.empty() || !HasRoomForReserved()) return;
    // Copied and removed before the push. One opens per call, and the rest wait until it has
    // closed.
    const PopupInfo next = _reservedPopup.front();
    _reservedPopup.erase(_reservedPopup.begin());
    if (!next.popup) return;
    PopupOptions options = next.options;
    // Otherwise PushModal would ask for room again and could put the popup back in the queue.
    options.reserved = false;
    PushModal(next.popup, options);
}

// The shared dialogs

AlertPopup* SceneManagerBase::ShowAlertPopup(AlertPopup::Options options) {
    // Read before the options are moved away in the next statement.
    const PopupOptions push{.smartClose = options.smartClose, .categoryId = options.categoryId};
    return OpenPopupWith<AlertPopup>(*this, push, "Prefab/UI/AlertPopup", std::move(options));
}

void SceneManagerBase::ShowMessage(std::string_view message, float delay) {
    if (!_messagePopup) return;
    _messagePopup->Setup(message, delay);
    auto* panel = _messagePopup->Host().Get<ui::Panel>();
    // Messages lie above the first urgent alerts, but stay off the stack and so neither count nor
    // take touches as popups.
    panel->SetDepth(POPUP_DEPTH_MAX);
    panel->SetSortingOrder(POPUP_DEPTH_MAX);
    _messagePopup->Host().SetActive(true);
}

void SceneManagerBase::ShowItemCountPopup(ItemCountOptions options) {
    if (!_itemCountPopup) return;
    // Filled before it is pushed, so it never appears with the former item.
    _itemCountPopup->Get<ItemCountPopup>()->Setup(std::move(options));
    PushModal(_itemCountPopup, {.fade = true});
}

void SceneManagerBase::ShowItemMultiSellPopup(ItemMultiSellOptions options) {
    OpenPopupWith<ItemMultiSellPopup>(*this, {}, "ItemMultiSellPopup", std::move(options));
}

void SceneManagerBase::ShowInAppPopup(int type, bool overlapped) {
    // The name is that of an instance made from the template: one shop at a time, unless
    // overlapping is asked for.
    if (!overlapped && _uiRoot->Find("InAppPopup(Clone)")) return;
    OpenPopupWith<InAppPopup>(*this, {.fade = true}, "InAppPopup", static_cast<InAppPopup::ProductType>(type));
}
