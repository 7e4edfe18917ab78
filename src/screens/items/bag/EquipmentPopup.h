#pragma once

#include "account/items/ItemBag.h"
#include "screens/items/cells/EquipSlotUI.h"

// What a hero wears, in cells around the place of the model, and the button for the next hero. It is a panel of the
// inventory and of the hero's sheet, whose owner sets its mode and has it Sync.
class EquipmentPopup : public SlotManagerPopup {
public:
    using EquipPart = AvatarItemDescriptor::EquipPart;
    static constexpr const char* EQUIP_SLOT = "Prefab/UI/Inventory/EquipSlot";

    static void Describe(engine::ClassInfo& as);

    void Setup(ItemBag* itemBag, std::string_view slotRes = EQUIP_SLOT);

    // The cell that takes an item of that part.
    EquipSlotUI* GetEquipPartSlot(EquipPart part) const;

    // Both hold at once, if the cell allows it, and make their sound.
    void Equip(ItemSlot& bagSlot);  // a hand that it needs lets go of what it holds
    bool Unequip(EquipSlotUI& cell);

protected:
    virtual bool HasCellFor(EquipPart part) const { return part != EquipPart::B_HAND; }

private:
    const Equipment& Worn() const { return static_cast<const Equipment&>(*_itemBag); }
    EquipSlotUI* CellOf(const ItemSlot& worn) const;
    void AddEquipSlots(std::string_view slotRes);
    void ChangeCharacter();
};

// The same for costumes. There are none for the neck and the fingers.
class AvatarPopup final : public EquipmentPopup {
    bool HasCellFor(EquipPart part) const override;
};
