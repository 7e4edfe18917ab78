/*
 * Grows a floor as a grid of shapes, bit sets that tell to which sides a block is open and whether
 * it is a room, start, end or passage. Setup has to find the floor and the preset's blocks first.
 * From the start block on, _current marks the tip of the road; each step opens the tip and its
 * neighbour towards each other and moves on. A step without space makes the whole attempt fail. A
 * finished grid is cropped and its shapes are exchanged for block ids, while a fixed layout goes
 * the other way, from ids to shapes.
 */
#include "stage/map/MapGenerator.h"

#include "core/Well512.h"
#include "data/store/TableManager.h"
#include "data/world/BlockDescriptor.h"
#include "data/world/WorldDescriptor.h"
#include "engine/base/Log.h"
#include "stage/map/BlockSide.h"

namespace {

using Shape = BlockPresetDescriptor;

// Being odd, it has a middle: the start stands at 16, with 16 blocks on each side.
constexpr int SIZE = 33;  // of the grid on which floors grow, in blocks
constexpr int CROSSROADS = Shape::TOP | Shape::RIGHT | Shape::BOTTOM | Shape::LEFT;
constexpr int CLOSED = Shape::ROOM | Shape::START | Shape::END | Shape::PASSAGE;  // no road joins these by itself

}  // namespace

// Reports no failure itself. A missing dungeon or level leaves the floor null, and
// GenerateRandomMap returns false on that.
void MapGenerator::Setup(StageInstance* stage, int dungeonId, int levelId, int floorId) {
    _currentStage = stage;
    _dungeonDesc = TableManager::Instance().World()._dungeons.Find(dungeonId);
    _levelDesc = _dungeonDesc ? _dungeonDesc->_levelDict.Find(levelId) : nullptr;
    _floorDesc = _levelDesc ? _levelDesc->FindFloor(floorId) : nullptr;
    if (const auto* preset = _dungeonDesc ? BlockDescriptor::PresetDict().Find(_dungeonDesc->_preset) : nullptr)
        _blockDict = preset->_blockDict;
    // The whole shape is kept, with its open sides, since Start reads the direction from it. If
    // several shapes have the bit, the last one visited counts.
    for (const auto& [shape, block] : _blockDict) {
        if (shape & Shape::START) _startBlockShape = shape;
        if (shape & Shape::END) _endBlockShape = shape;
        if (shape & Shape::PASSAGE) _passageBlockShape = shape;
    }
}

bool MapGenerator::GenerateRandomMap() {
    if (!_floorDesc) return false;
    // A fixed floor brings its own block ids, so it needs none of the blocks that CanGenerate asks
    // for.
    if (_floorDesc->IsFixedStage()) return GenerateRandomMapFixed();
    if (!CanGenerate()) return false;
    // The floor's type goes before the level's. RANDOM is then a toss between two, and whatever
    // isn't LINEAR is built the normal way.
    Type type = _floorDesc->_genType == Type::UNKNOWN ? _levelDesc->_genType : _floorDesc->_genType;
    if (type == Type::RANDOM) type = Well512::Next(2) == 0 ? Type::NORMAL : Type::LINEAR;
    return type == Type::LINEAR ? GenerateRandomMapLinear() : GenerateRandomMapNormal(type == Type::NORMAL_EX);
}

// Crossroads are required because they stand in for shapes without a block; a passage block only
// if the floor has passages.
bool MapGenerator::CanGenerate() const {
    const bool complete = _startBlockShape && _endBlockShape && _blockDict.contains(CROSSROADS) &&
                          (_passageBlockShape || _floorDesc->_passage.empty());
    if (!complete)
        engine::log::Error("A block for the start, the end, crossroads or passages is missing. preset=" +
                           std::to_string(_dungeonDesc->_preset));
    return complete;
}

