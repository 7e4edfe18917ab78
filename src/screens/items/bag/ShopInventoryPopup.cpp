/*
 * Fills a panel with a shop's goods page by page, using the cells and paging of its base class;
 * Setup must supply a bag before Sync shows anything.
 */
#include "screens/items/bag/ShopInventoryPopup.h"

#include "screens/items/cells/ItemSlotUI.h"

REGISTER_COMPONENT(ShopInventoryPopup);

ShopInventoryPopup::ShopInventoryPopup() : SlotManagerPopup(MAX_ITEM_SLOT) { _mode = OpenMode::TRADE_BUY; }

void ShopInventoryPopup::Setup(ItemBag* itemBag, std::string_view slotRes) {
    _itemBag = itemBag;
    AddPageCells(slotRes);
    _pages.SetEntries(itemBag ? itemBag->GetUsedSlotCount() : 0);
    _pages.TurnTo(0);
    Sync();
}

void ShopInventoryPopup::Sync() {
    if (!_itemBag) return;
    for (const auto& goods : _itemBag->Slots())
        if (!goods->IsEmpty()) goods->SetCount(1);  // the price is that of one
    ShowPage({});
    // Hides the cells left over on the last page: with 8 goods and 6 cells, the second page keeps
    // 2.
    for (const auto& cell : _slots) cell->Host().SetActive(cell->IsAssigned());
    Text("PageSets/PageLabel", _pages.Label());
}

void ShopInventoryPopup::SetTotalSellValue(int totalGold) { Text("TotalValue/GoldLabel", std::to_string(totalGold)); }
