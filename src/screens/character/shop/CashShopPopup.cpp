/*
 * Shows the cash shop one tab and one page at a time. Setup makes a fixed number of cells, and
 * Sync fills them again after each change of tab or page. _tab and _pages hold the state, and the
 * click handlers change them before they call Sync.
 */
#include "screens/character/shop/CashShopPopup.h"

#include "data/store/TableManager.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "screens/character/shop/CashShopItemSlot.h"

namespace {

REGISTER_COMPONENT(CashShopPopup);

constexpr float UNSELECTED_TAB_ALPHA = 0x6A / 255.f;

}  // namespace

void CashShopPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickTab", &CashShopPopup::OnClickTab)
        .Method("OnClickBackward", &CashShopPopup::OnClickBackward)
        .Method("OnClickForward", &CashShopPopup::OnClickForward);
}

void CashShopPopup::Setup() {
    // Calling Setup again adds only missing cells.
    while (_singleItemSlots.size() < SINGLE_ITEM_PER_PAGE) {
        ItemSlotUI* cell =
            ItemSlotUI::Create(Part("Background/SingleItemGrid"), "Prefab/UI/Inventory/CashShopItemSlot");
        if (!cell) break;
        _singleItemSlots.push_back(cell->Host().Get<CashShopItemSlot>());
    }
    Sync();
}

void CashShopPopup::Sync() {
    for (int i = 0; i < TAB_SIZE; ++i) {
        const bool selected = i == static_cast<int>(_tab);
        Tab(i).Part("Sprite").SetActive(selected);
        Tab(i).Part<ui::Label>("Label").SetAlpha(selected ? 1 : UNSELECTED_TAB_ALPHA);
    }

    const CashShopTabDescriptor* tab = TableManager::Instance().CashShopTabs().Find(_tab);
    _pages.SetEntries(tab ? tab->_slotDescriptors.size() : 0);
    for (int i = 0; i < std::ssize(_singleItemSlots); ++i) {
        const auto entry = _pages.Entry(i);
        CashShopItemSlot& cell = *_singleItemSlots[i];
        // Cells past the last entry are hidden, and so is one whose offer ShowOffer refuses, which
        // leaves a page with fewer items.
        cell.Host().SetActive(entry && cell.ShowOffer(tab->_slotDescriptors[*entry]));
    }
    auto& grid = Part<ui::Grid>("Background/SingleItemGrid");
    grid.Reposition();
    // Asked after the cells have been switched, so a page of refused offers can count as empty
    // too.
    Part("Background/EmptyLabel").SetActive(grid.GetChildList().empty());
    Text("Background/Page/PageLabel", _pages.Label());
}

engine::Object& CashShopPopup::Tab(int index) const { return Part("Background/Tab" + std::to_string(index + 1)); }

void CashShopPopup::OnClickTab(engine::Object& selected) {
    for (int i = 0; i < TAB_SIZE; ++i) {
        // Tabs are told apart by address. A tap on the open tab does nothing, so its page is kept.
        if (&Tab(i) != &selected || i == static_cast<int>(_tab)) continue;
        _tab = static_cast<CashShopTabDescriptor::TabType>(i);
        _pages.TurnTo(0);
        Sync();
    }
}

void CashShopPopup::OnClickBackward() {
    if (_pages.Backward()) Sync();
}

void CashShopPopup::OnClickForward() {
    if (_pages.Forward()) Sync();
}
