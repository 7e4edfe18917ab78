/*
 * Defines Setup with an empty body: the bag stays untouched.
 */
#include "screens/items/ItemDecomposePopup.h"

void ItemDecomposePopup::Setup(NpcDescriptor::NpcType, ItemBag&, int) {}
