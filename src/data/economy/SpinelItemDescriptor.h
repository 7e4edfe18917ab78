#pragma once

#include <vector>

#include "core/OrderedMap.h"
#include "data/economy/ItemDescriptor.h"

// A gem for a socket of a piece of equipment. Each gem that a player gets rolls its own option cost.
class SpinelItemDescriptor final : public ItemDescriptor {
public:
    SpinelItemDescriptor() = default;
    explicit SpinelItemDescriptor(const XmlElement& element);
    using DescriptorBase::Load;
    static OrderedMap<int, SpinelItemDescriptor> Load(std::string_view bytes);

    bool HasMountKind(ItemKind kind) const;

    int _minOptionCost = 0, _maxOptionCost = 0;  // both can be rolled
    int _mountPrice = 0, _removePrice = 0;
    int _category = 0;                  // one item holds no two gems of the same
    std::vector<ItemKind> _mountKinds;  // the equipment that it fits
    std::vector<int> _passiveIds;       // all of them are given
    std::string _slotIconName;          // in the socket

protected:
    void Fields(BinaryHelper& packed) override;
};
