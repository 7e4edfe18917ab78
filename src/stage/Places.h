#pragma once

#include <string>

#include "data/GridCell.h"
#include "data/Kinds.h"

// How callers tell a floor where: which one to enter, where to put something, where to look.

constexpr float TILE_SIZE = 1.8f, TILE_SIZE_HALF = 0.9f;  // world units of a cell

struct SetupTarget {
    int spotId = 0, levelId = 0;
    int floorId = 0;         // 0: the first of the level
    int eventId = 0;         // a scene that plays there
    bool returnPub = false;  // the way out leads to the pub
};

struct UnitPlace {
    int id = 0;
    ActorTeam team = ActorTeam::ENEMY;
    int x = 0, y = 0;
    Direction dir = Direction::BOTTOM;
    int level = 0;  // 0: that of the account
    bool lazyInit = false;
    int customUId = 0;
    bool useLocalController = false, addSpawnEffect = false;
    std::string nickName;
};

struct PropPlace {
    int id = 0;
    int capacity = 1;
    int x = 0, y = 0, z = 0;
    Direction dir = Direction::BOTTOM;
    int level = 1;
    bool lazyInit = false;
    bool useNearGrid = false, forceUseNearGrid = false;  // a neighbouring cell will do; even for what blocks nobody
    int customUId = 0;
};

struct NearArea {
    int x = 0, y = 0;
    bool includeOrigin = false;
    int width = 1, height = 1;
    int distance = 1;
    bool ignoreUnitGrid = false;  // a unit's cell counts as free
    int needWidth = 1, needHeight = 1;
};
