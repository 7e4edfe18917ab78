#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Handler.h"
#include "screens/items/cells/SlotManagerPopup.h"

class EquippableItem;
class EquipSlotUI;
class ItemSheetCells;
struct Price;

// The sheet about one item: its numbers, its price, and the one thing that the mode lets the player do with it. There
// is one for the whole run; it is pushed first, and set up then:
//
//     if (ItemPopup* sheet = ItemPopup::Open()) sheet->Setup(record, 1, OpenMode::INFORMATION);
//
// ItemPopup.cpp has its frame, ItemPopupCells.cpp what it tells of the item, ItemPopupActions.cpp what its buttons do.
class ItemPopup final : public PopupBase {
public:
    using OpenMode = SlotManagerPopup::OpenMode;

    static void Describe(engine::ClassInfo& as);

    static ItemPopup* Shared();  // the game's; none if it has no sheet
    static ItemPopup* Open();    // that one, pushed over a dim layer that closes it

    // Each shows at once. The mode NONE takes that of the cell's grid, and INFORMATION where there is no grid.
    void Setup(const ItemDescriptor& desc, int count, OpenMode mode);  // rolls an item that nobody owns
    void Setup(std::shared_ptr<ItemBase> item, OpenMode mode, int count = 1);
    void Setup(ItemSlotUI& slotUI, SlotManagerPopup* slotManager, OpenMode mode);  // no grid: the cell's own

    // Set after Setup. In the modes BLACKMARKET_BUY and SPINEL_ATTACH it is the action, and is called once at most.
    engine::Handler<void()> SuccessCallback;
    void SetPrice(Price price);  // after Setup too: a seller's, in place of the item's own

    bool Reusable() const override { return true; }
    void Sync() override;  // the grid, and what the buttons allow

    // What the current hero would gain and lose by wearing it: a line for each number and option.
    static std::vector<std::string> DiffStatus(const EquippableItem& equipItem);
    // What this very piece of equipment or gem can do. Other items are all alike.
    static void AddValueCells(ItemSheetCells& cells, const ItemBase& item);

private:
    void Setup_Common(ItemSlot* slot, ItemSlotUI* slotUI, SlotManagerPopup* slotManager, OpenMode mode);
    void ShowPriceLine();
    void ShowButtons();
    void OnClickForwardButton() { Step(true); }
    void OnClickBackwardButton() { Step(false); }
    void Step(bool forward);
    void OnClickPreviewButton();

    std::shared_ptr<ItemBase> Item() const { return _slot ? _slot->Item() : nullptr; }
    EquipSlotUI* WornCell() const;  // the cell that it was opened from, if the hero wears the item
    bool IsBuying() const;
    Price PurchasePrice(int count) const;

    void ShowCells();

    void OnClickUseButton();
    void OnClickDeleteButton();
    void AskToSell();
    void AskToBuy();
    void AskToPartWith(const char* title, const char* question, engine::Handler<void()> agreed);
    void SellItemCallback(int count);
    void BuyItemCallback(int itemCount);
    void BuyItemCallback_Post(int itemCount);
    void DeleteItem();
    void OpenWorkshop();
    void UseFromBag();
    void Refuse(const char* key);
    void Finish();

    engine::Ref<ItemSlot> _slot;
    std::unique_ptr<ItemSlot> _ownSlot;  // for an item that came without one
    engine::Ref<ItemSlotUI> _slotUI;
    engine::Ref<SlotManagerPopup> _slotManager;
    OpenMode _mode = OpenMode::NONE;
};
