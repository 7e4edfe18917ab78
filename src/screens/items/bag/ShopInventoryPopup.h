#pragma once

#include "screens/items/cells/SlotManagerPopup.h"

// The goods of a shop, with their prices: a panel of the inventory while the player trades. It also tells what the
// things that the player has chosen to sell would bring.
class ShopInventoryPopup final : public SlotManagerPopup {
public:
    static constexpr int MAX_ITEM_SLOT = 6;
    static constexpr const char* SHOP_ITEM_SLOT = "Prefab/UI/Inventory/ShopItemSlot";

    ShopInventoryPopup();

    // The bag stays the shop's, and has its goods in the first slots.
    void Setup(ItemBag* itemBag, std::string_view slotRes = SHOP_ITEM_SLOT);
    void Sync() override;
    void SetTotalSellValue(int totalGold);
};
