/*
 * Builds a dungeon level with its condition, boss and treasure lists and floors from XML, and
 * packs them for binary storage. The floors stand in one vector in the order of the document, and
 * that order decides their numbers and which floor comes next. Passage floors stay in the vector
 * but are skipped when floors are counted or followed. Floors are handed out as pointers into the
 * vector and recognised by address, so it must not be changed while such a pointer is in use.
 */
#include "data/world/DungeonLevelDescriptor.h"

#include <algorithm>

namespace {

// The range constructor of the vector builds a Record in place from each child, so the explicit
// constructors that take an XmlElement are enough. The order of the children is kept.
template <class Record>
std::vector<Record> ReadEach(const XmlElement& element) {
    const auto children = RecordXml(element).Children();
    return {children.begin(), children.end()};
}

// One element may describe several floors that are alike: "id" is then a list. Without an id there is no floor.
std::vector<int> FloorIds(const XmlElement& element) {
    // The id is read as text first to see whether it is a list: "3;4" is split here into 3 and 4,
    // while text without a semicolon is left to RecordXml's own reading of an int vector.
    std::string text;
    std::vector<int> ids;
    RecordXml xml(element);
    xml("id", text);
    if (text.find(';') != text.npos) return StringHelper::ParseIntList(text, ';');
    xml("id", ids);
    return ids;
}

// Counting, numbering and the search for the next floor share this test, so that they agree on
// which floors are passages.
bool IsRegular(const DungeonFloorDescriptor& floor) { return floor._passageLevel == 0; }

}  // namespace

DungeonLevelConditionDescriptor::DungeonLevelConditionDescriptor(const XmlElement& element) {
    RecordXml{element}("questId", _questId)("objectId", _questObjectIds)("replaceLevelId", _replaceLevelId);
}

void DungeonLevelConditionDescriptor::Fields(BinaryHelper& packed) {
    packed.Serialize(_questId, _questObjectIds, _replaceLevelId);
}

DungeonBossInfoDescriptor::DungeonBossInfoDescriptor(const XmlElement& element) {
    RecordXml{element}("id", _id)("bossName", _bossName)("icon", _icon).ByNumber("type", _type);
}

std::vector<DungeonBossInfoDescriptor> DungeonBossInfoDescriptor::Parse(const XmlElement& element) {
    return ReadEach<DungeonBossInfoDescriptor>(element);
}

void DungeonBossInfoDescriptor::Fields(BinaryHelper& packed) { packed.Serialize(_id, _bossName, _icon, AsByte(_type)); }

DungeonTreasureInfoDescriptor::DungeonTreasureInfoDescriptor(const XmlElement& element) {
    RecordXml{element}("treasure", _propIds);
}

std::vector<DungeonTreasureInfoDescriptor> DungeonTreasureInfoDescriptor::Parse(const XmlElement& element) {
    return ReadEach<DungeonTreasureInfoDescriptor>(element);
}

void DungeonTreasureInfoDescriptor::Fields(BinaryHelper& packed) { packed.Serialize(_propIds); }

DungeonLevelDescriptor::DungeonLevelDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("name", _name)("des", _descId)("mode", _mode)("open_level", _openLevel);
    xml("offset_x", _offsetX)("offset_y", _offsetY)("ambient_light_color", _ambientLightColor);
    xml("light_color", _dirLightColor)("light_intensity", _dirLightIntensity);
    xml("point_light_color", _pointLightColor)("point_light_intensity", _pointLightIntensity);
    xml("fog", _fogEnabled)("fog_type", _fogType)("fog_color", _fogColor)("fog_density", _fogDensity);
    xml("fog_start", _fogStart)("fog_end", _fogEnd)("fog_background", _fogBackground)("dungeon_mask", _dungeonMask);
    xml("effect", _effect)("effect_type", _effectType)("skybox", _skybox)("genType", _genType);
    // The single condition and the two lists are assigned, not extended: if an element of the same
    // name is repeated, the last one replaces what came before.
    for (const XmlElement& child : xml.Children("Condition")) _condition = DungeonLevelConditionDescriptor(child);
    for (const XmlElement& child : xml.Children("BossInfo")) _bossInfos = DungeonBossInfoDescriptor::Parse(child);
    for (const XmlElement& child : xml.Children("treasureInfo"))
        _treasureInfos = DungeonTreasureInfoDescriptor::Parse(child);
    // Each id gets a floor of its own, built from the same element: "3;4" gives two neighbouring
    // floors that differ only in _id.
    for (const XmlElement& child : xml.Children("Floor"))
        for (const int id : FloorIds(child)) _floors.emplace_back(id, child);
}

// The ids of the nebouring levels are packed, though the XML constructor doesn't read them. The
// pointers _prevLevel and _nextLevel are left out, as an address means nothing in another run.
void DungeonLevelDescriptor::Fields(BinaryHelper& packed) {
    packed.Serialize(_id, _name, AsByte(_mode), _descId, _openLevel, _offsetX, _offsetY, _dirLightColor,
                     _dirLightIntensity, _pointLightColor, _pointLightIntensity, _ambientLightColor, _fogEnabled,
                     AsByte(_fogType), _fogColor, _fogDensity, _fogStart, _fogEnd, _fogBackground, _dungeonMask,
                     _effect, AsByte(_effectType), _skybox, AsByte(_genType), _condition, _bossInfos, _treasureInfos,
                     _floors, _prevLevelId, _nextLevelId);
}

// With 0 the first floor matches whatever its id or kind. The result is null for an unknown id or
// a level without floors.
const DungeonFloorDescriptor* DungeonLevelDescriptor::FindFloor(int floorId) const {
    for (const DungeonFloorDescriptor& floor : _floors)
        if (floorId == 0 || floor._id == floorId) return &floor;
    return nullptr;
}

int DungeonLevelDescriptor::FloorCount() const {
    return static_cast<int>(std::count_if(_floors.begin(), _floors.end(), IsRegular));
}

// Counts regular floors up to and including the given one. For a regular floor, a passage floor
// and another regular floor the numbers are 1, 1 and 2: a passage shares the number of the regular
// floor before it. A copy of a floor isn't found, because addresses are compared.
int DungeonLevelDescriptor::GetFloorNumber(const DungeonFloorDescriptor* floor) const {
    int number = 0;
    for (const DungeonFloorDescriptor& other : _floors) {
        number += IsRegular(other);
        if (&other == floor) return number;
    }
    return 0;
}

const DungeonFloorDescriptor* DungeonLevelDescriptor::FindNextFloor(const DungeonFloorDescriptor* floor) const {
    bool passed = false;
    for (const DungeonFloorDescriptor& other : _floors) {
        // The test comes before passed is updated, so a floor is never its own successor. A
        // passage floor leads to the next regular one behind it; the last regular floor, null or a
        // floor of another level gives null.
        if (passed && IsRegular(other)) return &other;
        passed = passed || &other == floor;
    }
    return nullptr;
}