// Rooms in a row, with up to one block of road between them.
bool MapGenerator::GenerateRandomMapLinear() {
    const auto road = [this] {
        // The limit is drawn anew for each turn and is 0 or 1. A 1 lays a block, and the next
        // check, 1 < 0 or 1 < 1, ends the loop.
        for (int i = 0; i < Well512::Next(0, 2); ++i)
            if (!GenerateRoad(0)) return false;
        return true;
    };
    Start();
    if (!road()) return false;
    for (const DungeonFloorBlockDescriptor& record : _floorDesc->_rooms)
        if (!GenerateRoadAndRoom(record, true) || !road()) return false;
    // Block ids are derived from _attr in GeneratePhysicalMap, so the rooms have their turn with
    // it before that.
    for (GridRoom& room : _rooms) room.UpdateAttr(_attr);
    if (!GenerateAbove(_endBlockShape)) return false;
    GeneratePhysicalMap();
    return true;
}

// The floor's own layout.
bool MapGenerator::GenerateRandomMapFixed() {
    _grid = _floorDesc->_blocks;
    ConvertGridToAttr();
    for (const DungeonFloorBlockDescriptor& record : _floorDesc->_endRoads)
        for (std::size_t i = 0; i < record._probs.size(); ++i) GenerateEndRoad(record, {2, 4});
    return true;
}

// With a start shape open at the top, the start is at (16, 16) and the road begins at (16, 17),
// open only back towards it. Any other start shape is taken to open downwards.
void MapGenerator::Start() {
    _attr = ::Grid<int>(SIZE, SIZE);
    const GridCell start{SIZE / 2, SIZE / 2};
    _attr(start.x, start.y) = _startBlockShape;
    _startDirection = _startBlockShape & Shape::TOP ? Direction::TOP : Direction::BOTTOM;
    const BlockSide& side = BlockSide::Of(_startDirection);
    _current = side.Neighbour(start);
    _attr(_current.x, _current.y) = side.back;
}

bool MapGenerator::GenerateRoad(float connectChance) {
    // Draws sides at random, so a side may come up repeatedly. With one free side left, 50 misses
    // in a row are rarer than one in a million; false practically means that the road is boxed in.
    for (int tries = 50; tries > 0; --tries) {
        const BlockSide& side = BLOCK_SIDES[Well512::Next(0, 4)];
        const GridCell next = side.Neighbour(_current);
        if (ShapeAt(next) != 0) continue;
        // Both ends must be opened. A tip open to the bottom that goes right becomes BOTTOM and
        // RIGHT, and the new block starts with LEFT.
        _attr(_current.x, _current.y) |= side.link;
        _attr(next.x, next.y) = side.back;
        _current = next;
        // Works on the new tip, so it has to come after the move. The linear floor passes 0 and
        // gets no such shortcuts.
        if (connectChance > 0) ConnectRoad(connectChance);
        return true;
    }
    return false;
}

// Blocks laid before a failure stay in the grid, so the attempt has to be dropped as a whole. A
// count of 0 succeeds at once.
bool MapGenerator::GenerateRoads(int count, float connectChance) {
    while (count-- > 0)
        if (!GenerateRoad(connectChance)) return false;
    return true;
}

void MapGenerator::ConnectRoad(float chance) {
    for (const BlockSide& side : BLOCK_SIDES) {
        const GridCell next = side.Neighbour(_current);
        const bool linked = _attr(_current.x, _current.y) & side.link;
        // Only a neighbour that exists, isn't linked yet and isn't closed gets a draw. With a
        // chance of 0.25, about one in four of these is joined.
        if (linked || ShapeAt(next) == 0 || ShapeAt(next) & CLOSED || Well512::Next01() >= chance) continue;
        _attr(_current.x, _current.y) |= side.link;
        _attr(next.x, next.y) |= side.back;
    }
}

