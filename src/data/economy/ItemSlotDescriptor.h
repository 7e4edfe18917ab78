#pragma once

#include "data/economy/ItemDescriptor.h"

// So many of one item: part of a reward, or of a price.
class ItemSlotDescriptor final : public DescriptorBase {
public:
    ItemSlotDescriptor() = default;
    explicit ItemSlotDescriptor(const XmlElement& element);

    ItemDescriptor::ItemType _type = ItemDescriptor::ItemType::UNKNOWN;
    int _id = 0;
    int _count = 0;

protected:
    void Fields(BinaryHelper& packed) override;
};
