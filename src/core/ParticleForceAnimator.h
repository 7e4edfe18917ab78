#pragma once

#include "engine/draw/Particles.h"

// Keeps a particle effect at its real speed while the game is slowed or stopped.
class ParticleForceAnimator final : public engine::Component {
public:
    void OnFrame() override;
};
