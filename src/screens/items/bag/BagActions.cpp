#include "screens/items/bag/BagActions.h"

#include "account/EgoPlayer.h"
#include "account/items/EquippableItem.h"
#include "account/items/InventoryManager.h"
#include "account/log/UserlogManager.h"
#include "core/SoundManager.h"

bool IsPrecious(const ItemBase& item) { return item.Desc()->_rarity >= ItemDescriptor::ItemRarity::UNIQUE; }

bool HasGems(const ItemBase& item) {
    const auto* equipment = dynamic_cast<const EquippableItem*>(&item);
    return equipment && !equipment->SpinelItemIds().empty();
}

int SellValue(const ItemBag::SlotCounts& chosen) {
    int gold = 0;
    for (const auto& [slot, count] : chosen) gold += slot->Item()->Desc()->_sellValue * count;
    return gold;
}

void SellItems(const ItemBag::SlotCounts& chosen, engine::Handler<void()> sold) {
    std::vector<InventoryManager::ItemSellInfo> sale;
    for (const auto& [slot, count] : chosen) sale.push_back({slot->Item(), count, count >= slot->Count()});
    const int gold = SellValue(chosen);
    const auto agreed = [sold] {
        SoundManager::Instance()->PlaySound("Sound/UI/Sell");
        sold();
    };
    UserlogManager::Instance().SendToSyncUserlog(
        false, [=] { EgoPlayer::Instance().Inven().SendToSellItems(sale, gold, agreed); });
}
