/*
 * Keeps one holder for each cell of a map and tells from that who stands where, who may move and
 * who is nearest. An actor moves through TryAcquireGrid, which asks CanAcquireGrid, gives back the
 * old cells and then takes the new ones, so that the table and the actor's own cell change
 * together. Walls, rooms and doors come from the map, and CheckIndoor turns them into the bounds
 * for actors in a room that is played. Target searches walk rings of cells around the caster or
 * run through a list of units.
 */
#include "stage/map/StageGrid.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

#include "actors/ActorController.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/base/Log.h"
#include "stage/map/GridRoom.h"
#include "stage/map/Map.h"
#include "units/Gimmick.h"
#include "units/Unit.h"

namespace {

using DungeonType = DungeonDescriptor::DungeonType;

template <class Visit>
void EachCell(int x, int y, int width, int height, Visit&& visit) {
    for (int row = y; row < y + height; ++row)
        for (int column = x; column < x + width; ++column) visit(column, row);
}

// The one nearest to where the caster looks, on the nearest ring that has any.
template <class Counts>
std::optional<GridCell> FindNearestCell(const StageGrid& grid, const Map& map, const Actor& caster, int range,
                                        Counts&& counts) {
    // The ring goes before the direction: a holder behind the caster at distance 1 beats one in
    // front at distance 2. Within a ring, the first cell with the smallest turn wins.
    for (int distance = 1; distance <= range; ++distance) {
        std::optional<GridCell> nearest;
        int least = std::numeric_limits<int>::max();
        for (const GridCell& cell :
             map.GetOutLineSquare(caster.x(), caster.y(), distance, caster.Width(), caster.Height())) {
            const Actor* holder = grid.GetActorOnGrid(cell);
            if (!holder || !counts(*holder)) continue;
            const int turn =
                std::abs(static_cast<int>(caster.Dir()) - static_cast<int>(caster.GetDirectionTo(cell.x, cell.y)));
            if (turn < least) least = turn, nearest = cell;
        }
        if (nearest) return nearest;
    }
    return std::nullopt;
}

template <class Counts>
Unit* FindNearest(const StageGrid::Units& units, const Actor& caster, int& nearestDistance, Counts&& counts) {
    // Without a match the distance stays at the largest int and the result is null. Of two units
    // equally far away, the earlier in the list wins.
    nearestDistance = std::numeric_limits<int>::max();
    Unit* nearest = nullptr;
    for (const auto& unit : units) {
        if (!unit || !counts(*unit)) continue;
        const int distance = caster.GetDistanceTo(unit);
        if (distance < nearestDistance) nearestDistance = distance, nearest = unit;
    }
    return nearest;
}

}  // namespace

// Who holds what

StageGrid::StageGrid(Map& map) : _map(&map), _holders(map.Width(), map.Height()) {}

Actor* StageGrid::GetActorOnGrid(int x, int y, Direction dir, int distance) const {
    if (!_holders.Contains(x, y) || dir < Direction::TOP || dir > Direction::NONE) return nullptr;
    GridCell cell{x, y};
    cell.Move(dir, distance);
    return _holders.Contains(cell.x, cell.y) ? _holders(cell.x, cell.y).Get() : nullptr;
}

bool StageGrid::SetActorOnGrid(int x, int y, Actor* actor) {
    if (!_holders.Contains(x, y)) return false;
    _holders(x, y) = actor;
    return true;
}

// Outside of the map counts as empty here, while IsFree refuses such cells; so this doesn't tell
// whether an actor may go there.
bool StageGrid::IsEmptyGrid(int x, int y) const { return !_holders.Contains(x, y) || !_holders(x, y); }

// The actor's own cells don't block it: one that is 2 wide can go from x 5 to 6 although it holds
// 6 already.
bool StageGrid::CanAcquireGrid(const Actor& actor, int x, int y) const {
    return IsFree(x, y, actor.Width(), actor.Height(), &actor) &&
           (!IsShutIn(actor) || CheckIndoor(x, y, actor.CurrentBlockId()));
}

bool StageGrid::CanAcquireGrid(const Actor& actor, Direction dir, int distance) const {
    return CanAcquireGrid(actor, actor.GetMoveDirectionGrid(dir, distance));
}

bool StageGrid::CanAcquireGrid(int x, int y, int width, int height) const {
    return IsFree(x, y, width, height, nullptr);
}

bool StageGrid::IsFree(int x, int y, int width, int height, const Actor* forWhom) const {
    for (int row = y; row < y + height; ++row)
        for (int column = x; column < x + width; ++column) {
            if (!_holders.Contains(column, row) || _map->IsCollision(column, row)) return false;
            const Actor* holder = _holders(column, row);
            if (holder && holder != forWhom) return false;
        }
    return true;
}

