/*
 * Reads the groups of things that may stand in a dungeon's blocks, writes them back as XML, and
 * finds groups by category. Props, units, treasures and gimmicks share one shape, so a Section
 * describes each kind by its element names and member pointers, and the same templates serve all
 * four. Parse and Write both go through ForEachSection, which keeps the two directions in step: a
 * new kind is added there. Reading keeps the order of the document, while writing sorts templates
 * and groups by id.
 */
#include "data/world/BlockTemplateDescriptor.h"

#include <map>
#include <sstream>

#include "data/store/XmlTable.h"
#include "engine/base/Log.h"

namespace {

// How the groups of one kind stand in the document:
//
//   <prop_template>
//     <props id="1" category="10,11">
//       <prop id="100200101" x="3" y="5" z="0" dir="BOTTOM"/>
template <class Group>
struct Section {
    // The name finds the section under its block when reading. The names for group and entry
    // matter only to writing, as the reader takes every child whatever it is called.
    const char *name, *group, *entry;
    Must must;
    // These two lead from a block to its map of groups, and from a group to its list of things, so
    // that the templates below need not know the names of the members.
    OrderedMap<int, Group> BlockTemplateDescriptor::*groups;
    std::vector<ActorLocation> Group::*entries;

    static constexpr bool ofProps = std::is_same_v<Group, BlockPropTemplateDescriptor>;
    static constexpr bool ofUnits = std::is_same_v<Group, BlockUnitTemplateDescriptor>;
};

// The visitor must be generic, since each call hands it a Section of another type. The order of
// the calls is also the order in which the sections are written.
void ForEachSection(const auto& visit) {
    using Block = BlockTemplateDescriptor;
    visit(Section<BlockPropTemplateDescriptor>{"prop_template", "props", "prop", Must::Stand, &Block::_props,
                                               &BlockPropTemplateDescriptor::Props});
    visit(Section<BlockUnitTemplateDescriptor>{"unit_template", "units", "unit", Must::Stand, &Block::_units,
                                               &BlockUnitTemplateDescriptor::Units});
    visit(Section<BlockTreasureTemplateDescriptor>{"treasure_template", "treasures", "treasure", Must::No,
                                                   &Block::_treasures, &BlockTreasureTemplateDescriptor::Treasures});
    visit(Section<BlockGimmickTemplateDescriptor>{"gimmick_template", "gimmicks", "gimmick", Must::No,
                                                  &Block::_gimmicks, &BlockGimmickTemplateDescriptor::Gimmicks});
}

template <class Group>
ActorLocation ReadEntry(const Section<Group>& section, const XmlElement& element) {
    ActorLocation entry;
    RecordXml xml(element);
    // A prop may leave out its id and position and then keeps the zeros of ActorLocation. For the
    // other kinds they are required, and the direction is required for all.
    const Must must = section.ofProps ? Must::No : Must::Stand;
    xml("id", entry.Id, must)("x", entry.x, must)("y", entry.y, must)("dir", entry.Dir, Must::Stand);
    if (section.ofProps) xml("z", entry.z);
    // A missing team stays NONE. As WriteEntry leaves out both NONE and ENEMY, a unit marked ENEMY
    // comes back as NONE after it is written and read again.
    if (section.ofUnits) xml("team", entry.Team);
    return entry;
}

template <class Group>
void ReadSection(const Section<Group>& section, const RecordXml& block, OrderedMap<int, Group>& groups) {
    for (const XmlElement& element : RecordXml(block.Child(section.name, section.must)).Children()) {
        Group group;
        RecordXml xml(element);
        xml("id", group.Id, Must::Stand).List("category", group.Category, ',');
        // The parentheses are needed: without them, push_back would be looked up on the member
        // pointer instead of on the list it leads to.
        for (const XmlElement& child : xml.Children()) (group.*section.entries).push_back(ReadEntry(section, child));
        // The first group with an id wins. The later one has been read in full by now and is
        // dropped.
        if (groups.Has(group.Id)) {
            engine::log::Warning(section.name + (" id is duplicated. id=" + std::to_string(group.Id)));
            continue;
        }
        // Taken before the move, so that the key doesn't depend on a group that is being moved
        // from.
        const int id = group.Id;
        groups.Add(id, std::move(group));
    }
}

// Sorts by id without copying records, so the written text doesn't depend on the order in which
// groups were added. The pointers lead into the given map, which must stay unchanged while they
// are used.
template <class Record>
std::map<int, const Record*> ById(const OrderedMap<int, Record>& records) {
    std::map<int, const Record*> sorted;
    for (const auto& [id, record] : records) sorted.emplace(id, &record);
    return sorted;
}

template <class Group>
void WriteEntry(const Section<Group>& section, const ActorLocation& entry, XmlElement element) {
    element.append_attribute("id") = entry.Id;
    element.append_attribute("x") = entry.x;
    element.append_attribute("y") = entry.y;
    if (section.ofProps) element.append_attribute("z") = entry.z;
    element.append_attribute("dir") = EnumName(entry.Dir).c_str();
    // Who has no team is an enemy.
    if (section.ofUnits && entry.Team != ActorTeam::NONE && entry.Team != ActorTeam::ENEMY)
        element.append_attribute("team") = EnumName(entry.Team).c_str();
}

template <class Group>
void WriteSection(const Section<Group>& section, const OrderedMap<int, Group>& groups, XmlElement element) {
    for (const auto& [id, group] : ById(groups)) {
        XmlElement child = element.append_child(section.group);
        child.append_attribute("id") = id;
        child.append_attribute("category") = StringHelper::MakeListString(group->Category, ',').c_str();
        for (const ActorLocation& entry : group->*section.entries)
            WriteEntry(section, entry, child.append_child(section.entry));
    }
}

// Goes through all groups and keeps the order of the map. The result is empty when no group has
// the category, and a group that lists it twice is still found once. The pointers lead into the
// map, so they last no longer than the groups stay in their places.
template <class Group>
std::vector<const Group*> OfCategory(const OrderedMap<int, Group>& groups, int categoryId) {
    std::vector<const Group*> found;
    for (const auto& [id, group] : groups) {
        const auto& categories = group.Category;
        if (std::find(categories.begin(), categories.end(), categoryId) != categories.end()) found.push_back(&group);
    }
    return found;
}

}  // namespace

