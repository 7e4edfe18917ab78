#pragma once

#include "engine/scene/Object.h"

namespace engine {

// Moves its object in every fixed step: it falls, and stops `radius` before the colliders of others. Nothing spins it.
class RigidBody final : public Component {
public:
    static void Describe(ClassInfo& as) { as.Field("radius", &RigidBody::radius); }

    vec3 velocity{0};
    float radius = 0.5f;

    void AddImpulse(vec3 impulse) { velocity += impulse; }  // its mass is 1
    void OnStep() override;
};

}  // namespace engine
