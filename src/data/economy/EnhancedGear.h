#pragma once

#include <vector>

#include "data/economy/EquipEnhanceDescriptor.h"

class EquippableItemDescriptor;
class TableManager;

// A piece of equipment at an enhancement level: what its levels have added, and what the next ones take. The game shows
// it, and its server decides by it.
class EnhancedGear {
public:
    using Column = int EquipEnhanceDescriptor::*;

    EnhancedGear(const TableManager& tables, const EquippableItemDescriptor& desc, int level);

    int LevelCount() const { return static_cast<int>(_rows.size()); }
    const EquipEnhanceDescriptor* Row(int level) const;  // none: there is no such level
    int Reached(Column column) const;                    // the sum of a column so far,
    int Next(int levels, Column column) const;           // and over the next levels, as far as there are any

    // Its room for gems: how many, and what they may cost together.
    int Sockets() const;
    int OptionCost() const;

    // The chance of an enhancement that uses up the other item, and the levels that a success brings. From 1 on it is
    // certain; it is -100 when there is nothing left to enhance.
    struct Attempt {
        float chance = -100;
        int levels = 1;
    };
    Attempt With(const EnhancedGear& material) const;
    float BonusAsMaterial() const;  // to that chance, for the level that is lost

private:
    const EquippableItemDescriptor& _desc;
    const std::vector<EquipEnhanceDescriptor>& _rows;
    int _level;
};
