#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Math.h"
#include "engine/scene/Object.h"
#include "engine/scene/Roster.h"

namespace engine {

ENUM(Emitter, int, Point, Sphere, Circle, Box, Cone)

// Sparks, smoke, snow: small pictures that are born, drift and fade. They play from their creation on. Inside a panel
// they are drawn with it.
class Particles final : public Enlisted<Particles> {
public:
    static void Describe(ClassInfo& as);

    // What the template sets.
    std::string sprite = "particle_soft";
    float rate = 10;       // born per second
    int burst = 0;         // born at once at the start
    float duration = 1;    // seconds of emission; then again from the start when it loops
    bool loop = false;
    float life = 1, lifeSpread = 0;
    float speed = 1, speedSpread = 0;
    float startSize = 0.2f, endSize = 0.2f;
    Color startColor, endColor{1, 1, 1, 0};
    vec3 force{0};         // a steady push: gravity, wind
    float spin = 0;        // degrees a second
    Emitter shape = Emitter::Point;
    float radius = 0.5f;
    bool additive = false;
    bool local = false;    // they move with the object
    bool endsObject = false;  // destroys the object when the last one has gone

    bool emit = true;

    // Moves it on by so many seconds, with the systems below it when asked; the frame's own time goes on as ever.
    void Advance(float seconds, bool children = false);
    bool Alive() const;

    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;

    struct Particle {
        vec3 position, velocity;
        float age, life, turn;
    };
    const std::vector<Particle>& All() const { return _particles; }

private:
    void Birth(float age);

    std::vector<Particle> _particles;
    float _clock = 0, _owed = 0;
    bool _begun = false;
    unsigned _seed = 1;  // its own dice: the game's must not depend on what is shown
};

}  // namespace engine
