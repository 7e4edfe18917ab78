#pragma once

#include <cstdint>
#include <vector>

#include "core/Grid.h"
#include "data/GridCell.h"

class ActorDescriptor;

namespace AStarAlgorithm {

// An actor as the path finder sees it.
struct Occupant {
    GridCell cell;
    const ActorDescriptor& desc;
    int hp;
};

// Finds ways over one floor of a dungeon, around walls and other actors. Each search takes three steps:
//
//   cells.Erase(everybodyElse);
//   cells.SetStartEndPoint(x, y, toX, toY);
//   if (cells.Solve(desc._width, true)) path = cells.Route();
class CellGroup {
public:
    static constexpr int DEFAULT_OBSTACLE_THRESHOLD = 50;

    // Takes the codes of GridCell. All but EMPTY are walls.
    explicit CellGroup(const Grid<int>& collision, bool isEightWay = true);
    CellGroup(const CellGroup&) = delete;

    // Forgets the last search and marks who is in the way now. What can be knocked over and has less hp than the
    // threshold isn't: it will be.
    void Erase(const std::vector<Occupant>& others, int obstacleThreshold = DEFAULT_OBSTACLE_THRESHOLD);
    // An end outside the floor is moved to its edge.
    void SetStartEndPoint(int startX, int startY, int endX, int endY);
    // Whether an actor of size × size cells can get there without straying far. Unless told to ignore the limit, it
    // gives up early, so that many monsters can plan in one turn.
    bool Solve(int size, bool ignoreLimit);

    // The cells to step on, the end last; none for an actor that is there already.
    const std::vector<GridCell>& Route() const { return _route; }

private:
    struct Cell {
        int x = 0, y = 0;
        bool isWall = false, isObstacle = false;
        bool isClosed = false;
        std::uint32_t search = 0;                 // isClosed and all below was found out by this search
        int h = 0, f = 0;                         // the cost from the start, and with the estimate to the end
        const Cell* prev = nullptr;               // where the best way comes from
        Cell *above = nullptr, *below = nullptr;  // in the open list
    };

    // The cells to go on from. Of those with the lowest f, the one that came last is the first to leave.
    class CellList {
    public:
        void Add(Cell& cell);
        void Remove(Cell& cell);
        Cell* TakeBest();  // none when it is empty
        int Count() const { return _count; }
        void Clear();

    private:
        std::vector<Cell*> _top;  // of the pile of each f
        int _best = 0, _count = 0;
    };

    static void Free(Cell* cell);
    bool CanStep(int x, int y, int size) const;
    void Reach(Cell& cell, const Cell* from, int cost);
    void CollectRoute(const Cell& found);

    Grid<Cell> _cells;
    int _ways;
    std::vector<Cell*> _obstacles;  // what Erase marked
    Cell *_start = nullptr, *_end = nullptr;
    GridCell _searchStart, _searchEnd;  // the box that the search keeps to, its end excluded
    std::uint32_t _search = 0;
    CellList _openNode;
    std::vector<GridCell> _route;
};

}  // namespace AStarAlgorithm
