/*
 * Turns block ids into the cells of a floor. The random route lets a MapGenerator lay out a grid
 * of ids, takes over its rooms and roads and places a block every 12 cells, while the other two
 * routes put a single block on a floor of 60 by 60 cells. Init has to size the grids first;
 * AddBlock then copies a block's cells into them and notes start, end and portal as it meets them.
 * The start direction depends on those finds and is settled last.
 */
#include "core/ResourceManager.h"
#include "core/Well512.h"
#include "data/store/TableManager.h"
#include "data/world/BlockDescriptor.h"
#include "data/world/DungeonDescriptor.h"
#include "stage/StageInstance.h"
#include "stage/map/Block.h"
#include "stage/map/BlockTile.h"
#include "stage/map/Map.h"
#include "stage/map/MapGenerator.h"

namespace {

// 60 cells make 5 by 5 blocks of 12, which is also the size of the one room on a survival floor.
constexpr int FIXED_SIZE = 60;      // of a floor that is a single block, in cells
// Rooms count up from 1, so the two ranges stay apart for up to 99 rooms.
constexpr int FIRST_ROAD_ID = 100;  // smaller instance ids are rooms
constexpr int START_TRIES = 1000;

const DungeonFloorDescriptor* FindFloor(const DungeonDescriptor& dungeon, int levelId, int floorId) {
    const DungeonLevelDescriptor* level = dungeon._levelDict.Find(levelId);
    return level ? level->FindFloor(floorId) : nullptr;
}

// The art set may have another block in the place of one.
int Revised(const DungeonDescriptor& dungeon, int blockId) {
    // An unknown preset and a block without a replacement both end in the id that came in, so the
    // result can be used unchecked.
    const BlockPresetDescriptor* preset = BlockDescriptor::PresetDict().Find(dungeon._preset);
    const int* revised = preset ? preset->_revisedBlockDict.Find(blockId) : nullptr;
    return revised ? *revised : blockId;
}

// A grid of 3 by 2 becomes 5 by 4 and (0, 0) moves to (1, 1). The new rim stays 0, which means no
// block and no shape.
Grid<int> WithBorder(const Grid<int>& inner) {
    Grid<int> grid(inner.Width() + 2, inner.Height() + 2);
    for (int y = 0; y < inner.Height(); ++y)
        for (int x = 0; x < inner.Width(); ++x) grid(x + 1, y + 1) = inner(x, y);
    return grid;
}

// The light in the arch of a passage tells what waits behind it.
void AddPassageEffect(engine::Object& block, const GridRoad* exit) {
    // If the exit, its level or its floor can't be found, the effect is passage_00, as for every
    // level but 2.
    const DungeonLevelDescriptor* level = exit ? exit->LevelDesc() : nullptr;
    const DungeonFloorDescriptor* floor = level ? level->FindFloor(exit->ExitFloorId) : nullptr;
    const bool isWorst = floor && floor->_passageLevel == 2;
    const auto* path = isWorst ? "Prefab/Effect/Fx_Field/passage_01" : "Prefab/Effect/Fx_Field/passage_00";
    ResourceManager::Create(path, &block);
}

}  // namespace

void Map::Init(int width, int height) {
    _collision = Grid<int>(width, height, GridCell::BLOCK);  // where no block is, there is nothing to stand on
    _occlusion = Grid<int>(width, height);
    _heights = Grid<float>(width, height);
    _tiles = Grid<engine::Ref<BlockTile>>(width, height);
}

