#pragma once

#include "core/OrderedMap.h"
#include "data/economy/ItemDescriptor.h"

// Where a recipe is worked.
ENUM(CraftSpotType, int, NONE = 0, BLACKSMITH, MINER, MAGIC_SHOP)

// Something that does its work when it is used: a potion, a skill book, a key, a recipe, the start of a quest.
class UsableItemDescriptor final : public ItemDescriptor {
public:
    UsableItemDescriptor() = default;
    explicit UsableItemDescriptor(const XmlElement& element);
    using DescriptorBase::Load;
    static OrderedMap<int, UsableItemDescriptor> Load(std::string_view bytes);

    int _skillId = 0;
    int _skillSetId = 0;  // the skill that a book teaches
    int _craftingId = 0;  // what a recipe teaches
    CraftSpotType _craftSpot = CraftSpotType::NONE;
    int _keyCategory = 0;  // of the doors and chests that a key opens
    std::string _prefab;
    int _questId = 0;

protected:
    void Fields(BinaryHelper& packed) override;
};