bool MapGenerator::GenerateRoadAndRoom(const DungeonFloorBlockDescriptor& record, bool goOn) {
    // Where a room may stand as seen from the road, the preferred place first.
    static constexpr struct {
        int width, height;
        Direction side;
        // Offsets from the tip: the room's lower left block and the block beyond it. For the first
        // place and a tip at (16, 17), the room covers (14, 17) and (15, 17) and the road goes on
        // at (13, 17).
        GridCell room, behind;
    } places[] = {
        {2, 1, Direction::LEFT, {-2, 0}, {-3, 0}}, {2, 1, Direction::RIGHT, {1, 0}, {3, 0}},
        {1, 2, Direction::TOP, {0, 1}, {0, 3}},    {1, 2, Direction::BOTTOM, {0, -2}, {0, -3}},
        {3, 2, Direction::TOP, {-1, 1}, {0, 3}},   {3, 2, Direction::BOTTOM, {-1, -2}, {0, -3}},
    };
    // An unknown block gets the size 0 by 0, matches no place and is reported as unsupported.
    const BlockDescriptor* block = TableManager::Instance().FindBlock(record._blockId);
    const int width = block ? block->_width : 0, height = block ? block->_height : 0;
    // Tells a size that no place is made for, which is logged, from a mere lack of space, which
    // isn't.
    bool supported = false;
    for (const auto& place : places) {
        if (place.width != width || place.height != height) continue;
        supported = true;
        const GridCell room{_current.x + place.room.x, _current.y + place.room.y};
        if (!IsEmptyGrid(room, width, height)) continue;

        const BlockSide& side = BlockSide::Of(place.side);
        _attr(_current.x, _current.y) |= side.link;
        const GridCell behind{_current.x + place.behind.x, _current.y + place.behind.y};
        // If the block beyond is closed or off the grid, the room still stands, but the tip
        // remains in front of it and the next piece grows from there. An existing road beyond
        // keeps its links and gains one.
        if (goOn && !(ShapeAt(behind) & CLOSED)) {
            _attr(behind.x, behind.y) |= side.back;
            _current = behind;
        }
        GenerateRoom(room, width, height, record);
        return true;
    }
    if (!supported)
        engine::log::Error("UNSUPPORTED ROOM TYPE. width=" + std::to_string(width) +
                           ", height=" + std::to_string(height));
    return false;
}

// Places a block only directly above the tip and fails if that is taken. The shape is written as
// it is, so it must already be open at the bottom to match.
bool MapGenerator::GenerateAbove(int shape) {
    const GridCell above{_current.x, _current.y + 1};
    if (ShapeAt(above) != 0) return false;
    _attr(_current.x, _current.y) |= Shape::TOP;
    _attr(above.x, above.y) = shape;
    return true;
}

// Expects the area to be empty, as its shapes are overwritten. A room of 2 by 1 gets ROOM and
// RIGHT on the left, ROOM and LEFT on the right.
void MapGenerator::GenerateRoom(const GridCell& cell, int width, int height,
                                const DungeonFloorBlockDescriptor& record) {
    GridRoom& room = _rooms.emplace_back();
    room.Setup(cell.x, cell.y, width, height);
    // Its blocks are open towards each other.
    for (int x = 0; x < width; ++x)
        for (int y = 0; y < height; ++y)
            _attr(cell.x + x, cell.y + y) = Shape::ROOM | (x > 0 ? Shape::LEFT : 0) |
                                            (x < width - 1 ? Shape::RIGHT : 0) | (y > 0 ? Shape::BOTTOM : 0) |
                                            (y < height - 1 ? Shape::TOP : 0);
    room.SetupDesc(_levelDesc, _floorDesc, &record);
    room.BlockId = record._blockId;
    room.SetupPlatforming(_currentStage, record.GetPlatforming(0));
}

// Records the road without touching the grid; the map matches it to a block by its place.
void MapGenerator::GenerateEndRoad(const DungeonFloorBlockDescriptor& record, const GridCell& cell) {
    GridRoad& road = _endRoads.emplace_back();
    road.Setup(cell.x, cell.y);
    road.SetupDesc(_levelDesc, _floorDesc, &record);
    road.SetupPlatforming(_currentStage, record.GetPlatforming(0));
}

