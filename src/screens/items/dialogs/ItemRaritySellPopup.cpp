/*
 * Turns a highest rarity, moved by two arrows, into the gold that a sale up to it would bring.
 * SlotsUpTo holds the rule for what goes, and Sync adds up its slots again after every step.
 * Confirming hands over the rarity alone, not the slots, so the opener has to use the same rule if
 * the sale is to match the total shown.
 */
#include "screens/items/dialogs/ItemRaritySellPopup.h"

#include <algorithm>

#include "account/items/EquippableItem.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "screens/items/bag/BagActions.h"

namespace {

REGISTER_COMPONENT(ItemRaritySellPopup);

using enum ItemDescriptor::ItemRarity;
constexpr std::pair<ItemDescriptor::ItemRarity, const char*> MARKS[] = {{POOR, "Icon_Poor"},
                                                                        {COMMON, "Icon_Common"},
                                                                        {UNCOMMON, "Icon_Uncommon"},
                                                                        {RARE, "Icon_Rare"},
                                                                        {UNIQUE, "Icon_Unique"}};

}  // namespace

void ItemRaritySellPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickLeftArrow", &ItemRaritySellPopup::OnClickLeftArrow);
    as.Method("OnClickRightArrow", &ItemRaritySellPopup::OnClickRightArrow);
    as.Method("OnClickConfirmButton", &ItemRaritySellPopup::OnClickConfirmButton);
}

ItemBag::SlotCounts ItemRaritySellPopup::SlotsUpTo(const ItemBag& itemBag, ItemRarity highestRarity) {
    ItemBag::SlotCounts slots;
    for (const auto& slot : itemBag.Slots()) {
        const auto item = slot->Item();
        // Comparing rarities relies on their rising order in the enum. An empty slot is passed
        // over, and a slot that qualifies goes with its whole stack.
        if (item && item->Desc()->_rarity <= highestRarity && !item->IsLocked() && !HasGems(*item))
            slots.Add(slot.get(), slot->Count());
    }
    return slots;
}

void ItemRaritySellPopup::Setup(ItemBag& itemBag, ConfirmCallback confirmCallback) {
    _itemBag = &itemBag;
    _confirmCallback = std::move(confirmCallback);
    // The rarity isn't reset here, so setting the same popup up again starts from the last one
    // chosen.
    Sync();
}

void ItemRaritySellPopup::Sync() {
    if (!_itemBag) return;
    const engine::Object& choice = Part("Background/RaritySelect");
    auto& name = choice.Part<ui::Label>("Label");
    name.SetText(engine::Localized(EnumName(_highestRarity)));
    name.SetColor(ItemDescriptor::GetRarityColor(_highestRarity));
    // The marks add up: at UNCOMMON those of POOR, COMMON and UNCOMMON are lit.
    for (const auto& [rarity, mark] : MARKS) choice.Part(mark).Part("Select").SetActive(rarity <= _highestRarity);

    int total = 0;
    for (const auto& [slot, count] : SlotsUpTo(*_itemBag, _highestRarity)) total += slot->SellGoldValue();
    Text("Background/PriceInfo/PriceLabel", std::to_string(total));
}

void ItemRaritySellPopup::Step(int by) {
    // One step beyond either end is pulled back, so going up from UNIQUE stays at UNIQUE.
    _highestRarity = std::clamp(static_cast<ItemRarity>(static_cast<int>(_highestRarity) + by), POOR, UNIQUE);
    Sync();
}

void ItemRaritySellPopup::OnClickConfirmButton() {
    _confirmCallback(_highestRarity);
    Close();
}
