#pragma once

#include "data/economy/ItemDescriptor.h"

// So many of one item, used up by a recipe or by the next level of a shop.
class CraftMaterialDescriptor final : public DescriptorBase {
public:
    CraftMaterialDescriptor() = default;
    explicit CraftMaterialDescriptor(const XmlElement& element);

    ItemDescriptor::ItemType _itemType = ItemDescriptor::ItemType::UNKNOWN;
    int _itemId = 0;
    int _itemCount = 0;

protected:
    void Fields(BinaryHelper& packed) override;
};
