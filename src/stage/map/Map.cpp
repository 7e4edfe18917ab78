/*
 * Answers questions about the floor by cell, block and room, and keeps the tiles and grid markers
 * that the blocks hand in. On its first frame it shows or hides the markers and fits the blocks
 * together, beginning with the start. After that OnFrame follows the event mode and the hero.
 * _showBlockGrid and _playerCell last from frame to frame, so that the markers are gone through
 * only when one of them changes.
 */
#include "stage/map/Map.h"

#include <algorithm>
#include <cstdlib>

#include "core/PlayerSettings.h"
#include "engine/base/Log.h"
#include "engine/draw/Environment.h"
#include "stage/StageInstance.h"
#include "stage/map/Block.h"
#include "stage/map/BlockSide.h"
#include "stage/map/BlockTile.h"
#include "units/Unit.h"

namespace {

REGISTER_COMPONENT(Map);

constexpr float GRID_REACH = 9;      // from the hero, in world units: farther markers aren't shown
constexpr float JOINT_REACH = 0.5f;  // joints of two blocks that are nearer than this belong together

}  // namespace

// Blocks, tiles and markers hang below the host, so the tables that refer to them are emptied
// along with it.
void Map::Cleanup() {
    _startPosition.reset(), _endPosition.reset(), _portalPosition.reset();
    _startBlockPosition.reset(), _firstBlockPosition.reset(), _endBlockPosition.reset();
    _collision = {}, _occlusion = {}, _heights = {};
    _tiles = {};
    _highlightTiles.clear();
    _blockObjs = {};
    _blockGridObjs.clear();
    _expand = false;
    Host().DestroyChildren();
}

// Cells

std::vector<GridCell> Map::GetOutLineSquare(int sx, int sy, int distance, int width, int height, int needWidth,
                                            int needHeight) const {
    const auto fits = [&](int x, int y) {
        for (int k = 0; k < needHeight; ++k)
            for (int l = 0; l < needWidth; ++l)
                if (IsCollision(x + l, y + k)) return false;
        return true;
    };
    // The bounds are counted from (sx, sy), the lower left cell of the thing in the middle. For
    // distance 1 and sizes of 1 they run from -1 to 1 both ways, which gives the 8 cells around
    // it. If the place needs a width of 2, left becomes -2, so that it covers -2 and -1 and still
    // just touches.
    const int bottom = 1 - distance - needHeight, top = distance + height - 1;
    const int left = 1 - distance - needWidth, right = distance + width - 1;
    std::vector<GridCell> places;
    for (int y = bottom; y <= top; ++y) {
        // The step is at least 1: with distance 0 and widths of 1, left equals right, and a step
        // of 0 would never end the loop.
        const int step = y == bottom || y == top ? 1 : std::max(right - left, 1);  // between, only the ends are on it
        for (int x = left; x <= right; x += step)
            if (fits(sx + x, sy + y)) places.push_back({sx + x, sy + y});
    }
    return places;
}

void Map::DisplayConsole() const {
    std::string picture;
    // The top row is written first, so that y grows upwards in the log as it does on the floor.
    for (int y = Height() - 1; y >= 0; --y) {
        for (int x = 0; x < Width(); ++x) picture += std::to_string(_collision(x, y));
        picture += '\n';
    }
    engine::log::Info(picture);
}

// Blocks

int Map::GetBlockInstanceId(int x, int y) const {
    // What lies a little below the first block still counts as part of it.
    if (x <= -BLOCK_WIDTH || y <= -BLOCK_HEIGHT) return 0;
    // Division rounds towards zero: with blocks 10 wide, an x of -3 falls into column 0 just as 3
    // does.
    const int bx = x / BLOCK_WIDTH, by = y / BLOCK_HEIGHT;
    return _blockIds.Contains(bx, by) ? _blockIds(bx, by) : 0;
}

std::optional<GridCell> Map::GetBlockWorldGrid(int instanceId) const {
    // Where several blocks share the id, the lowest row wins, and in it the block farthest left.
    for (int y = 0; y < _blockIds.Height(); ++y)
        for (int x = 0; x < _blockIds.Width(); ++x)
            if (_blockIds(x, y) == instanceId) return GridCell{x * BLOCK_WIDTH, y * BLOCK_HEIGHT};
    return std::nullopt;
}

engine::Object* Map::BlockObj(int x, int y) const {
    return _blockObjs.Contains(x, y) ? _blockObjs(x, y).Get() : nullptr;
}

// Rooms are numbered from 1, so id 1 is _rooms[0]. Ids beyond the number of rooms, such as those
// of other blocks, give none.
GridRoom* Map::RoomOf(int blockInstanceId) {
    const bool isRoom = blockInstanceId > 0 && blockInstanceId <= static_cast<int>(_rooms.size());
    return isRoom ? &_rooms[static_cast<std::size_t>(blockInstanceId - 1)] : nullptr;
}

