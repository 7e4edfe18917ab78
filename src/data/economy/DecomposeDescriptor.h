#pragma once

#include <vector>

#include "core/OrderedMap.h"
#include "data/economy/ItemSlotDescriptor.h"

// What taking an item apart costs and gives.
class DecomposeDescriptor final : public DescriptorBase {
public:
    DecomposeDescriptor() = default;
    explicit DecomposeDescriptor(const XmlElement& element);
    using DescriptorBase::Load;
    static OrderedMap<int, DecomposeDescriptor> Load(std::string_view bytes);

    bool IsEmpty() const { return _items.empty() && _rp <= 0; }  // such an item can't be taken apart

    int _id = 0;
    int _useGold = 0;
    int _rp = 0;
    std::vector<ItemSlotDescriptor> _items;

protected:
    void Fields(BinaryHelper& packed) override;
};
