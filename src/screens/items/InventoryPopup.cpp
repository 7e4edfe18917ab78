/*
 * Finds the one inventory screen that the scene manager holds, sets it up for the current hero and
 * pushes it as a modal. Open gets it from Shared and passes a null on, so callers must check what
 * they get. DispatchRefresh needs no screen: it only puts an event on the bus.
 */
#include "screens/items/InventoryPopup.h"

#include "account/EgoPlayer.h"
#include "core/EventManager.h"
#include "screens/items/ShopInventoryPopup.h"
#include "shell/SceneManagerGame.h"

void InventoryPopup::DispatchRefresh() {
    EventManager::Instance().DispatchEvent({REFRESH_ITEM_SLOT, {{"InventorySlot", 1}}});
}

InventoryPopup* InventoryPopup::Shared() {
    const engine::Object* screen = SceneManagerGame::Instance()->InventoryPopup();
    return screen ? screen->Get<InventoryPopup>() : nullptr;
}

InventoryPopup* InventoryPopup::Open(OpenMode mode, bool stageMode, bool skipTweening) {
    InventoryPopup* screen = Shared();
    if (!screen) return nullptr;
    screen->SetupMode(mode);
    screen->Setup(EgoPlayer::Instance().Current(), stageMode);
    SceneManagerGame::Instance()->PushModal(&screen->Host(), {.fade = true, .skipTweening = skipTweening});
    return screen;
}

void InventoryPopup::Setup(Character*, bool) {}

ShopInventoryPopup& InventoryPopup::ShopPanel() const {
    return Part<ShopInventoryPopup>("Background/ShopInventoryPanel");
}
