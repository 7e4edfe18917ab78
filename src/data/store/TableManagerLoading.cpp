/*
 * Fills the store from assets by way of two lists, in which an entry ties a table's name to a
 * function that parses the bytes and puts the result into a member of Tables. TableNames gives the
 * names in load order, and LoadTable finds the entry for a name, runs it and turns whatever
 * standard exception the parser throws into a report through Fail and a result of false. Event
 * scenes stand outside the lists: they are read one by one when asked for, and a damaged one
 * doesn't reach Fail.
 */
#include <functional>
#include <span>

#include "core/DebugManager.h"
#include "core/ResourceManager.h"
#include "data/store/DescriptorBase.h"
#include "data/store/Tables.h"
#include "data/store/XmlTable.h"
#include "engine/base/Log.h"
#include "engine/files/Asset.h"
#include "engine/files/Localization.h"

// How each table gets into the store.
struct TableManager::Loading {
    // One way of loading. The function is handed the name as well, because decoding a text asset
    // depends on it; packed records are read from the bytes as they are.
    struct Table {
        std::string_view name;
        std::function<void(Tables& store, std::string_view name, const engine::TextAsset& asset)> load;
    };

    // Packed records, and texts. Each takes the place of what the table held before.
    template <class T>
    static auto Packed(T Tables::*table, T (*load)(std::string_view)) {
        // The lambda holds copies of the member pointer and the parser, so it can outlive this
        // call. The parser finishes before the assignment, so an error leaves the member with its
        // earlier content.
        return
            [=](Tables& store, std::string_view, const engine::TextAsset& asset) { store.*table = load(asset.bytes); };
    }
    template <class T>
    static auto Text(T Tables::*table, T (*parse)(std::string_view)) {
        return [=](Tables& store, std::string_view name, const engine::TextAsset& asset) {
            store.*table = parse(LoadTextAsset(name, asset));
        };
    }
    // The same for tables that are filled from several assets.
    template <class T>
    static auto MorePacked(OrderedMap<int, T> Tables::*table, OrderedMap<int, T> (*load)(std::string_view)) {
        // Unlike Packed and Text, this adds to what is there. Loading the same asset a second time
        // therefore fails on its first repeated id, unless the table was emptied in between.
        return [=](Tables& store, std::string_view, const engine::TextAsset& asset) {
            Merge(store.*table, load(asset.bytes));
        };
    }
    template <class T>
    static auto MoreText(OrderedMap<int, T> Tables::*table, OrderedMap<int, T> (*parse)(std::string_view)) {
        return [=](Tables& store, std::string_view name, const engine::TextAsset& asset) {
            Merge(store.*table, parse(LoadTextAsset(name, asset)));
        };
    }

    // All or nothing.
    template <class T>
    static void Merge(OrderedMap<int, T>& into, OrderedMap<int, T> more) {
        // All keys are compared before the first record is added. With 1 and 2 in the table and 2
        // and 3 arriving, the error names 2 and 3 isn't added either. Checking and adding in one
        // loop could leave half an asset behind.
        for (const auto& [id, record] : more)
            if (into.Has(id)) throw DataError("repeated key " + std::to_string(id));
        // The first asset needs no merging, so the whole map is moved in at once.
        if (into.empty()) return void(into = std::move(more));
        for (auto& [id, record] : more) into.Add(id, std::move(record));
    }

    // Leaves the store alone: the texts go to the current Localization, and the bytes pass through
    // Uncompress instead of LoadTextAsset.
    static void Translations(Tables&, std::string_view name, const engine::TextAsset& asset) {
        engine::Localization::Current().Merge(DescriptorBase::Uncompress(name, asset.bytes));
    }

    // Reads the rows under expSets into a map from level to exp. It has the signature of a
    // descriptor's Parse, so Text can take it for both the pcExpSetData and the pcAdvExpSetData
    // table.
    static OrderedMap<int, int> ExpSets(std::string_view text) {
        OrderedMap<int, int> sets;
        const XmlDocument document = ParseTable(text);
        const XmlElement rows = RecordXml(document->document_element()).Child("expSets", Must::Stand);
        for (const XmlElement& row : RecordXml(rows).Children()) {
            // Declared inside the loop, so that no row can inherit a number from the one before.
            int level = 0, exp = 0;
            RecordXml{row}("level", level)("exp", exp);
            sets.Add(level, exp);
        }
        return sets;
    }

    // One word in each line. An empty line is a word that every text contains.
    static std::vector<std::string> WordFilters(std::string_view text) {
        std::vector<std::string> words;
        // Lines may end in a carriage return as well. Left in, it would be part of the word, and
        // the word would no longer be found in ordinary text: "ab\r\ncd" has to give "ab" and
        // "cd".
        for (const std::string_view line : StringHelper::Split(text, "\n")) std::erase(words.emplace_back(line), '\r');
        return words;
    }

    static std::span<const Table> LoadList();
    static std::span<const Table> Sources();
};

