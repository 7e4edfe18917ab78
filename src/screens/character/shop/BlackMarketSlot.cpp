/*
 * Shows one row of the black market and reports taps on it by its index. Setup decides whether the
 * row is visible and keeps both descriptors for the popup to read; SetPurchased swaps the price
 * for the mark of a finished purchase and stops further taps.
 */
#include "screens/character/shop/BlackMarketSlot.h"

#include "data/economy/BlackMarketDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "screens/items/cells/ItemSlotUI.h"

using engine::Localized;

REGISTER_COMPONENT(BlackMarketSlot);

void BlackMarketSlot::Setup(int index, const BlackMarketItemDescriptor* desc) {
    _index = index;
    _marketDesc = desc;
    _itemDesc = desc ? TableManager::Instance().FindItem(desc->_itemType, desc->_itemId) : nullptr;
    Host().SetActive(_itemDesc);
    // An empty row is hidden silently; only goods that are named but lacking in the tables are
    // logged.
    if (desc && !_itemDesc)
        engine::log::Error("can't find the item - type: " + EnumName(desc->_itemType) +
                           ", id: " + std::to_string(desc->_itemId));
    if (!_itemDesc) return;

    std::string kind = Localized(EnumName(_itemDesc->_kind));
    if (_itemDesc->_type == ItemDescriptor::ItemType::AVATAR) kind += " " + Localized("COSTUME");
    Part<ItemSlotUI>("ItemSlot").Setup(*_itemDesc, desc->_itemCount);
    Part<ui::Label>("Kind").SetText(kind);
    Part<ui::Label>("Title").SetText(Localized(_itemDesc->GetLocalNameKey()));
    ShowPrice(Part<ui::Label>("Price"), Cost());
}

void BlackMarketSlot::SetPurchased(bool purchased) {
    _purchased = purchased;
    Part("Price").SetActive(!purchased);
    Part("PurchaseDone").SetActive(purchased);
}

// Needs a row that Setup has given goods. Whatever isn't priced in gold counts as crystals.
Price BlackMarketSlot::Cost() const {
    const bool gold = _marketDesc->_sellPriceType == BlackMarketItemDescriptor::CurrencyType::GOLD;
    return {gold ? Currency::GOLD : Currency::CRYSTAL, _marketDesc->_sellPrice};
}

void BlackMarketSlot::OnClick() {
    if (!_purchased) ClickCallback(_index);
}
