#pragma once

#include <string_view>
#include <vector>

#include "account/items/ItemBag.h"
#include "screens/Pages.h"
#include "shell/PopupBase.h"

class ItemSlotUI;
namespace ui {
class Grid;
}

// The base of the popups that show a bag as a grid of cells. It owns the cells, tells the item sheet what it may offer,
// and keeps what the player has chosen. What may be chosen, and what for, is up to the popup.
//
// The grid is "Slots", "Background/Slots" or "Background/ScrollView/Grid". Setup shows a whole bag there. A popup with
// pages names their size in its constructor, calls AddPageCells once, and ShowPage from its Sync.
class SlotManagerPopup : public PopupBase {
public:
    // Why the grid is open. NONE asks the sheet to take the mode of the grid.
    MEMBER_ENUM(OpenMode, int, NONE = 0, INVENTORY, INFORMATION, TRADE_SELL, TRADE_BUY, ITEM_ENHANCE, BLACKMARKET_BUY,
                SPINEL_ENCHANT, SPINEL_ATTACH, CASHSHOP_BUY)
    static constexpr const char* ITEM_SLOT = "Prefab/UI/Inventory/ItemSlot";  // the plain cell

    static void Describe(engine::ClassInfo& as);

    // A cell for every slot of the bag; those that are missing are made from the template. It holds at once.
    void Setup(ItemBag* itemBag, std::string_view slotRes);
    virtual void SetupMode(OpenMode mode) { _mode = mode; }
    void Sync() override;
    virtual void Clear();  // destroys the cells, and forgets the bag

    OpenMode Mode() const { return _mode; }
    int PageIndex() const { return _pages.Index(); }
    int PageCount() const { return _pages.Count(); }
    void OnClickForwardButton();  // they turn the page, and Sync
    void OnClickBackwardButton();

    // The nearest cells with an item, for the arrows of the sheet. From none: the first cell, and the last.
    virtual ItemSlotUI* GetNextSlot(ItemSlotUI* current);
    virtual ItemSlotUI* GetPrevSlot(ItemSlotUI* current);

    // What a cell asks of its grid.
    virtual void ShowSlotPopup(ItemSlotUI* target, bool longPress);
    virtual bool CanSelectSlot(ItemSlotUI&, int /*count*/) { return true; }
    virtual void SelectSlot(ItemSlotUI& target, int count);  // after the cell has changed its own mark

    void OnStart() override { Sync(); }

protected:
    explicit SlotManagerPopup(int cellsPerPage = 1);

    ui::Grid* Grid() const;
    ItemSlotUI* AddCell(std::string_view slotRes = ITEM_SLOT);  // at the end of the grid
    void AddPageCells(std::string_view slotRes = ITEM_SLOT);    // as many as a page still lacks
    // The open page of the bag, with the marks of what is chosen. Cells beyond the bag are emptied and hidden: the
    // answer tells whether there are any.
    bool ShowPage(const ItemBag::SlotCounts& chosen);
    static void Record(ItemBag::SlotCounts& chosen, const ItemSlotUI& target, int count);  // as the cell's mark has it
    // Sorting sends whole bags to the server, so a player must pause in between. Says how long, when it is too soon.
    bool MaySortAgain(float lastSortingTime) const;

    OpenMode _mode = OpenMode::INVENTORY;
    engine::Ref<ItemBag> _itemBag;
    std::vector<engine::Ref<ItemSlotUI>> _slots;  // in the order of the grid
    Pages _pages;                                 // one, until the popup tells how many entries there are
    bool _multiSelectMode = false;                // taps choose, and don't open the sheet
    ItemBag::SlotCounts _multiSelectDict;
};
