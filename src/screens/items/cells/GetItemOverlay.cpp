/*
 * Lists picked up items in a small grid that closes itself after a while. Both Setup overloads get
 * a row from AddRow, which wakes the overlay, restarts its clock and reuses a spare row before
 * creating a new one. Rows that leave the grid, by being pushed out or when the overlay is
 * disabled, go back to the spares. OnCreate adds a listener for the screen's orientation, and
 * Cleanup must be called to remove it and destroy the spares.
 */
#include "screens/items/cells/GetItemOverlay.h"

#include <algorithm>

#include "account/items/ItemBase.h"
#include "account/items/ItemSlot.h"
#include "core/EventManager.h"
#include "core/ResourceManager.h"
#include "engine/Clock.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "screens/items/cells/ItemLook.h"
#include "screens/items/cells/ItemSlotUI.h"
#include "shell/SceneManagerGame.h"

namespace {

REGISTER_COMPONENT(GetItemOverlay);

constexpr std::size_t MOST_ROWS = 3;

}  // namespace

void GetItemOverlay::OnCreate() {
    EventManager::Instance().AddEventListener(SceneManagerBase::DEVICE_ORIENTATION_CHANGED,
                                              engine::Bind(this, &GetItemOverlay::RefreshOrientation));
}

void GetItemOverlay::Cleanup() {
    EventManager::Instance().RemoveEventListener(SceneManagerBase::DEVICE_ORIENTATION_CHANGED,
                                                 engine::Bind(this, &GetItemOverlay::RefreshOrientation));
    // The list is emptied before its rows are destroyed, so a second call finds nothing to
    // destroy.
    for (const auto& row : std::exchange(_spareRows, {}))
        if (row) row->Destroy();
}

void GetItemOverlay::Setup(ItemSlot& itemSlot) {
    if (ItemSlotUI* row = itemSlot.IsEmpty() ? nullptr : AddRow(*itemSlot.Item()->Desc())) row->Setup(&itemSlot);
}

void GetItemOverlay::Setup(const ItemDescriptor& itemDesc, int stackCount) {
    if (ItemSlotUI* row = AddRow(itemDesc)) row->Setup(itemDesc, stackCount);
}

ItemSlotUI* GetItemOverlay::AddRow(const ItemDescriptor& itemDesc) {
    Host().SetActive(true);
    Place();
    _durationTime = 0;

    auto& grid = Part<ui::Grid>("Grid");
    // Each call adds one row, so putting one away is enough: with three shown, the first leaves
    // and the new one makes three again.
    if (const auto shown = grid.GetChildList(); shown.size() >= MOST_ROWS) PutAway(*shown.front());
    engine::Object* row = nullptr;
    // A spare may have been destroyed meanwhile; such empty references are dropped until a living
    // row turns up or the list ends.
    while (!row && !_spareRows.empty()) {
        row = _spareRows.front();
        _spareRows.erase(_spareRows.begin());
    }
    if (!row) row = ResourceManager::Create("Prefab/UI/GetItemSlot", &Host());
    if (!row) return nullptr;
    ShowItemName(row->Part<ui::Label>("ItemName"), itemDesc);
    row->SetActive(true);
    grid.AddChild(*row);
    auto* cell = row->Get<ItemSlotUI>();
    // With the overlay as manager, a tap on the cell has somewhere to open its sheet.
    cell->SetManager(this);
    return cell;
}

void GetItemOverlay::PutAway(engine::Object& row) {
    row.SetActive(false);
    // Moved out of the grid, the row no longer counts among its children.
    row.SetParent(&Host());
    _spareRows.emplace_back(&row);
}

void GetItemOverlay::RefreshOrientation(CustomEvent&) { Place(); }

// On the left edge, in the middle of its height, where no thumb rests.
void GetItemOverlay::Place() {
    constexpr vec3 landscape{47, 170, 0}, portrait{46, 330, 0};
    const SceneManagerGame* manager = SceneManagerGame::Instance();
    if (!manager) return;
    // Measured from the middle of the screen: at a width of 1280 the edge is at -640, and the
    // landscape grid stands at -593.
    const auto left = static_cast<float>(-manager->AdjustWidth() / 2);
    Part("Grid").SetLocalPosition((manager->IsLandscape() ? landscape : portrait) + vec3(left, 0, 0));
}

void GetItemOverlay::OnFrame() {
    // AddRow sets this time back to 0, so the rows shown stay together and vanish together.
    _durationTime += engine::Clock::Current().Delta();
    if (_durationTime > OVERLAY_DURATION) Close();
}

void GetItemOverlay::OnDisable() {
    if (Host().Destroyed()) return;
    for (engine::Object* row : Part<ui::Grid>("Grid").GetChildList()) PutAway(*row);
}
