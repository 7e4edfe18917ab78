/*
 * Lets the hero put on and take off what belongs to one part of the body. The inventory manager
 * moves the items between bag slot and worn slot, and the cell then reads its slot again to show
 * the result. Equip makes no checks of its own, so CanEquip has to be asked first; Unequip asks
 * CanUnequip itself.
 */
#include "screens/items/cells/EquipSlotUI.h"

#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "account/items/ItemBase.h"
#include "engine/files/Localization.h"
#include "shell/SceneManagerGame.h"
#include "shell/Tell.h"

namespace {

REGISTER_COMPONENT(EquipSlotUI);

bool RefusePiece(const char* key) {
    Tell(engine::Localized(key));
    return false;
}

}  // namespace

bool EquipSlotUI::CanEquip(const ItemBase* item) const {
    using enum EquipPart;
    const auto* wearable = dynamic_cast<const AvatarItem*>(item);
    if (!wearable) return false;
    const AvatarItemDescriptor& desc = *wearable->AvatarDesc();
    const EgoPlayer& player = EgoPlayer::Instance();
    if (desc._limitClass != ActorClass::ALL && desc._limitClass != player.CurrentClass())
        return RefusePiece("CANNOT_EQUIP_LIMIT_CLASS");
    if (player.Level() < desc._limitLevel) return RefusePiece("CANNOT_EQUIP_LIMIT_LEVEL");
    // A ring fits either finger and a B_HAND piece either hand, whichever of the two the
    // descriptor names. A wrong part is refused without a message, unlike a wrong class or level.
    return Part == desc._part ||
           ((Part == R_FINGER || Part == L_FINGER) && desc._kind == ItemDescriptor::ItemKind::RING) ||
           ((Part == R_HAND || Part == L_HAND) && desc._part == B_HAND);
}

bool EquipSlotUI::CanUnequip() const {
    if (!Item()) return false;
    return EgoPlayer::Instance().CanAddItem(Item()->Desc()->_type, 0, 1) || RefusePiece("INVENTORY_IS_FULL");
}

void EquipSlotUI::Equip(ItemSlot& bagSlot) {
    EgoPlayer::Instance().Inven().Wear(bagSlot, *_slot);
    Setup(_slot);
}

bool EquipSlotUI::Unequip() {
    if (!CanUnequip()) return false;
    EgoPlayer::Instance().Inven().TakeOff(*_slot);
    Setup(_slot);
    return true;
}

void EquipSlotUI::OnClick() {
    if (_manager && Item()) _manager->ShowSlotPopup(this, false);
}

void EquipSlotUI::Setup_Common() {
    ItemSlotUI::Setup_Common();
    // The field Part hides the inherited function of that name, so the child is looked up through
    // Host().
    Host().Part("Deco").SetActive(!_desc);
}
