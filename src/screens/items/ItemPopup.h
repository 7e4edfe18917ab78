#pragma once

#include <memory>

#include "engine/base/Handler.h"
#include "screens/items/SlotManagerPopup.h"

class AvatarItem;
class EquippableItem;
class EquipSlotUI;
class ItemSheetCells;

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
    void Setup(std::shared_ptr<ItemBase> item, OpenMode mode);
    void Setup(ItemSlotUI& slotUI, SlotManagerPopup* slotManager, OpenMode mode);  // no grid: the cell's own

    // Set after Setup. In the modes BLACKMARKET_BUY and SPINEL_ATTACH it is the action, and is called once at most.
    engine::Handler<void()> SuccessCallback;

    bool Reusable() const override { return true; }
    void Sync() override;
};
