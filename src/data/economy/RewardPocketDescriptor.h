#pragma once

#include <optional>
#include <vector>

#include "core/OrderedMap.h"
#include "data/economy/ItemData.h"

// Items of one type, each as likely as the others.
class RewardPocketDescriptor final : public DescriptorBase {
public:
    RewardPocketDescriptor() = default;
    explicit RewardPocketDescriptor(const XmlElement& element);
    using DescriptorBase::Load;
    static OrderedMap<int, RewardPocketDescriptor> Load(std::string_view bytes);

    // Prefers equipment of the hero's class. What asks for a higher level than the limit may be for any class; with
    // class ALL, everything may.
    std::optional<ItemData> GetRewardItemId(ActorClass limitClass, int limitLevel) const;

    int _id = 0;
    ItemDescriptor::ItemType _type = ItemDescriptor::ItemType::UNKNOWN;
    std::vector<int> _itemIds;

protected:
    void Fields(BinaryHelper& packed) override;
};
