#pragma once

#include <deque>
#include <string>

#include "core/Grid.h"
#include "data/Kinds.h"
#include "data/world/BlockPresetDescriptor.h"
#include "stage/map/GridRoom.h"

class DungeonDescriptor;

// Decides which block stands where on a floor: roads, rooms, dead ends, passages to other floors and the way down. It
// joins shapes (BlockPresetDescriptor::BlockColumn) first, and looks for the blocks that have them at the end.
//
// One generator makes one attempt, which may fail: whoever needs a map takes a new one then. Equal seeds make equal
// floors, so each kind keeps the order and the number of its draws.
class MapGenerator {
public:
    using Type = MapGeneratorType;

    void Setup(StageInstance* stage, int dungeonId, int levelId, int floorId);
    bool GenerateRandomMap();

    // What came out. The map takes it over.
    ::Grid<int>& Attr() { return _attr; }  // shapes
    ::Grid<int>& Grid() { return _grid; }  // block ids; 0: nothing
    int Width() const { return _attr.Width(); }
    int Height() const { return _attr.Height(); }
    std::deque<GridRoom>& Rooms() { return _rooms; }
    std::deque<GridRoad>& EndRoads() { return _endRoads; }
    std::deque<GridRoad>& Exits() { return _exits; }              // the passages
    Direction StartDirection() const { return _startDirection; }  // the hero's first look
    int StartBlockShape() const { return _startBlockShape; }
    int StartBlockId() const { return BlockOf(_startBlockShape); }  // 0: there is none
    int EndBlockId() const { return BlockOf(_endBlockShape); }

    static std::string ConvertAttrToElements(int shape);  // "TOP,ROOM,"

private:
    class Growth;

    bool CanGenerate() const;
    bool GenerateRandomMapNormal(bool extended);
    bool GenerateRandomMapLinear();
    bool GenerateRandomMapFixed();

    // Steps from the current cell, which they move on.
    void Start();
    bool GenerateRoad(float connectChance);
    bool GenerateRoads(int count, float connectChance);
    void ConnectRoad(float chance);
    // With `goOn`, the road continues behind the room unless something is in its way.
    bool GenerateRoadAndRoom(const DungeonFloorBlockDescriptor& record, bool goOn);
    bool GenerateAbove(int shape);  // false when there is no room for it

    void GenerateRoom(const GridCell& cell, int width, int height, const DungeonFloorBlockDescriptor& record);
    void GenerateEndRoad(const DungeonFloorBlockDescriptor& record, const GridCell& cell);
    void GeneratePhysicalMap();
    void ConvertAttrToGrid();
    void ConvertGridToAttr();

    int ShapeAt(const GridCell& cell) const;
    bool IsEmptyGrid(const GridCell& cell, int width, int height) const;
    bool IsEndRoad(const GridCell& cell) const;
    int BlockOf(int shape) const;

    StageInstance* _currentStage = nullptr;
    const DungeonDescriptor* _dungeonDesc = nullptr;
    const DungeonLevelDescriptor* _levelDesc = nullptr;
    const DungeonFloorDescriptor* _floorDesc = nullptr;
    std::map<int, int> _blockDict;  // shape → block
    int _startBlockShape = 0, _endBlockShape = 0, _passageBlockShape = 0;

    ::Grid<int> _attr, _grid;
    GridCell _current;
    std::deque<GridRoom> _rooms;
    std::deque<GridRoad> _endRoads, _exits;
    Direction _startDirection = Direction::BOTTOM;
};
