/*
 * Answers look-ups in the game's tables, which all live in one Tables object owned by the manager.
 * Many methods pass an id to a table's Find and hand on its pointer, null included. Others choose
 * between tables, complete a record on demand, roll for a result, or fall back on a nearest or
 * default value. The getters towards the end give out whole tables by reference, so callers see
 * the store itself and not a copy.
 */
#include "core/Well512.h"
#include "data/store/Tables.h"
#include "engine/base/Log.h"
#include "engine/base/Utf.h"

namespace {

// Some records are read in full when somebody first asks for them.
template <class Record>
Record* Complete(Record* record) {
    // This runs at every look-up, so LazyParse must bear being called again on a complete record.
    // Const methods can use it because the constness of _tables doesn't extend to the Tables it
    // points to.
    if (record) record->LazyParse();
    return record;
}

}  // namespace

TableManager::TableManager() : _tables(std::make_unique<Tables>()) {}
// Defaulted here and not in the header, where Tables is only declared: unique_ptr needs the full
// type to delete it.
TableManager::~TableManager() = default;

// The type comes as an int because the header only declares ItemDescriptor and can't name its
// nested enum; FindItem does the cast.
const ItemDescriptor* TableManager::FindItemOfType(int type, int id) const {
    switch (static_cast<ItemDescriptor::ItemType>(type)) {
        using enum ItemDescriptor::ItemType;
        case EQUIPPABLE:
            return FindEquippableItem(id);
        // These five types share one table, so their ids must not collide.
        case USE:
        case SKILL:
        case KEY:
        case RECIPE:
        case QUEST:
            return FindUsableItem(id);
        case SPINEL:
            return FindSpinelItem(id);
        case AVATAR:
            return FindAvatarItem(id);
        // Every type not named above ends here, even a number that is no ItemType, and is looked
        // up among the consumables.
        default:
            return FindConsumableItem(id);
    }
}

const EquippableItemDescriptor* TableManager::FindEquippableItem(int id) const {
    return _tables->_equippableItems.Find(id);
}
const UsableItemDescriptor* TableManager::FindUsableItem(int id) const { return _tables->_usableItems.Find(id); }
const AvatarItemDescriptor* TableManager::FindAvatarItem(int id) const {
    return Complete(_tables->_avatarItems.Find(id));
}
const SpinelItemDescriptor* TableManager::FindSpinelItem(int id) const { return _tables->_spinelItems.Find(id); }
const ConsumableItemDescriptor* TableManager::FindConsumableItem(int id) const {
    return _tables->_consumableItems.Find(id);
}
const std::vector<EquipEnhanceDescriptor>* TableManager::FindEquipEnhanceData(int id) const {
    return _tables->_equipEnhanceData.Find(id);
}
const CraftDescriptor* TableManager::FindCraftData(int id) const { return _tables->_craftItems.Find(id); }
const DecomposeDescriptor* TableManager::FindDecomposeData(int id) const { return _tables->_decomposeData.Find(id); }
const RewardDescriptor* TableManager::FindRewardData(int rewardId) const { return _tables->_rewardData.Find(rewardId); }

// Walks the whole table, so the ids come in table order and each item adds its id once at most.
// Without categories the result is empty.
std::vector<int> TableManager::FindUsableItem(const std::vector<int>& keyCategories) const {
    std::vector<int> ids;
    for (const auto& [id, item] : _tables->_usableItems)
        if (std::find(keyCategories.begin(), keyCategories.end(), item._keyCategory) != keyCategories.end())
            ids.push_back(id);
    return ids;
}

const EquipOptionDescriptor* TableManager::FindEquipOption(int optionId) const {
    const EquipOptionDescriptor* option = _tables->_equipOptionData.Find(optionId);
    // A missing option is logged here as an error, but the caller still gets null and has to check
    // for it.
    if (!option) engine::log::Error("optionDataDesc is null! optionId=" + std::to_string(optionId));
    return option;
}

