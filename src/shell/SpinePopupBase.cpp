/*
 * Lays out a popup beside the hero's figure on a wide screen and alone in the middle on an upright
 * one. The orientation event picks the layout, while OnFrame follows the stack of popups and gives
 * the figure up as soon as another popup lies above. The figure is shared: RefreshSpineObject
 * looks it up by name under the UI root before it creates one, and _reuseSpine remembers whether
 * this popup found it or not.
 */
#include "shell/SpinePopupBase.h"

#include "account/EgoPlayer.h"
#include "core/EventManager.h"
#include "core/ResourceManager.h"
#include "engine/ui/Panel.h"
#include "shell/ResourceUI.h"
#include "shell/SceneManagerGame.h"

namespace {

constexpr float NormalAspect = 1.7777f;
constexpr int HalfPopup = 360;  // popups are 720 wide
constexpr int RoundedEdgeMargin = 32;

void MoveResourceBar(bool left) {
    if (ResourceUI* bar = SceneManagerGame::Instance()->ResourceOverlay()) {
        if (left)
            bar->MoveLeft();
        else
            bar->MoveCenter();
    }
}

}  // namespace

void SpinePopupBase::OnStart() {
    // True when the figure was there before this popup. Close then only hides it, and otherwise
    // destroys it.
    _reuseSpine = RefreshSpineObject();
    EventManager::Instance().AddEventListener(SceneManagerBase::DEVICE_ORIENTATION_CHANGED,
                                              engine::Bind(this, &SpinePopupBase::OnDeviceOrientationChanged));
    // Sent after the listener is added, so that this popup hears it too and gets its first layout
    // without waiting for a turn of the device.
    SceneManagerGame::Instance()->DispatchCurrentOrientation();
}

void SpinePopupBase::OnDisable() {
    EventManager::Instance().RemoveEventListener(SceneManagerBase::DEVICE_ORIENTATION_CHANGED,
                                                 engine::Bind(this, &SpinePopupBase::OnDeviceOrientationChanged));
}

void SpinePopupBase::OnDeviceOrientationChanged(CustomEvent&) {
    if (SceneManagerGame::Instance()->IsLandscape())
        SetupLandscapeLayout();
    else
        SetupPortraitLayout();
}

void SpinePopupBase::SetupPortraitLayout() {
    Host().SetLocalPosition(vec3(0));
    if (_spineObj) _spineObj->SetActive(false);
    MoveResourceBar(false);
}

void SpinePopupBase::SetupLandscapeLayout() {
    const SceneManagerGame& manager = *SceneManagerGame::Instance();
    // With a width of 1280 this is 640 - 360 = 280, which puts the popup's right edge at the edge
    // of the screen; a rounded edge makes it 248.
    const int x = manager.AdjustWidth() / 2 - HalfPopup - (manager.IsRoundedEdge() ? RoundedEdgeMargin : 0);
    Host().SetLocalPosition({x, 0, 0});
    if (!_spineObj) RefreshSpineObject();
    if (_spineObj) _spineObj->SetActive(true);
    MoveResourceBar(true);
}

// True only when an existing figure was taken over. False covers a newly created one as well as
// none, so callers look at _spineObj to see whether there is a figure.
bool SpinePopupBase::RefreshSpineObject() {
    const SceneManagerGame& manager = *SceneManagerGame::Instance();
    if (!manager.IsTopModal(&Host())) return false;
    if (manager.IsLandscape()) MoveResourceBar(true);
    const bool archer = EgoPlayer::Instance().CurrentClass() == ActorClass::ARCHER;
    const std::string name = archer ? "archer_pc" : "fighter_pc";
    const int order = Host().Get<ui::Panel>()->SortingOrder() - 1;

    if (engine::Object* known = manager.UIRoot()->Find(name + "(Clone)")) {
        _spineObj = known;
        known->Get<ui::Panel>()->SetSortingOrder(order);
        return true;
    }
    if (!manager.IsLandscape()) return false;
    if (_spineObj) _spineObj->Destroy();
    _spineObj = ResourceManager::Create("Prefab/Spine/" + name, manager.UIRoot());
    if (!_spineObj) return false;
    _spineObj->Get<ui::Panel>()->SetSortingOrder(order);
    // The figure moves outwards as the screen gets wider: about -350 at 16:9, about -394 at an
    // aspect of 2.
    _spineObj->SetLocalPosition({manager.ScreenAspect() / NormalAspect * -350, archer ? 0 : -120, 0});
    _spineObj->SetLocalScale(60);
    return false;
}

void SpinePopupBase::OnFrame() {
    const SceneManagerGame& manager = *SceneManagerGame::Instance();
    if (!manager.IsTopModal(&Host())) {  // another popup lies above, and may want the figure
        if (_spineObj) _spineObj->SetActive(false);
        // Forgetting the figure makes OnFrame call RefreshSpineObject once this popup is on top
        // again, which puts the sorting order back to just below its panel.
        _spineObj = nullptr;
        return;
    }
    if (!_spineObj) RefreshSpineObject();
    if (_spineObj && manager.IsLandscape()) _spineObj->SetActive(true);
}

void SpinePopupBase::Close() {
    MoveResourceBar(false);
    if (_spineObj && _reuseSpine) _spineObj->SetActive(false);  // a popup below shows it again
    if (_spineObj && !_reuseSpine) _spineObj->Destroy();
    PopupBase::Close();
}
