#pragma once

#include <memory>

#include "engine/scene/Deferred.h"
#include "screens/items/workshop/WorkbenchPopup.h"

class EquippableItem;

// Raises the enhancement of a piece of equipment, for gold and another piece that is melted down. Lantern dust, the
// cash material, betters the chance. The server throws the dice, and all is spent either way.
class ItemEnhancePopup final : public WorkbenchPopup {
public:
    static constexpr int MAX_CASH_MATERIAL_SIZE = 4;

    static void Describe(engine::ClassInfo& as);

    using WorkbenchPopup::Setup;
    void Setup(ItemSlot& slot) { _enhanceSlot = &slot; }  // in a bag, or worn
    void Sync() override;
    bool CanSelectSlot(ItemSlotUI& target, int count) override;
    void SelectSlot(ItemSlotUI& target, int count) override;
    void UpdateProgress(float percent);  // of the gauge

private:
    void Show();
    bool IsSuitable(const ItemSlot& slot) const override;
    std::shared_ptr<EquippableItem> TargetItem() const;
    ItemSlot* MaterialSlot() const;  // none while nothing is chosen
    void ShowMaterials();
    void RefreshState();
    void ShowStats();

    void OnClickCashItemButton();
    void OnClickEnhance();
    void EnhanceItem();
    engine::Routine PlayEffect(bool success);

    engine::Deferred<engine::Ref<ItemSlot>> _enhanceSlot{this, &ItemEnhancePopup::Show};
    ItemSlot _cashSlot{0};  // all the dust that the player has, as one stack
    int _cashMaterialCount = 0;
    int _enhanceLevel = 1;  // what a success adds
    int _enhanceGold = 0;
    float _materialProb = 0, _additionalProb = 0;  // together 1 is certain
    bool _enhancing = false;
};

// Tells how an enhancement has ended.
class ItemEnhanceResultPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as) { PopupBase::Describe(as); }

    void Setup(bool success, const EquippableItem& targetItem);
};
