/*
 * Declares a popup whose Setup takes its recipes by value, the shop by reference.
 */
#pragma once

#include <vector>

#include "shell/PopupBase.h"

class CraftDescriptor;
class ShopDescriptor;

// The recipes of a workshop.
class ItemCraftListPopup final : public PopupBase {
public:
    void Setup(std::vector<const CraftDescriptor*> craftList, const ShopDescriptor& shopDesc);
};
