#pragma once

#include "data/economy/AvatarItemDescriptor.h"

class PassiveDescriptor;

// A weapon, a piece of armour or an accessory. Each copy that a player gets is unique: its numbers and its passives are
// rolled from what stands here.
class EquippableItemDescriptor final : public AvatarItemDescriptor {
public:
    MEMBER_ENUM(ItemIconType, int, NORMAL = 0, REGION, SET)

    EquippableItemDescriptor() { _type = ItemType::EQUIPPABLE; }
    explicit EquippableItemDescriptor(const XmlElement& element);
    using DescriptorBase::Load;
    static OrderedMap<int, EquippableItemDescriptor> Load(std::string_view bytes);

    // The numbers of a new copy, as an influence: "AttackMin+3;AttackMax+8;" or "Defense+4;".
    std::string GetRandomInfluenceStr() const;
    // At most one from each option group, and each of another kind.
    std::vector<const PassiveDescriptor*> GetRandomPassives() const;
    // How many there are at least and at most.
    void GetPassiveOptionInfo(int& min, int& max) const;

    ItemIconType _iconType = ItemIconType::NORMAL;
    int _atkMinMin = 0, _atkMinMax = 0;  // the lowest damage is rolled from here,
    int _atkMaxMin = 0, _atkMaxMax = 0;  // the highest from here
    int _defMin = 0, _defMax = 0;
    int _optionCost = 0;  // what its gems may cost together
    int _slotCount = 0;   // for gems
    std::vector<int> _optionPassiveIds;
    int _enhanceIncreaseId = 0;  // the set of its enhancement levels

protected:
    void Fields(BinaryHelper& packed) override;
};
