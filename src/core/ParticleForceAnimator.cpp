#include "core/ParticleForceAnimator.h"

#include "engine/Clock.h"

REGISTER_COMPONENT(ParticleForceAnimator);

void ParticleForceAnimator::OnFrame() {
    // Game time moves the particles anyhow: only what it lacks is added.
    const float lag = engine::Clock::Current().RealDelta() - engine::Clock::Current().Delta();
    auto* particle = Host().Get<engine::Particles>();
    if (particle && lag > 0) particle->Advance(lag, true);
}
