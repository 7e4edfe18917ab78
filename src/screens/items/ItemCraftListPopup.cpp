/*
 * Defines Setup with an empty body: calling it changes nothing.
 */
#include "screens/items/ItemCraftListPopup.h"

void ItemCraftListPopup::Setup(std::vector<const CraftDescriptor*>, const ShopDescriptor&) {}
