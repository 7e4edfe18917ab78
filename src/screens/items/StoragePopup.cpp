/*
 * Registers the storage screen by name; its Setup adds the cells, then shows tab 0.
 */
#include "screens/items/StoragePopup.h"

namespace {

const engine::Registered<StoragePopup> registered{"StoragePopup"};

}  // namespace

void StoragePopup::Describe(engine::ClassInfo& as) { StorageBagsPopup::Describe(as); }

void StoragePopup::Setup() {
    AddPageCells();
    ShowTab(0);
}
