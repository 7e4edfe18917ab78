/*
 * Looks a material up in the item tables and draws its picture, name and count; the record it
 * finds is kept, so that a tap or a long press can open the item sheet on it.
 */
#include "screens/items/cells/MaterialItemSlotUI.h"

#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "screens/items/cells/ItemLook.h"
#include "screens/items/sheet/ItemPopup.h"

REGISTER_COMPONENT(MaterialItemSlotUI);

void MaterialItemSlotUI::Setup(ItemDescriptor::ItemType itemType, int itemId, int needCount, int itemCount) {
    _desc = TableManager::Instance().FindItem(itemType, itemId);
    // An unknown id leaves the layers as they were, and without a record a tap opens nothing.
    if (!_desc) return;
    ShowItemPicture(Host(), *_desc);
    if (auto* name = Find<ui::Label>("NameLabel")) name->SetText(engine::Localized(_desc->GetLocalNameKey()));
    auto& count = Part<ui::Label>("CountLabel");
    count.Host().SetActive(needCount > 0);
    count.SetText(NeedText(itemCount, needCount));
}

bool MaterialItemSlotUI::OnLongPress() {
    ShowItemPopup();
    return true;
}

void MaterialItemSlotUI::ShowItemPopup() {
    if (ItemPopup* sheet = _desc ? ItemPopup::Open() : nullptr) sheet->Setup(*_desc, 1, ItemPopup::OpenMode::NONE);
}
