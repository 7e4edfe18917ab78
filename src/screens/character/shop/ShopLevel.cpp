/*
 * Looks up a shop's level in the account and its row in the tables; for a shop that has rows but
 * no entry yet, asking also writes level 1.
 */
#include "screens/character/shop/ShopLevel.h"

#include "account/EgoPlayer.h"
#include "data/economy/ShopLevelDescriptor.h"
#include "data/store/TableManager.h"

ShopLevel ShopLevel::Of(int shopId) {
    const auto* rows = TableManager::Instance().ShopLevelData().Find(shopId);
    if (!rows) return {};
    OrderedMap<int, int>& reached = EgoPlayer::Instance().ShopLevelDict();
    const int level = reached.Has(shopId) ? reached.Get(shopId) : reached.Add(shopId, 1);
    return {.level = level, .levelCount = static_cast<int>(rows->size()), .row = rows->Find(level)};
}
