/*
 * Keeps a square depth texture and the matrix that leads onto it. SetSize must come before Fit,
 * because the size of a texel is divided by _size, which starts at 0. Catches goes by the last Fit
 * and needs places relative to the same eye. SetSize and Begin leave the map's frame bound, so the
 * caller has to bind its own again, and after Begin also set its viewport.
 */
#include "engine/draw/ShadowMap.h"

#include <cmath>

#include "engine/draw/Graphics.h"

namespace engine {

ShadowMap::~ShadowMap() {
    glDeleteFramebuffers(1, &_frame);
    glDeleteTextures(1, &_texture);
}

void ShadowMap::SetSize(int texels) {
    if (texels == _size) return;
    _size = texels;
    if (!_texture) {
        glGenTextures(1, &_texture);
        glGenFramebuffers(1, &_frame);
    }
    glBindTexture(GL_TEXTURE_2D, _texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, texels, texels, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT,
                 nullptr);
    // Reading compares with a depth, and mixes the answers of neighbours.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glBindFramebuffer(GL_FRAMEBUFFER, _frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, _texture, 0);
    const unsigned none = GL_NONE;
    glDrawBuffers(1, &none);
    glReadBuffer(GL_NONE);
    gl::CheckFrame("a map of shadows");
}

void ShadowMap::Fit(vec3 middle, float radius, vec3 toLight, vec3 eye) {
    // Whole numbers keep the texels from changing size with each small change of the radius, which
    // would shift the grid that the middle snaps to.
    _radius = std::ceil(radius);
    _turn = glm::mat3_cast(glm::conjugate(LookRotation(-toLight)));
    const float texel = TexelSize();
    // Snapping is done on the place in the world; relative to the eye, the grid would travel along
    // with it.
    const vec3 there = _turn * (middle + eye);
    const vec3 snapped(std::floor(there.x / texel) * texel, std::floor(there.y / texel) * texel, there.z);
    _middle = snapped - _turn * eye;

    // Sideways the ball fills the map; in depth there is room for what stands between it and the light.
    const vec3 scale(1 / _radius, 1 / _radius, 2 / (2 * _radius + Above));
    // With a radius of 30, depths from -70, towards the light, to 30 become -1 to 1: the scale is
    // 0.02 and the shift 0.4.
    const vec3 shift = -_middle * scale + vec3(0, 0, 1 - _radius * scale.z);
    _toMap = mat4(1);
    for (int column = 0; column < 3; ++column) _toMap[column] = vec4(_turn[column] * scale, 0);
    _toMap[3] = vec4(shift, 1);
}

bool ShadowMap::Catches(vec3 middle, float radius) const {
    const vec3 off = _turn * middle - _middle;
    return glm::length(vec2(off)) < _radius + radius && off.z < _radius + radius && off.z > -_radius - Above - radius;
}

void ShadowMap::Begin() {
    glBindFramebuffer(GL_FRAMEBUFFER, _frame);
    glViewport(0, 0, _size, _size);
    glClear(GL_DEPTH_BUFFER_BIT);
}

}  // namespace engine