// Adds one passive at most. The vector is input as well as output: what it already holds decides
// which kinds are still open, so several groups can be rolled into the same vector one after
// another.
void TableManager::GetRandomEquipOptions(int optionPassiveId, std::vector<const PassiveDescriptor*>& passives) const {
    const EquipOptionDescriptor* option = _tables->_equipOptionData.Find(optionPassiveId);
    if (!option) {
        engine::log::Error("optionDesc is null! optionPassiveId=" + std::to_string(optionPassiveId));
        return;
    }
    // The roll must not exceed _prob: with 0.25, a roll of 0.2 goes on and one of 0.6 adds
    // nothing.
    if (Well512::Next01() > option->_prob) return;

    std::vector<const PassiveDescriptor*> candidates;
    for (const int id : option->_passiveIds) {
        // An id of 0 is logged but still looked up; it joins the candidates only if there is a
        // passive under 0.
        if (id == 0) engine::log::Error("newPassiveId is 0");
        const PassiveDescriptor* passive = FindPassiveData(id);
        // This reads passive without a check, so it may run only behind the null test in the next
        // condition.
        const auto sameKind = [&](const PassiveDescriptor* known) { return known->_kind == passive->_kind; };
        // Candidates are compared with the passives, not with each other. If kind 1 is taken,
        // candidates of kinds 1, 3 and 3 leave both of kind 3, and picking a single one keeps the
        // kinds distinct.
        if (passive && std::none_of(passives.begin(), passives.end(), sameKind)) candidates.push_back(passive);
    }
    // When every kind is taken there is nothing to pick from, and the passives stay as they were.
    if (!candidates.empty()) passives.push_back(Well512::Pick(candidates));
}

// Monsters go first: an id that stands in both tables gives the monster.
const ActorDescriptor* TableManager::FindUnit(int id) const {
    if (const ActorDescriptor* monster = _tables->_monsterData.Find(id)) return monster;
    return _tables->_pcData.Find(id);
}
const ActorDescriptor* TableManager::FindProp(int id) const { return _tables->_propData.Find(id); }

const LevelDescriptor* TableManager::FindLevel(int setId, int level) const {
    const auto* set = _tables->_levelSets.Find(setId);
    if (!set) return nullptr;
    if (const LevelDescriptor* row = set->Find(level)) return row;

    // The difference is taken in 64 bits, since two ints far apart, such as the smallest and a
    // positive one, would overflow in 32.
    const auto distance = [level](const auto& entry) { return std::abs(std::int64_t{entry.first} - level); };
    // With levels 10 and 20, asking for 14 gives distances 4 and 6, hence level 10. At 15 both are
    // 5 away, and min_element keeps whichever comes first in the set.
    const auto nearest = std::min_element(set->begin(), set->end(),
                                          [&](const auto& a, const auto& b) { return distance(a) < distance(b); });
    // Only an empty set has no nearest level; the end must not be dereferenced.
    return nearest == set->end() ? nullptr : &nearest->second;
}

// Set 0 means the table of all skills. Any other set is searched alone, without falling back on
// that table, so a skill known there can still give null.
const SkillDescriptor* TableManager::FindSkill(int skillId, int setId) const {
    if (setId == 0) return _tables->_skills.Find(skillId);
    const std::vector<SkillDescriptor>* set = FindSkillSet(setId);
    if (!set) return nullptr;
    for (const SkillDescriptor& skill : *set)
        if (skill._id == skillId) return &skill;
    return nullptr;
}
const std::vector<SkillDescriptor>* TableManager::FindSkillSet(int setId) const {
    return _tables->_skillSetData.Find(setId);
}

// The skill's own _setId chooses the level set, and the first row with its id decides. Level 1 is
// the answer both when the set is unknown and when it has no such row.
int TableManager::FindPcSkillLevel(const SkillDescriptor& skill) const {
    if (const PcSkillLevelInfo* set = _tables->_pcSkillLvSets.Find(skill._setId))
        for (const PcSkillLevelDescriptor& row : set->_levels)
            if (row._skillId == skill._id) return row._level;
    return 1;
}

const PassiveDescriptor* TableManager::FindPassiveData(int id) const { return _tables->_passiveData.Find(id); }
const AbnormalityDescriptor* TableManager::FindAbnormality(int id) const { return _tables->_abnormalities.Find(id); }
const ParameterDescriptor* TableManager::FindParameter(ActorParameterType type) const {
    return _tables->_parameters.Find(type);
}
const AIDescriptor* TableManager::FindAI(int id) const { return _tables->_aiDict.Find(id); }
const GimmickDescriptor* TableManager::FindGimmickData(int id) const { return _tables->_gimmickData.Find(id); }
const GimmickPatternDescriptor* TableManager::FindGimmickPatternData(int id) const {
    return _tables->_gimmickPatternData.Find(id);
}