// In the order in which they are loaded: the recipes before the shops that name them.
std::span<const TableManager::Loading::Table> TableManager::Loading::LoadList() {
    using T = Tables;
    // Built on the first call and kept until the program ends, so the span and the names in it
    // stay valid for callers. An entry compiles only if the parser returns exactly the type of the
    // member. Names must differ within this list and from those in Sources, because LoadTable
    // stops at the first match.
    static const Table tables[] = {
        {"constValue", Text(&T::_constValue, ConstValueDescriptor::Parse)},
        {"initData", Text(&T::_initData, InitDescriptor::Parse)},
        {"prop", MorePacked(&T::_propData, ActorDescriptor::Load)},
        {"pcData", Packed(&T::_pcData, PlayerDescriptor::Load)},
        {"npcData", Text(&T::_npcData, NpcDescriptor::Parse)},
        {"pcExpSetData", Text(&T::_expSets, ExpSets)},
        {"pcAdvExpSetData", Text(&T::_advExpSets, ExpSets)},
        {"parameters", Text(&T::_parameters, ParameterDescriptor::Parse)},
        {"Block", Text(&T::_blocks, BlockDescriptor::Parse)},
        {"consumableItem", Packed(&T::_consumableItems, ConsumableItemDescriptor::Load)},
        {"avatarItem", Text(&T::_avatarItems, AvatarItemDescriptor::Parse)},
        {"craftData", Packed(&T::_craftItems, CraftDescriptor::Load)},
        {"rewardGoldData", Text(&T::_rewardGoldData, RewardGoldDescriptor::Parse)},
        {"World", Packed(&T::_world, WorldDescriptor::Load)},
        {"pcSkillInfoData", Text(&T::_skillInfos, SkillInfoDescriptor::Parse)},
        {"pcSkillLvSetData", Text(&T::_pcSkillLvSets, PcSkillLevelInfo::Parse)},
        {"skillAreaData", Text(&T::_skillAreaData, SkillAreaDescriptor::Parse)},
        {"aiData", MoreText(&T::_aiDict, AIDescriptor::Parse)},
        {"gimmickData", Packed(&T::_gimmickData, GimmickDescriptor::Load)},
        {"gimmickPatternData", Text(&T::_gimmickPatternData, GimmickPatternDescriptor::Parse)},
        {"eventQuestTriggerData", Text(&T::_triggers, EventQuestTriggerDescriptor::Parse)},
        {"questData", Packed(&T::_quests, QuestDescriptor::Load)},
        {"questBoardData", Packed(&T::_questBoardData, QuestBoardDescriptor::Load)},
        {"effect", Text(&T::_effects, EffectDescriptor::Parse)},
        {"sound", Text(&T::_sounds, SoundDescriptor::Parse)},
        {"pcObjLvSetData", MoreText(&T::_levelSets, LevelDescriptor::Parse)},
        {"shopLevelData", Text(&T::_shopLevelData, ShopLevelDescriptor::Parse)},
        {"blackMarketData", Text(&T::_blackMarketData, BlackMarketDescriptor::Parse)},
        {"tutorialData", Text(&T::_tutorialData, TutorialDescriptor::Parse)},
        {"portalData", Text(&T::_portalData, PortalDescriptor::Parse)},
        {"presetData", Text(&T::_presetData, PresetDescriptor::Parse)},
        {"testSetData", Text(&T::_testSetData, TestSetDescriptor::Parse)},
        {"monsterBook", Text(&T::_monsterPages, MonsterPageDescriptor::Parse)},
        {"guideData", Text(&T::_guides, GuideDescriptor::Parse)},
        {"wordFilter", Text(&T::_wordFilters, WordFilters)},
        {"usableItem", Packed(&T::_usableItems, UsableItemDescriptor::Load)},
        {"spinelItem", Packed(&T::_spinelItems, SpinelItemDescriptor::Load)},
        {"equippableItem", Packed(&T::_equippableItems, EquippableItemDescriptor::Load)},
        {"equipOptionData", Packed(&T::_equipOptionData, EquipOptionDescriptor::Load)},
        {"equipEnhanceData", Packed(&T::_equipEnhanceData, EquipEnhanceDescriptor::Load)},
        {"platformingData", Packed(&T::_platformingData, PlatformingDescriptor::Load)},
        {"passiveData", Packed(&T::_passiveData, PassiveDescriptor::Load)},
        {"decomposeData", Packed(&T::_decomposeData, DecomposeDescriptor::Load)},
        {"rewardData", Packed(&T::_rewardData, RewardDescriptor::Load)},
        {"rewardPocketData", Packed(&T::_rewardPocketData, RewardPocketDescriptor::Load)},
        {"abnormalityData", Packed(&T::_abnormalities, AbnormalityDescriptor::Load)},
        {"cashShopData", Text(&T::_cashShopTabs, CashShopTabDescriptor::Parse)},
        {"rankingReward", Text(&T::_rankingRewards, RankingRewardDescriptor::Parse)},
        {"arenaRankingReward", Text(&T::_arenaRankingRewards, RankingRewardDescriptor::Parse)},
        {"localization_remote", Translations},
        {"monsterData", Packed(&T::_monsterData, MonsterDescriptor::Load)},
        {"skillData", MorePacked(&T::_skills, SkillDescriptor::Load)},
        {"skillSetData", MorePacked(&T::_skillSetData, SkillDescriptor::LoadSet)},
        {"levelSets", Packed(&T::_levelSets, LevelDescriptor::Load)},
    };
    return tables;
}

