/*
 * Finds where rays meet boxes. CastRay goes through the colliders, skips those that the mask or a
 * panel rules out, and keeps the shortest distance that Hit returns.
 */
#include "engine/scene/Collider.h"

#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

namespace engine {

REGISTER_COMPONENT(BoxCollider);

void BoxCollider::Describe(ClassInfo& as) {
    as.Field("center", &BoxCollider::center).Field("size", &BoxCollider::size);
    as.Inline("collider");
}

std::optional<float> BoxCollider::Hit(const Ray& ray) const {
    vec3 middle = center, half = size * 0.5f;
    // The widget's rectangle replaces the centre as well: x 10 and width 40 give a half of 20 and
    // a middle of 30.
    if (size == vec3(0)) {
        if (const auto* widget = Host().Get<ui::Widget>()) {
            const Rect rect = widget->LocalRect();
            half = vec3(rect.width, rect.height, 0) * 0.5f;
            middle = vec3(rect.x, rect.y, 0) + half;
        }
    }
    // In the object's own space the box stands straight. Distances along the ray stay the same there.
    const mat4 toLocal = glm::inverse(Host().ToWorld());
    const vec3 origin = vec3(toLocal * vec4(ray.origin, 1)) - middle;
    const vec3 direction = vec3(toLocal * vec4(ray.direction, 0));
    float enters = -1e30f, leaves = 1e30f;
    for (int axis = 0; axis < 3; ++axis) {
        // A ray parallel to these two sides never crosses them: it misses if it runs outside,
        // otherwise this axis sets no limit.
        if (std::abs(direction[axis]) < 1e-12f) {
            if (std::abs(origin[axis]) > half[axis]) return {};
            continue;
        }
        float a = (-half[axis] - origin[axis]) / direction[axis], b = (half[axis] - origin[axis]) / direction[axis];
        if (a > b) std::swap(a, b);
        enters = std::max(enters, a);
        leaves = std::min(leaves, b);
    }
    // Entering x at 2 and y at 3, leaving them at 5 and 4, the ray is inside both from 3 to 4, so
    // it hits at 3.
    if (enters > leaves || enters < 0) return {};
    return enters;
}

RayHit CastRay(const Ray& ray, float length, int mask) {
    RayHit nearest;
    nearest.distance = length;
    for (const BoxCollider* collider : BoxCollider::All()) {
        Object& object = collider->Host();
        if (!(mask & 1 << object.Layer()) || object.Destroyed()) continue;
        const auto distance = collider->Hit(ray);
        // Starting from length, this also drops what lies beyond the ray's reach.
        if (!distance || *distance > nearest.distance || object.GetInParents<ui::Panel>()) continue;
        nearest = {&object, ray.origin + ray.direction * *distance, *distance};
    }
    return nearest;
}

}  // namespace engine
