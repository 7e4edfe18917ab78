#pragma once

#include <string>

#include "account/items/ItemBag.h"
#include "engine/base/Handler.h"

class SceneManagerBase;

// How things leave the player's bags: the same for one item on its sheet and for many in the inventory.

// A rare piece, or one that has been enhanced: the player is asked twice.
bool IsPrecious(const ItemBase& item);
bool AnyPrecious(const ItemBag::SlotCounts& chosen);
void AskAboutPrecious(SceneManagerBase& manager, engine::Handler<void()> agreed);
// Such an item must stay: its gems would go with it.
bool HasGems(const ItemBase& item);
std::string GemsAreIn(const ItemBase& item);  // says so, and names the item

int SellValue(const ItemBag::SlotCounts& chosen);
// Asks the server. Once it has agreed the gold is paid, the items are gone, and `sold` is called.
void SellItems(const ItemBag::SlotCounts& chosen, engine::Handler<void()> sold);