// Takes the lowest left cell of the block, in cells rather than blocks. Null means that nothing
// was placed and the grids are untouched.
engine::Object* Map::AddBlock(int blockId, int x, int y) {
    const BlockDescriptor* desc = TableManager::Instance().FindBlock(blockId);
    if (!desc || desc->_collision.Empty()) return nullptr;  // a set of blocks has no cells of its own

    bool isPassage = false;
    for (int row = 0; row < desc->_height; ++row)
        for (int column = 0; column < desc->_width; ++column) {
            const GridCell cell{x + column, y + row};
            // A block that reaches over the edge is clipped: placed at 0 on a floor 60 wide, its
            // columns from 60 on are dropped.
            if (!_collision.Contains(cell.x, cell.y)) continue;
            const int code = _collision(cell.x, cell.y) = desc->_collision(column, row);
            if (!desc->_occlusion.Empty()) _occlusion(cell.x, cell.y) = desc->_occlusion(column, row);
            if (!desc->_heights.Empty()) _heights(cell.x, cell.y) = desc->_heights(column, row);
            // Cells are scanned row by row from the lowest, and the first find stays, also over
            // later blocks.
            if (code == GridCell::PORTAL_DESTINATION && !_portalPosition) _portalPosition = cell;
            if (code == GridCell::END && !_endPosition) {
                _endPosition = cell;
                // Without a portal so far, the cell below the end serves: an end at (30, 40) gives
                // (30, 39). A destination met later in the scan no longer replaces it.
                if (!_portalPosition) _portalPosition = GridCell{cell.x, cell.y - 1};
            }
            if (code == GridCell::START && !_startPosition) _startPosition = cell;
            isPassage |= code == GridCell::PASSAGE;
        }

    engine::Object* object = ResourceManager::Create("Prefab/Block", &Host());
    object->SetLocalPosition(StageInstance::GetActorPosition(x, y, desc->_width, desc->_height));
    object->SetLocalAngles({0, 180, 0});  // models of blocks look towards the viewer
    object->Get<Block>()->Setup({.desc = desc, .x = x, .y = y});
    // Exits are kept in blocks, so cell 36 is looked up as block 3.
    if (isPassage) AddPassageEffect(*object, GridRoad::At(_exits, x / BLOCK_WIDTH, y / BLOCK_HEIGHT));
    return object;
}

// A floor of many blocks, as the generator has laid them.

bool Map::GenerateRandomMap(StageInstance& stage, const DungeonDescriptor& dungeon, int levelId, int floorId) {
    _owner = &stage;
    _dungeonDesc = &dungeon;
    MapGenerator generator;
    generator.Setup(&stage, dungeon._id, levelId, floorId);
    // On failure only the owner and the dungeon have been set; the grids and lists are as before,
    // and the caller can simply call again.
    if (!generator.GenerateRandomMap()) return false;

    // Its entries point into the lists replaced below. New ones are taken only after the moves,
    // from the lists this map owns.
    _platformingBlockDict.clear();
    _rooms = std::move(generator.Rooms());
    _endRoads = std::move(generator.EndRoads());
    _exits = std::move(generator.Exits());
    _blocks = std::move(generator.Grid());
    _attrs = std::move(generator.Attr());
    const DungeonFloorDescriptor* floor = FindFloor(dungeon, levelId, floorId);
    // Has to come before the zeroes are filled, so that the rim gets the default block too.
    if (floor && dungeon._expand && !floor->IsFixedStage()) AddBorder();
    for (int& id : _blocks.Cells())
        if (id == 0) id = dungeon._defaultBlockId;

    PlaceBlocks(generator.StartBlockId(), generator.EndBlockId());
    if (_startBlockPosition) {
        // y grows upwards: a start block at (3, 2) that is open at the top leads to (3, 3), any
        // other to (3, 1).
        const bool isAbove = generator.StartBlockShape() & BlockPresetDescriptor::TOP;
        _firstBlockPosition = GridCell{_startBlockPosition->x, _startBlockPosition->y + (isAbove ? 1 : -1)};
    }
    // Has to follow PlaceBlocks, which still needs the block ids that are overwritten here.
    NumberRooms();
    if (_startPosition)
        _startDirection = generator.StartDirection();
    else
        TakeRandomStart();
    return true;
}

void Map::AddBorder() {
    _expand = true;
    _blocks = WithBorder(_blocks);
    _attrs = WithBorder(_attrs);
    // Rooms and roads are found by their place in the grid, so they must move by the same one
    // block.
    const auto move = [](auto& roads) {
        for (GridRoad& road : roads) ++road.x, ++road.y;
    };
    move(_rooms), move(_endRoads), move(_exits);
}

