/*
 * Rotations are built here from angles or directions and turned back into angles. ToAngles relies
 * on the order in which FromAngles multiplies: y, x, z.
 */
#include "engine/base/Math.h"

#include <cmath>

namespace engine {

quat FromAngles(vec3 degrees) {
    const vec3 r = glm::radians(degrees);
    return glm::angleAxis(r.y, vec3(0, 1, 0)) * glm::angleAxis(r.x, vec3(1, 0, 0)) * glm::angleAxis(r.z, vec3(0, 0, 1));
}

vec3 ToAngles(const quat& q) {
    const glm::mat3 m = glm::mat3_cast(q);  // m[column][row]
    // In that order m[2][1] is minus the sine of x. Rounding can push it just past 1, for which
    // asin gives NaN.
    const float sinX = glm::clamp(-m[2][1], -1.f, 1.f);
    vec3 r;
    r.x = std::asin(sinX);
    if (std::abs(sinX) < 0.9999f) {
        r.y = std::atan2(m[2][0], m[2][2]);
        r.z = std::atan2(m[0][1], m[1][1]);
    } else {  // looking straight up or down: the turn about z is part of the one about y
        r.y = std::atan2(-m[0][2], m[0][0]);
        r.z = 0;
    }
    vec3 degrees = glm::degrees(r);
    // A tiny negative angle becomes 0 instead of almost 360: -0.00005 gives 0, -90 gives 270.
    for (int i = 0; i < 3; ++i)
        if (degrees[i] < 0) degrees[i] = degrees[i] > -1e-4f ? 0 : degrees[i] + 360;
    return degrees;
}

quat LookRotation(vec3 forward, vec3 up) {
    const vec3 z = Normalized(forward);
    if (z == vec3(0)) return quat(1, 0, 0, 0);
    vec3 x = Normalized(glm::cross(up, z));
    // `up` is parallel to forward or zero, so an axis that is well away from forward takes its
    // place.
    if (x == vec3(0)) x = Normalized(glm::cross(std::abs(z.x) < 0.9f ? vec3(1, 0, 0) : vec3(0, 0, 1), z));
    return glm::quat_cast(glm::mat3(x, glm::cross(z, x), z));
}

vec3 Normalized(vec3 v) {
    const float length = glm::length(v);
    return length > 0.00001f ? v / length : vec3(0);
}

}  // namespace engine
