/*
 * Runs the storage side: it passes stacks to the inventory, opens the player's own bags for
 * putting in, sorts, and sells more slots. Taking out and sorting first sync the userlog and act
 * in its callback; the screen is redrawn when the storage manager calls back. CountPages must run
 * before a page is drawn, because the page count depends on the number of slots, so it comes ahead
 * of the drawing in Setup and after an expansion.
 */
#include "screens/items/storage/StoragePopup.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/log/UserlogManager.h"
#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "screens/items/storage/StorageItemPopup.h"
#include "shell/OpenPopup.h"

using engine::Bind;
using engine::Localized;

namespace {

REGISTER_COMPONENT(StoragePopup);

StorageManager& Storage() { return EgoPlayer::Instance().Storage(); }

int StorageExpansionPrice() { return economy::StoragePrice(TableManager::Instance()); }

}  // namespace

void StoragePopup::Describe(engine::ClassInfo& as) {
    StorageBagsPopup::Describe(as);
    as.Method("OnClickInputButton", &StoragePopup::OnClickInputButton);
    as.Method("OnClickOutputButton", &StoragePopup::OnClickOutputButton);
    as.Method("OnClickSortButton", &StoragePopup::OnClickSortButton);
    as.Method("OnClickExpandButton", &StoragePopup::OnClickExpandButton);
}

void StoragePopup::Setup() {
    AddPageCells();
    CountPages();
    ShowTab(_currTabIndex);
}

void StoragePopup::OnStart() {
    Storage().Using = true;
    Sync();
}

void StoragePopup::OnDisable() { Storage().Using = false; }

// The three bags are always of one size. A page behind the last one offers more room.
void StoragePopup::CountPages() {
    const int slots = Storage().Default().MaxSlotNumber();
    _pages.SetEntries(slots);
    // With 50 slots at 25 a page there are 2 pages, so 75 entries are set and a third page
    // appears; at 250 slots the 10 pages are reached and nothing is added.
    if (_pages.Count() < MAX_PAGE) _pages.SetEntries(slots + MAX_ITEM_SLOT);
}

void StoragePopup::RefreshInventory() {
    StorageBagsPopup::RefreshInventory();
    // With 50 slots, the page that begins at 50 offers the expansion, as 75 is above 50, while the
    // one that begins at 25 doesn't, as 50 is not above 50.
    Part("Background/Expand").SetActive(_pages.First() + MAX_ITEM_SLOT > _itemBag->MaxSlotNumber());
    Part("Background/InventoryBackground/SortButton").SetActive(GetSelectedItemCount() == 0);
}

// In and out

void StoragePopup::OnClickInputButton() {
    // The choice made here is dropped before the other screen opens; on closing, that one hands
    // its last tab to ShowTab, which redraws this screen.
    _selectedItemMaps = {};
    Sync();
    OpenPopup<StorageItemPopup>("StorageItemPopup", _currTabIndex, Bind(this, &StoragePopup::ShowTab));
}

void StoragePopup::OnClickOutputButton() {
    if (GetSelectedItemCount() == 0) return Manager()->ShowMessage(Localized("NO_STORAGE_ITEM_SELECTED"));
    // The choice must be emptied before the redraw, since RefreshInventory draws with the chosen
    // stacks and hides the sort button while any are left.
    const auto moved = Bind(this, [this] {
        _selectedItemMaps = {};
        RefreshInventory();
    });
    UserlogManager::Instance().SendToSyncUserlog(
        false, Bind(this, [this, moved] { Storage().SendToOutput(_selectedItemMaps, moved); }));
}

// Sorting

void StoragePopup::OnClickSortButton() {
    if (GetSelectedItemCount() > 0 || std::ranges::none_of(Storage().Bags(), &ItemBag::GetUsedSlotCount)) return;
    UserlogManager::Instance().SendToSyncUserlog(false, Bind(this, &StoragePopup::ExecuteSort));
}

void StoragePopup::ExecuteSort() {
    if (!MaySortAgain(EgoPlayer::Instance().LastStorageSortingTime)) return;
    // The work is done on copies, so the shown bags stay as they are until the answer; the lambda
    // holds the copies by shared_ptr until then.
    const std::shared_ptr<ItemBag> equipment = Storage().Default().Clone();
    const std::shared_ptr<ItemBag> normal = Storage().Normal().Clone();
    const std::shared_ptr<ItemBag> use = Storage().Use().Clone();
    bool merged = false;
    equipment->SortItems(true);
    normal->MergeItems(merged);
    use->MergeItems(merged);

    // The bags must follow the server even if this screen is gone by then.
    Storage().SendToSyncStorage(*equipment, *normal, *use, merged, [=, screen = engine::Ref(this)] {
        Storage().Default().CopyFrom(*equipment);
        Storage().Normal().CopyFrom(*normal);
        Storage().Use().CopyFrom(*use);
        if (screen) screen->Sync();
    });
}

// More room

void StoragePopup::OnClickExpandButton() {
    Manager()->ShowAlertPopup({.title = Localized("EXPAND_STORAGE"),
                               .message = Localized("EXPAND_STORAGE_DESC"),
                               .confirmStr = Localized("CONFIRM"),
                               .cancelStr = Localized("CANCEL"),
                               .confirmCallback = Bind(this, &StoragePopup::OnConfirmExpand),
                               .needCrystal = StorageExpansionPrice()});
}

void StoragePopup::OnConfirmExpand() {
    // The price is looked up anew on confirming and checked against the player's crystals before
    // the request.
    const int price = StorageExpansionPrice();
    if (EgoPlayer::Instance().Crystal() < price) return Manager()->ShowInAppPopup();
    Storage().SendToExpand(price, Bind(this, [this] {
                               CountPages();
                               Sync();
                           }));
}
