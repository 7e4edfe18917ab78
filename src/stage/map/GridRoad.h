#pragma once

#include <deque>
#include <map>
#include <memory>

#include "core/OrderedMap.h"
#include "data/world/PlatformingDescriptor.h"

class BlockClearState;
class DungeonFloorBlockDescriptor;
class DungeonFloorDescriptor;
class DungeonLevelDescriptor;
class PlatformingSettingsDescriptor;
class StageInstance;

// A block of a floor that has something of its own: a challenge, the treasure at the end of a road, a way to another
// floor.
class GridRoad {
public:
    using Blocks = OrderedMap<int, GridRoad*>;  // by instance id

    static GridRoad* At(std::deque<GridRoad>& roads, int blockX, int blockY);  // the one there, or none

    void Setup(int blockX, int blockY) { x = blockX, y = blockY; }
    void SetupDesc(const DungeonLevelDescriptor* level, const DungeonFloorDescriptor* floor,
                   const DungeonFloorBlockDescriptor* floorBlock);
    // Draws a challenge and what belongs to it. False when the settings, if any, leave the block without one. One that
    // can be won gets a clear state and a place among `platformingBlocks`.
    bool SetupPlatforming(StageInstance* stage, const PlatformingSettingsDescriptor* settings,
                          Blocks* platformingBlocks = nullptr);

    // The stage of its record that the block has reached.
    const PlatformingSettingsDescriptor* Platforming() const;

    // How often a spawn rule of the challenge has come true here. Units and treasures are counted, the others aren't.
    int GetSpawnCount(SpawnDescriptor::Type type, int id);
    void AddSpawnCount(SpawnDescriptor::Type type, int id);
    void ResetSpawnCount();

    const DungeonLevelDescriptor* LevelDesc() const { return _levelDesc; }
    const DungeonFloorDescriptor* FloorDesc() const { return _floorDesc; }
    const DungeonFloorBlockDescriptor* Desc() const { return _desc; }
    int PropCategoryId() const { return _propCategoryId; }
    int UnitCategoryId() const { return _unitCategoryId; }
    int TreasureCategoryId() const { return _treasureCategoryId; }
    int GimmickCategoryId() const { return _gimmickCategoryId; }
    int PlatformingSetId() const { return _platformingSetId; }
    const std::shared_ptr<BlockClearState>& ClearState() const { return _platformingClearState; }
    bool IsPlayed() const;  // its challenge is on: a room's doors are shut
    bool HasNextChallenge() const;

    int x = 0, y = 0;  // in blocks
    int BlockId = 0;
    int BlockInstanceId = 0;  // rooms from 1, other blocks from 100
    int ExitFloorId = 0;      // where a passage leads to
    int KillMonsterCount = 0;
    int PlatformingIndex = 0, PlatformingWaitTurnCount = 0;

private:
    std::map<int, int>* SpawnCounts(SpawnDescriptor::Type type);

    const DungeonLevelDescriptor* _levelDesc = nullptr;
    const DungeonFloorDescriptor* _floorDesc = nullptr;
    const DungeonFloorBlockDescriptor* _desc = nullptr;
    int _propCategoryId = 0, _unitCategoryId = 0, _treasureCategoryId = 0, _gimmickCategoryId = 0;
    int _platformingSetId = 0;
    std::shared_ptr<BlockClearState> _platformingClearState;
    std::map<int, int> _spawnUnitCountDict, _spawnTreasureCountDict;
};
