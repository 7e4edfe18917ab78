/*
 * Defines Setup with an empty body: the slot stays untouched.
 */
#include "screens/items/SpinelPopup.h"

void SpinelPopup::Setup(ItemSlot&) {}
