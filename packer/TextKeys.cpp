/*
 * Works out which text keys the elements of the tables ask for and adds a mistake for each key
 * that has no text. CheckTextKeys goes through the rows of shownTexts, lets Sources::Each find the
 * elements of a row, and has KeysOf fill in the pattern with the values that ValueOf reads.
 * Showing a text in a new place takes no more than a new row.
 */
#include "packer/TextKeys.h"

#include "core/StringHelper.h"
#include "engine/files/Localization.h"

namespace packer {

namespace {

// The key has the values of attributes in it: {id}, {^id} of an element around it, {id:2} with two digits. Where one of
// them is missing or 0, nothing is shown.
struct Shown {
    // The first is a way for Sources::Each, the second a pattern for KeysOf.
    const char *where, *key;
};

constexpr Shown shownTexts[] = {
    {"pcData/*", "{name}"},
    {"prop/*", "{Name}"},
    {"npcData/*", "{name}"},
    {"npcData/*/*/*", "{key}"},
    {"monsterData/*", "monster_name_{id}"},
    {"monsterData/*", "{finishDialogue}"},
    {"monsterBook/*", "{name}"},
    {"monsterBook/*", "{desc}"},
    {"monsterBook/*", "{charDesc}"},
    {"abnormalityData/*", "ABNORMALITY_KIND_{kind}"},
    {"gimmickData/*", "gimmick_name_{id}"},
    {"passiveData/*", "passive_dec_{desNo}"},
    {"skillData/*", "pcSkill_name_{desNo}"},
    {"skillData/*", "pcSkill_dec_{desNo}"},
    {"pcSkillInfoData/*/*", "{desc}"},
    {"aiData/*/battleState/*/transferPhase/gauge", "gauge_dec_{desc}"},
    {"aiData/*/battleState/*/aiSets/*", "ai_dec_{dialogue}"},
    {"aiData/*/battleState/*/aiSets/*/actions/*", "ai_dec_{dialogue}"},

    {"consumableItem/*", "consumable_name_{desNo}"},
    {"consumableItem/*", "consumable_dec_{desNo}"},
    {"usableItem/*", "usable_name_{desNo}"},
    {"usableItem/*", "usable_dec_{desNo}"},
    {"spinelItem/*", "spinel_name_{desNo}"},
    {"spinelItem/*", "spinel_dec_{desNo}"},
    {"equippableItem/*", "equip_name_{desNo}"},
    {"equippableItem/*", "equip_dec_{desNo}"},
    {"avatarItem/*", "avatar_name_{desNo}"},
    {"avatarItem/*", "avatar_dec_{desNo}"},

    {"World/Town", "{name}"},
    {"World/Town/*", "{name}"},
    {"World/Dungeon", "{name}"},
    {"World/Dungeon", "dungeon_dec_{id}"},
    {"World/Dungeon/*/*", "Section_name_{des}"},
    {"World/Dungeon/*/*", "Section_dec_{des}"},
    {"portalData/*", "{name}"},
    {"platformingData/*/clearConditions", "ClearCondition_name_{desc}"},
    {"platformingData/*/clearConditions", "tip_dec_{tipdesc}"},

    {"questData/*", "quest_name_{id}"},
    {"questData/*/objectives/*", "questObject_name_{^id}{id:2}"},
    {"tutorialData/*", "{title}"},
    {"tutorialData/*", "{message}"},
    {"initData/*", "{label}"},
    {"eventScene_*/sequence/chat", "{name}"},
    {"eventScene_*/sequence/chat", "{chat}"},
    {"eventScene_*/sequence/question", "{name}"},
    {"eventScene_*/sequence/question", "{chat}"},
    {"eventScene_*/sequence/balloon", "{chat}"},
    {"eventScene_*/sequence/message", "{text}"},
};

// An empty result means that there is nothing to show, and KeysOf then makes no key.
std::string_view ValueOf(XmlElement element, std::string name) {
    if (name.starts_with('^')) {
        name.erase(0, 1);
        // Starts at the parent, so the element's own attribute of that name is not taken. Without
        // a match it ends at the empty node, whose attributes read as empty.
        do element = element.parent();
        while (element && !element.attribute(name.c_str()));
    }
    const std::string_view value = element.attribute(name.c_str()).value();
    return value == "0" ? "" : value;
}

// A list in an attribute makes one key of each of its parts.
std::vector<std::string> KeysOf(std::string_view pattern, const XmlElement& element) {
    // Fills in the first placeholder and leaves the rest of the pattern to a call of its own. For
    // id 3 inside an element with id 7, "questObject_name_{^id}{id:2}" becomes
    // "questObject_name_703".
    const auto from = pattern.find('{'), to = pattern.find('}');
    // Ends the recursion. What follows the last placeholder counts as one key even when it is
    // empty: with no key here, the loop below would have nothing to append to.
    if (from == pattern.npos) return {std::string(pattern)};
    const auto field = StringHelper::Split(pattern.substr(from + 1, to - from - 1), ":");
    std::vector<std::string> keys;
    for (const std::string_view part : StringHelper::Split(ValueOf(element, std::string(field[0])), ";")) {
        if (part.empty()) continue;
        // The number after the colon isn't read; its presence alone pads a single character to
        // two.
        const std::string zeros(field.size() == 2 && part.size() < 2 ? "0" : "");
        // Each part meets each ending: lists of 2 and 3 parts make 6 keys, and one missing value
        // leaves none.
        for (const std::string& rest : KeysOf(pattern.substr(to + 1), element)) {
            keys.push_back(std::string(pattern.substr(0, from)) + zeros + std::string(part) + rest);
        }
    }
    return keys;
}

}  // namespace

void CheckTextKeys(const Sources& sources, Mistakes& mistakes) {
    for (const auto& [where, pattern] : shownTexts) {
        sources.Each(where, [&, key = pattern](const XmlElement& element) {
            for (const std::string& text : KeysOf(key, element)) {
                if (sources.HasText(text) || engine::Localization::Current().Has(text)) continue;
                // Added for each missing key, so one element with a list can give several
                // mistakes.
                mistakes.Add(sources.PlaceOf(element), "there is no text " + text, Sources::NameOf(element));
            }
        });
    }
}

}  // namespace packer