// Cuts off what isn't used around the floor.
void MapGenerator::GeneratePhysicalMap() {
    // Needs at least one used block, which the start provides. Used blocks from (14, 16) to (17,
    // 20) give a grid of 4 by 5.
    GridCell low{SIZE, SIZE}, high;
    for (int x = 0; x < SIZE; ++x)
        for (int y = 0; y < SIZE; ++y) {
            if (_attr(x, y) == 0) continue;
            low = {std::min(low.x, x), std::min(low.y, y)};
            high = {std::max(high.x, x), std::max(high.y, y)};
        }
    ::Grid<int> used(high.x - low.x + 1, high.y - low.y + 1);
    for (int x = 0; x < used.Width(); ++x)
        for (int y = 0; y < used.Height(); ++y) used(x, y) = _attr(low.x + x, low.y + y);
    _attr = std::move(used);

    // Places must shift along with the grid: with the low corner at (14, 16), a room at (14, 17)
    // moves to (0, 1).
    const auto move = [&low](GridRoad& road) { road.Setup(road.x - low.x, road.y - low.y); };
    std::for_each(_rooms.begin(), _rooms.end(), move);
    std::for_each(_endRoads.begin(), _endRoads.end(), move);
    std::for_each(_exits.begin(), _exits.end(), move);
    ConvertAttrToGrid();
}

void MapGenerator::ConvertAttrToGrid() {
    _grid = _attr;
    for (int& cell : _grid.Cells()) {
        if (cell == 0) {
            cell = _dungeonDesc->_defaultBlockId;
        } else if (const int block = BlockOf(cell)) {
            cell = block;
        } else {
            engine::log::Warning("Can't find block. attr=" + ConvertAttrToElements(cell));
            // Open to all sides, it can't cut a link. Only the block is replaced; the shape in
            // _attr stays.
            cell = BlockOf(CROSSROADS);
        }
    }
}

// Searches the preset backwards, from block to shape. Blocks it doesn't know stay 0, and of
// several shapes with the same block the first found is taken.
void MapGenerator::ConvertGridToAttr() {
    _attr = ::Grid<int>(_grid.Width(), _grid.Height());
    for (std::size_t i = 0; i < _grid.Cells().size(); ++i) {
        const int block = _grid.Cells()[i];
        const auto shape = std::find_if(_blockDict.begin(), _blockDict.end(),
                                        [block](const auto& entry) { return entry.second == block; });
        if (block != 0 && shape != _blockDict.end()) _attr.Cells()[i] = shape->first;
    }
}

std::string MapGenerator::ConvertAttrToElements(int shape) {
    static constexpr const char* names[] = {"TOP,", "RIGHT,",  "BOTTOM,", "LEFT,",   "ROOM,",  "START,",
                                            "END,", "DOOR_L,", "DOOR_R,", "DOOR_T,", "DOOR_B,"};
    std::string elements;
    // Relies on the names being in the order of the bits, starting with TOP. TOP and LEFT give
    // "TOP,LEFT,"; bits past the last name are left out.
    for (std::size_t i = 0; i < std::size(names); ++i)
        if (shape & Shape::TOP << i) elements += names[i];
    return elements;
}

// Beyond the grid is nothing that a road or a room could use.
int MapGenerator::ShapeAt(const GridCell& cell) const {
    // CLOSED isn't 0 and has the closed bits, so the edge fails both the test for free space and
    // the one for joining.
    return _attr.Contains(cell.x, cell.y) ? _attr(cell.x, cell.y) : CLOSED;
}

// Takes the lower left block of the area. One that reaches over the edge counts as occupied.
bool MapGenerator::IsEmptyGrid(const GridCell& cell, int width, int height) const {
    for (int x = 0; x < width; ++x)
        for (int y = 0; y < height; ++y)
            if (ShapeAt({cell.x + x, cell.y + y}) != 0) return false;
    return true;
}

bool MapGenerator::IsEndRoad(const GridCell& cell) const {
    // The whole shape must equal a single link: LEFT alone is an end, LEFT with TOP or with ROOM
    // isn't.
    const int shape = ShapeAt(cell);
    return std::any_of(std::begin(BLOCK_SIDES), std::end(BLOCK_SIDES),
                       [shape](const BlockSide& side) { return shape == side.link; });
}

int MapGenerator::BlockOf(int shape) const {
    // 0 serves as "no block", the same meaning it has in the grid.
    const auto block = _blockDict.find(shape);
    return block == _blockDict.end() ? 0 : block->second;
}
