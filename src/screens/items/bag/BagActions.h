#pragma once

#include "account/items/ItemBag.h"
#include "engine/base/Handler.h"

// How things leave the player's bags: the same for one item on its sheet and for many in the inventory.

// From this rarity on the player is asked twice.
bool IsPrecious(const ItemBase& item);
// Such an item must stay: its gems would go with it.
bool HasGems(const ItemBase& item);

int SellValue(const ItemBag::SlotCounts& chosen);
// Asks the server. Once it has agreed the gold is paid, the items are gone, and `sold` is called.
void SellItems(const ItemBag::SlotCounts& chosen, engine::Handler<void()> sold);
