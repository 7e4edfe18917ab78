/*
 * Turns an offer of the cash shop into a freshly made item in a slot of its own, and opens the
 * item sheet on a tap.
 */
#include "screens/character/shop/CashShopItemSlot.h"

#include <algorithm>

#include "account/items/InventoryManager.h"
#include "account/items/ItemBase.h"
#include "data/economy/CashShopTabDescriptor.h"
#include "engine/ui/Label.h"
#include "screens/items/sheet/ItemPopup.h"

REGISTER_COMPONENT(CashShopItemSlot);

void CashShopItemSlot::Describe(engine::ClassInfo& as) { as.Method("OnClick", &CashShopItemSlot::OnClick); }

bool CashShopItemSlot::ShowOffer(const CashShopSlotDescriptor& offer) {
    if (offer._itemDescriptors.size() != 1) return false;
    const CashShopItemDescriptor& good = offer._itemDescriptors.front();
    const auto item = InventoryManager::MakeNewItem(good._itemType, good.ItemId);
    if (!item) return false;

    // The cell is given only a plain pointer, so _goods has to own the slot for as long as it is
    // shown.
    _goods = std::make_unique<ItemSlot>(0);
    _goods->SetItem(item, good.CountOnSale(*item->Desc()));
    // A negative price in the tables becomes 0.
    _goods->ForcedCrystal = std::max(offer.SellPrice, 0);
    Setup(_goods.get());
    Part<ui::Label>("PriceLabel").SetText(std::to_string(_goods->CrystalValue()));
    return true;
}

void CashShopItemSlot::OnClick() {
    if (ItemPopup* sheet = Item() ? ItemPopup::Open() : nullptr) sheet->Setup(*this, nullptr, OpenMode::CASHSHOP_BUY);
}
