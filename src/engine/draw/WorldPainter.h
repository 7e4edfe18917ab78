#pragma once

#include <vector>

#include "engine/draw/Camera.h"
#include "engine/draw/Display.h"
#include "engine/draw/Films.h"
#include "engine/draw/Finish.h"
#include "engine/draw/PieceBatches.h"
#include "engine/draw/ShadowMap.h"

namespace engine {

class Light;

// Draws what one camera sees of the world: the sky, the models in their light, and what floats among them.
class WorldPainter {
public:
    explicit WorldPainter(Finish& finish);
    ~WorldPainter();
    WorldPainter(const WorldPainter&) = delete;

    void Draw(const Camera& camera, gl::Target& picture, Display::Cost& cost);

private:
    // How the camera looks at it in this picture. Places are relative to the eye.
    struct View {
        vec3 eye, forward;
        mat4 toView, toClip, fromClip;
        vec4 planes[6];  // around what is seen; their normals point inwards
        float pixel;     // how much of the world one 720th of the picture's height shows, a unit in front of the eye
        bool flat;       // orthographic
        bool Sees(vec3 middle, float radius) const;
    };
    struct Lamps {
        const Light *sun = nullptr, *lamp = nullptr;
        vec3 toSun{0};
        vec4 sunColor{0};
    };
    struct Seen {
        const Model* model;
        vec3 middle;
        float radius, depth;
        bool visible;
    };

    static View Look(const Camera& camera);
    Lamps FindLamps(const Camera& camera, const View& view) const;
    vec2 FindModels(const Camera& camera, const View& view);
    void FitShadows(const Camera& camera, const View& view, const Lamps& lamps, vec2 depths);
    void GatherPieces(const View& view, bool shadowed);
    void SetScene(const View& view, const Lamps& lamps, bool shadowed);
    void DrawSky(const Camera& camera, const View& view) const;

    Finish& _finish;
    gl::Program _sky;
    PieceBatches _batches;
    Films _films;
    ShadowMap _shadows;
    std::vector<Seen> _seen;
    unsigned _repeating = 0;  // textures go on beyond their edges
};

}  // namespace engine
