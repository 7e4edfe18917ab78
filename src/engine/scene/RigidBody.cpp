#include "engine/scene/RigidBody.h"

#include "engine/Clock.h"
#include "engine/scene/Collider.h"

namespace engine {

REGISTER_COMPONENT(RigidBody);

// One axis after the other, so that it slides along what stops it.
void RigidBody::OnStep() {
    constexpr float gravity = 9.81f;
    velocity.y -= gravity * Clock::StepLength;
    for (int axis = 0; axis < 3; ++axis) {
        if (velocity[axis] == 0) continue;
        vec3 direction(0);
        direction[axis] = glm::sign(velocity[axis]);
        float way = std::abs(velocity[axis]) * Clock::StepLength;
        if (const RayHit hit = CastRay({Host().Position(), direction}, way + radius); hit.object) {
            way = hit.distance - radius;
            velocity[axis] = 0;
        }
        Host().SetPosition(Host().Position() + direction * way);
    }
}

}  // namespace engine