const BlockDescriptor* TableManager::FindBlock(int id) const { return _tables->_blocks.Find(id); }
const PlatformingDescriptor* TableManager::FindPlatformingData(int setId) const {
    return _tables->_platformingData.Find(setId);
}

const QuestDescriptor* TableManager::FindQuest(int id) const { return _tables->_quests.Find(id); }
const QuestBoardInfoDescriptor* TableManager::FindQuestBoardInfo(int boardId, int level) const {
    const QuestBoardDescriptor* board = _tables->_questBoardData.Find(boardId);
    return board ? board->FindInfo(level) : nullptr;
}
const BlackMarketDescriptor* TableManager::FindBlackMarket(int blackMarketId) const {
    return _tables->_blackMarketData.Find(blackMarketId);
}
// An unknown market gives an empty list, just as if nothing had been picked.
std::vector<int> TableManager::PickupBlackMarketItems(int blackMarketId) const {
    const BlackMarketDescriptor* market = FindBlackMarket(blackMarketId);
    return market ? market->PickupItems() : std::vector<int>();
}
const TutorialDescriptor* TableManager::FindTutorialData(int id) const { return _tables->_tutorialData.Find(id); }

// The first guide that fits wins, so table order matters: a guide for ALL that stands before one
// for class 2 is returned when class 2 is asked for. The unnamed fourth argument takes no part in
// the choice.
const GuideDescriptor* TableManager::FindGuide(int dungeonId, int levelId, int floorId, int, int classType) const {
    for (const GuideDescriptor& guide : _tables->_guides) {
        const bool here = guide._dungeonId == dungeonId && guide._levelId == levelId && guide._floorId == floorId;
        // A classType of 0 accepts a guide of any class at that place.
        const bool forAll = classType == 0 || guide._classType == ActorClass::ALL;
        if (here && (forAll || static_cast<int>(guide._classType) == classType)) return &guide;
    }
    return nullptr;
}

// Effects, like avatar items, are completed when they are looked up.
const EffectDescriptor* TableManager::FindEffect(int id) const { return Complete(_tables->_effects.Find(id)); }
const SoundDescriptor* TableManager::FindSound(int id) const { return _tables->_sounds.Find(id); }

// The name leads to its presets, and the number to another name. If either step finds nothing, the
// given name comes back, so the result is usable without a check.
std::string TableManager::GetPresetName(const std::string& name, int preset) const {
    const PresetDescriptor* known = _tables->_presetData.Find(name);
    const std::string* other = known ? known->_presetDict.Find(preset) : nullptr;
    return other ? *other : name;
}

const TestSetDescriptor* TableManager::FindTestSetData(int id) const { return _tables->_testSetData.Find(id); }

// Words are matched as plain substrings, with letter case counting: a listed "ass" also refuses
// "class". An empty list refuses nothing.
bool TableManager::CheckWordFilter(std::string_view text) const {
    // The line feed at the end of the list leaves an empty word, which every text has.
    const auto isIn = [text](const std::string& word) { return !word.empty() && text.find(word) != text.npos; };
    return std::none_of(_tables->_wordFilters.begin(), _tables->_wordFilters.end(), isIn);
}

// Of ASCII, only letters and digits stand in a name.
bool TableManager::MayBeCalled(std::string_view name) const {
    // These bounds hold for what Length16 counts, not for bytes. In plain ASCII, "a" is too short
    // and "abcdefghi", with nine, too long.
    constexpr int shortest = 2, longest = 8;
    // The parameter is unsigned because isalnum is undefined for negative values, which a plain
    // char may have. Bytes from 0x80 up pass without asking it, so letters beyond ASCII are
    // allowed, while "a b" fails at the space.
    const auto fits = [](unsigned char c) { return c >= 0x80 || std::isalnum(c); };
    const int length = engine::Length16(name);
    // The cheap tests come first, so the word list is searched only for names that pass them.
    return length >= shortest && length <= longest && std::ranges::all_of(name, fits) && CheckWordFilter(name);
}

