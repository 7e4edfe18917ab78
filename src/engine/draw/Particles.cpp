/*
 * Simulates small particles on the processor and tells by At how each is to be drawn. OnFrame
 * hands the frame's time to Advance, which cuts it into steps; a step moves the living, removes
 * the aged and then gives birth to new ones. Local particles are kept in the object's units and
 * placed when asked for, the others in the world's from birth on.
 */
#include "engine/draw/Particles.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"

namespace engine {

REGISTER_COMPONENT(Particles);

void Particles::Describe(ClassInfo& as) {
    as.Field("sprite", &Particles::sprite).Field("rate", &Particles::rate).Field("burst", &Particles::burst);
    as.Field("duration", &Particles::duration).Field("loop", &Particles::loop).Field("emit", &Particles::emit);
    as.Field("life", &Particles::life).Field("lifeSpread", &Particles::lifeSpread);
    as.Field("speed", &Particles::speed).Field("speedSpread", &Particles::speedSpread);
    as.Field("startSize", &Particles::startSize).Field("endSize", &Particles::endSize);
    as.Field("startColor", &Particles::startColor).Field("endColor", &Particles::endColor);
    as.Field("force", &Particles::force).Field("spin", &Particles::spin);
    as.Field("shape", &Particles::shape).Field("radius", &Particles::radius);
    as.Field("additive", &Particles::additive).Field("local", &Particles::local);
    as.Field("endsObject", &Particles::endsObject);
    as.Element("particles");
}

void Particles::OnEnable() {
    Enlisted::OnEnable();
    static unsigned next = 0;
    // The shared counter gives each start other dice. The last bit is set because the generator in
    // Dice would stay at 0 for ever.
    _seed = ++next * 2654435761u | 1;
    _clock = _owed = 0;
    _begun = false;
}

void Particles::OnDisable() {
    Enlisted::OnDisable();
    _particles.clear();
}

void Particles::OnFrame() {
    Advance(Clock::Current().Delta());
    // Its own state is asked first, so that the search through the systems below happens only when
    // this one is done.
    if (!endsObject || Alive()) return;
    const auto all = Host().GetAllInChildren<Particles>(false);
    if (std::none_of(all.begin(), all.end(), [](const Particles* one) { return one->Alive(); })) Host().Destroy();
}

// One that hasn't begun counts as alive, or endsObject could destroy it before its first burst.
bool Particles::Alive() const { return !_begun || Emitting() || !_particles.empty(); }

void Particles::Advance(float seconds, bool children) {
    if (children)
        for (Particles* below : Host().GetAllInChildren<Particles>(false))
            if (below != this) below->Advance(seconds);
    constexpr float longest = 0.05f;  // a long way is gone in small steps, so that it leads to the same place
    // 0.12 seconds become steps of 0.05, 0.05 and 0.02.
    for (; seconds > longest; seconds -= longest) Step(longest);
    Step(seconds);
}

void Particles::Step(float seconds) {
    if (!std::exchange(_begun, true)) Burst();  // not at the creation: only after it is the object put where it belongs
    // Local particles get the object's scale in At through its matrix; for the others the push has
    // to be scaled here.
    const vec3 push = force * (local ? 1 : Scale()) * seconds;
    for (Particle& particle : _particles) {
        particle.age += seconds;
        particle.velocity += push;
        particle.position += particle.velocity * seconds;
        particle.turn += spin * seconds;
    }
    std::erase_if(_particles, [](const Particle& particle) { return particle.age >= particle.life; });

    if (!Emitting()) return;
    _clock += seconds;
    // Fractions are carried over: at a rate of 10 and steps of 0.016, each adds 0.16, so the
    // seventh reaches 1.12, bears one and leaves 0.12.
    for (_owed += rate * seconds; _owed >= 1; --_owed) Birth();
    if (loop && _clock >= duration) {
        _clock = 0;
        Burst();
    }
}

void Particles::Burst() {
    if (!emit) return;
    for (int i = 0; i < burst; ++i) Birth();
}

void Particles::Birth() {
    vec3 way;  // a random direction
    // Throws again outside the unit ball, so that directions are even and not crowded towards the
    // corners of a cube. Very short ones go too, since they can't be normalised well.
    do way = {Dice(-1, 1), Dice(-1, 1), Dice(-1, 1)};
    while (glm::length(way) > 1 || glm::length(way) < 0.01f);
    const vec3 inside = way * radius;
    way = glm::normalize(way);
    // The small addend keeps a way that points straight up from giving a vector of length 0 to
    // normalise.
    const vec3 up(0, 1, 0), flat = glm::normalize(vec3(way.x, 0, way.z + 1e-4f));

    vec3 from(0);
    switch (shape) {
        case Emitter::Point:
            break;
        case Emitter::Sphere:
            from = inside;
            break;
        case Emitter::Circle:
            from = flat * radius, way = flat;
            break;
        case Emitter::Box:
            from = vec3(Dice(-radius, radius), Dice(-radius, radius), Dice(-radius, radius)), way = up;
            break;
        case Emitter::Cone:
            // A sideways part of 0.4 tilts the beam by at most about 24 degrees.
            from = vec3(inside.x, 0, inside.z), way = glm::normalize(up + way * 0.4f);
            break;
    }
    // The least life of 0.01 keeps At from dividing by 0 when the spread exceeds the life.
    Particle particle{from, way * (speed + Dice(-speedSpread, speedSpread)), 0,
                      std::max(life + Dice(-lifeSpread, lifeSpread), 0.01f), spin != 0 ? Dice(0, 360) : 0};
    if (!local) {
        const mat4& place = Host().ToWorld();
        // With 1 as the last component the object's position is added; with 0, as for the
        // velocity, only its turn and scale count.
        particle.position = vec3(place * vec4(particle.position, 1));
        particle.velocity = vec3(place * vec4(particle.velocity, 0));
    }
    _particles.push_back(particle);
}

Particles::Spark Particles::At(int index) const {
    const Particle& particle = _particles[static_cast<std::size_t>(index)];
    // Stays below 1, because Step removes what has reached its life. At age 0.5 of 2 it is 0.25, a
    // quarter of the way from start to end.
    const float gone = particle.age / particle.life;
    const vec3 place = local ? vec3(Host().ToWorld() * vec4(particle.position, 1)) : particle.position;
    return {place, glm::mix(startSize, endSize, gone) * Scale(), particle.turn, Mix(startColor, endColor, gone)};
}

float Particles::Dice(float from, float to) {
    _seed ^= _seed << 13;
    _seed ^= _seed >> 17;
    _seed ^= _seed << 5;
    // The upper 24 bits fit a float exactly, and divided by 2^24 they give a fraction from 0 to
    // just under 1.
    return from + (to - from) * static_cast<float>(_seed >> 8) / static_cast<float>(1 << 24);
}

// Measures the x axis alone, so an unevenly scaled object counts by its width.
float Particles::Scale() const { return glm::length(vec3(Host().ToWorld()[0])); }

}  // namespace engine
