#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/DataError.h"

// A rectangle of values by column and row: cells of a map, blocks of a floor. One made without a size has none. Sizes
// come from tables: one that no map can have raises a DataError instead of taking all memory.
template <class T>
class Grid {
public:
    Grid() = default;
    Grid(int width, int height, T value = {}) : _width(width), _height(height), _cells(Count(width, height), value) {}

    int Width() const { return _width; }
    int Height() const { return _height; }
    bool Empty() const { return _cells.empty(); }
    bool Contains(int x, int y) const { return x >= 0 && x < _width && y >= 0 && y < _height; }

    T& operator()(int x, int y) { return _cells[static_cast<std::size_t>(y) * _width + x]; }
    const T& operator()(int x, int y) const { return _cells[static_cast<std::size_t>(y) * _width + x]; }

    // All values, row by row.
    std::vector<T>& Cells() { return _cells; }
    const std::vector<T>& Cells() const { return _cells; }

    bool operator==(const Grid&) const = default;

private:
    static std::size_t Count(int width, int height) {
        constexpr std::int64_t most = 2048 * 2048;
        if (width < 0 || height < 0 || std::int64_t{width} * height > most)
            throw DataError("a grid can't have " + std::to_string(width) + " x " + std::to_string(height) + " values");
        return static_cast<std::size_t>(width) * height;
    }

    int _width = 0, _height = 0;
    std::vector<T> _cells;
};