bool StageGrid::TryAcquireGrid(Actor& actor, int x, int y, bool force) {
    // The order matters: a refusal must leave the old cells untouched, and ReleaseGrid finds them
    // by the actor's present cell, so it has to run before SetCell. With force, other holders of
    // the new cells are simply overwritten.
    if (!force && !CanAcquireGrid(actor, x, y)) return false;
    ReleaseGrid(actor);
    actor.SetCell(x, y);
    if (!IsGhost(actor))
        EachCell(x, y, actor.Width(), actor.Height(),
                 [&](int column, int row) { SetActorOnGrid(column, row, &actor); });
    return true;
}

bool StageGrid::TryAcquireNear(Actor& actor, GridCell cell) {
    // The list is made without knowing the actor, so each place is tried again with its size and
    // its room. A failed try changes nothing.
    const auto take = [&](GridCell place) { return TryAcquireGrid(actor, place); };
    return take(cell) || std::ranges::any_of(GetNearEmptyGrids({.x = cell.x, .y = cell.y}), take);
}

void StageGrid::ReleaseGrid(Actor& actor) {
    if (!actor.Desc() || !actor.Desc()->_blockable || std::abs(actor.z()) > Actor::TALLEST || IsGhost(actor)) return;
    EachCell(actor.x(), actor.y(), actor.Width(), actor.Height(), [&](int x, int y) {
        // Only cells that still name this actor are emptied. Another may have been forced onto
        // them since, and must not lose them.
        const Actor* holder = GetActorOnGrid(x, y);
        if (holder == &actor)
            SetActorOnGrid(x, y, nullptr);
        else if (holder)
            engine::log::Warning("[" + actor.Desc()->_name + "] " + holder->Desc()->_name + " is already used grid[" +
                                 std::to_string(x) + ", " + std::to_string(y) + "]");
    });
}

// In the pub, players walk through each other.
bool StageGrid::IsGhost(const Actor& actor) const {
    // Taking and giving back both ask this, so the answer has to stay the same in between, or a
    // unit would leave cells held behind it.
    return _map && _map->DungeonDesc()->_type == DungeonType::PUB && dynamic_cast<const Unit*>(&actor);
}

// Places

std::vector<GridCell> StageGrid::GetNearEmptyGrids(const NearArea& area) const {
    std::vector<GridCell> cells;
    // The origin's cells are tested for walls alone, so they are listed even when somebody holds
    // them.
    if (area.includeOrigin)
        EachCell(area.x, area.y, area.width, area.height, [&](int x, int y) {
            if (!_map->IsCollision(x, y)) cells.push_back({x, y});
        });
    for (int distance = 1; distance <= area.distance; ++distance)
        for (const GridCell& cell : _map->GetOutLineSquare(area.x, area.y, distance, area.width, area.height,
                                                           area.needWidth, area.needHeight)) {
            // With ignoreUnitGrid, a cell that a unit holds is taken before CanAcquireGrid looks
            // at the needed size.
            const bool passes = area.ignoreUnitGrid && dynamic_cast<const Unit*>(GetActorOnGrid(cell));
            if (passes || CanAcquireGrid(cell.x, cell.y, area.needWidth, area.needHeight)) cells.push_back(cell);
        }
    return cells;
}

bool StageGrid::IsPursued(const Unit& hero, const Units& units) const {
    // A flood fill from the hero. The list of cells is also the queue of those still to be looked
    // at, and the marks keep a cell from entering twice. Actors other than doors don't stop it.
    Grid<char> reached(_holders.Width(), _holders.Height());
    std::vector<GridCell> cells;
    const auto reach = [&](int x, int y) {
        if (_map->IsCollision(x, y) || reached(x, y)) return;
        const auto* holder = dynamic_cast<const Gimmick*>(_holders(x, y).Get());
        if (holder && holder->IsA(Gimmick::GimmickTypeEnum::DOOR)) return;
        reached(x, y) = true;
        cells.push_back({x, y});
    };
    reach(hero.x(), hero.y());
    for (std::size_t i = 0; i < cells.size(); ++i) {
        // A copy, not a reference: reach appends to the list, which may move its storage.
        const auto [x, y] = cells[i];
        reach(x - 1, y), reach(x + 1, y), reach(x, y - 1), reach(x, y + 1);
    }
    return std::ranges::any_of(units, [&](const auto& unit) {
        return unit && hero.IsEnemy(unit) && unit->Controller()->IsEngaged() && !unit->IsFallen() &&
               reached.Contains(unit->x(), unit->y()) && reached(unit->x(), unit->y());
    });
}

// Undoes GetActorPosition for a size of 1: cell 3 lies at 3 tiles and a half, the half goes off,
// and 3.001 is cut to 3. A point between the middles of 3 and 4 gives 3 as well.
GridCell StageGrid::GetNearestGrid(vec3 pos) {
    // The middle of a cell must not fall to the one before it by the last digit.
    const auto cell = [](float at) { return static_cast<int>((at - TILE_SIZE_HALF) / TILE_SIZE + 0.001f); };
    return {cell(pos.x), cell(pos.z)};
}

