#pragma once

#include "data/world/PlatformingDescriptor.h"
#include "stage/StagePart.h"

class GridRoad;

// What comes into the hero's block while it is played: waves of monsters and treasures, each when the rule of its
// challenge says so. How often a rule has come true is counted by the block.
class SpawnRules final : public StagePart {
public:
    // The rule whose turn it is, or any.
    static const SpawnDescriptor* GetSpawnDesc(GridRoad& road, SpawnDescriptor::Type type, bool random);
    void CheckSpawnUnitAndTreasure(bool forceSpawnTreasure);  // forced: however often it has come already
    bool CountDeath(GridRoad& road);                          // so many call the next ones. Whether any are to come
    void Restart(GridRoad& road);                             // as if none had come true there

private:
    bool IsSpawnable(GridRoad& road, const SpawnDescriptor& desc);
    void SpawnUnitsOf(GridRoad& road);
    void SpawnWave(GridRoad& road, const SpawnDescriptor& rule);
    void SpawnTreasuresOf(GridRoad& road, bool force);

    int _spawnTurnCount = 0;  // since a rule that counts turns has come true
};
