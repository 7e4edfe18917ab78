/*
 * Finds the one item sheet of the game and pushes it over a faded layer. Open returns null when
 * Shared finds no sheet, and then pushes nothing.
 */
#include "screens/items/ItemPopup.h"

#include "shell/SceneManagerGame.h"

void ItemPopup::Describe(engine::ClassInfo& as) { PopupBase::Describe(as); }

ItemPopup* ItemPopup::Shared() {
    // The manager is asked for only where it exists, so this may be called without one.
    const engine::Object* sheet = SceneManagerGame::HasInstance() ? SceneManagerGame::Instance()->ItemPopup() : nullptr;
    return sheet ? sheet->Get<ItemPopup>() : nullptr;
}

ItemPopup* ItemPopup::Open() {
    ItemPopup* sheet = Shared();
    if (sheet) SceneManagerGame::Instance()->PushModal(&sheet->Host(), {.fade = true});
    return sheet;
}

void ItemPopup::Setup(const ItemDescriptor&, int, OpenMode) {}
void ItemPopup::Setup(std::shared_ptr<ItemBase>, OpenMode) {}
void ItemPopup::Setup(ItemSlotUI&, SlotManagerPopup*, OpenMode) {}
void ItemPopup::Sync() {}