OrderedMap<int, BlockTemplateDescriptor> BlockTemplateDescriptor::Parse(std::string_view text) {
    OrderedMap<int, BlockTemplateDescriptor> templates;
    const XmlDocument document = ParseTable(text);
    for (const XmlElement& element : RecordXml(document->document_element()).Children()) {
        RecordXml xml(element);
        int id = 0;
        xml("block_id", id, Must::Stand);
        // The block is filled where it stands in the map. The reference is used up before the next
        // round adds another block.
        BlockTemplateDescriptor& block = templates.Add(id, {});
        block._id = id;
        ForEachSection([&](const auto& section) { ReadSection(section, xml, block.*section.groups); });
    }
    return templates;
}

std::string BlockTemplateDescriptor::Write(const OrderedMap<int, BlockTemplateDescriptor>& templates) {
    pugi::xml_document document;
    // pugixml puts a plain declaration of its own before a document that has none; this one takes
    // its place.
    XmlElement declaration = document.append_child(pugi::node_declaration);
    declaration.append_attribute("version") = "1.0";
    declaration.append_attribute("encoding") = "utf-8";
    declaration.append_attribute("standalone") = "yes";
    XmlElement root = document.append_child("root");
    for (const auto& [id, block] : ById(templates)) {
        XmlElement element = root.append_child("template");
        element.append_attribute("block_id") = id;
        // The pointer is captured under its own name because some compilers refuse to capture a
        // structured binding directly.
        ForEachSection([&, block = block](const auto& section) {
            // The section element is added even when it has no groups. Parse requires the sections
            // for props and units, so a block without them can still be read back.
            WriteSection(section, block->*section.groups, element.append_child(section.name));
        });
    }
    std::ostringstream text;
    document.save(text, "  ");
    return text.str();
}

std::vector<const BlockPropTemplateDescriptor*> BlockTemplateDescriptor::GetProps(int categoryId) const {
    if (categoryId != -1) return OfCategory(_props, categoryId);
    std::vector<const BlockPropTemplateDescriptor*> all;
    for (const auto& [id, group] : _props) all.push_back(&group);
    return all;
}

// Here -1 is a category like any other, and finds only groups that list it. The same goes for
// treasures and gimmicks.
std::vector<const BlockUnitTemplateDescriptor*> BlockTemplateDescriptor::GetUnits(int categoryId) const {
    return OfCategory(_units, categoryId);
}

std::vector<const BlockTreasureTemplateDescriptor*> BlockTemplateDescriptor::GetTreasures(int categoryId) const {
    return OfCategory(_treasures, categoryId);
}

std::vector<const BlockGimmickTemplateDescriptor*> BlockTemplateDescriptor::GetGimmicks(int categoryId) const {
    return OfCategory(_gimmicks, categoryId);
}
