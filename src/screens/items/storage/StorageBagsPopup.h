#pragma once

#include <array>

#include "account/items/StorageManager.h"
#include "screens/items/cells/SlotManagerPopup.h"

// What both screens of the storage are: a tab for each of three bags, in which the player chooses whole stacks that are
// to go to the bag of the same kind on the other side. Every tab keeps its page and its choice.
class StorageBagsPopup : public SlotManagerPopup {
public:
    static constexpr int TAB_NUMBER = 3;

    static void Describe(engine::ClassInfo& as);

    void Sync() override;
    bool CanSelectSlot(ItemSlotUI& target, int count) override;  // as long as the other side has room
    void SelectSlot(ItemSlotUI& target, int count) override;
    int GetSelectedItemCount() const;  // in all tabs

protected:
    enum class Side { STORAGE, INVENTORY };
    StorageBagsPopup(Side side, int cellsPerPage);

    static ItemBag& Bag(Side side, int tab);
    void ShowTab(int tab);  // on the page that is open
    virtual void RefreshInventory();

    int _currTabIndex = 0;
    StorageManager::SelectedItemMaps _selectedItemMaps;

private:
    engine::Object& Tab(int index) const;
    void RefreshTabs();
    void OnClickTabButton(engine::Object& tab);

    Side _side;
    std::array<int, TAB_NUMBER> _tabPageMap{};
};
