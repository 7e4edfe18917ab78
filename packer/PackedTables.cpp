/*
 * Turns the XML of each table that has a packed form into that form, and repacks finished assets
 * through the game's own loader. A constant list holds one entry for each such table: its name and
 * two function pointers, which templates build from the parse, load and save functions of its
 * record class. Packing parses the text, lets the reading probe whether the numbers fit, and then
 * saves; packing again loads finished bytes and saves them, without any XML. FindPacked is the way
 * in, and a name that it doesn't find belongs to a table that stays text.
 */
#include "packer/PackedTables.h"

#include "data/battle/AbnormalityDescriptor.h"
#include "data/battle/GimmickDescriptor.h"
#include "data/battle/LevelDescriptor.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/battle/PassiveDescriptor.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/battle/SkillDescriptor.h"
#include "data/economy/ConsumableItemDescriptor.h"
#include "data/economy/CraftDescriptor.h"
#include "data/economy/DecomposeDescriptor.h"
#include "data/economy/EquipEnhanceDescriptor.h"
#include "data/economy/EquipOptionDescriptor.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/QuestBoardDescriptor.h"
#include "data/economy/QuestDescriptor.h"
#include "data/economy/RewardDescriptor.h"
#include "data/economy/RewardPocketDescriptor.h"
#include "data/economy/SpinelItemDescriptor.h"
#include "data/economy/UsableItemDescriptor.h"
#include "data/store/PackedTable.h"
#include "data/store/XmlTable.h"
#include "data/world/PlatformingDescriptor.h"
#include "data/world/WorldDescriptor.h"

namespace packer {

namespace {

// The three functions are template arguments, so the lambdas capture nothing and turn into the
// plain function pointers that PackedTable holds. That also lets the list be built as a constant.
template <auto parse, auto load, auto save>
constexpr PackedTable Table(std::string_view name) {
    return {name,
            [](Reading& reading) {
                auto records = parse(reading.Text());
                // Fits has to come before save: it notes the numbers that have no room, and the
                // empty result then tells the caller to leave the table out.
                return reading.Fits(records) ? std::string(save(records)) : "";
            },
            [](std::string_view asset) {
                auto records = load(asset);
                return std::string(save(records));
            }};
}

template <class Record, auto id = &Record::_id>
OrderedMap<int, Record> ParseAll(std::string_view text) {
    return ParseRecords<Record, int>(text, id);
}

template <class Record, auto id = &Record::_id>
constexpr PackedTable Records(std::string_view name) {
    // The declared type picks the Load that takes a string_view, as a template argument has to be
    // one definite function.
    constexpr OrderedMap<int, Record> (*load)(std::string_view) = &Record::Load;
    return Table<&ParseAll<Record, id>, load, &SaveRecords<Record>>(name);
}

// Each child of the root is one set, known by its id, and its own children become the levels in
// the order in which they are written.
OrderedMap<int, std::vector<EquipEnhanceDescriptor>> ParseEnhancements(std::string_view text) {
    OrderedMap<int, std::vector<EquipEnhanceDescriptor>> sets;
    const XmlDocument document = ParseTable(text);
    for (const XmlElement& element : RecordXml(document->document_element()).Children()) {
        RecordXml xml(element);
        int id = 0;
        xml("id", id);
        const auto levels = xml.Children();
        sets.Add(id, {levels.begin(), levels.end()});
    }
    return sets;
}

constexpr WorldDescriptor (*loadWorld)(std::string_view) = &WorldDescriptor::Load;
constexpr LevelDescriptor::Sets (*loadLevels)(std::string_view) = &LevelDescriptor::Load;
constexpr std::string (*saveLevels)(const LevelDescriptor::Sets&) = &LevelDescriptor::Save;
constexpr OrderedMap<int, std::vector<EquipEnhanceDescriptor>> (*loadEnhancements)(std::string_view) =
    &EquipEnhanceDescriptor::Load;

// The world is one descriptor and no map of records, so it is saved through a writer of its own.
std::string SaveWorld(WorldDescriptor& world) {
    BinaryWriter writer;
    static_cast<DescriptorBase&>(world).Save(writer);
    return writer.Bytes();
}

constexpr PackedTable tables[] = {
    Records<ActorDescriptor>("prop"),
    Records<PlayerDescriptor>("pcData"),
    Records<ConsumableItemDescriptor>("consumableItem"),
    Records<CraftDescriptor>("craftData"),
    Table<&WorldDescriptor::Parse, loadWorld, &SaveWorld>("World"),
    Records<GimmickDescriptor>("gimmickData"),
    Records<QuestDescriptor>("questData"),
    Records<QuestBoardDescriptor>("questBoardData"),
    Records<UsableItemDescriptor>("usableItem"),
    Records<SpinelItemDescriptor>("spinelItem"),
    Records<EquippableItemDescriptor>("equippableItem"),
    Records<EquipOptionDescriptor>("equipOptionData"),
    Table<&ParseEnhancements, loadEnhancements, &SaveSets<EquipEnhanceDescriptor>>("equipEnhanceData"),
    Records<PlatformingDescriptor, &PlatformingDescriptor::_setId>("platformingData"),
    Records<PassiveDescriptor>("passiveData"),
    Records<DecomposeDescriptor>("decomposeData"),
    Records<RewardDescriptor>("rewardData"),
    Records<RewardPocketDescriptor>("rewardPocketData"),
    Records<AbnormalityDescriptor>("abnormalityData"),
    Records<MonsterDescriptor>("monsterData"),
    Records<SkillDescriptor>("skillData"),
    Table<&SkillDescriptor::ParseSet, &SkillDescriptor::LoadSet, &SaveSets<SkillDescriptor>>("skillSetData"),
    Table<&LevelDescriptor::Parse, loadLevels, saveLevels>("levelSets"),
};

}  // namespace

// The pointer leads into the constant list, so it stays valid for the whole run and is not to be
// freed.
const PackedTable* FindPacked(std::string_view name) {
    for (const PackedTable& table : tables)
        if (table.name == name) return &table;
    return nullptr;
}

}  // namespace packer
