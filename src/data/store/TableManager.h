#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/OrderedMap.h"
#include "core/Singleton.h"
#include "data/store/TableManagerBase.h"
#include "engine/base/Handler.h"
#include "engine/base/Math.h"

class ActorDescriptor;
class AIDescriptor;
class AbnormalityDescriptor;
class AvatarItemDescriptor;
class BlackMarketDescriptor;
class BlockDescriptor;
class BlockTemplateDescriptor;
class CashShopTabDescriptor;
class ConstValueDescriptor;
class ConsumableItemDescriptor;
class CraftDescriptor;
class DecomposeDescriptor;
class EffectDescriptor;
class EquipEnhanceDescriptor;
class EquipOptionDescriptor;
class EquippableItemDescriptor;
class EventQuestTriggerDescriptor;
class EventSceneDescriptor;
class GimmickDescriptor;
class GimmickPatternDescriptor;
class GuideDescriptor;
class InitDescriptor;
class ItemDescriptor;
class LevelDescriptor;
class MonsterDescriptor;
class MonsterPageDescriptor;
class NpcDescriptor;
class ParameterDescriptor;
class PassiveDescriptor;
class PcSkillLevelInfo;
class PlatformingDescriptor;
class PlayerDescriptor;
class PortalDescriptor;
class QuestBoardDescriptor;
class QuestBoardInfoDescriptor;
class QuestDescriptor;
class RankingRewardDescriptor;
class RewardDescriptor;
class RewardGoldDescriptor;
class RewardPocketDescriptor;
class ShopLevelDescriptor;
class SkillAreaDescriptor;
class SkillDescriptor;
class SkillInfoDescriptor;
class SoundDescriptor;
class SpinelItemDescriptor;
class TestSetDescriptor;
class TutorialDescriptor;
class UsableItemDescriptor;
class WorldDescriptor;
enum class ActorParameterType : int;

// The game's content: every record of the 54 tables, by id. Filled once at the start (TableLoader), read by everybody
// from then on. Records stay where they are for the whole run, so a pointer to one may be kept.
//
// A look-up gives none for what isn't there, and so does every look-up into a table that wasn't loaded. Whole tables
// are walked in the order in which they were authored.
class TableManager final : public TableManagerBase, public Singleton<TableManager> {
public:
    static constexpr std::string_view TABLE_PATH = "Table/Export/";

    TableManager();
    ~TableManager() override;

    // The 54 tables, in the order in which they must be loaded.
    static std::vector<std::string_view> TableNames();
    // A damaged table changes nothing in the store: whoever is set as `failed` learns why, to show it and quit. Without
    // one the game just quits. The reason is logged either way.
    bool LoadTable(std::string_view tableName, const engine::TextAsset& textAsset) override;
    engine::Handler<void(const std::string& message)> failed;

    // Compares a few records with what they were when the tables were made. False at the first that differs: the name
    // is that of its table.
    bool CheckDataValidation(std::string& dataName) const;
    // What it compares with. The packer makes it from the finished tables, and keeps it beside them under this name.
    std::string MakeValidationData() const;
    static constexpr std::string_view VALIDATION_DATA = "dataValidation";

    // Items
    template <class ItemType>  // ItemDescriptor::ItemType
    const ItemDescriptor* FindItem(ItemType type, int id) const {
        return FindItemOfType(static_cast<int>(type), id);
    }
    const EquippableItemDescriptor* FindEquippableItem(int id) const;
    const UsableItemDescriptor* FindUsableItem(int id) const;
    std::vector<int> FindUsableItem(const std::vector<int>& keyCategories) const;  // the ids of all that fit one
    const AvatarItemDescriptor* FindAvatarItem(int id) const;
    const SpinelItemDescriptor* FindSpinelItem(int id) const;
    const ConsumableItemDescriptor* FindConsumableItem(int id) const;
    const EquipOptionDescriptor* FindEquipOption(int optionId) const;
    const std::vector<EquipEnhanceDescriptor>* FindEquipEnhanceData(int id) const;
    const CraftDescriptor* FindCraftData(int id) const;
    const DecomposeDescriptor* FindDecomposeData(int id) const;
    const RewardDescriptor* FindRewardData(int rewardId) const;
    // Rolls an option group. What it adds, if anything, is of a kind that isn't among the passives yet.
    void GetRandomEquipOptions(int optionPassiveId, std::vector<const PassiveDescriptor*>& passives) const;

    // Actors and battle
    const ActorDescriptor* FindUnit(int id) const;  // a monster, else a hero
    const ActorDescriptor* FindProp(int id) const;
    const LevelDescriptor* FindLevel(int setId, int level) const;        // the nearest when the set lacks that level
    const SkillDescriptor* FindSkill(int skillId, int setId = 0) const;  // of a monster's skill set, or of all skills
    const std::vector<SkillDescriptor>* FindSkillSet(int setId) const;
    int FindPcSkillLevel(const SkillDescriptor& skill) const;
    const PassiveDescriptor* FindPassiveData(int id) const;
    const AbnormalityDescriptor* FindAbnormality(int id) const;
    const ParameterDescriptor* FindParameter(ActorParameterType type) const;
    const AIDescriptor* FindAI(int id) const;
    const GimmickDescriptor* FindGimmickData(int id) const;
    const GimmickPatternDescriptor* FindGimmickPatternData(int id) const;

