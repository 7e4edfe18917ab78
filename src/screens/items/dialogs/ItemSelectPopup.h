#pragma once

#include "screens/items/cells/SlotManagerPopup.h"

// A bag to look through, page by page: a tap tells about an item, and offers nothing to do with it.
class ItemSelectPopup final : public SlotManagerPopup {
public:
    static constexpr int MAX_ITEM_SLOT = 15;

    ItemSelectPopup();

    void Setup(ItemBag* itemBag, std::string_view slotRes = ITEM_SLOT);
    void Sync() override;
};
