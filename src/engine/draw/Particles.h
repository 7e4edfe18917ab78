#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Math.h"
#include "engine/scene/Object.h"
#include "engine/scene/Roster.h"

namespace engine {

// Where particles are born, and where they go: outwards from a point, a ball or a flat circle; up from a box; up in a
// widening beam.
ENUM(Emitter, int, Point, Sphere, Circle, Box, Cone)

// Sparks, smoke, snow: small pictures that are born, drift and fade. They play from their creation on. Inside a panel
// they are drawn with it.
class Particles final : public Enlisted<Particles> {
public:
    static void Describe(ClassInfo& as);

    // What the template sets.
    std::string sprite = "particle_soft";
    float rate = 10;     // born per second
    int burst = 0;       // born at once at the start
    float duration = 1;  // seconds of emission; then again from the start when it loops
    bool loop = false;
    float life = 1, lifeSpread = 0;
    float speed = 1, speedSpread = 0;
    float startSize = 0.2f, endSize = 0.2f;
    Color startColor, endColor{1, 1, 1, 0};
    vec3 force{0};   // a steady push: gravity, wind
    float spin = 0;  // degrees a second
    Emitter shape = Emitter::Point;
    float radius = 0.5f;
    bool additive = false;
    bool local = false;       // they move with the object
    bool endsObject = false;  // destroys the object when they and those of the systems below have gone

    bool emit = true;

    // Moves it on by so many seconds, with the systems below it when asked; the frame's own time goes on as ever.
    void Advance(float seconds, bool children = false);
    bool Alive() const;

    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;

    // One of them as it is to be drawn, in the units of the world.
    struct Spark {
        vec3 position;
        float size, turn;  // degrees
        Color color;
    };
    int Count() const { return static_cast<int>(_particles.size()); }
    Spark At(int index) const;

private:
    struct Particle {
        vec3 position, velocity;
        float age, life, turn;
    };
    bool Emitting() const { return emit && (loop || _clock < duration); }
    void Step(float seconds);
    void Burst();
    void Birth();
    float Dice(float from, float to);
    float Scale() const;

    std::vector<Particle> _particles;
    float _clock = 0, _owed = 0;
    bool _begun = false;
    unsigned _seed = 1;  // its own dice: the game's must not depend on what is shown
};

}  // namespace engine