    // Places
    const BlockDescriptor* FindBlock(int id) const;
    const PlatformingDescriptor* FindPlatformingData(int setId) const;
    // The templates of one dungeon come into the store when they are first needed. The map editor changes them there.
    bool LoadBlockTemplateXml(int dungeonId, bool expand);
    bool SaveBlockTemplateXml(int dungeonId, const std::string& path);
    BlockTemplateDescriptor* GetBlockTemplate(int dungeonId, int blockId);  // made when it is new; none for block 0
    const BlockTemplateDescriptor* FindBlockTemplate(int dungeonId, int blockId);  // makes none
    int FindUsablePropTemplateId(int dungeonId, int blockId);  // the first free one up to 999, else 0
    int FindUsableUnitTemplateId(int dungeonId, int blockId);
    int FindUsableTreasureTemplateId(int dungeonId, int blockId);
    int FindUsableGimmickTemplateId(int dungeonId, int blockId);
    static vec2 RotateBlockTemplateEntity(int rot, float x, float y, float w, float h);

    // Quests, shops, scenes
    const QuestDescriptor* FindQuest(int id) const;
    const QuestBoardInfoDescriptor* FindQuestBoardInfo(int boardId, int level) const;
    const BlackMarketDescriptor* FindBlackMarket(int blackMarketId) const;
    std::vector<int> PickupBlackMarketItems(int blackMarketId) const;  // one index for each slot
    const TutorialDescriptor* FindTutorialData(int id) const;
    const GuideDescriptor* FindGuide(int dungeonId, int levelId, int floorId, int roomId, int classType) const;
    // Brings an event's scene into EventScenes(). False when there is none that can be played.
    bool LoadEventSceneXml(int eventSceneId);

    // Looks and sounds
    const EffectDescriptor* FindEffect(int id) const;
    const SoundDescriptor* FindSound(int id) const;
    std::string GetPresetName(const std::string& name,
                              int preset) const;  // the name itself when the preset has no other

    // Others
    const TestSetDescriptor* FindTestSetData(int id) const;
    bool CheckWordFilter(std::string_view text) const;  // whether players may write this,
    bool MayBeCalled(std::string_view name) const;      // and be called so
    void Import() {}  // the developers' console offers both; with packed tables there is nothing to do
    void Export() {}

    // Whole tables
    const InitDescriptor& InitData() const;
    const ConstValueDescriptor& ConstValue() const;
    const WorldDescriptor& World() const;
    const OrderedMap<int, ActorDescriptor>& Props() const;
    const OrderedMap<int, PlayerDescriptor>& PcData() const;
    const OrderedMap<int, MonsterDescriptor>& MonsterData() const;
    const OrderedMap<std::string, NpcDescriptor>& NpcData() const;
    const OrderedMap<int, OrderedMap<int, ShopLevelDescriptor>>& ShopLevelData() const;  // by shop, then level
    const OrderedMap<int, int>& ExpSets() const;                                         // hero level → experience
    const OrderedMap<int, int>& AdvExpSets() const;                                 // adventure level → experience
    const OrderedMap<int, OrderedMap<int, LevelDescriptor>>& LevelSetDict() const;  // by set, then level
    const OrderedMap<int, SkillInfoDescriptor>& SkillInfoDict() const;
    const OrderedMap<int, PcSkillLevelInfo>& PcSkillLvSetDict() const;
    const OrderedMap<int, std::vector<SkillAreaDescriptor>>& SkillAreaData() const;
    const OrderedMap<int, BlockDescriptor>& Blocks() const;
    const OrderedMap<int, EquippableItemDescriptor>& EquippableItemDict() const;
    const OrderedMap<int, CraftDescriptor>& CraftData() const;
    const OrderedMap<int, RewardPocketDescriptor>& RewardPocketData() const;
    const OrderedMap<int, RewardGoldDescriptor>& RewardGoldData() const;
    const OrderedMap<int, GimmickDescriptor>& GimmickData() const;
    const std::vector<MonsterPageDescriptor>& MonsterPages() const;
    const OrderedMap<int, EventQuestTriggerDescriptor>& Triggers() const;
    const OrderedMap<int, EventSceneDescriptor>& EventScenes() const;
    const OrderedMap<int, QuestDescriptor>& Quests() const;
    const OrderedMap<int, PortalDescriptor>& PortalDataDict() const;
    const std::vector<RankingRewardDescriptor>& RankingRewards() const;
    const std::vector<RankingRewardDescriptor>& ArenaRankingRewards() const;
    template <class Tab = CashShopTabDescriptor>  // by CashShopTabDescriptor::TabType
    const OrderedMap<typename Tab::TabType, Tab>& CashShopTabs() const;

private:
    struct Tables;
    struct Loading;
    struct Validation;

    void Fail(const std::string& message);
    const ItemDescriptor* FindItemOfType(int type, int id) const;
    OrderedMap<int, OrderedMap<int, BlockTemplateDescriptor>>& BlockTemplates();  // by dungeon, then block

    std::unique_ptr<Tables> _tables;
};
