#include "actors/CellGroup.h"

#include <span>

#include "data/battle/GimmickDescriptor.h"

namespace AStarAlgorithm {

namespace {

constexpr int CRITICAL_COUNT = 28;  // a limited search gives up when more cells than this are open
constexpr int SEARCH_MARGIN = 14;   // how far a way may lead around the box of its start and end

// Diagonally it is about the square root of 2 as far.
constexpr int STRAIGHT = 5, DIAGONAL = 7;
struct Step {
    int x, y, cost;
};
// Of two ways that are equally good, the one found last wins: this order decides how actors walk.
constexpr Step STEPS[] = {{0, -1, STRAIGHT}, {1, 0, STRAIGHT}, {0, 1, STRAIGHT},  {-1, 0, STRAIGHT},
                          {1, -1, DIAGONAL}, {1, 1, DIAGONAL}, {-1, 1, DIAGONAL}, {-1, -1, DIAGONAL}};

bool IsInTheWay(const Occupant& other, int obstacleThreshold) {
    if (other.desc._type == ActorDescriptor::ActorType::UNIT) return true;
    const auto* gimmick = dynamic_cast<const GimmickDescriptor*>(&other.desc);
    const bool isDoor = gimmick && gimmick->_gimmickType == GimmickDescriptor::GimmickTypeEnum::DOOR;
    const bool willFall = other.desc._destroyable && other.hp < obstacleThreshold;
    return !isDoor && other.desc._blockable && !willFall;
}

int Sign(int n) { return (n > 0) - (n < 0); }

}  // namespace

CellGroup::CellGroup(const Grid<int>& collision, bool isEightWay)
    : _cells(collision.Width(), collision.Height()), _ways(isEightWay ? 8 : 4) {
    for (int y = 0; y < _cells.Height(); ++y)
        for (int x = 0; x < _cells.Width(); ++x) {
            Cell& cell = _cells(x, y);
            cell.x = x, cell.y = y;
            cell.isObstacle = collision(x, y) != GridCell::EMPTY;
            cell.isWall = collision(x, y) == GridCell::BLOCK;
        }
}

void CellGroup::Erase(const std::vector<Occupant>& others, int obstacleThreshold) {
    for (Cell* cell : _obstacles) Free(cell);
    _obstacles.clear();
    for (const Occupant& other : others) {
        if (!IsInTheWay(other, obstacleThreshold)) continue;
        for (int x = other.cell.x; x < other.cell.x + other.desc._width; ++x)
            for (int y = other.cell.y; y < other.cell.y + other.desc._height; ++y) {
                if (!_cells.Contains(x, y)) continue;
                _cells(x, y).isObstacle = true;
                _obstacles.push_back(&_cells(x, y));
            }
    }
    // Last, so that whoever stands where the last way began or ended isn't in the way.
    Free(std::exchange(_start, nullptr));
    Free(std::exchange(_end, nullptr));
}

// A wall is there again. Portals and passages stay open once somebody has been there.
void CellGroup::Free(Cell* cell) {
    if (cell) cell->isObstacle = cell->isWall;
}

void CellGroup::SetStartEndPoint(int startX, int startY, int endX, int endY) {
    if (!_cells.Contains(startX, startY)) return;
    endX = std::clamp(endX, 0, _cells.Width() - 1);
    endY = std::clamp(endY, 0, _cells.Height() - 1);
    _start = &_cells(startX, startY);
    _end = &_cells(endX, endY);
    _start->isObstacle = _end->isObstacle = false;
    _searchStart = {std::max(0, std::min(startX, endX) - SEARCH_MARGIN),
                    std::max(0, std::min(startY, endY) - SEARCH_MARGIN)};
    _searchEnd = {std::min(_cells.Width(), std::max(startX, endX) + SEARCH_MARGIN),
                  std::min(_cells.Height(), std::max(startY, endY) + SEARCH_MARGIN)};
}

bool CellGroup::Solve(int size, bool ignoreLimit) {
    _route.clear();
    if (!_start) return false;
    _openNode.Clear();
    ++_search;
    Reach(*_start, nullptr, 0);
    while (ignoreLimit || _openNode.Count() <= CRITICAL_COUNT) {
        Cell* const cell = _openNode.TakeBest();
        if (!cell) return false;
        cell->isClosed = true;
        const int toEndX = _end->x - cell->x, toEndY = _end->y - cell->y;
        if (toEndX >= 0 && toEndX < size && toEndY >= 0 && toEndY < size) {
            CollectRoute(*cell);
            return true;
        }
        for (const Step& step : std::span(STEPS, _ways))
            if (CanStep(cell->x + step.x, cell->y + step.y, size))
                Reach(_cells(cell->x + step.x, cell->y + step.y), cell, cell->h + step.cost);
    }
    return false;
}

bool CellGroup::CanStep(int x, int y, int size) const {
    if (x < _searchStart.x || x >= _searchEnd.x || y < _searchStart.y || y >= _searchEnd.y) return false;
    if (x + size > _cells.Width() || y + size > _cells.Height()) return false;
    for (int row = y; row < y + size; ++row)
        for (int column = x; column < x + size; ++column)
            if (_cells(column, row).isObstacle) return false;
    return true;
}

// Keeps the way that comes from there, if it is the best one to this cell so far.
void CellGroup::Reach(Cell& cell, const Cell* from, int cost) {
    if (cell.search == _search) {
        if (cell.isClosed || cost >= cell.h) return;
        _openNode.Remove(cell);
    }
    cell.search = _search;
    cell.isClosed = false;
    cell.prev = from;
    cell.h = cost;
    cell.f = cost + (std::abs(_end->x - cell.x) + std::abs(_end->y - cell.y)) * STRAIGHT;
    _openNode.Add(cell);
}

// A large actor arrives as soon as it covers the end. From there the way leads straight on to it.
void CellGroup::CollectRoute(const Cell& found) {
    for (GridCell cell{_end->x, _end->y}; !cell.IsEqual(found.x, found.y);) {
        _route.push_back(cell);
        cell.x += Sign(found.x - cell.x);
        cell.y += Sign(found.y - cell.y);
    }
    for (const Cell* cell = &found; cell != _start; cell = cell->prev) _route.push_back({cell->x, cell->y});
    std::reverse(_route.begin(), _route.end());
}

void CellGroup::CellList::Add(Cell& cell) {
    if (cell.f >= static_cast<int>(_top.size())) _top.resize(cell.f + 1);
    Cell*& top = _top[cell.f];
    cell.above = nullptr;
    cell.below = top;
    if (top) top->above = &cell;
    top = &cell;
    _best = _count++ ? std::min(_best, cell.f) : cell.f;
}

void CellGroup::CellList::Remove(Cell& cell) {
    (cell.above ? cell.above->below : _top[cell.f]) = cell.below;
    if (cell.below) cell.below->above = cell.above;
    --_count;
}

CellGroup::Cell* CellGroup::CellList::TakeBest() {
    if (_count == 0) return nullptr;
    while (!_top[_best]) ++_best;
    Cell* const best = _top[_best];
    Remove(*best);
    return best;
}

void CellGroup::CellList::Clear() {
    _top.clear();
    _count = 0;
}

}  // namespace AStarAlgorithm
