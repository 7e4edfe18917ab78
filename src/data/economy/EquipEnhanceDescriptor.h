#pragma once

#include <vector>

#include "core/OrderedMap.h"
#include "data/store/DescriptorBase.h"
#include "engine/base/Xml.h"

// What one enhancement level adds to a piece of equipment. A set holds the levels in their order, from 1 on; an item
// has the sum of all levels that it has reached.
class EquipEnhanceDescriptor final : public DescriptorBase {
public:
    EquipEnhanceDescriptor() = default;
    explicit EquipEnhanceDescriptor(const XmlElement& element);
    using DescriptorBase::Load;
    static OrderedMap<int, std::vector<EquipEnhanceDescriptor>> Load(std::string_view bytes);  // by the set's id

    int _level = 0;
    int _needGold = 0;
    float _prob = 0;       // the chance to reach this level,
    float _adjProb = 0;    // more for each player level that the material asks beyond the item's own,
    float _enAddProb = 0;  // and more when the material has reached this level itself
    int _atkMin = 0, _atkMax = 0, _defense = 0;
    int _optionCost = 0;
    int _sellPrice = 0;
    int _slotCount = 0;

protected:
    void Fields(BinaryHelper& packed) override;
};
