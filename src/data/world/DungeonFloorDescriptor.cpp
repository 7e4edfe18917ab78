/*
 * Reads one floor of a dungeon level from its XML element and hands its members to a BinaryHelper
 * for the packed form. Width and height are read before the grids, since each grid is parsed
 * against them.
 */
#include "data/world/DungeonFloorDescriptor.h"

DungeonFloorDescriptor::DungeonFloorDescriptor(int id, const XmlElement& element) : _id(id) {
    RecordXml xml(element);
    xml("width", _width)("height", _height)("level", _level);
    xml("prop_id", _propId)("unit_id", _unitId)("treasure_id", _treasureId)("gimmick_id", _gimmickId);
    xml("passage", _passage)("passageLevel", _passageLevel)("genType", _genType);
    // There is one road block, so the last Road element wins, while EndRoad and Room elements add
    // up.
    for (const XmlElement& child : xml.Children("Road")) _road = std::make_unique<DungeonFloorBlockDescriptor>(child);
    for (const XmlElement& child : xml.Children("EndRoad")) _endRoads.emplace_back(child);
    for (const XmlElement& child : xml.Children("Room")) _rooms.emplace_back(child);

    // A floor without the named element leaves that grid as it was constructed.
    const auto read = [&](const char* name, Grid<int>& grid) {
        for (const XmlElement& child : xml.Children(name)) {
            StringHelper::ParseIntArray(RecordXml(child).Element().child_value(), grid, _width, _height, true);
        }
    };
    read("Blocks", _blocks);
    read("Props", _props);
    read("Units", _units);
    read("Treasures", _treasures);
    read("Gimmicks", _gimmicks);
}

void DungeonFloorDescriptor::Fields(BinaryHelper& packed) {
    packed.Serialize(_id, _width, _height, _level, _propId, _unitId, _treasureId, _gimmickId, _passage, _passageLevel,
                     AsByte(_genType), _road, _endRoads, _rooms, _blocks, _props, _units, _treasures, _gimmicks);
}
