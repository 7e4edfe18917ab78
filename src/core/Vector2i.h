/*
 * A pair of ints that can be compared, printed and used as a key in hashed containers.
 */
#pragma once

#include <functional>
#include <string>

// Two whole numbers that belong together.
struct Vector2i {
    int x = 0, y = 0;

    bool operator==(const Vector2i&) const = default;
    std::string ToString() const { return "(" + std::to_string(x) + ", " + std::to_string(y) + ")"; }
};

template <>
struct std::hash<Vector2i> {
    std::size_t operator()(const Vector2i& v) const {
        // Unsigned, so that a negative x can be shifted; (1, 2) gives 64 ^ 2 = 66.
        return static_cast<unsigned>(v.x) << 6 ^ static_cast<unsigned>(v.y);
    }
};
