/*
 * Checks that ids are there, are unique where they have to be, and that references name records
 * which exist. Constant tables drive it: keys tell which elements have ids and into which set
 * these go, references and skillReferences tell which attributes name them. An Index is first
 * filled from all the sources, with most ids stored as paths such as 1101/10/2; only then are
 * references looked up, from the element's own surroundings outwards. Chains of skills are
 * followed after the references of their kind. Findings go to the mistakes with their place, and
 * the sources stay as they are.
 */
#include "packer/References.h"

#include <algorithm>
#include <map>
#include <set>
#include <span>
#include <unordered_set>

#include "core/StringHelper.h"
#include "engine/base/Parse.h"

namespace packer {

namespace {

// Ids are known by the ids around them: floor 2 of level 10 of dungeon 1101 is 1101/10/2.
enum class Id {
    // A missing id and one whose path is in the set already are both reported.
    Once,      // among its neighbours
    Repeated,  // names a group
    // Goes into the set bare, and doesn't become part of the paths of what lies inside.
    Alone,     // is unique by itself, and known without the ids around it
};
// Several keys may fill the same set: towns, dungeons, levels, floors and rooms are all in
// "place", so one reference can name a place of any depth.
struct Key {
    std::string set, where, attribute;
    Id id = Id::Once;
};

// Tables whose records have an "id" and nothing else to be known by.
constexpr std::string_view plain =
    "pcData consumableItem avatarItem usableItem spinelItem equippableItem craftData rewardGoldData "
    "pcSkillLvSetData skillAreaData aiData gimmickData gimmickPatternData eventQuestTriggerData questData "
    "questBoardData effect sound shopLevelData blackMarketData tutorialData portalData testSetData "
    "equipOptionData equipEnhanceData passiveData decomposeData rewardData rewardPocketData abnormalityData "
    "monsterData skillData levelSets";

// Outer elements have to come before inner ones, because an inner path is built on what its
// parents have got by then: if Floor came right after World/Dungeon, floor 2 would lack its level
// and become 1101/2 instead of 1101/10/2.
const Key keys[] = {
    {"prop", "prop/*", "ID"},
    {"npcData", "npcData/*", "key"},
    {"pcExpSetData", "pcExpSetData/expSets/*", "level"},
    {"pcAdvExpSetData", "pcAdvExpSetData/expSets/*", "level"},
    {"parameters", "parameters/*", "name"},
    {"constValue", "constValue/*", "name"},
    {"block preset", "Block/presets/*", "id"},
    {"Block", "Block/blocks/*", "id"},
    {"place", "World/Town", "id"},
    {"place", "World/Town/*", "id"},
    {"shop", "World/Town/*", "id", Id::Alone},
    {"place", "World/Dungeon", "id"},
    {"place", "World/Dungeon/*/*", "id"},
    {"boss", "World/Dungeon/*/*/BossInfo/*", "id"},
    {"place", "World/Dungeon/*/*/Floor", "id"},
    {"place", "World/Dungeon/*/*/Floor/Room", "id", Id::Repeated},
    {"pcSkillInfoData", "pcSkillInfoData/*", "setId"},
    {"pcSkillLvSetData", "pcSkillLvSetData/*/*", "level"},
    {"phase", "aiData/*/battleState/*", "id"},
    {"transfer", "aiData/*/battleState/*/transferPhase/!gauge", "id"},
    {"AI set", "aiData/*/battleState/*/aiSets/*", "id"},
    {"category_id of gimmickData", "gimmickData/*", "category_id", Id::Alone},
    {"objective", "questData/*/objectives/*", "id"},
    {"shopLevelData", "shopLevelData/*/*", "id"},
    {"presetData", "presetData/*", "name"},
    {"presetData", "presetData/*/*", "preset"},
    {"platformingData", "platformingData/*", "setId"},
    {"cashShopData", "cashShopData/*", "tabType"},
    {"skillSetData", "skillSetData/*", "setId"},
    {"skill of a set", "skillSetData/*/*", "id"},
    {"skill of any set", "skillSetData/*/*", "id", Id::Alone},
    {"levelSets", "levelSets/*/*", "level"},
    {"block template", "blockTemplate_*/*", "block_id"},
    {"prop group", "blockTemplate_*/*/prop_template/*", "id"},
    {"unit group", "blockTemplate_*/*/unit_template/*", "id"},
    {"treasure group", "blockTemplate_*/*/treasure_template/*", "id"},
    {"gimmick group", "blockTemplate_*/*/gimmick_template/*", "id"},
    {"sequence", "eventScene_*/sequence", "id"},
    {"character", "eventScene_*/character", "uid"},
    {"actor", "eventScene_*/character", "uid", Id::Repeated},
    {"actor", "eventScene_*/prop", "uid", Id::Repeated},
    {"actor", "eventScene_*/sequence/*", "uid", Id::Repeated},
};

// A field that names a record. Several attributes name it together: 1101 10 2; the last may hold several ids. "^" is
// for an attribute of an element around it, "#text" for the text of the element.
struct Reference {
    // The names in "to" are tried in turn, and a hit in one is enough. For "questData, objective",
    // quest 5 with objective 2 is found as 5/2 among the objectives, and quest 5 with objective 0
    // as 5 among the quests.
    const char *where, *attributes, *to;
    const char* when = "";  // "attribute=these,values", or an attribute that isn't 0
};

constexpr const char* item = "";  // the first attribute tells the table

// The lookup joins these ids with the surroundings. On floor 1101/10/2, default_block_id 12 and
// prop_id 3 make 12/3; this is tried as 1101/10/2/12/3, then 1101/10/12/3, then 1101/12/3, which
// is group 3 of block 12 in blockTemplate_1101.
constexpr Reference references[] = {
    {"initData", "quest", "questData"},
    {"initData/character/skills/*", "id", "skillData"},
    {"prop/*", "levelSetId", "levelSets"},
    {"prop/*", "SkillList", "skillData"},
    {"pcData/*", "levelSetId", "levelSets"},
    {"pcData/*", "advLevelSetId", "levelSets"},
    {"pcData/*", "basicSkillId", "skillData"},

    {"Block/presets/*/Blocks/*", "value", "Block"},
    {"Block/presets/*/Blocks/*", "revise", "Block"},
    {"Block/presets/*/Doors/*", "value", "gimmickData"},
    {"Block/blocks/*", "preset", "block preset"},
    {"Block/blocks/*", "id_set", "Block"},
    {"Block/blocks/*", "rot90", "Block"},
    {"Block/blocks/*", "rot180", "Block"},
    {"Block/blocks/*", "rot270", "Block"},

    {"consumableItem/*", "propId", "prop"},
    {"consumableItem/*", "decomposeId", "decomposeData"},
    {"usableItem/*", "propId", "prop"},
    {"usableItem/*", "decomposeId", "decomposeData"},
    {"usableItem/*", "craftingId", "craftData"},
    {"usableItem/*", "questId", "questData"},
    {"usableItem/*", "skillSetId", "skillData"},         // the book teaches the skill with the number of the set,
    {"usableItem/*", "skillSetId", "pcSkillLvSetData"},  // which tells who may read it
    {"spinelItem/*", "propId", "prop"},
    {"spinelItem/*", "decomposeId", "decomposeData"},
    {"spinelItem/*", "passiveId", "passiveData"},
    {"avatarItem/*", "propId", "prop"},
    {"avatarItem/*", "decomposeId", "decomposeData"},
    {"avatarItem/*", "effect", "effect"},
    {"avatarItem/*", "requiredItemId", "equippableItem"},
    {"equippableItem/*", "propId", "prop"},
    {"equippableItem/*", "decomposeId", "decomposeData"},
    {"equippableItem/*", "effect", "effect"},
    {"equippableItem/*", "optionPassiveId", "equipOptionData"},
    {"equippableItem/*", "enhanceIncreaseId", "equipEnhanceData"},
    {"equipOptionData/*", "passiveId", "passiveData"},
    {"craftData/*", "craftItemType craftItemId", item},
    {"craftData/*", "craftItemType randomItemId", item},
    {"craftData/*/needItems/*", "itemType itemId", item},
    {"decomposeData/*/items/*", "type id", item},
    {"rewardData/*/*", "pocketId", "rewardPocketData"},
    {"rewardPocketData/*", "type itemId", item},

    {"World/Town/*", "npc", "npcData"},
    {"World/Town/*", "sub_npc", "npcData"},
    {"World/Town/*", "tutorialIds", "tutorialData"},
    {"World/Dungeon", "preset", "block preset"},
    {"World/Dungeon", "default_block_id", "Block"},
    {"World/Dungeon/*/*/Condition", "questId objectId", "questData, objective"},
    {"World/Dungeon/*/*/Condition", "replaceLevelId", "place"},
    {"World/Dungeon/*/*/treasureInfo/*", "treasure", "prop"},
    {"World/Dungeon/*/*/Floor", "passage", "place"},
    {"World/Dungeon/*/*/Floor", "^default_block_id prop_id", "prop group", "prop_id"},
    {"World/Dungeon/*/*/Floor", "^default_block_id unit_id", "unit group", "unit_id"},
    {"World/Dungeon/*/*/Floor", "^default_block_id treasure_id", "treasure group", "treasure_id"},
    {"World/Dungeon/*/*/Floor", "^default_block_id gimmick_id", "gimmick group", "gimmick_id"},
    {"World/Dungeon/*/*/Floor/Blocks", "#text", "Block"},
    {"World/Dungeon/*/*/Floor/*", "block_id", "Block"},
    {"World/Dungeon/*/*/Floor/*", "bossInfoId", "boss"},
    {"World/Dungeon/*/*/Floor/*/platformingSettings/set", "setId", "platformingData"},
    {"portalData/*", "spotId levelId floorId", "place"},
    {"guideData/*", "dungeonId levelId floorId roomId", "place"},

    {"platformingData/*/clearConditions/*", "value", "category_id of gimmickData",
     "type=ACTIVEGIMMICK,ACTIVEALLGIMMICKS,INACTIVEALLGIMMICKS,DESTROYGIMMICK,SAVEGIMMICK"},
    {"platformingData/*/clearConditions/*", "value", "prop", "type=DESTROYPROP,SAVEPROP"},
    {"platformingData/*/clearConditions/*", "value", "monsterData, pcData", "type=KILLACTOR,SAVEACTOR"},

    {"pcSkillLvSetData/*/*", "skillId", "skillData"},
    {"pcSkillLvSetData/*/*/items/*", "type id", item},
    {"aiData/*/battleState/*/transferPhase/gauge", "conditionId", "transfer"},
    {"aiData/*/battleState/*/transferPhase/*", "phaseId", "phase"},
    {"aiData/*/battleState/*/transferPhase/*", "saveId", "phase"},
    {"aiData/*/battleState/*/aiSets/*", "passiveId", "passiveData"},
    {"aiData/*/battleState/*/aiSets/*", "effect", "effect"},
    {"aiData/*/battleState/*/aiSets/*/transferAiSet/*", "aiSetId", "AI set"},
    {"aiData/*/battleState/*/aiSets/*/actions/*", "transferAiSet", "AI set"},
    {"aiData/*/battleState/*/aiSets/*/actions/*/useSkill", "skillId", "skillData, skill of any set"},
    {"gimmickData/*", "levelSetId", "levelSets"},
    {"gimmickPatternData/*/*", "effect", "effect"},
    {"gimmickPatternData/*/effect", "skillId", "skillData"},

    {"questData/*", "prevQuest", "questData"},
    {"questData/*", "spotEnable", "place"},
    {"questData/*/objectives/*", "prevObjective", "objective"},
    {"questData/*/objectives/*", "sceneId", "eventScene"},
    {"questData/*/objectives/*/reward/*", "type id", item},
    {"questData/*/objectives/*/*", "townId shopId", "place"},
    {"questData/*/objectives/*/*", "dungeonId levelId floorId roomId", "place"},
    {"questData/*/objectives/*/*", "gimCategoryId", "category_id of gimmickData"},
    {"questData/*/objectives/*/*", "monsterId", "monsterData"},
    {"questData/*/objectives/*/*", "itemType itemId", item},
    {"questData/*/objectives/*/*", "skillSetId", "pcSkillLvSetData"},
    {"questData/*/objectives/*/*", "sceneId", "eventScene"},
    {"questBoardData/*/*/*/*", "questId", "questData"},
    {"eventQuestTriggerData/*", "requiredQuestId", "questData"},
    {"eventQuestTriggerData/*", "eventSceneId", "eventScene"},
    {"eventQuestTriggerData/*", "townId shopId", "place"},
    {"eventQuestTriggerData/*", "dungeonId levelId floorId roomId", "place"},

    {"effect/*", "soundId", "sound"},
    {"shopLevelData/*", "id", "shop"},
    {"shopLevelData/*/*/needItems/*", "itemType itemId", item},
    {"shopLevelData/*/*/itemList/*", "type id", item},
    {"shopLevelData/*/*/recipes/*", "id", "craftData"},
    {"blackMarketData/*/*/*", "itemType itemId", item},
    {"cashShopData/*/*/*", "itemType itemId", item},
    {"testSetData/*", "clearQuest", "questData"},
    {"testSetData/*/skills/*", "id", "skillData"},
    {"testSetData/*/!skills/*", "id", "equippableItem"},

    {"passiveData/*", "abormality", "abnormalityData"},
    {"abnormalityData/*", "appearEffect", "effect"},
    {"abnormalityData/*", "loopEffect", "effect"},
    {"abnormalityData/*", "disAppearEffect", "effect"},
    {"monsterData/*", "levelSetId", "levelSets"},
    {"monsterData/*", "skillSetId", "skillSetData"},
    {"monsterData/*", "skillList", "skillData"},
    {"monsterData/*", "spawnEff", "effect"},
    {"levelSets/*/*", "aiId", "aiData"},
    {"levelSets/*/*", "rewardId", "rewardData"},
    {"levelSets/*/*", "rewardGoldId", "rewardGoldData"},
    {"levelSets/*/*", "passiveId", "passiveData"},
    {"levelSets/*/*", "patternId", "gimmickPatternData"},

    {"blockTemplate_*/*", "block_id", "Block"},
    {"blockTemplate_*/*/prop_template/*/*", "id", "prop"},
    {"blockTemplate_*/*/unit_template/*/*", "id", "monsterData, pcData"},
    {"blockTemplate_*/*/treasure_template/*/*", "id", "prop"},
    {"blockTemplate_*/*/gimmick_template/*/*", "id", "gimmickData"},

    {"eventScene_*", "dungeonId levelId", "place"},
    {"eventScene_*", "eventId", "eventScene"},
    {"eventScene_*/character", "actorId", "pcData, monsterData"},
    {"eventScene_*/character", "equipItems", "equippableItem"},
    {"eventScene_*/character", "skills", "skillData, skill of any set"},
    {"eventScene_*/prop", "actorId", "prop"},
    {"eventScene_*/sequence", "next", "sequence"},
    {"eventScene_*/sequence/question/*", "next", "sequence"},
    {"eventScene_*/sequence/chat", "spine", "npcData"},
    {"eventScene_*/sequence/question", "spine", "npcData"},
    {"eventScene_*/sequence/tutorial", "id", "tutorialData"},
    {"eventScene_*/sequence/skill", "skillId", "skillData, skill of any set"},
    {"eventScene_*/sequence/skill", "target", "actor"},
    {"eventScene_*/sequence/sound", "target", "actor"},
    {"eventScene_*/sequence/effect", "follow_uid", "actor"},
};

// What every skill may name, whether it stands alone or in a set, where its next skill is one of the same set.
constexpr const char* skills[] = {"skillData/*", "skillSetData/*/*"};
// Each "where" here is appended to both paths in skills, so an empty one speaks of the skill
// itself.
constexpr Reference skillReferences[] = {
    {"", "nextSkill", "skillData, skill of a set"},
    {"", "effect", "effect"},
    {"", "targetEffect", "effect"},
    {"", "loopEffect", "effect"},
    {"", "finishEffect", "effect"},
    {"", "sound", "sound"},
    {"/skillAreas/*", "setId", "skillAreaData"},
    {"/skillAreas/hitArea", "effect", "effect"},
    {"/projectile", "effect", "effect"},
    {"/projectile", "finishEffect", "effect"},
    {"/projectile", "nextSkill", "skillData, skill of a set"},
    {"/move", "setId", "skillAreaData"},
    {"/targeting/*", "efAbnormalId", "abnormalityData"},
    {"/targeting/*", "hitEffect", "effect"},
    {"/targeting/*", "efMonSpawnValue", "monsterData", "efMonSpawnType=1,3"},
    {"/targeting/*", "efPropSpawnValue", "prop", "efPropSpawnType=1"},
};

// What isn't in the list, a misspelt or absent type too, counts as a consumable item, so the id is
// then looked for there.
std::string_view ItemTable(std::string_view type) {
    constexpr std::pair<std::string_view, std::string_view> tables[] = {
        {"EQUIPPABLE", "equippableItem"}, {"USE", "usableItem"},   {"SKILL", "usableItem"},  {"KEY", "usableItem"},
        {"RECIPE", "usableItem"},         {"QUEST", "usableItem"}, {"SPINEL", "spinelItem"}, {"AVATAR", "avatarItem"}};
    for (const auto& [name, table] : tables)
        if (name == type) return table;
    return "consumableItem";
}

// These three texts stand for no reference at all. The comparison is of text, so "00" would be
// looked up like any other id.
bool IsNone(std::string_view id) { return id.empty() || id == "0" || id == "-1"; }

// The ids in a text: "1;2", "cast:31;hit:32", or a grid of numbers.
std::vector<std::string_view> Ids(std::string_view text) {
    std::vector<std::string_view> ids;
    for (std::string_view part : StringHelper::Split(text, ";,? \t\r\n")) {
        // Only what follows the last colon is the id: "cast:31;hit:32" gives 31 and 32, and
        // "cast:" gives none.
        if (const auto colon = part.rfind(':'); colon != part.npos) part.remove_prefix(colon + 1);
        if (!part.empty()) ids.push_back(part);
    }
    return ids;
}

// Fills its sets of ids in the constructor and answers lookups afterwards. Elements are known by
// the address of their node, so the sources have to stay alive and unchanged as long as this does.
class Index {
public:
    Index(const Sources& sources, Mistakes& mistakes) : _sources(sources), _mistakes(mistakes) {
        for (const auto& [name, table] : sources.Tables()) {
            const auto number = name.rfind('_');
            if (!Sources::IsDocument(name)) continue;
            // The number in a document's name is the outermost id in it: blockTemplate_1101 puts
            // 1101 before the paths of its blocks, and into the set "blockTemplate". In the same
            // way a sceneId is found in "eventScene".
            _paths[table.internal_object()] = {name.substr(number + 1)};
            _sets[name.substr(0, number)].insert(name.substr(number + 1));
        }
        // These come before keys, where some entries need the ids of these records as the start of
        // their paths.
        for (const std::string_view name : StringHelper::Split(plain, " ")) {
            const std::string table(name);
            AddAll({table, table + "/*", "id"});
        }
        for (const Key& key : keys) AddAll(key);
    }

