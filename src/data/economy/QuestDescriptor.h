#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "data/Kinds.h"
#include "data/economy/ItemDescriptor.h"
#include "data/economy/ItemSlotDescriptor.h"

ENUM(QuestType, int, NONE = 0, MAIN, SUB, DAILY, TREASURE, DESTROYBASE, SAVEMAN, STONE)
ENUM(QuestMethod, int, AND = 0, OR)
ENUM(QuestConditionType, int, NONE = 0, ENTER_WORLD, ENTER_TOWN, ENTER_DUNGEON, ACTIVE_GIMMICK, CLEAR_ROOM,
     KILL_MONSTER, GET_ITEM, GET_SKILL, DELIVER_ITEM)

// What must happen, how often, and where.
class QuestConditionDescriptor final : public DescriptorBase {
public:
    QuestConditionDescriptor() = default;
    explicit QuestConditionDescriptor(const XmlElement& element);

    QuestConditionType _type = QuestConditionType::NONE;
    int _count = 1;
    int _townId = 0, _shopId = 0, _dungeonId = 0, _levelId = 0, _floorId = 0, _roomId = 0;
    int _gimmickCategoryId = 0;
    int _monsterId = 0;
    ItemDescriptor::ItemType _itemType = ItemDescriptor::ItemType::UNKNOWN;
    int _itemId = 0;
    int _skillSetId = 0;
    int _sceneId = 0;  // an event scene

protected:
    void Fields(BinaryHelper& packed) override;
};

class QuestRewardDescriptor final : public DescriptorBase {
public:
    QuestRewardDescriptor() = default;
    explicit QuestRewardDescriptor(const XmlElement& element);

    int _gold = 0, _exp = 0, _crystal = 0;
    std::vector<ItemSlotDescriptor> _items;

protected:
    void Fields(BinaryHelper& packed) override;
};

class QuestDescriptor;

// One thing to do for a quest. All objectives of the same step are open together.
class QuestObjectiveDescriptor final : public DescriptorBase {
public:
    QuestObjectiveDescriptor() = default;
    explicit QuestObjectiveDescriptor(const XmlElement& element);

    const QuestDescriptor* QuestDesc() const;
    std::string LocalizedName() const;

    int _questId = 0;
    int _id = 0;  // within the quest
    std::string _name;
    int _desNo = 0;
    int _step = 0;
    int _sceneId = 0;  // an event scene
    std::vector<int> _prevObjectives;
    QuestMethod _prevMethod = QuestMethod::AND;
    ActorClass _pcClass = ActorClass::ALL;
    std::unique_ptr<QuestRewardDescriptor> _reward;  // each of these may be none
    std::unique_ptr<QuestConditionDescriptor> _condition, _optionalCondition;

protected:
    void Fields(BinaryHelper& packed) override;
};

class QuestDescriptor final : public DescriptorBase {
public:
    using DescriptorBase::Load;
    static OrderedMap<int, QuestDescriptor> Load(std::string_view bytes);
    QuestDescriptor() = default;
    explicit QuestDescriptor(const XmlElement& element);

    std::string LocalizedName() const;

    int _id = 0;
    std::string _name;  // for authors; players see the localized one
    QuestType _type = QuestType::NONE;
    int _level = 0;
    ItemDescriptor::ItemRarity _rarity = ItemDescriptor::ItemRarity::COMMON;
    int _category = 0;  // the quest board never shows two of one category
    std::vector<int> _prevQuests;
    QuestMethod _prevMethod = QuestMethod::AND;
    bool _repeat = false;
    ActorClass _class = ActorClass::ALL;
    int _spotEnable = 0;  // a place on the world map that this quest opens
    bool _clearSpotDisable = false;
    std::vector<QuestObjectiveDescriptor> _objectives;

protected:
    void Fields(BinaryHelper& packed) override;

private:
    void OwnObjectives();
};
