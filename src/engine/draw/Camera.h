#pragma once

#include "engine/base/Enum.h"
#include "engine/base/Math.h"
#include "engine/scene/Object.h"
#include "engine/scene/Roster.h"

namespace engine {

ENUM(Clear, int, Sky, Color, Depth, Nothing)

// An eye on the scene. Cameras draw in the order of their `order`, each the objects on the layers of its mask; a camera
// with `panels` draws the panels and figures of the UI instead. Where its object is and how it is turned counts from
// the very next question, not from the next frame.
class Camera final : public Enlisted<Camera> {
public:
    static void Describe(ClassInfo& as);
    static Camera* Drawing(int layer);  // the running camera that draws this layer

    bool orthographic = false;
    float size = 5;          // half the height that an orthographic camera sees
    float fieldOfView = 30;  // degrees, from top to bottom
    float nearPlane = 0.3f, farPlane = 1000;
    int order = 0;
    int mask = ~0;
    bool panels = false;
    Clear clear = Clear::Sky;
    Color background{0.1f, 0.12f, 0.16f, 1};
    bool hdr = false;

    mat4 View() const;
    mat4 Projection() const;

    // Screen points are pixels from the lower left corner, viewport points go from 0 to 1; z is the distance in front
    // of the camera, negative behind it.
    vec3 WorldToViewport(vec3 world) const;
    vec3 ViewportToWorld(vec3 viewport) const;
    vec3 WorldToScreen(vec3 world) const;
    vec3 ScreenToWorld(vec3 screen) const;
    Ray ScreenRay(vec2 screen) const;

private:
    void SetMask(std::string layerNames);  // "Default Tile"
};

}  // namespace engine
