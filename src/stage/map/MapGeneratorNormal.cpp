#include "core/Well512.h"
#include "data/world/DungeonLevelDescriptor.h"
#include "stage/map/MapGenerator.h"

// A floor that grows: again and again, one of its open places gets a road, a room, an islet, a passage or the way down,
// until nothing is missing.
class MapGenerator::Growth {
public:
    Growth(MapGenerator& map, bool extended);
    bool Generate();

private:
    using Record = DungeonFloorBlockDescriptor;
    using Pool = std::vector<const Record*>;  // what is still to be placed, each as often as it is
    enum class Outcome { DONE, SKIPPED, FAILED };

    void FillPools();
    bool IsComplete() const;
    bool Grow();
    Outcome GrowRoad();
    Outcome GrowRoom(Pool& pool);
    Outcome GrowEndRoad();
    Outcome GrowPassage();
    Outcome GrowExit();
    void Finish();

    MapGenerator& _map;
    const DungeonFloorDescriptor& _floor;
    const bool _extended;

    const int _roadBudget = Well512::Next(12, 33);
    const float _roomEndChance = Well512::Next(0.2f, 0.8f);
    const float _noBranchChance = Well512::Next(0.2f, 0.8f);
    const float _connectChance = Well512::Next(0.1f, 0.5f);

    Pool _rooms, _doorRooms, _endRoads;
    Pool _fallbackEndRoads;  // for dead ends that are left over; not used up
    std::size_t _roomCount = 0;
    bool _needsExit;
    int _roadEvents = 1;
    int _roadStreak = 1;  // since the last passage or exit

    std::vector<GridCell> _frontier;   // the open places; one that is there twice grows faster
    std::vector<GridCell> _looseEnds;  // those behind rooms, of which nothing has come yet
};

bool MapGenerator::GenerateRandomMapNormal(bool extended) { return Growth(*this, extended).Generate(); }

MapGenerator::Growth::Growth(MapGenerator& map, bool extended)
    : _map(map),
      _floor(*map._floorDesc),
      _extended(extended),
      _needsExit(!map._levelDesc->IsLastFloor(map._floorDesc) || map._levelDesc->_nextLevel) {
    FillPools();
}

void MapGenerator::Growth::FillPools() {
    const auto comesTrue = [](float chance) { return chance == 1 || chance >= Well512::Next01(); };
    for (const Record& room : _floor._rooms)
        for (const float chance : room._probs)
            if (comesTrue(chance)) (room._doorCategory.empty() ? _rooms : _doorRooms).push_back(&room);
    for (const Record& endRoad : _floor._endRoads)
        for (const float chance : endRoad._probs) {
            _fallbackEndRoads.push_back(&endRoad);
            if (comesTrue(chance)) _endRoads.push_back(&endRoad);
        }
    _roomCount = _rooms.size();
}

bool MapGenerator::Growth::Generate() {
    _map.Start();
    if (!_map.GenerateRoads(Well512::Next(1, 3), _connectChance)) return false;
    _frontier = {_map._current};
    for (int left = _extended ? 200 : 300; left > 0; --left) {
        if (IsComplete()) {
            if (left == 1) return false;
            Finish();
            return true;
        }
        if (!Grow()) return false;
    }
    return false;
}

bool MapGenerator::Growth::IsComplete() const {
    return _rooms.empty() && _doorRooms.empty() && _endRoads.empty() && !_needsExit &&
           _map._exits.size() >= _floor._passage.size();
}