void Map::PlaceBlocks(int startBlockId, int endBlockId) {
    const int width = _blocks.Width(), height = _blocks.Height();
    Init(width * BLOCK_WIDTH, height * BLOCK_HEIGHT);
    _blockIds = Grid<int>(width, height);
    _blockObjs = Grid<engine::Ref<engine::Object>>(width, height);
    _blockAdjusted = Grid<char>(width, height);

    int instanceId = FIRST_ROAD_ID;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const int id = _blocks(x, y);
            if (id == 0) continue;
            // Compares the id as it stands in the grid, before Revised swaps it for the art set's
            // block.
            if (id == startBlockId)
                _startBlockPosition = GridCell{x, y};
            else if (id == endBlockId)
                _endBlockPosition = GridCell{x, y};

            engine::Object* block = AddBlock(Revised(*_dungeonDesc, id), x * BLOCK_WIDTH, y * BLOCK_HEIGHT);
            // A block that couldn't be placed keeps instance id 0 and uses up no number.
            if (!block) continue;
            _blockObjs(x, y) = block;
            _blockIds(x, y) = instanceId;
            if (GridRoad* endRoad = GridRoad::At(_endRoads, x, y)) {
                endRoad->BlockInstanceId = instanceId;
                if (endRoad->ClearState()) _platformingBlockDict[instanceId] = endRoad;
            }
            if (GridRoad* exit = GridRoad::At(_exits, x, y)) exit->BlockInstanceId = instanceId;
            // Blocks within rooms are counted as well. If a room covers the blocks 103 and 104,
            // those numbers are replaced later and the roads have a gap there.
            ++instanceId;
        }
}

// Gives all blocks of a room one number in place of their own. In the records only the lower left
// block keeps it, the rest become 0, so each room shows up once.
void Map::NumberRooms() {
    int number = 0;
    for (GridRoom& room : _rooms) {
        room.BlockInstanceId = ++number;
        if (room.ClearState()) _platformingBlockDict[number] = &room;
        for (int y = room.y; y < room.y + room.Height; ++y)
            for (int x = room.x; x < room.x + room.Width; ++x) {
                _blocks(x, y) = 0;
                _blockIds(x, y) = number;
            }
        _blocks(room.x, room.y) = number;
    }
}

void Map::TakeRandomStart() {
    // Gives up after 1000 misses, and then the floor has no start position.
    for (int i = 0; i < START_TRIES && !_startPosition; ++i) {
        const int x = Well512::Next(0, Width()), y = Well512::Next(0, Height());
        if (GetCollision(x, y) == GridCell::EMPTY) _startPosition = GridCell{x, y};
    }
}

// A floor that is a single large block.

bool Map::GenerateMap(StageInstance& stage, const DungeonDescriptor& dungeon, int levelId, int) {
    _owner = &stage;
    _dungeonDesc = &dungeon;
    Init(FIXED_SIZE, FIXED_SIZE);
    // With an unknown level or no default block the floor stays solid wall, yet the result is
    // still true.
    if (dungeon._levelDict.Has(levelId) && dungeon._defaultBlockId != 0) AddBlock(dungeon._defaultBlockId, 0, 0);
    FaceAwayFromStart();
    return true;
}

bool Map::GenerateSurvivalMap(StageInstance& stage, const DungeonDescriptor& dungeon, int levelId, int floorId) {
    _owner = &stage;
    _dungeonDesc = &dungeon;
    Init(FIXED_SIZE, FIXED_SIZE);
    // Every block belongs to instance 1, the number the room gets below.
    _blockIds = Grid<int>(FIXED_SIZE / BLOCK_WIDTH, FIXED_SIZE / BLOCK_HEIGHT, 1);
    if (const DungeonLevelDescriptor* level = dungeon._levelDict.Find(levelId)) {
        const DungeonFloorDescriptor* floor = level->FindFloor(floorId);
        // A known level needs a floor with at least one room; only the first room is used.
        if (!floor || floor->_rooms.empty()) return false;
        const DungeonFloorBlockDescriptor& record = floor->_rooms.front();
        AddBlock(record._blockId, 0, 0);
        GridRoom& room = _rooms.emplace_back();
        room.Setup(0, 0, _blockIds.Width(), _blockIds.Height());
        room.SetupDesc(level, floor, &record);
        room.BlockId = record._blockId;
        room.BlockInstanceId = 1;
        if (const auto* settings = record.GetPlatforming(0))
            room.SetupPlatforming(&stage, settings, &_platformingBlockDict);
    }
    FaceAwayFromStart();
    return true;
}

void Map::FaceAwayFromStart() {
    if (!_startPosition) return;
    // For a start at (30, 5) the cell (30, 4) decides: if it is empty the hero faces down,
    // otherwise up.
    const bool isFree = GetCollision(_startPosition->x, _startPosition->y - 1) == GridCell::EMPTY;
    _startDirection = isFree ? Direction::BOTTOM : Direction::TOP;
}
