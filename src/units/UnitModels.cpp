#include <algorithm>

#include "account/heroes/Character.h"
#include "account/items/EquippableItem.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/store/TableManager.h"
#include "units/Unit.h"

// What is seen of the things that a unit wears. A hero may wear a costume over its equipment, part by part.

namespace {

using EquipPart = Unit::EquipPart;
using ItemType = ItemDescriptor::ItemType;

// What hero and costume have in the place of an item, as far as the player doesn't hide it.
struct Worn {
    Worn(Character& hero, EquipPart part) {
        slot = static_cast<EquipPart>(AvatarItemDescriptor::WornSlot(part));
        equipment = DescIn(hero.EquipBag());
        avatar = DescIn(hero.AvatarEquipBag());
    }
    const AvatarItemDescriptor* DescIn(const Equipment& bag) const {
        const ItemSlot* place = bag.GetSlot(static_cast<int>(slot));
        const auto item = place ? place->Item() : nullptr;
        return item && item->IsVisible() ? dynamic_cast<const AvatarItemDescriptor*>(item->Desc()) : nullptr;
    }
    bool InHand() const { return slot == EquipPart::R_HAND || slot == EquipPart::L_HAND; }
    // A costume of a weapon needs a weapon of its kind.
    bool Bears(const AvatarItemDescriptor& costume) const {
        return !InHand() || (equipment && equipment->_part == costume._part);
    }

    EquipPart slot;
    const AvatarItemDescriptor *equipment, *avatar;
};

// Of an item that has a look, and isn't hidden by the player.
const AvatarItemDescriptor* VisibleDesc(const AvatarItem& item) {
    const AvatarItemDescriptor* desc = item.AvatarDesc();
    return desc && !desc->_prefab.empty() && item.IsVisible() ? desc : nullptr;
}

}  // namespace

void Unit::EquipModel(const AvatarItem& item) {
    const AvatarItemDescriptor* desc = VisibleDesc(item);
    if (!desc) return;
    if (_hero) {
        const Worn worn(*_hero, desc->_part);
        if (desc->_type == ItemType::AVATAR) {
            if (!worn.Bears(*desc)) return;
        } else if (worn.avatar) {
            if (!worn.InHand()) return;
            if (worn.avatar->_part == desc->_part) desc = worn.avatar;
        }
    }
    _modelController.EquipModel(UnitModelController::LookOf(*desc));
}

void Unit::UnequipModel(const AvatarItem& item, bool useBaseModel) {
    const AvatarItemDescriptor* desc = VisibleDesc(item);
    if (!desc) return;
    if (_hero) {
        const Worn worn(*_hero, desc->_part);
        if (desc->_type == ItemType::AVATAR) {
            if (!worn.Bears(*desc)) return;
            if (worn.equipment) {
                if (useBaseModel) _modelController.EquipModel(UnitModelController::LookOf(*worn.equipment));
                return;
            }
        } else if (worn.avatar && !worn.InHand()) {
            return;
        }
    }
    _modelController.UnequipModel(item, useBaseModel);
}

void Unit::EquipModel(const std::vector<int>& equipments, const std::vector<int>& avatars) {
    // The ids may come from another player: those that the tables lack are left out.
    const TableManager& tables = TableManager::Instance();
    std::vector<std::pair<ItemType, int>> items;
    for (const int id : equipments) {
        const EquippableItemDescriptor* desc = tables.FindEquippableItem(id);
        const bool covered = desc && std::ranges::any_of(avatars, [&](int avatarId) {
                                 const AvatarItemDescriptor* avatar = tables.FindAvatarItem(avatarId);
                                 return avatar && avatar->_part == desc->_part;
                             });
        if (desc && !covered) items.emplace_back(ItemType::EQUIPPABLE, id);
    }
    for (const int id : avatars)
        if (tables.FindAvatarItem(id)) items.emplace_back(ItemType::AVATAR, id);
    for (const auto& [type, id] : items)
        if (const auto item = std::dynamic_pointer_cast<AvatarItem>(ItemBase::CreateItem(0, type, id)))
            EquipModel(*item);
}