bool MapGenerator::Growth::Grow() {
    const int index = Well512::Next(0, _frontier.size());
    const GridCell origin = _map._current = _frontier[index];
    const int roll = Well512::Next(0, 10'000);
    const Outcome outcome = roll > 6000   ? GrowRoad()
                            : roll > 4000 ? GrowRoom(_rooms)
                            : roll > 2000 ? GrowRoom(_doorRooms)
                            : roll > 1000 ? GrowEndRoad()
                            : roll > 500  ? GrowPassage()
                                          : GrowExit();
    if (outcome == Outcome::DONE) {
        std::erase(_looseEnds, origin);
        _frontier[index] = _map._current;
    }
    return outcome != Outcome::FAILED;
}

// The road's end takes the place of its beginning, which may stay open as well.
MapGenerator::Growth::Outcome MapGenerator::Growth::GrowRoad() {
    if (_roadStreak > 2 || _roadEvents > _roadBudget) return Outcome::SKIPPED;
    const GridCell origin = _map._current;
    if (!_map.GenerateRoads(Well512::Next(1, 3), _connectChance)) return Outcome::FAILED;
    if (Well512::Next01() > _noBranchChance) _frontier.push_back(origin);
    ++_roadEvents;
    ++_roadStreak;
    return Outcome::DONE;
}

MapGenerator::Growth::Outcome MapGenerator::Growth::GrowRoom(Pool& pool) {
    if (pool.empty()) return Outcome::SKIPPED;
    const GridCell origin = _map._current;
    const auto record = pool.begin() + Well512::Next(0, pool.size());
    bool goOn = false;  // nothing lies behind a locked door but its room
    if (&pool == &_rooms) {
        const bool isFirst = _extended && pool.size() == _roomCount;
        goOn = Well512::Next01() > _roomEndChance || isFirst;
    }
    if (!_map.GenerateRoadAndRoom(**record, goOn)) return Outcome::FAILED;
    pool.erase(record);
    if (_map._current != origin) {
        _frontier.push_back(_map._current);
        if (_map.IsEndRoad(_map._current)) _looseEnds.push_back(_map._current);
    }
    _map._current = origin;
    return Outcome::DONE;
}

MapGenerator::Growth::Outcome MapGenerator::Growth::GrowEndRoad() {
    if (_endRoads.empty()) return Outcome::SKIPPED;
    const GridCell origin = _map._current;
    const auto record = _endRoads.begin() + Well512::Next(0, _endRoads.size());
    const int length = Well512::Next(1, 3);
    if (!_map.GenerateRoads(length - 1, _connectChance) || !_map.GenerateRoad(0)) return Outcome::FAILED;
    _map.GenerateEndRoad(**record, _map._current);
    _endRoads.erase(record);
    _map._current = origin;
    return Outcome::DONE;
}

MapGenerator::Growth::Outcome MapGenerator::Growth::GrowPassage() {
    const std::size_t placed = _map._exits.size();
    if (placed >= _floor._passage.size() || !_map.GenerateAbove(_map._passageBlockShape)) return Outcome::SKIPPED;
    GridRoad& passage = _map._exits.emplace_back();
    passage.Setup(_map._current.x, _map._current.y + 1);
    passage.SetupDesc(_map._levelDesc, _map._floorDesc, nullptr);
    passage.ExitFloorId = _floor._passage[placed];
    _roadStreak = 0;
    return Outcome::DONE;
}

MapGenerator::Growth::Outcome MapGenerator::Growth::GrowExit() {
    const bool isEarly = _extended && !_rooms.empty();
    if (!_needsExit || isEarly || !_map.GenerateAbove(_map._endBlockShape)) return Outcome::SKIPPED;
    _needsExit = false;
    _roadStreak = 0;
    return Outcome::DONE;
}

void MapGenerator::Growth::Finish() {
    // Nobody needs a way out of a room to nowhere. One that another road has met since then stays: that road would end
    // in the water.
    for (const GridCell& end : _looseEnds)
        if (_map.IsEndRoad(end)) _map._attr(end.x, end.y) = 0;
    for (GridRoom& room : _map._rooms) room.UpdateAttr(_map._attr);
    for (const GridCell& cell : _frontier)
        if (_map.IsEndRoad(cell) && !_fallbackEndRoads.empty())
            _map.GenerateEndRoad(*Well512::Pick(_fallbackEndRoads), cell);
    _map.GeneratePhysicalMap();
}
