#pragma once

#include <optional>
#include <vector>

#include "core/OrderedMap.h"
#include "data/economy/IdProbInfo.h"
#include "data/economy/ItemData.h"

// What a monster or a chest may drop: one pocket is drawn by its weight, and from it one item.
class RewardDescriptor final : public DescriptorBase {
public:
    RewardDescriptor() = default;
    explicit RewardDescriptor(const XmlElement& element);
    using DescriptorBase::Load;
    static OrderedMap<int, RewardDescriptor> Load(std::string_view bytes);

    // For this hero; see RewardPocketDescriptor.
    std::optional<ItemData> PickRewardItem(ActorClass limitClass, int limitLevel) const;

    int _id = 0;
    float _sumProb = 0;  // the draw's upper end. What the weights leave of it is the chance of nothing
    std::vector<IdProbInfo> _rewardPocket;

protected:
    void Fields(BinaryHelper& packed) override;
};
