/*
 * Walks the merged tables by path patterns and reports data that can be read but does nothing or
 * stops play. CheckRules makes two callbacks, one that reports an element and one that reports an
 * attribute where it was written, and hands them to the helpers. Simple rules are rows in the
 * arrays at the top, which pair a path with attribute names; those that need a simulation or a
 * look into a second table have a function or a lambda. The sources are just read, and mistakes
 * gather in the caller's list, so no check depends on the result of another.
 */
#include "packer/Rules.h"

#include <set>

#include "core/StringHelper.h"
#include "core/XMLHelper.h"
#include "data/battle/AIDescriptor.h"
#include "data/battle/EffectTypes.h"
#include "data/economy/Prices.h"
#include "data/world/EventSceneDescriptor.h"

namespace packer {

namespace {

// Numbers above 0 that an element can't be without.
constexpr struct {
    const char *where, *attributes;
} needs[] = {{"monsterData/*", "scale width height maxLevel moveSpeed"},
             {"gimmickData/*", "width height"},
             {"rewardData/*", "sumProb"},
             {"questData/*/objectives/*/reward/*", "count"},
             {"decomposeData/*/items/*", "count"},
             {"craftData/*", "itemCount"},
             {"platformingData/*/spawnUnit/*", "repeat"},
             {"platformingData/*/spawnTreasure/*", "repeat"},
             {"sound/*", "volume"}};

// What is read, and then does nothing: it keeps its place in the records. Without attributes, it is the whole element.
constexpr struct {
    // An empty string reports the element itself, as for Floor/Units. With names, an attribute is
    // reported when it is present, whatever its value, so level="0" counts too.
    const char *where, *attributes;
} idle[] = {{"pcData/*", "passiveSetId aiId skillSlotNum"},
            {"initData/character", "level exp"},
            {"monsterData/*", "passiveSetId"},
            {"monsterBook/*", "quest objective"},
            {"levelSets/*/*", "mAtk mDef coldRes fireRes thunderRes move skill"},
            {"skillData/*", "dirChange"},
            {"skillSetData/*/*", "dirChange"},
            {"skillData/*/targeting/*", "condition conditionValue efPos efPullCount efPullRange"},
            {"skillSetData/*/*/targeting/*", "condition conditionValue efPos efPullCount efPullRange"},
            {"abnormalityData/*/*", "abnormalityId"},
            {"aiData/*/battleState/*/aiSets/*/actions/*", "savePosition"},
            {"aiData/*/battleState/*/aiSets/*/actions/*/target", "condition conditionValue"},
            {"aiData/*/battleState/*/aiSets/*/actions/*/move", "value"},
            {"gimmickPatternData/*", "category_id clearInActive"},
            {"gimmickPatternData/*/effect", "method"},
            {"consumableItem/*", "throwable prefab"},
            {"usableItem/*", "throwable prefab skillId craftSpot"},
            {"spinelItem/*", "throwable"},
            {"avatarItem/*", "throwable"},
            {"equippableItem/*", "throwable"},
            {"equipEnhanceData/*/*", "sellPrice"},
            {"craftData/*", "craftTime"},
            {"blackMarketData/*", "refresh"},
            {"World/Dungeon", "enable_level progress_mode block_template"},
            {"World/Dungeon/*/*", "dungeon_mask"},
            {"World/Dungeon/*/*/Floor/*", "prevRoomId"},
            {"World/Dungeon/*/*/Floor/Units", ""},
            {"World/Dungeon/*/*/Floor/Gimmicks", ""},
            {"platformingData/*/spawnUnit/*", "prob spawnTurn blocking"},
            {"platformingData/*/spawnTreasure/*", "prob spawnTurn blocking"},
            {"questData/*", "level prevMethod"},
            {"questData/*/objectives/*", "prevMethod desNo"},
            {"guideData/*", "roomId"},
            {"npcData/*", "illust width height"},
            {"testSetData/*", "clearQuestObject"},
            {"eventScene_*/sequence/animation", "remain"},
            {"eventScene_*/sequence/chat", "scale"},
            {"eventScene_*/sequence/question", "scale"},
            {"eventScene_*/sequence/color", "r g b a"}};

// What a skill says in vain, unless it says another thing as well.
constexpr struct {
    const char *where, *attribute, *without;
} vain[] = {{"", "nextSkill", "exclusiveSkill"},
            {"/targeting/*", "efAbnormalId", "efAbnormalProb"},
            {"/targeting/*", "efKnockBack", "efMoveBalanceLv"},
            {"/targeting/*", "efPullType", "efMoveBalanceLv"},
            {"/targeting/*", "efChangePos", "efMoveBalanceLv"},
            {"/targeting/*", "efDir", "efDirBalanceLv"}};

// Lists that run along each other. Where the second may be missing, one without it is drawn like any other.
constexpr struct {
    const char *where, *values, *chances;
    bool optional;
} pairs[] = {{"levelSets/*/*", "rewardId", "rewardProb", false},
             {"gimmickPatternData/*/effect", "skillId", "prob", true}};

using Tell = std::function<void(const XmlElement&, const std::string&)>;

std::size_t Count(const XmlElement& element, const char* list) {
    return XMLHelper::ParseStringList(element, list, ';').size();
}

// Builds the first half of a message, such as "needs scale, width", to which the caller adds "
// above 0". An empty result means that nothing is lacking.
std::string Lacking(const XmlElement& element, std::string_view attributes) {
    std::string lacking;
    // The comparison is negated so that NaN fails too. A missing attribute reads as 0 and is
    // lacking, like 0 itself and negative values.
    for (const std::string_view name : StringHelper::Split(attributes, " "))
        if (!(element.attribute(std::string(name).c_str()).as_float() > 0))
            lacking.append(lacking.empty() ? "needs " : ", ").append(name);
    return lacking;
}

// The blocks that something stands in: those of the templates, and those that show them turned.
std::set<std::string> Filled(const Sources& sources, const XmlElement& templates) {
    std::set<std::string> blocks;
    for (const XmlElement& one : templates.children()) {
        const char* id = one.attribute("block_id").value();
        const XmlElement block = sources.Table("Block").child("blocks").find_child_by_attribute("id", id);
        blocks.insert(id);
        // A room may name a turned block by its own id, while the template is kept for the
        // unturned one: if block 7 has rot90="8", a template for 7 fills 8 as well.
        for (const char* turn : {"rot90", "rot180", "rot270"}) blocks.insert(block.attribute(turn).value());
    }
    return blocks;
}

// Needs an enum with IsIdle and EnumName. The name is passed with a blank in front, so that the
// message reads "type NAME does nothing".
template <class Type>
void CheckIdleTypes(const Sources& sources, const char* where, const auto& tellIdle) {
    sources.Each(where, [&](const XmlElement& element) {
        const auto type = static_cast<Type>(element.attribute("type").as_int());
        if (IsIdle(type)) tellIdle(element, "type", " " + EnumName(type));
    });
}

void CheckVain(const Sources& sources, const Tell& tell) {
    // as_bool takes "true" and as_float takes numbers such as 0.5 or 25, so both ways of writing
    // count. Missing, 0 and negative values say nothing: efKnockBack="3" with efMoveBalanceLv="0"
    // is reported.
    const auto says = [](const XmlElement& element, const char* name) {
        return element.attribute(name).as_bool() || element.attribute(name).as_float() > 0;
    };
    for (const char* skills : {"skillData/*", "skillSetData/*/*"})
        for (const auto& [where, attribute, without] : vain)
            sources.Each(std::string(skills) + where,
                         [&, name = attribute, other = without](const XmlElement& element) {
                             if (says(element, name) && !says(element, other))
                                 tell(element, std::string(name) + " does nothing without " + other);
                         });
}

void CheckScene(const XmlElement& scene, const Tell& tell) {
    const std::string first = std::to_string(EventSceneDescriptor::FirstSequence);
    if (!scene.find_child_by_attribute("sequence", "id", first.c_str())) tell(scene, "needs the sequence " + first);
    // The negations turn the handles into bools, which differ when just one attribute is there.
    // The values don't matter, so 0 is a position like any other.
    if (!scene.attribute("cameraX") != !scene.attribute("cameraY"))
        tell(scene, "needs both cameraX and cameraY, or none");
    // position() counts within one question: five answers in one question report the fifth, while
    // two questions of three answers report none.
    for (const auto& answer : scene.select_nodes("sequence/question/*[position() > 4]"))
        tell(answer.node(), "is never offered: a question has four buttons");
    for (const auto& sound : scene.select_nodes("sequence/sound[@target > 0 and @loop]"))
        tell(sound.node(), "loop does nothing at a target");
    if (scene.attribute("dungeonId").as_int() != 0) return;
    for (const char* name :
         {"play", "spawn", "move", "skill", "animation", "effect", "camera", "shake", "balloon", "skipturn"})
        for (const auto& entry : scene.select_nodes((std::string("sequence/") + name).c_str()))
            tell(entry.node(), std::string("<") + name + "> needs a stage, and so a dungeonId of its scene");
}

bool IsDaily(const XmlElement& quest) { return quest.attribute("type").value() == std::string_view("DAILY"); }

// Does a quest as far as it goes. What is left then keeps it open for ever.
void CheckSteps(const XmlElement& quest, const Tell& tell) {
    const XmlElement objectives = quest.child("objectives");
    std::vector<XmlElement> left(objectives.begin(), objectives.end());
    std::erase_if(left, [](const XmlElement& child) { return child.type() != pugi::node_element; });
    std::set<int> done;
    int step = 1;
    const auto isOfStep = [&](const XmlElement& objective) { return objective.attribute("step").as_int() == step; };
    // An objective can be done in the current step if it has a condition and the ids in
    // prevObjective are done. An empty list passes, as all_of holds for nothing. A missing step
    // reads as 0 and is never the current one, because counting starts at 1.
    const auto canBeDone = [&](const XmlElement& objective) {
        const std::vector<int> before = XMLHelper::ParseIntList(objective, "prevObjective", ';');
        return isOfStep(objective) && objective.child("condition") &&
               std::ranges::all_of(before, [&](int id) { return done.contains(id); });
    };
    const bool daily = IsDaily(quest);  // has one step
    // A round does one objective or moves on one step, and the loop ends when it can do neither. A
    // step is left when something in it was done and nothing of it remains. With steps 1, 1 and 3,
    // step 2 is empty, begun stays false, and the objective of step 3 is left over.
    for (bool begun = false;;) {
        const auto next = std::ranges::find_if(left, canBeDone);
        if (next != left.end()) {
            // The id is taken before erase, which makes next invalid. The search then starts from
            // the front, so an objective may stand before the one it waits for.
            done.insert(next->attribute("id").as_int());
            left.erase(next);
            begun = true;
        } else if (begun && !daily && std::ranges::none_of(left, isOfStep)) {
            ++step;
            begun = false;
        } else {
            break;
        }
    }
    for (const XmlElement& objective : left)
        tell(objective,
             objective.child("condition") ? "is never reached by its step and prevObjective" : "needs a <condition>");
}

// Plays the quests as far as they go: one begins when all before it are done, and a daily one never is. What is left
// then would wait for ever.
void CheckOrder(const Sources& sources, const Tell& tell) {
    std::vector<XmlElement> left;
    sources.Each("questData/*", [&](const XmlElement& quest) {
        if (!IsDaily(quest)) left.push_back(quest);
    });
    std::set<int> done;
    // Without prevQuest the list is empty and the quest begins at once. The id of a daily quest,
    // or one that no quest has, doesn't get into done, so what waits for it is left over, as are
    // quests that wait for each other in a ring.
    const auto begins = [&](const XmlElement& quest) {
        const std::vector<int> before = XMLHelper::ParseIntList(quest, "prevQuest", ';');
        return std::ranges::all_of(before, [&](int id) { return done.contains(id); });
    };
    // The body runs before left.erase(next), so the id is stored while the iterator still holds.
    // If quest 2 waits for 1 and quest 3 for "1;2", they are done as 1, 2, 3 in whatever order
    // they stand.
    for (auto next = left.begin(); (next = std::ranges::find_if(left, begins)) != left.end(); left.erase(next))
        done.insert(next->attribute("id").as_int());
    for (const XmlElement& quest : left) tell(quest, "is never reached by its prevQuest");
}

// The value must be what the type needs, and there must be somewhere to go.
void CheckTransfer(const XmlElement& element, const Tell& tell) {
    AITransferDescriptor transfer;
    try {
        transfer = AITransferDescriptor(element);
    } catch (const DataError&) {
        return;  // told when its table is read
    }
    try {
        transfer.Numbers();
    } catch (const DataError& error) {
        tell(element, error.what());
    }
    const bool toPhase = element.parent().name() == std::string_view("transferPhase");
    const auto& targets = transfer._targetType;
    // No targetType at all counts as a single 0, hence at least one round. A type other than 0
    // needs no id here. For aiSets the id must have the same position as its type: two types of 0
    // with one aiSetId fail at i = 1. The return keeps this loop to one message.
    for (std::size_t i = 0; i < std::max<std::size_t>(targets.size(), 1); ++i)
        if ((targets.empty() || targets[i] == 0) &&
            (toPhase ? transfer._phaseId.empty() : i >= transfer._aiSetId.size()))
            return tell(element, toPhase ? "needs a phaseId" : "needs an aiSetId for each targetType");
}

// Whoever isn't there can't stand in the way: the room would be won, or lost, at once.
void CheckClearCondition(const XmlElement& condition, const XmlElement& gimmicks, const Tell& tell) {
    const std::string_view type = condition.attribute("type").value();
    const auto hasNoCategory = [](const XmlElement& one) { return one.attribute("category_id").as_int() == 0; };
    // With a value of 0, a condition on gimmicks still passes when at least one gimmick has no
    // category. Types that end in PROP or ACTOR need a value in any case.
    const bool isOfGimmicks = type.find("GIMMICK") != type.npos && !gimmicks.find_child(hasNoCategory);
    if (condition.attribute("value").as_int() == 0 &&
        (isOfGimmicks || type.ends_with("PROP") || type.ends_with("ACTOR")))
        tell(condition, "needs a value");
}

}  // namespace

void CheckRules(const Sources& sources, Mistakes& mistakes) {
    const Tell tell = [&](const XmlElement& element, const std::string& what) {
        mistakes.Add(sources.PlaceOf(element), what, Sources::NameOf(element));
    };
    // Where the word stands: it may be around many records.
    const auto tellIdle = [&](const XmlElement& element, const std::string& word, const std::string& value) {
        mistakes.Add(sources.PlaceOf(element, word.c_str()), word + value + " does nothing", Sources::NameOf(element));
    };
    for (const auto& [where, attributes] : needs)
        sources.Each(where, [&, names = attributes](const XmlElement& element) {
            const std::string lacking = Lacking(element, names);
            if (!lacking.empty()) tell(element, lacking + " above 0");
        });
    for (const auto& pair : pairs)
        sources.Each(pair.where, [&](const XmlElement& element) {
            // Three entries in rewardId and two in rewardProb give "rewardProb has 2 numbers for 3
            // in rewardId". For an optional pair, no chances at all is let through, but two for
            // three isn't.
            const std::size_t values = Count(element, pair.values), chances = Count(element, pair.chances);
            if (values != chances && !(pair.optional && chances == 0))
                tell(element, std::string(pair.chances) + " has " + std::to_string(chances) + " numbers for " +
                                  std::to_string(values) + " in " + pair.values);
        });
    for (const auto& [where, attributes] : idle)
        sources.Each(where, [&, names = attributes](const XmlElement& element) {
            if (!*names) tell(element, std::string("<") + element.name() + "> does nothing");
            for (const std::string_view name : StringHelper::Split(names, " "))
                if (const std::string word(name); element.attribute(word.c_str())) tellIdle(element, word, "");
        });
    CheckIdleTypes<PassiveType>(sources, "passiveData/*", tellIdle);
    CheckIdleTypes<AbnormalityEffectType>(sources, "abnormalityData/*/*", tellIdle);
    sources.Each("abnormalityData/*", [&](const XmlElement& condition) {
        if (!condition.attribute("kind").as_int() && !condition.attribute("noMessage").as_bool())
            tell(condition, "needs a kind, by which it is called, or noMessage");
    });
    CheckVain(sources, tell);
    sources.Each("eventScene_*", [&](const XmlElement& scene) { CheckScene(scene, tell); });
    sources.Each("platformingData/*/clearConditions/*", [&](const XmlElement& condition) {
        CheckClearCondition(condition, sources.Table("gimmickData"), tell);
    });
    sources.Each("questData/*", [&](const XmlElement& quest) { CheckSteps(quest, tell); });
    CheckOrder(sources, tell);
    // "!gauge" takes the children of transferPhase other than <gauge>, so that one isn't read as a
    // transfer.
    sources.Each("aiData/*/battleState/*/transferPhase/!gauge",
                 [&](const XmlElement& transfer) { CheckTransfer(transfer, tell); });
    sources.Each("aiData/*/battleState/*/aiSets/*/transferAiSet/*",
                 [&](const XmlElement& transfer) { CheckTransfer(transfer, tell); });
    sources.Each("pcExpSetData/expSets", [&](const XmlElement& rows) {
        std::set<int> levels;
        for (const XmlElement& row : rows.children()) levels.insert(row.attribute("level").as_int());
        // The levels in the set are distinct, so MAX_LEVEL of them from 1 to MAX_LEVEL leave no
        // gap. With a maximum of 3, the rows 1 and 3 fail by their number, and 0, 1, 2 by the
        // lowest. The size is compared first, so that begin and rbegin aren't read from an empty
        // set.
        if (levels.size() != economy::MAX_LEVEL || *levels.begin() != 1 || *levels.rbegin() != economy::MAX_LEVEL)
            tell(rows, "needs a row for each level from 1 to " + std::to_string(economy::MAX_LEVEL));
    });
    sources.Each("World/Dungeon", [&](const XmlElement& dungeon) {
        const std::string things = "blockTemplate_" + std::string(dungeon.attribute("id").value());
        // Dungeon 4 is looked up as blockTemplate_4. Asking first gives one message for the
        // dungeon instead of one for each room in it.
        if (!sources.Has(things)) return tell(dungeon, "there is no " + things + ".xml, so it is empty");
        const std::set<std::string> filled = Filled(sources, sources.Table(things));
        for (const auto& room : dungeon.select_nodes(".//Floor/Room"))
            if (const std::string block = room.node().attribute("block_id").value(); !filled.contains(block))
                tell(room.node(), things + ".xml has no block " + block + ", so it is empty");
    });
    const auto gimmick = [&](int id) {
        return sources.Table("gimmickData").find_child_by_attribute("id", std::to_string(id).c_str());
    };
    sources.Each("Block/presets/*/Doors/*", [&](const XmlElement& entry) {
        const int id = entry.attribute("value").as_int();
        const auto shape = [](const XmlElement& door, const char* across, const char* along) {
            return std::pair(door.attribute(across).as_int(), door.attribute(along).as_int());
        };
        // The sizes are compared crosswise: if door 10 is 2 wide and 1 high, gimmick 11 must be 1
        // wide and 2 high. A door id that isn't in gimmickData is passed over, but a missing
        // neighbour reads as 0 by 0, which doesn't match a door with a size.
        if (gimmick(id) && shape(gimmick(id), "width", "height") != shape(gimmick(id + 1), "height", "width"))
            tell(entry, "door " + std::to_string(id) + " needs the same door turned a quarter, gimmickData " +
                            std::to_string(id + 1));
    });
    sources.Each("questData/*/objectives/*/*", [&](const XmlElement& entry) {
        // The three parents of an entry are its objective, the list of objectives and the quest.
        if (IsDaily(entry.parent().parent().parent())) return;
        if (entry.attribute("type").value() == std::string_view("DELIVER_ITEM"))
            tell(entry, "only a DAILY quest takes a delivery");
        if (entry.name() == std::string_view("reward"))
            for (const XmlElement& item : entry.children()) tell(item, "only a DAILY quest gives an item");
    });
}

}  // namespace packer