    void Check(const Reference& reference, const std::string& below = "") {
        _sources.Each(below + reference.where, [&](const XmlElement& element) {
            if (Applies(reference.when, element)) Check(reference, element);
        });
    }

    // Skills follow one another by themselves: a chain that comes back would never end.
    void CheckChains(const std::string& skills) {
        // The parent is part of the key, so skill 1 of one set and skill 1 of another have chains
        // of their own.
        std::map<std::pair<const void*, std::string>, std::string> next;  // in each set by itself
        // An id without an entry gets an empty one here, which ends the chain like a skill that
        // has no next.
        const auto nextOf = [&](const XmlElement& skill, const std::string& id) -> std::string& {
            return next[{skill.parent().internal_object(), id}];
        };
        _sources.Each(skills, [&](const XmlElement& skill) {
            nextOf(skill, skill.attribute("id").value()) = skill.attribute("nextSkill").value();
        });
        _sources.Each(skills, [&](const XmlElement& skill) {
            const std::string first = skill.attribute("id").value();
            std::string id = nextOf(skill, first);
            // The count of steps is needed for chains that run into a loop beside their start:
            // with 1 to 2, 2 to 3 and 3 to 2, starting at 1 never comes back to 1. There the count
            // ends it and nothing is told of 1, while 2 and 3 are each reported. A loop can't have
            // more members than the map has entries, so none that leads back is missed.
            for (std::size_t steps = next.size(); steps > 0 && !IsNone(id) && id != first; --steps)
                id = nextOf(skill, id);
            if (!IsNone(id) && id == first) Report(skill, "nextSkill", " comes back to this one");
        });
    }

private:
    // The ids around an element and its own; several when one element makes several records.
    const std::vector<std::string>& PathsOf(XmlElement element) const {
        // An empty path, not an empty list, so that Add still goes round once for elements with
        // nothing around them.
        static const std::vector<std::string> none{""};
        // The nearest element with a path wins, and its path holds the outer ids already. Elements
        // without ids in between, such as lists, are simply passed.
        for (; element; element = element.parent()) {
            const auto known = _paths.find(element.internal_object());
            if (known != _paths.end()) return known->second;
        }
        return none;
    }