void Map::GetRoomOverlappedCoords(std::vector<GridCell>& horizontal, std::vector<GridCell>& vertical) const {
    for (const GridRoom& a : _rooms)
        for (const GridRoom& b : _rooms) {
            if (&a == &b || a.Width != b.Width || a.Height != b.Height) continue;
            // What remains are rooms of one size whose corners are a single block apart.
            if (std::abs(a.x - b.x) + std::abs(a.y - b.y) > 1) continue;
            const GridCell corner{a.x * BLOCK_WIDTH, a.y * BLOCK_HEIGHT};
            // Each pair comes up both ways round, and each time a adds its own edge. With a at
            // block row 3 and b at 2, a gives its lowest row, 3 * BLOCK_HEIGHT; with the roles
            // changed, the other room gives the row just below that.
            if (a.x == b.x) horizontal.push_back({corner.x, corner.y + (a.y > b.y ? 0 : BLOCK_HEIGHT - 1)});
            if (a.y == b.y) vertical.push_back({corner.x + (a.x > b.x ? 0 : BLOCK_WIDTH - 1), corner.y});
        }
}

// Models meet at their joints, wherever their authors put these: beginning with the start, each block is moved to fit
// the one before.
void Map::AdjustBlockPosition(GridCell from, GridCell to) {
    engine::Object *source = BlockObj(from.x, from.y), *target = BlockObj(to.x, to.y);
    if (!source || !target || _blockAdjusted(to.x, to.y)) return;
    // Marked before going on to the neighbours, since these lead back here and the recursion would
    // never end.
    _blockAdjusted(to.x, to.y) = true;

    const Block &mineBlock = *source->Get<Block>(), &otherBlock = *target->Get<Block>();
    engine::Object* model = otherBlock.ModelObj();
    if (model && target != source)
        for (const auto& mine : mineBlock.Points())
            for (const auto& other : otherBlock.Points()) {
                const vec3 gap = mine->Position() - other->Position();
                // The joints move along with the model, so the next gap is measured from the new
                // place. Pairs that already meet have a gap of 0 and need no move.
                if (glm::length(gap) < JOINT_REACH && gap != vec3(0)) model->SetPosition(model->Position() + gap);
            }

    for (const BlockSide& side : BLOCK_SIDES) AdjustBlockPosition(to, side.Neighbour(to));
}

// Tiles and the marks of the grid

BlockTile* Map::GetBlockTile(int x, int y) const { return _tiles.Contains(x, y) ? _tiles(x, y).Get() : nullptr; }

void Map::AddBlockTile(int x, int y, BlockTile* tile) {
    if (_tiles.Contains(x, y)) _tiles(x, y) = tile;
}

void Map::ShowBlockGrid() {
    _showBlockGrid = true;
    for (const auto& marker : _blockGridObjs)
        if (marker) marker->SetActive(true);
    // Forced, because the hero may stand in the same cell as at the last culling. Without a hero
    // nothing is culled, and the markers stay on.
    CullBlockGrid(true);
}

void Map::HideBlockGrid() {
    _showBlockGrid = false;
    for (const auto& marker : _blockGridObjs)
        if (marker) marker->SetActive(false);
}

void Map::CullBlockGrid(bool force) {
    const Unit* hero = _owner ? _owner->Player() : nullptr;
    if (!hero || (!force && hero->Cell() == _playerCell)) return;
    _playerCell = hero->Cell();
    const vec3 middle = StageInstance::GetActorPosition(_playerCell.x, _playerCell.y);
    // A marker's parent is the model of its block. While that is hidden its markers aren't seen
    // anyway, and their state is left alone.
    for (const auto& marker : _blockGridObjs)
        if (marker && marker->Parent()->Active())
            marker->SetActive(glm::distance(marker->Position(), middle) < GRID_REACH);
}

void Map::OnFrame() {
    const bool isWanted = PlayerSettings::Instance().ShowBlockGrid();
    if (std::exchange(_isFirstFrame, false)) {
        if (isWanted)
            ShowBlockGrid();
        else
            HideBlockGrid();
        // The start is passed as its own source: it isn't moved, but gets marked and hands on to
        // its four neighbours.
        if (_startBlockPosition) AdjustBlockPosition(*_startBlockPosition, *_startBlockPosition);
    }
    if (!_owner || _blockGridObjs.empty()) return;

    if (_owner->IsEventMode()) {
        if (_showBlockGrid) HideBlockGrid();
        return;
    }
    // Brings back what an event has hidden, if the player wants the grid and IsEventPlayMode()
    // holds.
    if (isWanted && !_showBlockGrid && _owner->IsEventPlayMode()) ShowBlockGrid();
    const Unit* hero = _owner->Player();
    if (!_showBlockGrid || !hero) return;
    // Set anew on each frame that gets here, as the hero's exact position changes between cells
    // too; the culling after it waits for a new cell.
    engine::Environment::Current().values["_PlayerPos"] = vec4(hero->Host().Position(), 0);
    CullBlockGrid(false);
}
