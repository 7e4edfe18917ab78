/*
 * Fills and refreshes the bag half of a workshop screen. OpenBag binds a bag, forgets earlier
 * choices and goes back to the first page; ShowBag then draws the open page and marks what the
 * derived screen's IsSuitable turns down. DropLockedChoices and Refuse tell the player why a
 * choice can't stand.
 */
#include "screens/items/workshop/WorkbenchPopup.h"

#include "account/items/ItemBase.h"
#include "engine/files/Localization.h"
#include "engine/ui/Sprite.h"
#include "screens/items/cells/ItemSlotUI.h"
#include "shell/SceneManagerGame.h"

WorkbenchPopup::WorkbenchPopup() : SlotManagerPopup(CELLS_PER_PAGE) { _mode = OpenMode::INFORMATION; }

// The inventory may lie below, and shows what the work has changed.
void WorkbenchPopup::OnDisable() {
    const SceneManagerGame* manager = SceneManagerGame::Instance();
    if (engine::Object* inventory = manager ? manager->InventoryPopup() : nullptr) inventory->Get<PopupBase>()->Sync();
}

void WorkbenchPopup::OpenBag(ItemBag& bag) {
    _itemBag = &bag;
    _multiSelectMode = true;
    _multiSelectDict.clear();
    _pages.SetEntries(bag.MaxSlotNumber());
    _pages.TurnTo(0);
}

void WorkbenchPopup::ShowBag() {
    ShowPage(_multiSelectDict);
    MarkUnsuitable();
    Text("Background/Inventory/PageLabel", _pages.Label());
}

// Class and level don't matter here: the mark tells what the work can't use.
void WorkbenchPopup::MarkUnsuitable() {
    for (const auto& cell : _slots) {
        auto& overlay = *cell->IconOverlayObject()->Get<ui::Sprite>();
        overlay.SetName("slot_item_stat_notuse");
        // Set to false as well, or a cell that now holds another item would keep its old mark. The
        // item is tested first because IsSuitable expects one.
        overlay.Host().SetActive(cell->Item() && !IsSuitable(*cell->Slot()));
    }
}

bool WorkbenchPopup::DropLockedChoices() {
    // A copy to walk through, as Remove changes the dictionary itself; comparing the sizes
    // afterwards tells whether a lock was met.
    const ItemBag::SlotCounts chosen = _multiSelectDict;
    for (const auto& [slot, count] : chosen)
        if (slot->Item()->IsLocked()) _multiSelectDict.Remove(slot);
    if (_multiSelectDict.size() == chosen.size()) return false;
    Refuse("WORKSHOP_ITEM_LOCKED");
    Sync();
    return true;
}

bool WorkbenchPopup::Refuse(std::string_view key) const {
    Manager()->ShowMessage(engine::Localized(key));
    return false;
}