// The texts from which some packed tables are made can be loaded in their place.
std::span<const TableManager::Loading::Table> TableManager::Loading::Sources() {
    using T = Tables;
    // These entries merge, since several texts make up one table: pcSkillData and gimmickSkill
    // both go into _skills, so an id may stand in only one of them. For the same reason a text
    // can't be loaded on top of a packed table that already holds its ids.
    static const Table tables[] = {
        {"pcSkillData", MoreText(&T::_skills, SkillDescriptor::Parse)},
        {"gimmickSkill", MoreText(&T::_skills, SkillDescriptor::Parse)},
        {"pcObjSkillData", MoreText(&T::_skillSetData, SkillDescriptor::ParseSet)},
        {"monsterSkillData", MoreText(&T::_skillSetData, SkillDescriptor::ParseSet)},
        {"pcLvSetData", MoreText(&T::_levelSets, LevelDescriptor::Parse)},
        {"pcAdvLvSetData", MoreText(&T::_levelSets, LevelDescriptor::Parse)},
        {"monsterLvSetData", MoreText(&T::_levelSets, LevelDescriptor::Parse)},
        {"gimmickLvSetData", MoreText(&T::_levelSets, LevelDescriptor::Parse)},
        {"propLvSetData", MoreText(&T::_levelSets, LevelDescriptor::Parse)},
        {"pcObj", MoreText(&T::_monsterData, MonsterDescriptor::Parse)},
    };
    return tables;
}

std::vector<std::string_view> TableManager::TableNames() {
    std::vector<std::string_view> names;
    // Names from Sources aren't given out; whoever wants one of those loads it by its own name.
    for (const Loading::Table& table : Loading::LoadList()) names.push_back(table.name);
    return names;
}

// Looks through LoadList first and then Sources. True means that the entry's function ran to its
// end; on false the reason has already been logged.
bool TableManager::LoadTable(std::string_view tableName, const engine::TextAsset& textAsset) {
    for (const auto& tables : {Loading::LoadList(), Loading::Sources()}) {
        for (const Loading::Table& table : tables) {
            if (table.name != tableName) continue;
            try {
                DebugManager::Push(std::string(tableName));
                // Functions that fill the store parse the whole asset before they change a member,
                // so after an exception the table is as it was before the call.
                table.load(*_tables, tableName, textAsset);
                DebugManager::Pop();
                return true;
            } catch (const TableTooLarge& error) {
                // This message is passed on as it is, while other errors get the table's name in
                // front so that the report shows where they arose.
                Fail(error.what());
            } catch (const std::exception& error) {
                Fail(std::string(tableName) + ": " + error.what());
            }
            return false;
        }
    }
    // An unknown name is only logged and refused. It doesn't go through Fail, so it neither calls
    // the handler nor ends the game.
    engine::log::Error("unknown table found!! name=" + std::string(tableName));
    return false;
}

void TableManager::Fail(const std::string& message) {
    engine::log::Error(message);
    // Whoever sets failed takes over the decision what happens next, for example to show the
    // message; without a handler a table that fails to load ends the program. The message is
    // logged either way.
    if (failed)
        failed(message);
    else
        engine::Runtime::Current().Quit();
}

bool TableManager::LoadEventSceneXml(int eventSceneId) {
    // A scene is parsed once and then kept. Failures aren't remembered, so a scene that was
    // missing or damaged is looked for again at the next call.
    if (EventScenes().Has(eventSceneId)) return true;
    const std::string name = "eventScene_" + std::to_string(eventSceneId), path = std::string(TABLE_PATH) + name;
    const auto asset = ResourceManager::Load<engine::TextAsset>(path);
    if (!asset) {
        engine::log::Warning(path + " is NOT EXIST !!");
        return false;
    }
    // Players meet scenes in the middle of a fight: one that is damaged isn't played, and the game goes on.
    return engine::log::Guarded(path, [&] {
        // Parsing comes first and Add last, so a damaged scene leaves nothing in the store. The
        // asset is found by its path but decoded under its bare name.
        EventSceneDescriptor scene = EventSceneDescriptor::Parse(LoadTextAsset(name, *asset));
        scene._id = eventSceneId;  // whoever copies a file may forget the one in it
        _tables->_eventScenes.Add(eventSceneId, std::move(scene));
    });
}
