#include "core/EventManager.h"
#include "core/ResourceManager.h"
#include "engine/base/Log.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Panel.h"
#include "screens/character/shop/InAppPopup.h"
#include "screens/dungeon/event/EventPopup.h"
#include "screens/items/ItemCountPopup.h"
#include "screens/items/ItemMultiSellPopup.h"
#include "shell/MessagePopup.h"
#include "shell/SceneManagerBase.h"
#include "shell/WaitPopup.h"

using engine::Object;

namespace {

constexpr const char* FadeName = "Fade(Clone)";

// Lists and their bars are panels of their own, and must rise with their popup.
template <class Control>
void RaisePanels(const Object& popup, int depth, int sortingOrder) {
    for (const Control* control : popup.GetAllInChildren<Control>()) {
        auto* panel = control->Host().template Get<ui::Panel>();
        if (!panel) continue;
        panel->SetDepth(depth);
        panel->SetSortingOrder(sortingOrder);
    }
}

// Such as that about a lost connection: until it is answered, no request leaves.
bool NeedsAnAnswer(const Object& popup) {
    const auto* alert = popup.Get<AlertPopup>();
    return alert && !alert->CanUseBackButton();
}

}  // namespace

int SceneManagerBase::NextPopupDepth() const {
    const int floor = POPUP_DEPTH_STRIDE * (PopupCount() + 1);
    if (_popupList.empty()) return floor;
    const int top = _popupList.back()->Get<PopupBase>()->Depth();
    return top < floor ? floor : top + POPUP_DEPTH_STRIDE;
}

bool SceneManagerBase::PushModal(Object* popup, PopupOptions options) {
    if (!popup) return false;
    if (std::find(_popupList.begin(), _popupList.end(), popup) != _popupList.end()) {
        engine::log::Warning("[SceneManager] " + popup->Name() + " DUPLICATED.");
        return false;
    }
    if (options.reserved && !_popupList.empty()) {
        popup->SetActive(false);
        _reservedPopup.push_back({popup, options});
        return true;
    }
    auto* panel = popup->Get<ui::Panel>();
    auto* base = popup->Get<PopupBase>();
    if (!panel || !base) return false;

    if (!base->Reusable()) {
        popup->SetParent(_uiRoot);
        popup->SetLocalScale(1);
    }
    const int depth = NextPopupDepth();
    panel->SetDepth(depth);
    panel->SetSortingOrder(depth);
    RaisePanels<ui::ScrollView>(*popup, depth + 1, depth);
    RaisePanels<ui::ScrollBar>(*popup, depth + 2, depth);
    base->SetManager(this);
    base->_skipTweening = options.skipTweening;
    base->_categoryId = options.categoryId;
    if (Object* fade = ResourceManager::Create("Prefab/UI/Fade", popup)) {
        fade->SetLocalScale(1);
        fade->Get<PopupFade>()->Setup(*base, options.fade, options.noCollider, options.smartClose);
    }
    popup->SetActive(true);
    _popupList.push_back(popup);
    EventManager::Instance().DispatchEvent({PUSH_MODAL, {{"PushObject", popup}}});
    return true;
}

void SceneManagerBase::PutAway(Object& popup) {
    if (Object* fade = popup.Find(FadeName)) fade->Destroy();
    if (popup.Get<PopupBase>()->Reusable())
        popup.SetActive(false);
    else
        popup.Destroy();
}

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

// A question that must be answered is passed over.
bool SceneManagerBase::PopModal() {
    const auto last = std::find_if_not(_popupList.rbegin(), _popupList.rend(),
                                       [](const auto& popup) { return NeedsAnAnswer(*popup); });
    if (last == _popupList.rend()) return false;
    Object* top = *last;
    _popupList.erase(std::prev(last.base()));
    PutAway(*top);
    return true;
}

bool SceneManagerBase::IsTopModal(const Object* popup, bool excludeWaitPopup) const {
    if (_popupList.empty() || !popup) return false;
    std::size_t top = _popupList.size() - 1;
    if (_popupList[top] == popup) return true;
    const bool waiting = _waitPopup && _popupList[top] == &_waitPopup->Host();
    return excludeWaitPopup && waiting && top > 0 && _popupList[top - 1] == popup;
}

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
    const auto open = _popupList;
    for (const auto& popup : open) {
        if (!popup || (_waitPopup && popup == &_waitPopup->Host()) || NeedsAnAnswer(*popup)) continue;
        popup->Get<PopupBase>()->Close();
    }
}

void SceneManagerBase::OpenReserved() {
    if (!_popupList.empty() || _reservedPopup.empty()) return;
    const PopupInfo next = _reservedPopup.front();
    _reservedPopup.erase(_reservedPopup.begin());
    if (!next.popup) return;
    PopupOptions options = next.options;
    options.reserved = false;
    PushModal(next.popup, options);
}

// The shared dialogs

void SceneManagerBase::ShowAlertPopup(AlertPopup::Options options) {
    if (!CanAddPopup(options.categoryId)) return;
    Object* popup = ResourceManager::Create("Prefab/UI/AlertPopup", _uiRoot);
    if (!popup) return;
    const PopupOptions push{.smartClose = options.smartClose, .categoryId = options.categoryId};
    popup->Get<AlertPopup>()->Setup(std::move(options));
    PushModal(popup, push);
}

void SceneManagerBase::ShowMessage(std::string_view message, float delay) {
    if (!_messagePopup) return;
    _messagePopup->Setup(message, delay);
    auto* panel = _messagePopup->Host().Get<ui::Panel>();
    panel->SetDepth(POPUP_DEPTH_MAX);
    panel->SetSortingOrder(POPUP_DEPTH_MAX);
    _messagePopup->Host().SetActive(true);
}

void SceneManagerBase::ShowWait(bool showIndicator) {
    if (!_waitPopup || IsTopModal(&_waitPopup->Host(), false)) return;
    _waitPopup->Setup(showIndicator);
    PushModal(&_waitPopup->Host(), {.smartClose = false});
}

// A scene that fades out stays out of reach, even when the answer to a request comes meanwhile.
void SceneManagerBase::HideWait() {
    if (_waitPopup && _fadeState != FadeStates::FADE_OUT) _waitPopup->Close();
}

void SceneManagerBase::ShowItemCountPopup(ItemCountOptions options) {
    if (!_itemCountPopup) return;
    _itemCountPopup->Get<ItemCountPopup>()->Setup(std::move(options));
    PushModal(_itemCountPopup, {.fade = true});
}

void SceneManagerBase::ShowItemMultiSellPopup(ItemMultiSellOptions options) {
    Object* popup = ResourceManager::Create("Prefab/UI/Popup/ItemMultiSellPopup", _uiRoot);
    if (!popup) return;
    popup->Get<ItemMultiSellPopup>()->Setup(std::move(options));
    PushModal(popup);
}

void SceneManagerBase::ShowInAppPopup(int type, bool overlapped) {
    if (!overlapped && _uiRoot->Find("InAppPopup(Clone)")) return;
    Object* shop = ResourceManager::Create("Prefab/UI/Popup/InAppPopup", _uiRoot);
    if (!shop) return;
    shop->Get<InAppPopup>()->Setup(static_cast<InAppPopup::ProductType>(type));
    PushModal(shop, {.fade = true});
}