    void AddAll(const Key& key) {
        _sources.Each(key.where, [&](const XmlElement& element) { Add(key, element); });
    }
    void Add(const Key& key, const XmlElement& element) {
        const auto ids = Ids(element.attribute(key.attribute.c_str()).value());
        if (ids.empty() && key.id == Id::Once) Report(element, key.attribute, " is missing");
        std::vector<std::string> paths;
        // Every path around is combined with every id: a level "1;2" in dungeon 1101 gives 1101/1
        // and 1101/2, and a floor 5 in it gives 1101/1/5 and 1101/2/5.
        for (const std::string& around : PathsOf(element.parent())) {
            for (const std::string_view id : ids) {
                if (key.id == Id::Alone) {
                    _sets[key.set].emplace(id);
                    continue;
                }
                paths.push_back(around.empty() ? std::string(id) : around + "/" + std::string(id));
                // The path goes in for Once and Repeated alike, but only for Once does a failed
                // insert mean a mistake. The whole path is compared, so each level may have its
                // own floor 1.
                if (!_sets[key.set].insert(paths.back()).second && key.id == Id::Once) {
                    Report(element, key.attribute, " " + std::string(id) + " is there already");
                }
            }
        }
        // An element keeps the path it had when a key is Alone: a gimmick stays known by its id
        // and not by its category_id.
        if (!paths.empty()) _paths[element.internal_object()] = std::move(paths);
    }

