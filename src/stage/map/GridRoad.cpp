/*
 * Holds which challenge a block has been given and how far the play there has come. SetupDesc
 * stores the records, and SetupPlatforming draws a challenge from the settings, takes over its
 * categories and, if it can be won, makes the state that IsPlayed asks. BlockId and
 * BlockInstanceId have to be set before that, because the clear state and the entry among the
 * blocks are made with them.
 */
#include "stage/map/GridRoad.h"

#include <algorithm>

#include "data/store/TableManager.h"
#include "data/world/DungeonFloorBlockDescriptor.h"
#include "stage/play/BlockClearState.h"

GridRoad* GridRoad::At(std::deque<GridRoad>& roads, int blockX, int blockY) {
    const auto found = std::find_if(roads.begin(), roads.end(),
                                    [=](const GridRoad& road) { return road.x == blockX && road.y == blockY; });
    // The pointer leads into the deque: it stays valid when roads are added at either end, but not
    // when its road is removed.
    return found == roads.end() ? nullptr : &*found;
}

void GridRoad::SetupDesc(const DungeonLevelDescriptor* level, const DungeonFloorDescriptor* floor,
                         const DungeonFloorBlockDescriptor* floorBlock) {
    _levelDesc = level;
    _floorDesc = floor;
    _desc = floorBlock;
}

bool GridRoad::SetupPlatforming(StageInstance* stage, const PlatformingSettingsDescriptor* settings,
                                Blocks* platformingBlocks) {
    const int setId = settings ? settings->PickRandomSetId() : 0;
    const PlatformingDescriptor* record = setId ? TableManager::Instance().FindPlatformingData(setId) : nullptr;
    // No settings, a drawn id of 0 and an id without a record all end here, before anything has
    // been written.
    if (!record) return false;

    _platformingSetId = setId;
    _propCategoryId = settings->GetPropCategoryId(*record);
    _unitCategoryId = settings->GetUnitCategoryId(*record);
    _treasureCategoryId = settings->GetTreasureCategoryId(*record);
    _gimmickCategoryId = settings->GetGimmickCategoryId(*record);
    if (record->HasClearCondition()) {
        _platformingClearState = std::make_shared<BlockClearState>(stage, BlockId, *record);
        if (platformingBlocks && !platformingBlocks->Has(BlockInstanceId))
            platformingBlocks->Add(BlockInstanceId, this);
    }
    return true;
}

bool GridRoad::IsPlayed() const {
    return _platformingClearState && _platformingClearState->CurrentBlockCondition() == BlockConditionState::PLAYING;
}

// The index counts from 0: of 3 stages, 0 and 1 have a next one and 2 has none. SetupDesc must
// have given a record before.
bool GridRoad::HasNextChallenge() const { return PlatformingIndex < _desc->GetPlatformingCount() - 1; }

const PlatformingSettingsDescriptor* GridRoad::Platforming() const {
    return _desc ? _desc->GetPlatforming(PlatformingIndex) : nullptr;
}

std::map<int, int>* GridRoad::SpawnCounts(SpawnDescriptor::Type type) {
    if (type == SpawnDescriptor::Type::UNIT) return &_spawnUnitCountDict;
    if (type == SpawnDescriptor::Type::TREASURE) return &_spawnTreasureCountDict;
    return nullptr;
}

int GridRoad::GetSpawnCount(SpawnDescriptor::Type type, int id) {
    auto* counts = SpawnCounts(type);
    // Asking for an id that hasn't been counted yet enters it with 0, which is why this method
    // isn't const.
    return counts ? (*counts)[id] : 0;
}

void GridRoad::AddSpawnCount(SpawnDescriptor::Type type, int id) {
    if (auto* counts = SpawnCounts(type)) ++(*counts)[id];
}

// The kills are counted anew as well, but PlatformingIndex and PlatformingWaitTurnCount keep their
// values.
void GridRoad::ResetSpawnCount() {
    _spawnUnitCountDict.clear();
    _spawnTreasureCountDict.clear();
    KillMonsterCount = 0;
}
