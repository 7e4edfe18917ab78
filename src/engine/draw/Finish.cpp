/*
 * Works on a drawn picture by passes that each cover a whole target with one triangle. Shading and
 * glow are computed in smaller targets, from a resolved copy of the picture, and then blended back
 * into it; fades are blended straight onto it. The small targets are kept between calls and made
 * again when the picture's size changes. The passes share the driver's bindings and blend state,
 * so the order of binding, resolving and drawing matters.
 */
#include "engine/draw/Finish.h"

#include "engine/draw/Effects.h"
#include "engine/draw/Shaders.h"

namespace engine {

Finish::Finish()
    : _corners(gl::WholeVertexShader, CornerFragmentShader),
      _mix(gl::WholeVertexShader, MixFragmentShader),
      _copy(gl::WholeVertexShader, CopyFragmentShader),
      _shine(gl::WholeVertexShader, ShineFragmentShader),
      _blur(gl::WholeVertexShader, BlurFragmentShader),
      _fade(gl::WholeVertexShader, FadeFragmentShader) {}

void Finish::ShadeCorners(gl::Target& picture, const mat4& fromClip, vec2 height) {
    // At least one pixel, as a picture 1 wide would give 0 columns and a division by zero below.
    const int columns = std::max(picture.Width() / 2, 1), rows = std::max(picture.Height() / 2, 1);
    const vec2 texel = 1.f / vec2(columns, rows);
    const unsigned depth = picture.ResolveDepth();
    _half.Resize(columns, rows, 0);
    // Bound after ResolveDepth and Resize, since both can leave another framebuffer bound.
    _half.Bind();
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    glBindTexture(GL_TEXTURE_2D, depth);
    _corners.Use();
    _corners.Set("fromClip", fromClip);
    _corners.Set("texel", texel);
    _corners.Set("height", height);
    _corners.Set("reach", 0.9f);
    gl::DrawWhole();

    const unsigned rough = _half.Resolve();
    _halfToo.Resize(columns, rows, 0);
    _halfToo.Bind();
    glBindTexture(GL_TEXTURE_2D, rough);
    _mix.Use();
    gl::DrawWhole();

    const unsigned even = _halfToo.Resolve();
    picture.Bind();
    glEnable(GL_BLEND);
    // Multiplies the picture by the shade: 0.8 under a shade of 0.5 becomes 0.4. The picture's
    // alpha stays.
    glBlendFuncSeparate(GL_ZERO, GL_SRC_COLOR, GL_ZERO, GL_ONE);
    glBindTexture(GL_TEXTURE_2D, even);
    _copy.Use();
    gl::DrawWhole();
    glDisable(GL_BLEND);
    glEnable(GL_DEPTH_TEST);
}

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
        // Resolve leaves its own target bound, so it has to come before `to.Bind()`.
        const unsigned source = from.Resolve();
        to.Bind();
        glBindTexture(GL_TEXTURE_2D, source);
        _blur.Set("along", along * texel);
        _blur.Set("strength", strength);
        gl::DrawWhole();
    };
    blur(_small, _smallToo, {1.5f, 0}, 1);
    blur(_smallToo, _small, {0, 1.5f}, 2);
    // The wide glow starts from the narrow one, which stays in _small for the picture. _smallToo
    // may be overwritten now, as the pass before has used it.
    blur(_small, _smallToo, {3.5f, 0}, 1);
    // Switched on just here: the passes above have to replace what the small targets hold, so
    // blending should be off when AddGlow is called.
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE);
    blur(_small, picture, {0, 0.5f}, 0.4f);
    blur(_smallToo, picture, {0, 3.5f}, 2.5f);
    glDisable(GL_BLEND);
}

int Finish::DrawFades(gl::Target& picture) {
    int calls = 0;
    for (const ScreenFade* fade : ScreenFade::All()) {
        if (fade->Cover() <= 0) continue;
        picture.Bind();
        glEnable(GL_BLEND);
        glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
        // Without a mask the texture of some earlier draw stays bound; `masked` tells the shader
        // which case it is.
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
