#pragma once

#include <cstdint>
#include <vector>

#include "core/OrderedMap.h"
#include "data/economy/CraftMaterialDescriptor.h"

// A recipe.
class CraftDescriptor final : public DescriptorBase {
public:
    CraftDescriptor() = default;
    explicit CraftDescriptor(const XmlElement& element);
    using DescriptorBase::Load;
    static OrderedMap<int, CraftDescriptor> Load(std::string_view bytes);

    bool IsPaidInRp() const { return _needRp > 0; }  // then it costs no gold, whatever it says

    int _id = 0;
    int _needGold = 0, _needRp = 0;
    ItemDescriptor::ItemType _craftItemType = ItemDescriptor::ItemType::UNKNOWN;
    int _craftItemId = 0;
    int _itemCount = 0;                // how many come out
    std::int64_t _craftTimeTicks = 0;  // of 100 ns
    std::vector<int> _randomItemId;    // one of them comes out instead
    std::vector<CraftMaterialDescriptor> _needItems;

protected:
    void Fields(BinaryHelper& packed) override;
};
