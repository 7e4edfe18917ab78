#pragma once

#include <string_view>

#include "account/items/IPassiveItem.h"
#include "account/items/ItemBase.h"
#include "data/battle/Influence.h"

class EnhancedGear;
class EquipEnhanceDescriptor;
class EquippableItemDescriptor;
class SpinelItem;

// A weapon, a piece of armour or an accessory: with numbers of its own, the enhancement that the player gave it, and
// the gems in its sockets.
//
// The units of a hero carry the influences and passives of what the hero wears: take a worn item off before it is
// enhanced or gets another gem, and put it on again afterwards.
class EquippableItem final : public AvatarItem, public IPassiveItem {
public:
    static constexpr int MAX_EQUIPED_SPINEL = 8;  // the sockets that any item can have

    EquippableItem(std::int64_t uid, int id) : AvatarItem(uid, ItemType::EQUIPPABLE, id) {}
    const EquippableItemDescriptor* EquipDesc() const;

    void ConvertUnique() override;
    PassiveList GetPassives() const override;  // its own, then those of its gems
    PassiveList GetSpinelPassives() const;

    const Influence::List& Influences() const { return _influences; }
    void SetupInfluences(std::string_view influenceStr);  // "AttackMin+12;AttackMax+20;"
    // How the server keeps the influences and the enhancement level.
    Json MakeAttributeJson() const;
    void SetupAttributes(const Json& attributes);

    int EnhanceLevel() const { return _enhanceLevel; }
    void SetupEnhancement(int enhanceLevel);
    const Influence::List& EnhanceInfluences() const { return _enhanceInfluences; }  // of all levels together
    EnhancedGear Gear() const;                                                       // what its levels are worth
    const EquipEnhanceDescriptor* GetEnhanceDescriptor(int enhanceLevel) const;
    const EquipEnhanceDescriptor* NextEnhanceDescriptor() const { return GetEnhanceDescriptor(_enhanceLevel + 1); }
    bool CanItemEnhance() const { return NextEnhanceDescriptor(); }
    // The chance of an enhancement that uses up the other item, and the levels that it would bring (EnhancedGear.h).
    float GetEnhanceProb(const EquippableItem& material, int& enhanceLevel) const;

    // Its gems, by their ids; the gems themselves lie in the account's Tessaron. False when nothing changed.
    const std::vector<std::int64_t>& SpinelItemIds() const { return _spinelItemIds; }
    bool AttachSpinel(std::int64_t spinelItemId);
    bool DetachSpinel(std::int64_t spinelItemId);
    Json MakeSpinelJson() const;  // null without any
    void SetupSpinels(const Json& spinelIds);
    std::vector<std::shared_ptr<SpinelItem>> Spinels() const;  // those that the Tessaron has
    // Its room for gems, which grows with its enhancement: how many, and what they may cost together.
    int SocketCount() const;
    int MaxOptionCost() const;
    int UsedOptionCost() const;

private:
    Influence::List _influences, _enhanceInfluences;
    int _enhanceLevel = 0;
    std::vector<std::int64_t> _spinelItemIds;
};
