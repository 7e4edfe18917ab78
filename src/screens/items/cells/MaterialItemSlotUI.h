#pragma once

#include "data/economy/ItemDescriptor.h"
#include "engine/ui/Pointer.h"

// Something that a recipe or an upgrade needs, with how many of it the player has. A tap tells more about it. Its
// templates are Prefab/UI/Inventory/MaterialItemSlot, …Small and …Large.
class MaterialItemSlotUI final : public engine::Component, public ui::Touchable {
public:
    void Setup(ItemDescriptor::ItemType itemType, int itemId, int needCount, int itemCount);  // draws at once

    void OnClick() override { ShowItemPopup(); }
    bool OnLongPress() override;

private:
    void ShowItemPopup();

    const ItemDescriptor* _desc = nullptr;
};
