#pragma once

#include "data/economy/AvatarItemDescriptor.h"
#include "screens/items/cells/ItemSlotUI.h"

// The cell for one part of the hero's body. While nothing is worn there it shows the part's silhouette, its "Deco".
class EquipSlotUI final : public ItemSlotUI {
public:
    using EquipPart = AvatarItemDescriptor::EquipPart;

    EquipPart Part = EquipPart::HEAD;

    // Where the player can do something about it, they say why not.
    bool CanEquip(const ItemBase* item) const;
    bool CanUnequip() const;

    // They hold at once, for the current hero; the log tells the server later.
    void Equip(ItemSlot& bagSlot);  // what was worn takes its place in the bag
    bool Unequip();                 // false when there is nothing, or no room for it

    void OnClick() override;

private:
    void Setup_Common() override;
};
