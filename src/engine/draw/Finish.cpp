#include "engine/draw/Finish.h"

#include "engine/draw/Effects.h"
#include "engine/draw/Shaders.h"

namespace engine {

Finish::Finish()
    : _shine(gl::WholeVertexShader, ShineFragmentShader),
      _blur(gl::WholeVertexShader, BlurFragmentShader),
      _fade(gl::WholeVertexShader, FadeFragmentShader) {}

void Finish::AddGlow(gl::Target& picture) {
    const int width = std::max(picture.Width() / 4, 1), height = std::max(picture.Height() / 4, 1);
    const vec2 texel = 1.f / vec2(width, height);
    const unsigned sharp = picture.Resolve();
    _small.Resize(width, height, 0);
    _smallToo.Resize(width, height, 0);

    _small.Bind();
    glBindTexture(GL_TEXTURE_2D, sharp);
    _shine.Use();
    gl::DrawWhole();

    _blur.Use();
    const auto blur = [&](const gl::Target& from, const gl::Target& to, vec2 along, float strength) {
        const unsigned source = from.Resolve();
        to.Bind();
        glBindTexture(GL_TEXTURE_2D, source);
        _blur.Set("along", along * texel);
        _blur.Set("strength", strength);
        gl::DrawWhole();
    };
    blur(_small, _smallToo, {1.5f, 0}, 1);
    blur(_smallToo, _small, {0, 1.5f}, 1);
    blur(_small, _smallToo, {4, 0}, 1);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE);
    blur(_smallToo, picture, {0, 4}, 0.7f);
    glDisable(GL_BLEND);
}

int Finish::DrawFades(gl::Target& picture) {
    int calls = 0;
    for (const ScreenFade* fade : ScreenFade::All()) {
        if (fade->Cover() <= 0) continue;
        picture.Bind();
        glEnable(GL_BLEND);
        glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
        if (fade->Mask()) glBindTexture(GL_TEXTURE_2D, fade->Mask()->Id());
        _fade.Use();
        _fade.Set("masked", fade->Mask() != nullptr);
        _fade.Set("cover", fade->Cover());
        gl::DrawWhole();
        glDisable(GL_BLEND);
        ++calls;
    }
    return calls;
}

}  // namespace engine