    static std::string_view Value(XmlElement element, std::string_view attribute) {
        if (attribute == "#text") return element.text().get();
        if (!attribute.starts_with('^'))
            return engine::Trimmed(element.attribute(std::string(attribute).c_str()).value());
        // The search begins at the element itself and goes outwards to the nearest one that has
        // the attribute; with none, the null element gives an empty value.
        const std::string name(attribute.substr(1));
        while (element && !element.attribute(name.c_str())) element = element.parent();
        return element.attribute(name.c_str()).value();
    }

    static bool Applies(std::string_view when, const XmlElement& element) {
        const auto equals = when.find('=');
        if (when.empty()) return true;
        // A bare name asks for a value that isn't none, so "prop_id" skips floors whose prop_id is
        // absent, 0 or -1.
        if (equals == when.npos) return !IsNone(Value(element, when));
        const auto values = StringHelper::Split(when.substr(equals + 1), ",");
        const std::string attribute(when.substr(0, equals));
        return std::find(values.begin(), values.end(), Value(element, attribute)) != values.end();
    }
    void Check(const Reference& reference, const XmlElement& element) {
        const auto attributes = StringHelper::Split(reference.attributes, " ");
        const std::string last(attributes.back());
        // Only the last attribute is split into ids; those before it are taken whole, as the way
        // to it.
        const auto ids = Ids(Value(element, last));
        // The first attribute is a type here and no id: type SPINEL with id 7 is looked up as 7 in
        // spinelItem.
        if (!*reference.to) {
            const std::string table(ItemTable(Value(element, attributes[0])));
            for (const std::string_view id : ids) Find(element, last, id, table);
            return;
        }
        std::string around;
        for (const std::string_view attribute : std::span(attributes).first(attributes.size() - 1)) {
            const std::string_view id = Value(element, attribute);
            // A gap ends the path, and the inner attributes are left out: dungeon 1101, level 0,
            // floor 2 is looked up as 1101. When the first is none, nothing is left and Find
            // returns at once.
            if (IsNone(id)) return Find(element, last, around, reference.to);
            if (!around.empty()) around += "/";
            around += id;
        }
        // With nothing in the last attribute, what the others name has to exist all the same.
        if (ids.empty()) Find(element, last, around, reference.to);
        for (const std::string_view id : ids) {
            // A 0 at the end stands for the whole of what is around it: 1101, 10 and floor 0
            // become 1101/10. Alone, it stays 0 and Find passes over it.
            const std::string whole = around.empty() ? std::string(id)
                                      : IsNone(id)   ? around
                                                     : around + "/" + std::string(id);
            Find(element, last, whole, reference.to);
        }
    }
    // An id is looked for among the ids around the element, then further and further out.
    void Find(const XmlElement& element, const std::string& attribute, std::string_view id, const std::string& to) {
        if (IsNone(id)) return;
        // Stays true only while each of the named sets is empty, which tells a table without
        // records from an id that isn't in it.
        bool empty = true;
        for (const std::string_view name : StringHelper::Split(to, ",")) {
            const auto& set = _sets[std::string(engine::Trimmed(name))];
            empty &= set.empty();
            // This is a copy, as the search shortens it. For an element at 1101/10/2 and id 5 it
            // tries 1101/10/2/5, 1101/10/5 and 1101/5, and 5 alone follows after the loop. So an
            // inner id can be named without those around it.
            for (std::string around : PathsOf(element)) {
                while (!around.empty()) {
                    if (set.count(around + "/" + std::string(id))) return;
                    const auto slash = around.rfind('/');
                    around.resize(slash == around.npos ? 0 : slash);
                }
            }
            // Ids from the top level, and those of Alone keys, are stored without anything around
            // them and are found here.
            if (set.count(std::string(id))) return;
        }
        // While a table is still to be written, one line is enough.
        if (empty && !_missing.insert(to).second) return;
        // With all sets empty this is reached once for each text of "to", as _missing remembers
        // it: without any effects there is one line, and not one for each skill.
        Report(element, attribute,
               " " + std::string(id) + (empty ? ": there is no " + to + " at all" : " is no " + to));
    }

    void Report(const XmlElement& element, const std::string& attribute, const std::string& what) {
        _mistakes.Add(_sources.PlaceOf(element, attribute.c_str()), attribute + what, Sources::NameOf(element));
    }

    const Sources& _sources;
    Mistakes& _mistakes;
    // From the name of a set to the paths or bare ids in it. A lookup creates an empty set for a
    // name that has none, which then counts as a missing table.
    std::unordered_map<std::string, std::unordered_set<std::string>> _sets;
    std::unordered_map<const void*, std::vector<std::string>> _paths;
    std::set<std::string> _missing;
};

}  // namespace

void CheckReferences(const Sources& sources, Mistakes& mistakes) {
    // The index takes in all ids in its constructor, so a reference may name a record that stands
    // later or in another file.
    Index index(sources, mistakes);
    for (const Reference& reference : references) index.Check(reference);
    for (const char* skill : skills) {
        for (const Reference& reference : skillReferences) index.Check(reference, skill);
        index.CheckChains(skill);
    }
}

}  // namespace packer
