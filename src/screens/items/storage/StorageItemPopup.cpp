/*
 * Lets the player pick stacks from the inventory bags and sends them to the storage; committing
 * leads through the userlog sync to SendChosen and from there to Close.
 */
#include "screens/items/storage/StorageItemPopup.h"

#include "account/EgoPlayer.h"
#include "account/log/UserlogManager.h"

REGISTER_COMPONENT(StorageItemPopup);

void StorageItemPopup::Describe(engine::ClassInfo& as) {
    StorageBagsPopup::Describe(as);
    as.Method("OnClickCommit", &StorageItemPopup::OnClickCommit);
}

void StorageItemPopup::Setup(int currTabIndex, ClosingCallback callback) {
    _closingCallback = std::move(callback);
    AddPageCells();
    // Must come before ShowTab, which draws a page and its label from this count.
    _pages.SetEntries(Bag(Side::INVENTORY, currTabIndex).MaxSlotNumber());
    ShowTab(currTabIndex);
}

void StorageItemPopup::Close() {
    // The callback is moved out of the member before it runs, and it runs before the base closes
    // the popup.
    std::exchange(_closingCallback, {})(_currTabIndex);
    PopupBase::Close();
}

void StorageItemPopup::OnClickCommit() {
    if (GetSelectedItemCount() == 0) return Close();
    UserlogManager::Instance().SendToSyncUserlog(false, engine::Bind(this, &StorageItemPopup::SendChosen));
}

void StorageItemPopup::SendChosen() {
    EgoPlayer::Instance().Storage().SendToInput(_selectedItemMaps, engine::Bind(this, &StorageItemPopup::Close));
}
