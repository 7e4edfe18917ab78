/*
 * Equips a unit from one of two sources: a list of item ids, or what one of the account's
 * characters wears. A list that isn't empty wins, and then no character is looked up.
 */
#include "stage/play/Costume.h"

#include "account/EgoPlayer.h"
#include "account/items/EquippableItem.h"
#include "data/world/EventSceneDescriptor.h"
#include "units/Unit.h"

void PutOnCostume(Unit& unit, const EventSceneCharacterDescriptor* role) {
    if (role && !role->_equipItems.empty()) {
        for (const int id : role->_equipItems) {
            const auto item = std::dynamic_pointer_cast<EquippableItem>(
                ItemBase::CreateItem(0, ItemDescriptor::ItemType::EQUIPPABLE, id));
            if (!item) continue;
            item->ConvertUnique();
            unit.Equip(item);
        }
        return;
    }
    if (role && role->_type != EventSceneCharacterDescriptor::CharacterType::PC) return;
    EgoPlayer& account = EgoPlayer::Instance();
    Character* hero = role ? account.FindCharacterByActorId(role->_actorId) : account.Current();
    if (!hero) return;
    // The slot count of the equipment bag bounds both bags. Of one slot, the avatar piece goes on
    // before the equipment.
    for (int part = 0; part < hero->EquipBag().MaxSlotNumber(); ++part)
        for (Equipment* bag : {&hero->AvatarEquipBag(), &hero->EquipBag()})
            if (const ItemSlot* slot = bag->GetSlot(part))
                unit.Equip(std::dynamic_pointer_cast<AvatarItem>(slot->Item()));
}
