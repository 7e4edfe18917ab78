#pragma once

#include "engine/draw/Graphics.h"

namespace engine {

// What is done to a picture once it is drawn.
class Finish {
public:
    Finish();

    // Darkens corners and the ground under things. `fromClip` leads back to places relative to the eye; the picture is
    // so much of the world high as `height` says: at the eye, and more with each unit from it.
    void ShadeCorners(gl::Target& picture, const mat4& fromClip, vec2 height);
    void AddGlow(gl::Target& picture);   // a gentle light around what shines
    int DrawFades(gl::Target& picture);  // over everything; returns the draw calls

private:
    gl::Program _corners, _mix, _copy, _shine, _blur, _fade;
    gl::Target _half, _halfToo, _small, _smallToo;
};

}  // namespace engine
