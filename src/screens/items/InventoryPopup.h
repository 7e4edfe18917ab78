#pragma once

#include "screens/items/SlotManagerPopup.h"

class Character;
class ShopInventoryPopup;

// The player's four bags, beside what the hero wears or the goods of a shop. There is one for the whole run, which keeps
// its tab and its pages.
class InventoryPopup final : public SlotManagerPopup {
public:
    // On the bus. With the argument "InventorySlot" it has the open inventory read the bags again.
    static constexpr const char* REFRESH_ITEM_SLOT = "REFRESH_ITEM_SLOT";
    static void DispatchRefresh();

    static InventoryPopup* Shared();  // the game's; none if it has no inventory
    // Sets that one up for the current hero, and pushes it. For TRADE_SELL the shop then fills its ShopPanel.
    static InventoryPopup* Open(OpenMode mode = OpenMode::INVENTORY, bool stageMode = false, bool skipTweening = false);

    using SlotManagerPopup::Setup;
    void Setup(Character* hero, bool stageMode);
    ShopInventoryPopup& ShopPanel() const;

    bool Reusable() const override { return true; }
};
