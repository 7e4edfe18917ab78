/*
 * Shows a bag one page at a time, with nothing marked as chosen.
 */
#include "screens/items/dialogs/ItemSelectPopup.h"

REGISTER_COMPONENT(ItemSelectPopup);

ItemSelectPopup::ItemSelectPopup() : SlotManagerPopup(MAX_ITEM_SLOT) { _mode = OpenMode::INFORMATION; }

void ItemSelectPopup::Setup(ItemBag* itemBag, std::string_view slotRes) {
    _itemBag = itemBag;
    AddPageCells(slotRes);
    // The number of entries must be known before Sync, which prints the page label.
    if (itemBag) _pages.SetEntries(itemBag->MaxSlotNumber());
    Sync();
}

void ItemSelectPopup::Sync() {
    ShowPage({});
    Text("Background/PageLabel", _pages.Label());
}
