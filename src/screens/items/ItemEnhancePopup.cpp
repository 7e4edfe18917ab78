/*
 * Defines Setup with an empty body: the slot stays untouched.
 */
#include "screens/items/ItemEnhancePopup.h"

void ItemEnhancePopup::Setup(ItemSlot&) {}
