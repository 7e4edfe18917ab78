#pragma once

#include "core/OrderedMap.h"
#include "data/economy/ItemDescriptor.h"

// A material, or whatever has no table of its own.
class ConsumableItemDescriptor final : public ItemDescriptor {
public:
    ConsumableItemDescriptor() = default;
    explicit ConsumableItemDescriptor(const XmlElement& element);
    using DescriptorBase::Load;
    static OrderedMap<int, ConsumableItemDescriptor> Load(std::string_view bytes);

    float _enhanceUpProb = 0;  // what each one adds to the chance of an enhancement
    std::string _prefab;

protected:
    void Fields(BinaryHelper& packed) override;
};
