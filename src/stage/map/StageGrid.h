#pragma once

#include <optional>
#include <vector>

#include "core/Grid.h"
#include "data/GridCell.h"
#include "engine/base/Math.h"
#include "engine/base/Ref.h"
#include "stage/Places.h"

class Actor;
class Map;
class Unit;

// Who holds which cell of a map, and what can be told from that. An actor moves by taking cells.
class StageGrid {
public:
    using Units = std::vector<engine::Ref<Unit>>;

    StageGrid() = default;         // without cells
    explicit StageGrid(Map& map);  // as large as the map, with nobody on it

    // Who holds what. Outside of the map there is nobody.
    Actor* GetActorOnGrid(int x, int y, Direction dir = Direction::NONE, int distance = 1) const;
    Actor* GetActorOnGrid(GridCell cell) const { return GetActorOnGrid(cell.x, cell.y); }
    bool SetActorOnGrid(int x, int y, Actor* actor);
    bool IsEmptyGrid(int x, int y) const;

    // Moving. Walls and others are in the way, and so are the doors of a room that is played.
    bool CanAcquireGrid(const Actor& actor, int x, int y) const;
    bool CanAcquireGrid(const Actor& actor, GridCell cell) const { return CanAcquireGrid(actor, cell.x, cell.y); }
    bool CanAcquireGrid(const Actor& actor, Direction dir, int distance) const;
    bool CanAcquireGrid(int x, int y, int width, int height) const;
    bool TryAcquireGrid(Actor& actor, int x, int y, bool force = false);
    bool TryAcquireGrid(Actor& actor, GridCell cell) { return TryAcquireGrid(actor, cell.x, cell.y); }
    bool TryAcquireNear(Actor& actor, GridCell cell);  // there, or on the first free cell beside it
    void ReleaseGrid(Actor& actor);

    // Places, and where they are in the world.
    std::vector<GridCell> GetNearEmptyGrids(const NearArea& area) const;  // nearer ones first
    bool IsPursued(const Unit& hero, const Units& units) const;    // by an enemy who can come: no door is between
    bool CheckIndoor(const Actor& actor, int blockId = -1) const;  // inside the walls of the room where it is
    bool CheckIndoor(int x, int y, int blockId) const;
    static GridCell GetNearestGrid(vec3 pos);
    static vec3 GetActorPosition(const Actor& actor);
    static vec3 GetActorPosition(int x, int y, int width = 1, int height = 1);

    // Targets.
    static bool IsScenery(const Actor& actor);  // blows change nothing about it: a lamp post, a shut door
    std::optional<GridCell> FindNearestTargetCell(const Actor& caster, int range) const;  // an enemy's, if there is one
    static Actor* FindNearestEnemy(const Units& units, const Actor& caster, int& nearestDistance);
    static Actor* FindNearestAlly(const Units& units, const Actor& caster, int& nearestDistance,
                                  int findType = -1);  // a monster type

private:
    bool IsFree(int x, int y, int width, int height, const Actor* forWhom) const;
    bool IsGhost(const Actor& actor) const;
    bool IsShutIn(const Actor& actor) const;

    engine::Ref<Map> _map;
    Grid<engine::Ref<Actor>> _holders;
};
