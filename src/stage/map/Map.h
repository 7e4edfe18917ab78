#pragma once

#include <deque>
#include <optional>
#include <vector>

#include "core/Grid.h"
#include "core/OrderedMap.h"
#include "data/GridCell.h"
#include "engine/scene/Object.h"
#include "stage/map/GridRoom.h"

class Block;
class BlockTile;
class DungeonDescriptor;
class StageInstance;

// The cells of the floor that is played: where one can walk, how high it is, which block it belongs to. Built in one of
// three ways (MapBuild.cpp), asked by everybody from then on. Outside of it everything is a wall.
class Map final : public engine::Component {
public:
    static constexpr int BLOCK_WIDTH = 12, BLOCK_HEIGHT = 12;  // in cells

    // Each tells whether there is a map now. A random one may fail: try again.
    bool GenerateRandomMap(StageInstance& stage, const DungeonDescriptor& dungeon, int levelId, int floorId);
    bool GenerateMap(StageInstance& stage, const DungeonDescriptor& dungeon, int levelId, int floorId);
    bool GenerateSurvivalMap(StageInstance& stage, const DungeonDescriptor& dungeon, int levelId, int floorId);
    void Cleanup();

    // In cells.
    int Width() const { return _collision.Width(); }
    int Height() const { return _collision.Height(); }
    const Grid<int>& Collision() const { return _collision; }
    int GetCollision(int x, int y) const { return _collision.Contains(x, y) ? _collision(x, y) : 0; }
    bool IsCollision(int x, int y) const { return !_collision.Contains(x, y) || _collision(x, y) == GridCell::BLOCK; }
    bool IsCollision(GridCell cell) const { return IsCollision(cell.x, cell.y); }
    bool IsOccluded(int x, int y) const { return _occlusion.Contains(x, y) && _occlusion(x, y) != 0; }
    float GetHeight(int x, int y) const { return _heights.Contains(x, y) ? _heights(x, y) : 0; }
    // The places where something of the needed size fits, on the ring at a distance around an area.
    std::vector<GridCell> GetOutLineSquare(int sx, int sy, int distance, int width, int height, int needWidth = 1,
                                           int needHeight = 1) const;

    // Blocks. Rooms are 1 to 99, other blocks from 100; 0: none.
    int GetBlockInstanceId(int x, int y) const;                       // of a cell
    std::optional<GridCell> GetBlockWorldGrid(int instanceId) const;  // its lowest cell on the left
    const Grid<int>& Attrs() const { return _attrs; }                 // shapes; empty for a floor without a layout
    const Grid<int>& Blocks() const { return _blocks; }  // records; a room's number at its lower left block
    const Grid<int>& BlockIds() const { return _blockIds; }
    engine::Object* BlockObj(int x, int y) const;
    bool Expand() const { return _expand; }  // a row of blocks was added all around
    std::deque<GridRoom>& Rooms() { return _rooms; }
    GridRoom* RoomOf(int blockInstanceId);  // none unless it is a room
    std::deque<GridRoad>& EndRoads() { return _endRoads; }
    std::deque<GridRoad>& Exits() { return _exits; }
    GridRoad::Blocks& PlatformingBlocks() { return _platformingBlockDict; }  // those with a challenge
    void GetRoomOverlappedCoords(std::vector<GridCell>& horizontal, std::vector<GridCell>& vertical) const;

    const std::optional<GridCell>& StartPosition() const { return _startPosition; }
    const std::optional<GridCell>& EndPosition() const { return _endPosition; }
    const std::optional<GridCell>& PortalPosition() const { return _portalPosition; }
    const std::optional<GridCell>& StartBlockPosition() const { return _startBlockPosition; }
    const std::optional<GridCell>& FirstBlockPosition() const { return _firstBlockPosition; }  // after the start
    Direction StartDirection() const { return _startDirection; }

    // Tiles, which light up to show where a skill goes.
    BlockTile* GetBlockTile(int x, int y) const;
    void AddBlockTile(int x, int y, BlockTile* tile);
    std::vector<engine::Ref<BlockTile>>& HighlightTiles() { return _highlightTiles; }
    void AddGridMarker(engine::Object& marker) { _blockGridObjs.emplace_back(&marker); }  // one of a block's model
    void ShowBlockGrid();
    void HideBlockGrid();

    StageInstance* Owner() const { return _owner; }
    const DungeonDescriptor* DungeonDesc() const { return _dungeonDesc; }
    void DisplayConsole() const;  // the walls, into the log

    void OnFrame() override;

private:
    void Init(int width, int height);
    engine::Object* AddBlock(int blockId, int x, int y);
    void AddBorder();
    void PlaceBlocks(int startBlockId, int endBlockId);
    void NumberRooms();
    void TakeRandomStart();
    void FaceAwayFromStart();
    void AdjustBlockPosition(GridCell from, GridCell to);
    void CullBlockGrid(bool force);

    engine::Ref<StageInstance> _owner;
    const DungeonDescriptor* _dungeonDesc = nullptr;
    Grid<int> _collision, _occlusion;
    Grid<float> _heights;
    Grid<int> _attrs, _blocks, _blockIds;
    std::optional<GridCell> _startPosition, _endPosition, _portalPosition;
    std::optional<GridCell> _startBlockPosition, _firstBlockPosition, _endBlockPosition;
    Direction _startDirection = Direction::BOTTOM;
    Grid<engine::Ref<engine::Object>> _blockObjs;
    Grid<char> _blockAdjusted;
    std::vector<engine::Ref<engine::Object>> _blockGridObjs;
    bool _expand = false, _showBlockGrid = false, _isFirstFrame = true;
    std::deque<GridRoom> _rooms;
    std::deque<GridRoad> _endRoads, _exits;
    GridRoad::Blocks _platformingBlockDict;
    Grid<engine::Ref<BlockTile>> _tiles;
    std::vector<engine::Ref<BlockTile>> _highlightTiles;
    GridCell _playerCell{-1, -1};  // where the hero was when the markers were last culled
};
