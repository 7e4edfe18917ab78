#include "data/store/TableManager.h"

// The records' classes are on their way. Until they are here, the store is empty.

namespace {

// An empty table looks alike whatever its records are.
template <class Table>
const Table& None() {
    static const OrderedMap<int, int> none;
    return reinterpret_cast<const Table&>(none);
}

template <class List>
const List& NoList() {
    static const std::vector<int> none;
    return reinterpret_cast<const List&>(none);
}

}  // namespace

struct TableManager::Tables {};

TableManager::TableManager() = default;
TableManager::~TableManager() = default;

bool TableManager::LoadTable(std::string_view, const engine::TextAsset&) { return false; }
bool TableManager::CheckDataValidation(std::string&) const { return false; }
const EquippableItemDescriptor* TableManager::FindEquippableItem(int) const { return {}; }
const UsableItemDescriptor* TableManager::FindUsableItem(int) const { return {}; }
std::vector<int> TableManager::FindUsableItem(const std::vector<int>&) const { return {}; }
const AvatarItemDescriptor* TableManager::FindAvatarItem(int) const { return {}; }
const SpinelItemDescriptor* TableManager::FindSpinelItem(int) const { return {}; }
const ConsumableItemDescriptor* TableManager::FindConsumableItem(int) const { return {}; }
const EquipOptionDescriptor* TableManager::FindEquipOption(int) const { return {}; }
const std::vector<EquipEnhanceDescriptor>* TableManager::FindEquipEnhanceData(int) const { return {}; }
const CraftDescriptor* TableManager::FindCraftData(int) const { return {}; }
const DecomposeDescriptor* TableManager::FindDecomposeData(int) const { return {}; }
const RewardDescriptor* TableManager::FindRewardData(int) const { return {}; }
void TableManager::GetRandomEquipOptions(int, std::vector<const PassiveDescriptor*>&) const {}
const ActorDescriptor* TableManager::FindUnit(int) const { return {}; }
const ActorDescriptor* TableManager::FindProp(int) const { return {}; }
const LevelDescriptor* TableManager::FindLevel(int, int) const { return {}; }
const SkillDescriptor* TableManager::FindSkill(int, int) const { return {}; }
const std::vector<SkillDescriptor>* TableManager::FindSkillSet(int) const { return {}; }
int TableManager::FindPcSkillLevel(const SkillDescriptor&) const { return {}; }
const PassiveDescriptor* TableManager::FindPassiveData(int) const { return {}; }
const AbnormalityDescriptor* TableManager::FindAbnormality(int) const { return {}; }
const ParameterDescriptor* TableManager::FindParameter(ActorParameterType) const { return {}; }
const AIDescriptor* TableManager::FindAI(int) const { return {}; }
const GimmickDescriptor* TableManager::FindGimmickData(int) const { return {}; }
const GimmickPatternDescriptor* TableManager::FindGimmickPatternData(int) const { return {}; }
const BlockDescriptor* TableManager::FindBlock(int) const { return {}; }
const PlatformingDescriptor* TableManager::FindPlatformingData(int) const { return {}; }
const QuestDescriptor* TableManager::FindQuest(int) const { return {}; }
const QuestBoardInfoDescriptor* TableManager::FindQuestBoardInfo(int, int) const { return {}; }
const BlackMarketDescriptor* TableManager::FindBlackMarket(int) const { return {}; }
std::vector<int> TableManager::PickupBlackMarketItems(int) const { return {}; }
const TutorialDescriptor* TableManager::FindTutorialData(int) const { return {}; }
const GuideDescriptor* TableManager::FindGuide(int, int, int, int, int) const { return {}; }
bool TableManager::LoadEventSceneXml(int) { return false; }
const EffectDescriptor* TableManager::FindEffect(int) const { return {}; }
const SoundDescriptor* TableManager::FindSound(int) const { return {}; }
std::string TableManager::GetPresetName(const std::string& name, int) const { return name; }
const TestSetDescriptor* TableManager::FindTestSetData(int) const { return {}; }
bool TableManager::CheckWordFilter(std::string_view) const { return true; }
const InitDescriptor& TableManager::InitData() const { throw DataError("no table is loaded"); }
const ConstValueDescriptor& TableManager::ConstValue() const { throw DataError("no table is loaded"); }
const WorldDescriptor& TableManager::World() const { throw DataError("no table is loaded"); }
const OrderedMap<int, ActorDescriptor>& TableManager::Props() const { return None<OrderedMap<int, ActorDescriptor>>(); }
const OrderedMap<int, PlayerDescriptor>& TableManager::PcData() const {
    return None<OrderedMap<int, PlayerDescriptor>>();
}
const OrderedMap<int, MonsterDescriptor>& TableManager::MonsterData() const {
    return None<OrderedMap<int, MonsterDescriptor>>();
}
const OrderedMap<std::string, NpcDescriptor>& TableManager::NpcData() const {
    return None<OrderedMap<std::string, NpcDescriptor>>();
}
const OrderedMap<int, OrderedMap<int, ShopLevelDescriptor>>& TableManager::ShopLevelData() const {
    return None<OrderedMap<int, OrderedMap<int, ShopLevelDescriptor>>>();
}
const OrderedMap<int, int>& TableManager::ExpSets() const { return None<OrderedMap<int, int>>(); }
const OrderedMap<int, int>& TableManager::AdvExpSets() const { return None<OrderedMap<int, int>>(); }
const OrderedMap<int, OrderedMap<int, LevelDescriptor>>& TableManager::LevelSetDict() const {
    return None<OrderedMap<int, OrderedMap<int, LevelDescriptor>>>();
}
const OrderedMap<int, SkillInfoDescriptor>& TableManager::SkillInfoDict() const {
    return None<OrderedMap<int, SkillInfoDescriptor>>();
}
const OrderedMap<int, PcSkillLevelInfo>& TableManager::PcSkillLvSetDict() const {
    return None<OrderedMap<int, PcSkillLevelInfo>>();
}
const OrderedMap<int, std::vector<SkillAreaDescriptor>>& TableManager::SkillAreaData() const {
    return None<OrderedMap<int, std::vector<SkillAreaDescriptor>>>();
}
const OrderedMap<int, BlockDescriptor>& TableManager::Blocks() const {
    return None<OrderedMap<int, BlockDescriptor>>();
}
const OrderedMap<int, EquippableItemDescriptor>& TableManager::EquippableItemDict() const {
    return None<OrderedMap<int, EquippableItemDescriptor>>();
}
const OrderedMap<int, RewardPocketDescriptor>& TableManager::RewardPocketData() const {
    return None<OrderedMap<int, RewardPocketDescriptor>>();
}
const OrderedMap<int, RewardGoldDescriptor>& TableManager::RewardGoldData() const {
    return None<OrderedMap<int, RewardGoldDescriptor>>();
}
const OrderedMap<int, GimmickDescriptor>& TableManager::GimmickData() const {
    return None<OrderedMap<int, GimmickDescriptor>>();
}
const std::vector<MonsterPageDescriptor>& TableManager::MonsterPages() const {
    return NoList<std::vector<MonsterPageDescriptor>>();
}
const OrderedMap<int, EventQuestTriggerDescriptor>& TableManager::Triggers() const {
    return None<OrderedMap<int, EventQuestTriggerDescriptor>>();
}
const OrderedMap<int, EventSceneDescriptor>& TableManager::EventScenes() const {
    return None<OrderedMap<int, EventSceneDescriptor>>();
}
const OrderedMap<int, QuestDescriptor>& TableManager::Quests() const {
    return None<OrderedMap<int, QuestDescriptor>>();
}
const OrderedMap<int, PortalDescriptor>& TableManager::PortalDataDict() const {
    return None<OrderedMap<int, PortalDescriptor>>();
}
const std::vector<RankingRewardDescriptor>& TableManager::RankingRewards() const {
    return NoList<std::vector<RankingRewardDescriptor>>();
}
const std::vector<RankingRewardDescriptor>& TableManager::ArenaRankingRewards() const {
    return NoList<std::vector<RankingRewardDescriptor>>();
}
const ItemDescriptor* TableManager::FindItemOfType(int, int) const { return {}; }
OrderedMap<int, OrderedMap<int, BlockTemplateDescriptor>>& TableManager::BlockTemplates() {
    return const_cast<OrderedMap<int, OrderedMap<int, BlockTemplateDescriptor>>&>(
        None<OrderedMap<int, OrderedMap<int, BlockTemplateDescriptor>>>());
}
