#pragma once

#include <memory>

#include "account/items/ItemBag.h"
#include "engine/scene/Deferred.h"
#include "shell/PopupBase.h"

class NpcDescriptor;
class ShopDescriptor;
class ShopLevelDescriptor;

// The inside of a town's shop: its keeper, who greets and gossips, and a button for each service of the keeper's trade.
// The town opens it with the dim layer and without smart close.
class ShopPopup final : public PopupBase {
public:
    // Events on the bus.
    static constexpr const char* SHOP_LEVEL_UP = "SHOP_LEVEL_UP";
    static constexpr const char* EXIT_SHOP = "EXIT_SHOP";

    static void Describe(engine::ClassInfo& as);

    void Setup(const ShopDescriptor& shopDesc) { _shopDesc = &shopDesc; }
    void Close() override;
    void OnClickFade() override { OnTalk(); }

    void OnFrame() override;
    void OnDisable() override;

private:
    const ShopDescriptor& Shop() const { return **_shopDesc; }

    // ShopPopup.cpp: what is seen and said
    void Show();
    void ShowBackdrop();
    void ShowKeeper();
    void ShowButtons();
    void SetShopLevelInfo();
    bool CanUpgrade() const;
    void LayOut();
    void OnTalk();
    void OnClickHelpButton();
    void OnClickNextTutorialButton();

    // ShopPopupServices.cpp: what the buttons do
    void OnTrade();
    void OnEnhance();
    void OnSpinel();
    void OnDecompose();
    void OnCraft();
    void OnClickStorage();
    void OnClickBossListButton();
    void OnUpgrade();
    void OnClickLevelUpButton();
    void OnRest();
    void OnClickConfirmRestButton();
    engine::Routine ShowNight();
    void OnEnterArena();
    void OnEnterPub();

    engine::Deferred<const ShopDescriptor*> _shopDesc{this, &ShopPopup::Show};
    const NpcDescriptor* _npcDesc = nullptr;
    const ShopLevelDescriptor* _shopLevelInfo = nullptr;  // of the level that the player has brought the shop to
    std::unique_ptr<ItemBag> _goods;                      // while the player trades
    engine::Ref<engine::Object> _spineObj;
    int _lastGossipIndex = -1;
    std::size_t _tutorialCount = 0;  // pages of help that were shown
};
