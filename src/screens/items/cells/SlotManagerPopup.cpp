/*
 * Fills a grid of cells from an ItemBag and keeps the two in step. Setup pairs cell i with slot i
 * for the whole bag, and Sync draws those pairs again; a popup with pages lets ShowPage map its
 * cells to the open page instead. AddCell appends to _slots as the grid grows, so the search for a
 * neighbour can simply walk that list either way. Choices are noted by slot, not by cell, and can
 * so outlive a turned page.
 */
#include "screens/items/cells/SlotManagerPopup.h"

#include <algorithm>
#include <cmath>

#include "account/EgoPlayer.h"
#include "core/GlobalConfiguration.h"
#include "engine/Clock.h"
#include "engine/files/Localization.h"
#include "engine/ui/Layout.h"
#include "screens/items/cells/ItemSlotUI.h"
#include "screens/items/sheet/ItemPopup.h"
#include "shell/SceneManagerBase.h"

namespace {

// The first cell with an item that comes after `current`.
template <class Iterator>
ItemSlotUI* FilledAfter(Iterator first, Iterator last, const ItemSlotUI* current) {
    // Without a current cell the first one is returned as it is, filled or not; only the search
    // below skips empty cells.
    if (!current) return first == last ? nullptr : first->Get();
    first = std::find(first, last, current);
    if (first == last) return nullptr;
    // With items in cells 0 and 3 of five, the search from 0 gives 3, and from 3 it gives none: it
    // doesn't go round.
    first = std::find_if(std::next(first), last, [](const ItemSlotUI* cell) { return cell && cell->Item(); });
    return first == last ? nullptr : first->Get();
}

}  // namespace

void SlotManagerPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickForwardButton", &SlotManagerPopup::OnClickForwardButton);
    as.Method("OnClickBackwardButton", &SlotManagerPopup::OnClickBackwardButton);
}

SlotManagerPopup::SlotManagerPopup(int cellsPerPage) : _pages(cellsPerPage) { _pages.SetEntries(1); }

void SlotManagerPopup::Setup(ItemBag* itemBag, std::string_view slotRes) {
    _itemBag = itemBag;
    const int count = itemBag ? itemBag->MaxSlotNumber() : 0;
    // Cells are added here but not removed: 20 cells and a bag of 12 leave the last 8 emptied and
    // hidden. The loop must stop when AddCell fails, or a missing grid would keep it running
    // forever.
    while (std::ssize(_slots) < count)
        if (slotRes.empty() || !AddCell(slotRes)) break;
    for (int i = 0; i < std::ssize(_slots); ++i) {
        _slots[i]->Setup(i < count ? itemBag->GetSlot(i) : nullptr);
        _slots[i]->Host().SetActive(i < count);
    }
    if (ui::Grid* grid = Grid()) grid->Reposition();
}

void SlotManagerPopup::Sync() {
    if (!_itemBag) return;
    for (int i = 0; i < _itemBag->MaxSlotNumber() && i < std::ssize(_slots); ++i)
        if (ItemSlot* slot = _itemBag->GetSlot(i)) _slots[i]->Setup(slot);
}

void SlotManagerPopup::Clear() {
    // The list is emptied first, so a call that comes back here while the cells go finds none of
    // them.
    for (const auto& cell : std::exchange(_slots, {})) {
        if (!cell) continue;
        cell->Clear();
        cell->Host().Destroy();
    }
    _itemBag = nullptr;
}

void SlotManagerPopup::OnClickForwardButton() {
    if (_pages.Forward()) Sync();
}

void SlotManagerPopup::OnClickBackwardButton() {
    if (_pages.Backward()) Sync();
}

ItemSlotUI* SlotManagerPopup::GetNextSlot(ItemSlotUI* current) {
    return FilledAfter(_slots.begin(), _slots.end(), current);
}

ItemSlotUI* SlotManagerPopup::GetPrevSlot(ItemSlotUI* current) {
    // Walking backwards turns "after" into "before", and the first cell into the last.
    return FilledAfter(_slots.rbegin(), _slots.rend(), current);
}

void SlotManagerPopup::ShowSlotPopup(ItemSlotUI* target, bool longPress) {
    if (!target) return;
    if (ItemSlot* slot = target->Slot()) slot->SetIsNew(false);
    if (ItemPopup* sheet = ItemPopup::Open())
        sheet->Setup(*target, this, longPress ? OpenMode::INFORMATION : OpenMode::NONE);
}

void SlotManagerPopup::SelectSlot(ItemSlotUI& target, int count) { Record(_multiSelectDict, target, count); }

void SlotManagerPopup::Record(ItemBag::SlotCounts& chosen, const ItemSlotUI& target, int count) {
    if (!target.Slot()) return;
    // The mark decides, not the count, so the cell must have changed its mark before this is
    // called.
    if (target.IsSelected())
        chosen[target.Slot()] = count;
    else
        chosen.Remove(target.Slot());
}

ui::Grid* SlotManagerPopup::Grid() const {
    // The first path that exists decides: if that object has no grid, the later paths aren't
    // tried.
    for (const char* path : {"Slots", "Background/Slots", "Background/ScrollView/Grid"})
        if (const engine::Object* found = Find(path)) return found->Get<ui::Grid>();
    return nullptr;
}

ItemSlotUI* SlotManagerPopup::AddCell(std::string_view slotRes) {
    ui::Grid* grid = Grid();
    ItemSlotUI* cell = grid ? ItemSlotUI::Create(grid->Host(), slotRes) : nullptr;
    if (!cell) return nullptr;
    cell->SetManager(this);
    _slots.emplace_back(cell);
    return cell;
}

void SlotManagerPopup::AddPageCells(std::string_view slotRes) {
    while (std::ssize(_slots) < _pages.PerPage())
        if (!AddCell(slotRes)) return;
}

bool SlotManagerPopup::ShowPage(const ItemBag::SlotCounts& chosen) {
    bool beyondTheBag = false;
    int index = _pages.First();
    for (const auto& cell : _slots) {
        // With 15 cells and a bag of 20 slots, the second page shows slots 15 to 19, hides ten
        // cells and answers true.
        ItemSlot* slot = _itemBag ? _itemBag->GetSlot(index++) : nullptr;
        beyondTheBag |= !slot;
        cell->Host().SetActive(slot);
        cell->Setup(slot);
        cell->SetMultiSelectMode(_multiSelectMode);
        // Setup and SetMultiSelectMode both take the choice away, so the mark has to be put back
        // last.
        cell->Select(chosen.Has(slot), chosen.Get(slot));
    }
    if (ui::Grid* grid = Grid()) grid->Reposition();
    return beyondTheBag;
}

bool SlotManagerPopup::MaySortAgain(float lastSortingTime) const {
    const float left = EgoPlayer::SORT_PAUSE - (static_cast<float>(engine::Clock::Current().Now()) - lastSortingTime);
    if (left <= 0 || GlobalConfiguration::IsTesting()) return true;
    std::string text = engine::Localized("RETRY_SORT_AFTER_N_TIME");
    constexpr std::string_view place = "@value";
    // Rounded up, so 2.3 seconds left reads 3, and a refusal never says 0.
    if (const auto at = text.find(place); at != text.npos)
        text.replace(at, place.size(), std::to_string(static_cast<int>(std::ceil(left))));
    Manager()->ShowMessage(text);
    return false;
}
