#pragma once

#include <optional>

#include "engine/base/Math.h"
#include "engine/scene/Object.h"
#include "engine/scene/Roster.h"

namespace engine {

// A box that rays hit and, on a panel, fingers touch. Without a size of its own it is as large as the widget beside it.
class BoxCollider final : public Enlisted<BoxCollider> {
public:
    static void Describe(ClassInfo& as);

    vec3 center{0}, size{0};

    // Where the ray enters the box: the distance along it. None when it misses or starts inside.
    std::optional<float> Hit(const Ray& ray) const;
};

struct RayHit {
    Object* object = nullptr;  // none: nothing was hit
    vec3 point{0};
    float distance = 0;
};

// The nearest collider on the layers of the mask; what belongs to the UI is no part of the world.
RayHit CastRay(const Ray& ray, float length = 1000, int mask = ~0);

}  // namespace engine
