#pragma once

#include <cstdint>
#include <vector>

#include "engine/draw/Graphics.h"
#include "engine/draw/Texture.h"

namespace engine {

// What has no body in the world: lines, the traces of weapons, particles.
class Films {
public:
    Films();
    ~Films();
    Films(const Films&) = delete;

    // Gathers all that is on these layers and draws it over the solid world. Returns the draw calls.
    int Draw(int layerMask, vec3 eye, const mat4& toView, const mat4& toClip);

private:
    struct Corner {
        vec3 place;
        vec2 texel;
        Color color;  // multiplied by its alpha
    };
    struct Run {  // corners that are drawn at once
        unsigned texture;
        bool additive;
        int first, count;
    };
    struct Cloud {  // one system of particles
        const class Particles* particles;
        float depth;
    };
    void AddLines(int layerMask);
    void AddTrails(int layerMask);
    void AddParticles(int layerMask);
    void Begin(unsigned texture, bool additive);
    void Band(const vec3 (&places)[4], const Color& from,
              const Color& to);  // along its middle, from 0 and 1 to 2 and 3

    gl::Program _program;
    Texture _white{1, 1};
    std::vector<Corner> _corners;
    std::vector<Run> _runs;
    std::vector<Cloud> _clouds;
    vec3 _eye{0}, _right{0}, _up{0}, _forward{0};
    unsigned _array = 0, _buffer = 0;
};

}  // namespace engine
