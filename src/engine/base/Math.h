#pragma once

#define GLM_FORCE_LEFT_HANDED
#define GLM_FORCE_INLINE  // or the compiler calls for the sum of two vectors, where a unit has many
#define GLM_ENABLE_EXPERIMENTAL
#include <cstdint>
#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

// The world is left-handed: +x right, +y up, +z away from the viewer. Angles are in degrees.
using glm::mat4;
using glm::quat;
using glm::vec2;
using glm::vec3;
using glm::vec4;

// A colour of four numbers from 0 to 1.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;
    bool operator==(const Color&) const = default;
    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
};

constexpr Color operator*(const Color& a, const Color& b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
constexpr Color Mix(const Color& a, const Color& b, float t) {
    return {a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t, a.a + (b.a - a.a) * t};
}

// The same in four bytes, as tables store it.
struct Color32 {
    std::uint8_t r = 0, g = 0, b = 0, a = 0;
    bool operator==(const Color32&) const = default;
    operator Color() const { return {r / 255.f, g / 255.f, b / 255.f, a / 255.f}; }
};

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;  // x, y: the lower left corner
    bool Contains(vec2 p) const { return p.x >= x && p.x <= x + width && p.y >= y && p.y <= y + height; }
};

namespace engine {

struct Ray {
    vec3 origin, direction;  // direction has length 1
};

// Turns by z first, then x, then y.
quat FromAngles(vec3 degrees);
// The same angles back, each from 0 up to 360.
vec3 ToAngles(const quat& rotation);
// Points +z along `forward`; no turn at all for a zero vector.
quat LookRotation(vec3 forward, vec3 up = {0, 1, 0});
// Length 1, or the zero vector when there is no direction to speak of.
vec3 Normalized(vec3 v);

}  // namespace engine
