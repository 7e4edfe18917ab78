#pragma once

#include <vector>

#include "data/economy/ItemDescriptor.h"
#include "data/store/DescriptorBase.h"
#include "data/store/RecordXml.h"

class PlatformingDescriptor;

// A room challenge that a block may get, with its chance.
class PlatformingSetDescriptor final : public DescriptorBase {
public:
    PlatformingSetDescriptor() = default;
    explicit PlatformingSetDescriptor(const XmlElement& element);

    int _id = 0;  // of the PlatformingDescriptor
    float _prob = 0;

protected:
    void Fields(BinaryHelper& packed) override;
};

// One stage of a block: the challenges of which it gets one, and where that finds its groups among the templates of the
// block. The categories of a challenge count from the ids given here.
class PlatformingSettingsDescriptor final : public DescriptorBase {
public:
    PlatformingSettingsDescriptor() = default;
    explicit PlatformingSettingsDescriptor(const XmlElement& element);

    int PickRandomSetId() const;  // 0: no challenge
    int GetPropCategoryId(const PlatformingDescriptor& record) const;
    int GetUnitCategoryId(const PlatformingDescriptor& record) const;
    int GetTreasureCategoryId(const PlatformingDescriptor& record) const;
    int GetGimmickCategoryId(const PlatformingDescriptor& record) const;

    int _propInitId = 0, _unitInitId = 0, _treasureInitId = 0, _gimmickInitId = 0;
    int _waitTurn = 0;  // from the end of its challenge to the next stage of the block
    int _score = 0;     // for clearing it
    std::vector<PlatformingSetDescriptor> _sets;

protected:
    void Fields(BinaryHelper& packed) override;
};

// A road, an end of a road or a room of a floor.
class DungeonFloorBlockDescriptor final : public DescriptorBase {
public:
    DungeonFloorBlockDescriptor() = default;
    explicit DungeonFloorBlockDescriptor(const XmlElement& element);

    int GetPlatformingCount() const { return static_cast<int>(_platformingList.size()); }
    const PlatformingSettingsDescriptor* GetPlatforming(int index) const;  // none beyond the last

    int _id = 0;  // quests know a room by it
    int _blockId = 0;
    std::vector<float> _probs;  // the chance of each copy of this block
    bool _isBoss = false;
    std::vector<int> _doorCategory;                                             // the keys that open its doors
    ItemDescriptor::ItemRarity _doorType = ItemDescriptor::ItemRarity::COMMON;  // what its doors look like
    int _bossInfoId = 0;
    int _prevRoomId = 0;
    std::vector<PlatformingSettingsDescriptor> _platformingList;  // its stages, one after another

protected:
    void Fields(BinaryHelper& packed) override;
};
