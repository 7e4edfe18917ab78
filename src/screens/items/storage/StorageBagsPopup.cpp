/*
 * Runs the tab logic that both storage screens share, over the bags of one side. ShowTab sets the
 * tab and its bag and leads through Sync to RefreshTabs and the virtual RefreshInventory, so a
 * derived screen can add to what is drawn. The choices lie in one map per tab and are only
 * recorded here; sending them is up to the derived screens.
 */
#include "screens/items/storage/StorageBagsPopup.h"

#include "account/EgoPlayer.h"
#include "engine/files/Localization.h"
#include "screens/items/cells/ItemLook.h"
#include "shell/SceneManagerBase.h"

void StorageBagsPopup::Describe(engine::ClassInfo& as) {
    SlotManagerPopup::Describe(as);
    as.Method("OnClickTabButton", &StorageBagsPopup::OnClickTabButton);
}

StorageBagsPopup::StorageBagsPopup(Side side, int cellsPerPage) : SlotManagerPopup(cellsPerPage), _side(side) {
    _multiSelectMode = true;
}

ItemBag& StorageBagsPopup::Bag(Side side, int tab) {
    return EgoPlayer::Instance().Storage().GetBag(side == Side::STORAGE, tab);
}

void StorageBagsPopup::ShowTab(int tab) {
    _currTabIndex = tab;
    _itemBag = &Bag(_side, tab);
    Sync();
}

void StorageBagsPopup::Sync() {
    // Until ShowTab has set a bag there is nothing to draw.
    if (!_itemBag) return;
    RefreshTabs();
    RefreshInventory();
}

void StorageBagsPopup::RefreshInventory() {
    ShowPage(_selectedItemMaps[_currTabIndex]);
    Text("Background/PageLabel", _pages.Label());
}

engine::Object& StorageBagsPopup::Tab(int index) const {
    return Part("Background/InventoryBackground/Tab" + std::to_string(index + 1));
}

void StorageBagsPopup::RefreshTabs() {
    for (int i = 0; i < TAB_NUMBER; ++i) ShowTabLook(Tab(i), i == _currTabIndex);
}

void StorageBagsPopup::OnClickTabButton(engine::Object& tab) {
    for (int i = 0; i < TAB_NUMBER; ++i) {
        if (&Tab(i) != &tab || i == _currTabIndex) continue;
        // The page of the tab that is left must be saved before _currTabIndex changes, and the new
        // page turned to before ShowTab draws it.
        _tabPageMap[_currTabIndex] = _pages.Index();
        _pages.TurnTo(_tabPageMap[i]);
        ShowTab(i);
    }
}

bool StorageBagsPopup::CanSelectSlot(ItemSlotUI&, int) {
    const bool takingOut = _side == Side::STORAGE;
    const ItemBag& goal = Bag(takingOut ? Side::INVENTORY : Side::STORAGE, _currTabIndex);
    // Each chosen stack is counted as one slot on the other side: with 30 slots and 28 used, two
    // can be chosen and the third is refused.
    if (std::ssize(_selectedItemMaps[_currTabIndex]) < goal.MaxSlotNumber() - goal.GetUsedSlotCount()) return true;
    Manager()->ShowMessage(engine::Localized(takingOut ? "INVENTORY_IS_FULL" : "STORAGE_IS_FULL"));
    return false;
}

void StorageBagsPopup::SelectSlot(ItemSlotUI& target, int count) {
    Record(_selectedItemMaps[_currTabIndex], target, count);
    RefreshInventory();
}

int StorageBagsPopup::GetSelectedItemCount() const {
    int count = 0;
    for (const auto& chosen : _selectedItemMaps) count += static_cast<int>(chosen.size());
    return count;
}