vec3 StageGrid::GetActorPosition(const Actor& actor) {
    vec3 place = GetActorPosition(actor.x(), actor.y(), actor.Width(), actor.Height());
    place.y = static_cast<float>(actor.z()) * TILE_SIZE_HALF;
    return place;
}

vec3 StageGrid::GetActorPosition(int x, int y, int width, int height) {
    // The cell is the lower corner, and each further one shifts the middle by half a tile: cell 3
    // with size 2 gives 3 tiles and two halves, the border between 3 and 4.
    const auto middle = [](int cell, int size) {
        return static_cast<float>(cell) * TILE_SIZE + static_cast<float>(size - 1) * TILE_SIZE_HALF + TILE_SIZE_HALF;
    };
    return {middle(x, width), 0, middle(y, height)};
}

// Targets

bool StageGrid::IsScenery(const Actor& actor) {
    if (actor.Desc()->_destroyable || dynamic_cast<const Unit*>(&actor)) return false;
    const auto* gimmick = dynamic_cast<const Gimmick*>(&actor);
    return !gimmick || !gimmick->IsSwitchedByBlows();
}

std::optional<GridCell> StageGrid::FindNearestTargetCell(const Actor& caster, int range) const {
    // Two full searches, so that an enemy at the end of the range goes before a breakable thing
    // right beside the caster.
    const auto enemy = [&](const Actor& holder) { return caster.IsEnemy(&holder); };
    const auto other = [&](const Actor& holder) { return !caster.IsSameTeam(&holder) && !IsScenery(holder); };
    const auto cell = FindNearestCell(*this, *_map, caster, range, enemy);
    return cell ? cell : FindNearestCell(*this, *_map, caster, range, other);
}

Actor* StageGrid::FindNearestEnemy(const Units& units, const Actor& caster, int& nearestDistance) {
    return FindNearest(units, caster, nearestDistance, [&](const Unit& unit) { return unit.Team() != caster.Team(); });
}

Actor* StageGrid::FindNearestAlly(const Units& units, const Actor& caster, int& nearestDistance, int findType) {
    return FindNearest(units, caster, nearestDistance, [&](const Unit& unit) {
        if (unit.Team() != caster.Team() || unit.BlockId() != caster.BlockId()) return false;
        if (findType == -1) return true;
        const auto* monster = dynamic_cast<const MonsterDescriptor*>(unit.Desc());
        return monster && static_cast<int>(monster->_monsterType) == findType;
    });
}

// Rooms

// By the doors of a room that is played. Then no blow and no spell gets it past them: outside, a hero couldn't go on,
// and an enemy would count as beaten.
bool StageGrid::IsShutIn(const Actor& actor) const {
    // The first test guards the second, which uses the room without a null check. The last one
    // spares an actor who is outside already: otherwise only cells inside would be open to it.
    return actor.IsPlayingRoomBlock() && !_map->RoomOf(actor.CurrentBlockId())->DoorObjs.empty() && CheckIndoor(actor);
}

bool StageGrid::CheckIndoor(const Actor& actor, int blockId) const {
    return CheckIndoor(actor.x(), actor.y(), blockId == -1 ? actor.CurrentBlockId() : blockId);
}

bool StageGrid::CheckIndoor(int x, int y, int blockId) const {
    // Other types of dungeon have no such bounds, so everything counts as inside there. In a
    // DUNGEON, a block without a room has no inside.
    if (!_map || _map->DungeonDesc()->_type != DungeonType::DUNGEON) return true;
    const GridRoom* room = _map->RoomOf(blockId);
    if (!room) return false;

    const int left = room->x * Map::BLOCK_WIDTH, bottom = room->y * Map::BLOCK_HEIGHT;
    const int width = room->Width * Map::BLOCK_WIDTH, height = room->Height * Map::BLOCK_HEIGHT;
    if (x < left || x >= left + width || y < bottom || y >= bottom + height) return false;

    // Its doors stand at the far ends, one opposite the other: left and right in a room that is one block high, else
    // below and above. Behind a door is the way that leads to it.
    const bool isFlat = room->Height == 1;
    const int at = isFlat ? x : y, middle = isFlat ? left + width / 2 : bottom + height / 2;
    std::vector<int> doors;
    for (const auto& object : room->DoorObjs)
        if (const Actor* door = object ? object->Get<Actor>() : nullptr)
            doors.push_back(isFlat ? door->x() : door->y());
    // A single door bounds the half it stands in. In a flat room from x 20 with width 20 the
    // middle is 30: a door at 38 leaves 20 to 37 inside, one at 22 leaves 23 to 39, and both
    // together leave 23 to 37. A door's own cell is outside. With no door, or more than two, the
    // walls alone decide.
    if (doors.size() == 1) return doors[0] > middle ? at < doors[0] : at > doors[0];
    if (doors.size() == 2) return at > std::min(doors[0], doors[1]) && at < std::max(doors[0], doors[1]);
    return true;
}
