#pragma once

#include "engine/base/Math.h"

namespace engine {

// The world as a directional light sees it. What the light can't see lies in the shadow.
class ShadowMap {
public:
    ShadowMap() = default;
    ~ShadowMap();
    ShadowMap(const ShadowMap&) = delete;

    void SetSize(int texels);
    // Lays the map around a ball of the world, given relative to the eye. It moves in whole texels, so that edges of
    // shadows stand still while the eye moves.
    void Fit(vec3 middle, float radius, vec3 toLight, vec3 eye);
    bool Catches(vec3 middle, float radius) const;  // whether a thing there may throw a shadow into the ball

    void Begin();  // what is drawn from now on goes onto the map
    unsigned Texture() const { return _texture; }
    const mat4& ToMap() const { return _toMap; }                    // to clip space
    float TexelSize() const { return 2 * _radius * TexelShare(); }  // in the world
    float TexelShare() const { return 1 / static_cast<float>(_size); }

private:
    static constexpr float Above = 40;  // how far towards the light things still throw shadows

    mat4 _toMap{1};
    glm::mat3 _turn{1};  // world to light
    vec3 _middle{0};
    float _radius = 1;
    int _size = 0;
    unsigned _frame = 0, _texture = 0;
};

}  // namespace engine
