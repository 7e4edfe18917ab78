/*
 * Turns a 2D vector by an angle in degrees: (1, 0) turned by 90 becomes about (0, 1).
 */
#pragma once

#include "engine/base/Math.h"

// What the vector library lacks.
class Vector2Extension {
public:
    static vec2 Rotate(vec2 vector, float degrees) {  // counter-clockwise
        const float angle = degrees * 0.017453292f, sin = std::sin(angle), cos = std::cos(angle);
        return {vector.x * cos - vector.y * sin, vector.x * sin + vector.y * cos};
    }
};
