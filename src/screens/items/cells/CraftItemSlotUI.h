#pragma once

#include "screens/items/cells/ItemSlotUI.h"

ENUM(CraftItemState, int, READY = 0, NOT_ENOUGH_MATERIALS)

// A recipe in a workshop's list: what it makes, for whom, and whether the player has the materials. A tap chooses it; a
// long press tells about the product.
class CraftItemSlotUI final : public ItemSlotUI {
public:
    void SetState(CraftItemState state);

    void OnClick() override;
    bool OnLongPress() override;

private:
    void Setup_Common() override;
};
