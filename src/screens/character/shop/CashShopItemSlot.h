#pragma once

#include <memory>

#include "screens/items/cells/ItemSlotUI.h"

struct CashShopSlotDescriptor;

// One offer of the cash shop. A tap opens the item sheet, which sells it.
class CashShopItemSlot final : public ItemSlotUI {
public:
    static void Describe(engine::ClassInfo& as);

    // What the item has of its own is rolled anew each time. False for what the sheet can't sell: an item that the
    // tables lack, or several for one price.
    bool ShowOffer(const CashShopSlotDescriptor& offer);

    void OnClick() override;

private:
    std::unique_ptr<ItemSlot> _goods;
};
