#pragma once

#include "engine/draw/Graphics.h"

namespace engine {

// What is done to a picture once it is drawn.
class Finish {
public:
    Finish();

    void AddGlow(gl::Target& picture);   // a gentle light around what shines
    int DrawFades(gl::Target& picture);  // over everything; returns the draw calls

private:
    gl::Program _shine, _blur, _fade;
    gl::Target _small, _smallToo;
};

}  // namespace engine
