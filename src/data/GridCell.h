#pragma once

#include <string>
#include <vector>

#include "engine/base/Enum.h"

// The eight ways on the grid, clockwise from the top (+y).
ENUM(Direction, int, TOP = 0, TOP_RIGHT, RIGHT, BOTTOM_RIGHT, BOTTOM, BOTTOM_LEFT, LEFT, TOP_LEFT, NONE)

// So many eighths of a full turn clockwise.
constexpr Direction RotateDirectionCW(Direction direction, int length) {
    return static_cast<Direction>((static_cast<int>(direction) + length) & 7);
}

// A place on the grid of a dungeon floor: x to the right, y upwards.
struct GridCell {
    int x = 0, y = 0;
    bool operator==(const GridCell&) const = default;
    bool IsEqual(int otherX, int otherY) const { return x == otherX && y == otherY; }
    bool IsEqual(const GridCell& cell) const { return *this == cell; }

    void Move(Direction direction, int distance);
    // In steps along the two axes, or with the diagonals as well.
    static int GetDistance(const GridCell& a, const GridCell& b, bool includeDiagonal);
    // The cells on the way: diagonally first, then straight on.
    static std::vector<GridCell> GetArea(const GridCell& from, const GridCell& to, bool includeFrom);
    static bool Contains(const std::vector<GridCell>& list, const GridCell& cell);
    static void AddRange(std::vector<GridCell>& dest, const std::vector<GridCell>& src, bool overlapped);
    std::string ToString() const;  // "[3, 4]"

    // What stands in the collision grid of a map.
    enum Code { EMPTY = 0, BLOCK, START, END, PORTAL_DESTINATION, PASSAGE };
};
