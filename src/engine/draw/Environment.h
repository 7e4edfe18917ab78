#pragma once

#include <map>
#include <memory>
#include <string>

#include "engine/base/Enum.h"
#include "engine/base/Math.h"
#include "engine/draw/Material.h"
#include "engine/scene/Object.h"
#include "engine/scene/Roster.h"

namespace engine {

ENUM(FogMode, int, Linear = 1, Exponential = 2, ExponentialSquared = 3)

// What all surfaces of the world share: ambient light, fog, the sky, and named values that shaders read.
struct Environment {
    static Environment& Current();

    Color ambient{0.4f, 0.4f, 0.4f, 1};
    bool fog = false;
    FogMode fogMode = FogMode::Linear;
    Color fogColor{0.5f, 0.5f, 0.5f, 1};
    float fogDensity = 0.01f, fogStart = 0, fogEnd = 300;
    std::shared_ptr<Material> sky;  // its colour above, its texture when it has one; none: the camera's background

    std::map<std::string, vec4, std::less<>> values;  // "_PlayerPos", "_DEVICE_ROTATION_MULTIPLIER"
};

ENUM(LightKind, int, Directional, Point)

// A lamp: directional lights shine along their object's forward direction. One of each kind lights the world.
class Light final : public Enlisted<Light> {
public:
    static void Describe(ClassInfo& as);

    LightKind kind = LightKind::Directional;
    Color color;
    float intensity = 1;
    float range = 10;  // of a point light
};

}  // namespace engine
