/*
 * Keeps the game's tables in one plain struct inside TableManager, a member for each table or
 * group of like ones. It has no methods, so filling it and looking things up is left to the code
 * that sees it. The shape of a member tells how its records are found: by number through ById, by
 * a name or an enum value through another OrderedMap, by two ids where one map holds another, by
 * position in a vector, or directly where a single record stands. Records name each other by plain
 * ids, so the types don't check that the record referred to exists.
 */
#pragma once

#include "data/battle/AIDescriptor.h"
#include "data/battle/AbnormalityDescriptor.h"
#include "data/battle/ConstValueDescriptor.h"
#include "data/battle/EffectDescriptor.h"
#include "data/battle/GimmickDescriptor.h"
#include "data/battle/GimmickPatternDescriptor.h"
#include "data/battle/LevelDescriptor.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/battle/ParameterDescriptor.h"
#include "data/battle/PassiveDescriptor.h"
#include "data/battle/PcSkillLevelDescriptor.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/battle/SkillAreaDescriptor.h"
#include "data/battle/SkillDescriptor.h"
#include "data/battle/SkillInfoDescriptor.h"
#include "data/battle/SoundDescriptor.h"
#include "data/economy/BlackMarketDescriptor.h"
#include "data/economy/CashShopTabDescriptor.h"
#include "data/economy/ConsumableItemDescriptor.h"
#include "data/economy/CraftDescriptor.h"
#include "data/economy/DecomposeDescriptor.h"
#include "data/economy/EquipEnhanceDescriptor.h"
#include "data/economy/EquipOptionDescriptor.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/EventQuestTriggerDescriptor.h"
#include "data/economy/GuideDescriptor.h"
#include "data/economy/InitDescriptor.h"
#include "data/economy/MonsterPageDescriptor.h"
#include "data/economy/PresetDescriptor.h"
#include "data/economy/QuestBoardDescriptor.h"
#include "data/economy/QuestDescriptor.h"
#include "data/economy/RankingRewardDescriptor.h"
#include "data/economy/RewardDescriptor.h"
#include "data/economy/RewardGoldDescriptor.h"
#include "data/economy/RewardPocketDescriptor.h"
#include "data/economy/ShopLevelDescriptor.h"
#include "data/economy/SpinelItemDescriptor.h"
#include "data/economy/TestSetDescriptor.h"
#include "data/economy/TutorialDescriptor.h"
#include "data/economy/UsableItemDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/BlockDescriptor.h"
#include "data/world/BlockTemplateDescriptor.h"
#include "data/world/EventSceneDescriptor.h"
#include "data/world/NpcDescriptor.h"
#include "data/world/PlatformingDescriptor.h"
#include "data/world/PortalDescriptor.h"
#include "data/world/WorldDescriptor.h"

// What the store holds. Only the store's own .cpp files see it: a change of one record rebuilds no more than these.
struct TableManager::Tables {
    // Just a shorthand for the usual key. It is an OrderedMap, not a sorted map, so a walk over it
    // must not count on ascending ids.
    template <class Record>
    using ById = OrderedMap<int, Record>;

    InitDescriptor _initData;
    // ActorDescriptor has no header of its own name among the includes. It comes in through one of
    // the others, so an include that looks unneeded may still be holding up a member.
    ById<ActorDescriptor> _propData;
    ById<PlayerDescriptor> _pcData;
    OrderedMap<std::string, NpcDescriptor> _npcData;
    // Two steps: the outer id gives a map of its own, and the inner id finds the record in that.
    ById<ById<ShopLevelDescriptor>> _shopLevelData;
    ById<BlackMarketDescriptor> _blackMarketData;
    ById<MonsterDescriptor> _monsterData;
    // Plain numbers by id, with no record type around them.
    ById<int> _expSets, _advExpSets;
    LevelDescriptor::Sets _levelSets;
    ById<SkillDescriptor> _skills;
    ById<SkillInfoDescriptor> _skillInfos;
    ById<PcSkillLevelInfo> _pcSkillLvSets;
    // The presets that stand in the same table as the blocks aren't kept here:
    // BlockDescriptor::Parse puts them into a holder of its own, and PresetDict gives them out.
    ById<BlockDescriptor> _blocks;
    // The outer id is that of the dungeon, the inner one that of the block, as
    // BlockTemplateDescriptor::Parse returns one such inner map for a whole document.
    ById<ById<BlockTemplateDescriptor>> _blockTemplates;
    ConstValueDescriptor _constValue;
    OrderedMap<ActorParameterType, ParameterDescriptor> _parameters;
    ById<AbnormalityDescriptor> _abnormalities;
    ById<EquippableItemDescriptor> _equippableItems;
    ById<EquipOptionDescriptor> _equipOptionData;
    // One id stands for a whole list here, so a record takes an id and a position.
    ById<std::vector<EquipEnhanceDescriptor>> _equipEnhanceData;
    ById<PassiveDescriptor> _passiveData;
    ById<UsableItemDescriptor> _usableItems;
    ById<ConsumableItemDescriptor> _consumableItems;
    ById<AvatarItemDescriptor> _avatarItems;
    ById<SpinelItemDescriptor> _spinelItems;
    ById<CraftDescriptor> _craftItems;
    ById<RewardDescriptor> _rewardData;
    ById<RewardPocketDescriptor> _rewardPocketData;
    ById<RewardGoldDescriptor> _rewardGoldData;
    WorldDescriptor _world;
    std::vector<GuideDescriptor> _guides;
    ById<std::vector<SkillAreaDescriptor>> _skillAreaData;
    SkillDescriptor::Sets _skillSetData;
    ById<AIDescriptor> _aiDict;
    // The sets of a PlatformingSettingsDescriptor point here by their ids; 0 there means no
    // challenge.
    ById<PlatformingDescriptor> _platformingData;
    ById<GimmickDescriptor> _gimmickData;
    // A list without a key: finding a page by anything but its position takes a search.
    std::vector<MonsterPageDescriptor> _monsterPages;
    ById<GimmickPatternDescriptor> _gimmickPatternData;
    ById<EventQuestTriggerDescriptor> _triggers;
    ById<EventSceneDescriptor> _eventScenes;
    ById<QuestDescriptor> _quests;
    ById<QuestBoardDescriptor> _questBoardData;
    ById<EffectDescriptor> _effects;
    ById<SoundDescriptor> _sounds;
    ById<DecomposeDescriptor> _decomposeData;
    ById<TutorialDescriptor> _tutorialData;
    ById<PortalDescriptor> _portalData;
    OrderedMap<std::string, PresetDescriptor> _presetData;
    ById<TestSetDescriptor> _testSetData;
    OrderedMap<CashShopTabDescriptor::TabType, CashShopTabDescriptor> _cashShopTabs;
    std::vector<RankingRewardDescriptor> _rankingRewards, _arenaRankingRewards;
    std::vector<std::string> _wordFilters;
};
