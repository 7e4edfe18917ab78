#pragma once

#include <string_view>

#include "screens/items/cells/SlotManagerPopup.h"

// What the screens for enhancing, taking apart and setting gems share: the work lies above, and what the player may
// pick for it below, page by page. Their templates include Prefab/UI/Popup/Workbench.
class WorkbenchPopup : public SlotManagerPopup {
public:
    void OnCreate() override { AddPageCells(); }
    void OnStart() override {}  // their Setup draws them
    void OnDisable() override;

protected:
    static constexpr int CELLS_PER_PAGE = 15;

    WorkbenchPopup();

    void OpenBag(ItemBag& bag);                               // at its first page, for taps that choose
    void ShowBag();                                           // the open page, with what is chosen
    virtual bool IsSuitable(const ItemSlot& slot) const = 0;  // of one with an item; the others are marked
    void MarkUnsuitable();

    // A long press leads to an item's lock, also after it has been chosen. Tells whether there was such a one.
    bool DropLockedChoices();
    bool Refuse(std::string_view key) const;  // tells the player why not; always false
};