// From here on, references lead straight into _tables and are valid as long as the manager lives.
const InitDescriptor& TableManager::InitData() const { return _tables->_initData; }
const ConstValueDescriptor& TableManager::ConstValue() const { return _tables->_constValue; }
const WorldDescriptor& TableManager::World() const { return _tables->_world; }
const OrderedMap<int, ActorDescriptor>& TableManager::Props() const { return _tables->_propData; }
const OrderedMap<int, PlayerDescriptor>& TableManager::PcData() const { return _tables->_pcData; }
const OrderedMap<int, MonsterDescriptor>& TableManager::MonsterData() const { return _tables->_monsterData; }
const OrderedMap<std::string, NpcDescriptor>& TableManager::NpcData() const { return _tables->_npcData; }
// The outer key is the shop and the inner one the level, so both steps need a check for a missing
// key.
const OrderedMap<int, OrderedMap<int, ShopLevelDescriptor>>& TableManager::ShopLevelData() const {
    return _tables->_shopLevelData;
}
const OrderedMap<int, int>& TableManager::ExpSets() const { return _tables->_expSets; }
const OrderedMap<int, int>& TableManager::AdvExpSets() const { return _tables->_advExpSets; }
const OrderedMap<int, OrderedMap<int, LevelDescriptor>>& TableManager::LevelSetDict() const {
    return _tables->_levelSets;
}
const OrderedMap<int, SkillInfoDescriptor>& TableManager::SkillInfoDict() const { return _tables->_skillInfos; }
const OrderedMap<int, PcSkillLevelInfo>& TableManager::PcSkillLvSetDict() const { return _tables->_pcSkillLvSets; }
const OrderedMap<int, std::vector<SkillAreaDescriptor>>& TableManager::SkillAreaData() const {
    return _tables->_skillAreaData;
}
const OrderedMap<int, BlockDescriptor>& TableManager::Blocks() const { return _tables->_blocks; }
const OrderedMap<int, EquippableItemDescriptor>& TableManager::EquippableItemDict() const {
    return _tables->_equippableItems;
}
const OrderedMap<int, CraftDescriptor>& TableManager::CraftData() const { return _tables->_craftItems; }
const OrderedMap<int, RewardPocketDescriptor>& TableManager::RewardPocketData() const {
    return _tables->_rewardPocketData;
}
const OrderedMap<int, RewardGoldDescriptor>& TableManager::RewardGoldData() const { return _tables->_rewardGoldData; }
const OrderedMap<int, GimmickDescriptor>& TableManager::GimmickData() const { return _tables->_gimmickData; }
const std::vector<MonsterPageDescriptor>& TableManager::MonsterPages() const { return _tables->_monsterPages; }
const OrderedMap<int, EventQuestTriggerDescriptor>& TableManager::Triggers() const { return _tables->_triggers; }
const OrderedMap<int, EventSceneDescriptor>& TableManager::EventScenes() const { return _tables->_eventScenes; }
const OrderedMap<int, QuestDescriptor>& TableManager::Quests() const { return _tables->_quests; }
const OrderedMap<int, PortalDescriptor>& TableManager::PortalDataDict() const { return _tables->_portalData; }
const std::vector<RankingRewardDescriptor>& TableManager::RankingRewards() const { return _tables->_rankingRewards; }
const std::vector<RankingRewardDescriptor>& TableManager::ArenaRankingRewards() const {
    return _tables->_arenaRankingRewards;
}
// A template because the header only declares CashShopTabDescriptor: its TabType is looked up
// where a caller uses this, when the full class is known.
template <class Tab>
const OrderedMap<typename Tab::TabType, Tab>& TableManager::CashShopTabs() const {
    return _tables->_cashShopTabs;
}
// The body stands only in this file, so this instantiation is what callers link to. Another Tab
// would need a line of its own.
template const OrderedMap<CashShopTabDescriptor::TabType, CashShopTabDescriptor>& TableManager::CashShopTabs() const;

// The one table given out for writing, hence private and not const: templates are added and
// changed in place while the game runs.
OrderedMap<int, OrderedMap<int, BlockTemplateDescriptor>>& TableManager::BlockTemplates() {
    return _tables->_blockTemplates;
}
