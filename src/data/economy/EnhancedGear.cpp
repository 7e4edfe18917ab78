/*
 * Works out what equipment has gained from its enhancement levels and what the next attempt
 * offers. Each row holds the gain of a single level, so totals are sums over rows. An object keeps
 * references to the descriptor and the rows, and the tables must outlive it.
 */
#include "data/economy/EnhancedGear.h"

#include <algorithm>

#include "data/economy/EquippableItemDescriptor.h"
#include "data/store/TableManager.h"

namespace {

const std::vector<EquipEnhanceDescriptor>& RowsOf(const TableManager& tables, const EquippableItemDescriptor& desc) {
    // Static because the object keeps a reference to it: an item without a set then has no levels,
    // rather than a dangling reference.
    static const std::vector<EquipEnhanceDescriptor> none;
    const auto* rows = tables.FindEquipEnhanceData(desc._enhanceIncreaseId);
    return rows ? *rows : none;
}

}  // namespace

EnhancedGear::EnhancedGear(const TableManager& tables, const EquippableItemDescriptor& desc, int level)
    : _desc(desc), _rows(RowsOf(tables, desc)), _level(level) {}

const EquipEnhanceDescriptor* EnhancedGear::Row(int level) const {
    // Level 1 lies at index 0. Level 0 and levels past the end give null, which also ends the sums
    // below.
    return level >= 1 && level <= LevelCount() ? &_rows[level - 1] : nullptr;
}

int EnhancedGear::Reached(Column column) const {
    int sum = 0;
    for (int level = 1; level <= _level && Row(level); ++level) sum += Row(level)->*column;
    return sum;
}

int EnhancedGear::Next(int levels, Column column) const {
    int sum = 0;
    // From level 2, three levels add rows 3, 4 and 5, or fewer if the set ends earlier.
    for (int i = 1; i <= levels && Row(_level + i); ++i) sum += Row(_level + i)->*column;
    return sum;
}

int EnhancedGear::Sockets() const { return _desc._slotCount + Reached(&EquipEnhanceDescriptor::_slotCount); }
int EnhancedGear::OptionCost() const { return _desc._optionCost + Reached(&EquipEnhanceDescriptor::_optionCost); }

EnhancedGear::Attempt EnhancedGear::With(const EnhancedGear& material) const {
    constexpr auto legendary = ItemDescriptor::ItemRarity::LEGENDARY;
    const EquipEnhanceDescriptor* next = Row(_level + 1);
    if (!next) return {};
    // A legend whose level is far above another's hands it on, as far as the other can rise.
    const int ahead = material._level - _level;
    // Level 7 used on level 2 is 5 ahead and brings 3 levels for certain, but 2 if the set ends at
    // 4. At least one level is left here, since the next row exists.
    if (_desc._rarity == legendary && material._desc._rarity == legendary && ahead >= 3)
        return {1, std::min(ahead - 2, LevelCount() - _level)};
    // With 0.3, an adjustment of 0.01 and a material 5 player levels higher, the chance is 0.35; a
    // lower material reduces it. The result isn't clamped, and BonusAsMaterial isn't part of it.
    return {next->_prob + next->_adjProb * static_cast<float>(material._desc._limitLevel - _desc._limitLevel)};
}

float EnhancedGear::BonusAsMaterial() const {
    const EquipEnhanceDescriptor* reached = Row(_level);
    // Unenhanced material has no row and adds nothing.
    return reached ? reached->_enAddProb : 0;
}
