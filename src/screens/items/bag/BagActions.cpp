/*
 * Holds the rules and the steps by which items leave a bag. The tests tell whether a choice needs
 * a second question or must be refused, and the sale turns the chosen slots into a list for the
 * server. Each function that takes a choice reads the items through its slots, so none of these
 * may be empty.
 */
#include "screens/items/bag/BagActions.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/items/EquippableItem.h"
#include "account/items/InventoryManager.h"
#include "core/SoundManager.h"
#include "core/StringHelper.h"
#include "engine/files/Localization.h"
#include "screens/items/cells/ItemLook.h"
#include "shell/SceneManagerBase.h"

using engine::Localized;

bool IsPrecious(const ItemBase& item) {
    // Compares by the order of the rarities: UNIQUE and whatever stands above it count, and so
    // does a common piece with one level.
    return item.Desc()->_rarity >= ItemDescriptor::ItemRarity::UNIQUE || EnhanceLevelOf(item) > 0;
}

bool AnyPrecious(const ItemBag::SlotCounts& chosen) {
    return std::ranges::any_of(chosen, [](const auto& entry) { return IsPrecious(*entry.first->Item()); });
}

void AskAboutPrecious(SceneManagerBase& manager, engine::Handler<void()> agreed) {
    manager.ShowAlertPopup(
        {.title = Localized("ITEM_RARITY_CONFIRM"),
         .message = Localized("ITEM_RARITY_WARNING_DESC") + "\n\n" + Localized("ITEM_RARITY_CONFIRM_DESC"),
         .confirmStr = Localized("CONFIRM"),
         .cancelStr = Localized("CANCEL"),
         .confirmCallback = std::move(agreed)});
}

bool HasGems(const ItemBase& item) {
    const auto* equipment = dynamic_cast<const EquippableItem*>(&item);
    return equipment && !equipment->SpinelItemIds().empty();
}

std::string GemsAreIn(const ItemBase& item) {
    return StringHelper::Replace(Localized("ITEM_RARITY_SPINEL_DESC"), "@item", NameWithLevel(item));
}

int SellValue(const ItemBag::SlotCounts& chosen) {
    int gold = 0;
    // Three items worth 20 and one worth 500 make 3 * 20 + 500 = 560.
    for (const auto& [slot, count] : chosen) gold += slot->Item()->Desc()->_sellValue * count;
    return gold;
}

void SellItems(const ItemBag::SlotCounts& chosen, engine::Handler<void()> sold) {
    std::vector<InventoryManager::ItemSellInfo> sale;
    // The last field is true when the whole slot goes: 5 of 5 gives true, 2 of 5 false.
    for (const auto& [slot, count] : chosen) sale.push_back({slot->Item(), count, count >= slot->Count()});
    // Holds its own copy of the handler, since the answer comes after this function has returned.
    const auto agreed = [sold] {
        SoundManager::Instance()->PlaySound("Sound/UI/Sell");
        sold();
    };
    EgoPlayer::Instance().Inven().SendToSellItems(sale, SellValue(chosen), agreed);
}
