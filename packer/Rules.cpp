#include "packer/Rules.h"

#include <set>

#include "core/StringHelper.h"
#include "core/XMLHelper.h"

namespace packer {

namespace {

// Numbers above 0 that an element can't be without.
constexpr struct {
    const char *where, *attributes;
} needs[] = {{"monsterData/*", "scale width height maxLevel moveSpeed"}, {"gimmickData/*", "width height"}};

// Lists that run along each other. Where the second may be missing, one without it is drawn like any other.
constexpr struct {
    const char *where, *values, *chances;
    bool optional;
} pairs[] = {{"levelSets/*/*", "rewardId", "rewardProb", false},
             {"gimmickPatternData/*/effect", "skillId", "prob", true}};

std::size_t Count(const XmlElement& element, const char* list) {
    return XMLHelper::ParseStringList(element, list, ';').size();
}

std::string Lacking(const XmlElement& element, std::string_view attributes) {
    std::string lacking;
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
        for (const char* turn : {"rot90", "rot180", "rot270"}) blocks.insert(block.attribute(turn).value());
    }
    return blocks;
}

}  // namespace

void CheckRules(const Sources& sources, Mistakes& mistakes) {
    const auto tell = [&](const XmlElement& element, const std::string& what) {
        mistakes.Add(sources.PlaceOf(element), what, Sources::NameOf(element));
    };
    for (const auto& [where, attributes] : needs)
        sources.Each(where, [&, names = attributes](const XmlElement& element) {
            const std::string lacking = Lacking(element, names);
            if (!lacking.empty()) tell(element, lacking + " above 0");
        });
    for (const auto& pair : pairs)
        sources.Each(pair.where, [&](const XmlElement& element) {
            const std::size_t values = Count(element, pair.values), chances = Count(element, pair.chances);
            if (values != chances && !(pair.optional && chances == 0))
                tell(element, std::string(pair.chances) + " has " + std::to_string(chances) + " numbers for " +
                                  std::to_string(values) + " in " + pair.values);
        });
    sources.Each("World/Dungeon", [&](const XmlElement& dungeon) {
        const std::string things = "blockTemplate_" + std::string(dungeon.attribute("id").value());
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
        if (gimmick(id) && shape(gimmick(id), "width", "height") != shape(gimmick(id + 1), "height", "width"))
            tell(entry, "door " + std::to_string(id) + " needs the same door turned a quarter, gimmickData " +
                            std::to_string(id + 1));
    });
    sources.Each("questData/*/objectives/*/*", [&](const XmlElement& condition) {
        const XmlElement quest = condition.parent().parent().parent();
        if (condition.attribute("type").value() == std::string_view("DELIVER_ITEM") &&
            quest.attribute("type").value() != std::string_view("DAILY"))
            tell(condition, "only a DAILY quest takes a delivery");
    });
}

}  // namespace packer
