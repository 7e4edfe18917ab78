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

EquipPart SlotOf(EquipPart part) { return static_cast<EquipPart>(AvatarItemDescriptor::WornSlot(part)); }

// What hero and costume have in the place of an item, as far as the player doesn't hide it.
struct Worn {
    Worn(Character& hero, EquipPart part) : slot(SlotOf(part)) {
        equipment = DescIn(hero.EquipBag());
        avatar = DescIn(hero.AvatarEquipBag());
    }
    Worn(const std::vector<std::shared_ptr<AvatarItem>>& outfit, EquipPart part) : slot(SlotOf(part)) {
        for (const auto& item : outfit) {
            const AvatarItemDescriptor* desc = item->AvatarDesc();
            if (SlotOf(desc->_part) == slot) (desc->_type == ItemType::AVATAR ? avatar : equipment) = desc;
        }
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
    // What is seen where one of the two is worn: none when the other one has the place.
    const AvatarItemDescriptor* Seen(const AvatarItemDescriptor& piece) const {
        if (piece._type == ItemType::AVATAR) return Bears(piece) ? &piece : nullptr;
        if (!avatar) return &piece;
        if (!InHand()) return nullptr;
        return avatar->_part == piece._part ? avatar : &piece;
    }

    EquipPart slot;
    const AvatarItemDescriptor *equipment = nullptr, *avatar = nullptr;
};

// Of an item that has a look, and isn't hidden by the player.
const AvatarItemDescriptor* VisibleDesc(const AvatarItem& item) {
    const AvatarItemDescriptor* desc = item.AvatarDesc();
    return desc && !desc->_prefab.empty() && item.IsVisible() ? desc : nullptr;
}

}  // namespace

void Unit::EquipModel(const AvatarItem& item) {
    const AvatarItemDescriptor* desc = VisibleDesc(item);
    if (desc && _hero) desc = Worn(*_hero, desc->_part).Seen(*desc);
    if (desc) _modelController.EquipModel(UnitModelController::LookOf(*desc));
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
    for (const auto& item : std::exchange(_outfit, {})) _modelController.UnequipModel(*item, true);
    const auto add = [this](ItemType type, int id) {
        // The ids may come from another player: those that the tables lack are left out.
        if (!TableManager::Instance().FindItem(type, id)) return;
        _outfit.push_back(std::dynamic_pointer_cast<AvatarItem>(ItemBase::CreateItem(0, type, id)));
    };
    for (const int id : equipments) add(ItemType::EQUIPPABLE, id);
    for (const int id : avatars) add(ItemType::AVATAR, id);
    for (const auto& item : _outfit) {
        const AvatarItemDescriptor& piece = *item->AvatarDesc();
        if (const auto* seen = Worn(_outfit, piece._part).Seen(piece))
            _modelController.EquipModel(UnitModelController::LookOf(*seen));
    }
}
