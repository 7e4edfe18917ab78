/*
 * Moves cells, measures between them, and builds lists of them as straight ways or as collections
 * with or without duplicates.
 */
#include "data/GridCell.h"

#include <algorithm>
#include <cstdlib>

namespace {

int Sign(int number) { return (number > 0) - (number < 0); }

}  // namespace

void GridCell::Move(Direction direction, int distance) {
    // Indexed by the value of Direction, so the order must match that enum; the ninth entry lets
    // NONE stay where it is.
    static constexpr struct {
        int x, y;
    } steps[] = {{0, 1}, {1, 1}, {1, 0}, {1, -1}, {0, -1}, {-1, -1}, {-1, 0}, {-1, 1}, {0, 0}};
    x += steps[static_cast<int>(direction)].x * distance;
    y += steps[static_cast<int>(direction)].y * distance;
}

int GridCell::GetDistance(const GridCell& a, const GridCell& b, bool includeDiagonal) {
    const int dx = std::abs(b.x - a.x), dy = std::abs(b.y - a.y);
    // From (0, 0) to (3, 1) it is 3 steps with diagonals, and 4 without.
    return includeDiagonal ? std::max(dx, dy) : dx + dy;
}

std::vector<GridCell> GridCell::GetArea(const GridCell& from, const GridCell& to, bool includeFrom) {
    const int dx = to.x - from.x, dy = to.y - from.y;
    std::vector<GridCell> area;
    // Each axis stops once it has arrived: (0, 0) to (3, 1) gives (1, 1), (2, 1), (3, 1) after the
    // start. Equal ends give the start alone, or nothing without it.
    for (int i = includeFrom ? 0 : 1; i <= GetDistance(from, to, true); ++i)
        area.push_back({from.x + Sign(dx) * std::min(std::abs(dx), i), from.y + Sign(dy) * std::min(std::abs(dy), i)});
    return area;
}

bool GridCell::Contains(const std::vector<GridCell>& list, const GridCell& cell) {
    return std::find(list.begin(), list.end(), cell) != list.end();
}

void GridCell::AddRange(std::vector<GridCell>& dest, const std::vector<GridCell>& src, bool overlapped) {
    // The search sees what was just added, so duplicates within src are dropped too. src must not
    // be dest itself, as push_back may move the cells being read.
    for (const GridCell& cell : src)
        if (overlapped || !Contains(dest, cell)) dest.push_back(cell);
}

std::string GridCell::ToString() const { return "[" + std::to_string(x) + ", " + std::to_string(y) + "]"; }
