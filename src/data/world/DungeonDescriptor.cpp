/*
 * Reads a dungeon with its levels from XML, links the levels to each other, and packs the whole.
 * The constructor reads the fields, then the levels of every group, then chains them by id and
 * turns the ids into pointers. Load ends with the same last step. The pointers lead into
 * _levelDict, so LinkPrevNextLevel has to run again after a change that moves its levels.
 */
#include "data/world/DungeonDescriptor.h"

#include "core/ResourceManager.h"
#include "data/store/TableManager.h"
#include "data/store/XmlTable.h"

DungeonDescriptor::DungeonDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("type", _type)("enable", _enable)("enable_level", _enableLevel)("class", _class)("name", _name);
    xml("sprite", _sprite)("x", _x)("y", _y)("width", _width)("height", _height)("maps", _maps);
    xml("progress_mode", _progressMode)("bgm", _bgm)("preset", _preset)("texture", _texture);
    xml("default_block_id", _defaultBlockId)("expand", _expand)("block_template", _blockTemplate);
    for (const XmlElement& group : xml.Children()) ReadLevels(group);
    // Only now are all levels in: the chain runs across groups, and its pointers need a map that
    // no longer grows.
    ChainLevels();
}

// The levels of a group stand in a table of their own, or right here. The packer, which has all its tables from the
// authors' files, knows no such word.
void DungeonDescriptor::ReadLevels(const XmlElement& group) {
    std::string table;
    RecordXml xml(group);
    if (!XmlAudit::Current()) xml("level_data", table);
    const auto asset = table.empty()
                           ? nullptr
                           : ResourceManager::Load<engine::TextAsset>(std::string(TableManager::TABLE_PATH) + table);
    // Must live as long as the loop, since the elements are mere handles into it. Without an asset
    // it is empty, and the group's own children are read.
    const XmlDocument document = ParseTable(asset ? TableManager::LoadTextAsset(table, *asset) : "");
    for (const XmlElement& element : RecordXml(asset ? document->document_element() : group).Children()) {
        DungeonLevelDescriptor level(element);
        const int id = level._id;
        _levelDict.Add(id, std::move(level));
    }
}

// The regular levels follow each other in the order in which they are written.
void DungeonDescriptor::ChainLevels() {
    DungeonLevelDescriptor* previous = nullptr;
    for (auto& [id, level] : _levelDict) {
        // Levels tied to a quest are stepped over and keep the ids they came with. If the second
        // of the levels 1, 2 and 3 has a quest, 1 gets 3 as its next and 3 gets 1 as its previous.
        if (level._condition._questId != 0) continue;
        if (previous) {
            previous->_nextLevelId = id;
            level._prevLevelId = previous->_id;
        }
        previous = &level;
    }
    LinkPrevNextLevel();
}

void DungeonDescriptor::LinkPrevNextLevel() {
    for (auto& [id, level] : _levelDict) {
        // An id that finds no level leaves the pointer as it was; it isn't cleared.
        if (const auto* previous = _levelDict.Find(level._prevLevelId)) level._prevLevel = previous;
        if (const auto* next = _levelDict.Find(level._nextLevelId)) level._nextLevel = next;
    }
}

void DungeonDescriptor::Load(BinaryReader& reader) {
    DescriptorBase::Load(reader);
    // Pointers are places in memory, so they are set anew once the levels have been read.
    LinkPrevNextLevel();
}

// The order is the layout of the packed record. Changing it makes data packed before unreadable.
void DungeonDescriptor::Fields(BinaryHelper& packed) {
    packed.Serialize(_id, AsByte(_type), _enable, _enableLevel, AsByte(_class), _name, _sprite, _x, _y, _width, _height,
                     _maps, _progressMode, _bgm, _preset, _texture, _defaultBlockId, _expand, _blockTemplate,
                     _levelDict);
}
