#pragma once

#include "account/items/ItemSlotManager.h"
#include "data/economy/AvatarItemDescriptor.h"

// A bag of the account, of a hero, of the storage or of a screen.
class ItemBag : public ItemSlotManager {
public:
    MEMBER_ENUM(Type, int, DEFAULT = 0, NORMAL, USE, AVATAR, EQUIPMENT, AVATAR_EQUIPMENT, SPINEL_EQUIP, SKILL,
                SKILL_EQUIP, TRADE)

    using ItemSlotManager::ItemSlotManager;

    // To be sorted, shown, and perhaps copied back.
    std::unique_ptr<ItemBag> Clone() const {
        auto bag = std::make_unique<ItemBag>(0);
        bag->CopyFrom(*this);
        return bag;
    }
};

// What a hero wears: a slot for each part of the body.
class Equipment final : public ItemBag {
public:
    using EquipPart = AvatarItemDescriptor::EquipPart;

    Equipment() : ItemBag(static_cast<int>(EquipPart::MAX_NUMBER)) {}

    ItemSlot& SlotFor(EquipPart part) const;    // that takes such a piece now: what lies there goes
    ItemSlot* OtherHand(EquipPart part) const;  // that must let go as well, if any: no shield beside a greatsword
};
