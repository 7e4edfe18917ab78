/*
 * A camera's view and projection are computed afresh from its host object, its fields and the
 * current Screen on every call. The conversions between world, viewport and screen build on these
 * two. Viewport x and y run from 0 to 1 across the picture, and z is the distance along the view
 * axis in world units, in both directions.
 */
#include "engine/draw/Camera.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/Screen.h"

namespace engine {

REGISTER_COMPONENT(Camera);

void Camera::Describe(ClassInfo& as) {
    as.Field("orthographic", &Camera::orthographic).Field("size", &Camera::size);
    as.Field("fieldOfView", &Camera::fieldOfView).Field("near", &Camera::nearPlane).Field("far", &Camera::farPlane);
    as.Field("order", &Camera::order).Field("mask", &Camera::SetMask).Field("panels", &Camera::panels);
    as.Field("clear", &Camera::clear).Field("background", &Camera::background).Field("hdr", &Camera::hdr);
    as.Element("camera");
}

// Replaces the whole mask with the layers named, separated by spaces. Layers 0 and 3 give 1 | 8 =
// 9; an empty text gives 0, and Drawing then passes the camera over.
void Camera::SetMask(std::string layerNames) {
    mask = 0;
    std::string_view rest = layerNames;
    while (!(rest = Trimmed(rest)).empty()) {
        const std::string_view name = rest.substr(0, rest.find(' '));
        rest.remove_prefix(name.size());
        const int layer = layers::ByName(name);
        if (layer < 0) BadValue(name, "the name of a layer");
        mask |= 1 << layer;
    }
}

Camera* Camera::Drawing(int layer) {
    Camera* first = nullptr;
    for (Camera* camera : All()) {
        if (camera->Destroyed() || !(camera->mask & 1 << layer)) continue;
        // The lowest order wins; among equals the one that All() lists first stays.
        if (!first || camera->order < first->order) first = camera;
    }
    return first;
}

mat4 Camera::View() const {
    // Scale plays no part: a camera below the scaled UI root sees the world at its own size.
    const Object& eye = Host();
    // The conjugate of a unit quaternion is its inverse. The world is first moved by minus the
    // eye's position, then turned against the eye's rotation.
    const mat4 turn = glm::mat4_cast(glm::conjugate(eye.Rotation()));
    return glm::translate(turn, -eye.Position());
}

mat4 Camera::Projection() const {
    const Screen& screen = Screen::Current();
    const float aspect = static_cast<float>(screen.Width()) / static_cast<float>(screen.Height());
    // `size` is half the visible height: 5 shows 10 units from bottom to top, and 20 across at an
    // aspect of 2.
    if (orthographic) return glm::ortho(-size * aspect, size * aspect, -size, size, nearPlane, farPlane);
    return glm::perspective(glm::radians(fieldOfView), aspect, nearPlane, farPlane);
}

vec3 Camera::WorldToViewport(vec3 world) const {
    const vec4 seen = View() * vec4(world, 1);
    const vec4 clip = Projection() * seen;
    // In perspective w is 0 for a point level with the eye, and the tiny number avoids dividing by
    // it.
    const vec2 middle = vec2(clip) / (clip.w != 0 ? clip.w : 1e-6f);
    return {middle * 0.5f + 0.5f, seen.z};
}

vec3 Camera::ViewportToWorld(vec3 viewport) const {
    const mat4 projection = Projection();
    const vec2 middle = vec2(viewport) * 2.f - 1.f;
    // In perspective the visible area grows with distance, so x and y are scaled by it. With a
    // field of view of 90 degrees, the top edge at z = 10 lies 10 units above the axis.
    const float depth = orthographic ? 1 : viewport.z;
    const vec4 seen(middle.x * depth / projection[0][0], middle.y * depth / projection[1][1], viewport.z, 1);
    return vec3(glm::inverse(View()) * seen);
}

vec3 Camera::WorldToScreen(vec3 world) const {
    const Screen& screen = Screen::Current();
    return WorldToViewport(world) * vec3(screen.Width(), screen.Height(), 1);
}

vec3 Camera::ScreenToWorld(vec3 point) const {
    const Screen& screen = Screen::Current();
    return ViewportToWorld(point / vec3(screen.Width(), screen.Height(), 1));
}

Ray Camera::ScreenRay(vec2 point) const {
    // At distance 0 a perspective view shrinks to the eye, so all its rays start there.
    // Orthographic rays start on the near plane and run parallel.
    const vec3 from = ScreenToWorld(vec3(point, orthographic ? nearPlane : 0.f));
    const vec3 to = ScreenToWorld(vec3(point, orthographic ? nearPlane + 1 : 1.f));
    return {from, Normalized(to - from)};
}

}  // namespace engine
