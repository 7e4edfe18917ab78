#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/base/Math.h"
#include "engine/draw/Texture.h"
#include "engine/files/Asset.h"

namespace engine {

// How a surface is drawn: a shader, listed by name in content/Shaders.xml, with a colour and a texture.
// A material file:  <material shader="Lit" color="ffffff" texture="Textures/stone"/>
class Material final : public Asset {
public:
    static std::shared_ptr<Material> Parse(std::string_view bytes, const std::string& path);
    static std::shared_ptr<Material> StandIn(const std::string& path);

    std::string shader = "Lit";
    Color color;                       // "_Color": multiplies the colours of the pieces
    std::shared_ptr<Texture> texture;  // "_MainTex"; may be none
    // How often the texture comes within one unit of the world, going on from piece to piece as paving does: for ground
    // and walls. 0: it is stretched over each face of a piece.
    float tiling = 0;
};

}  // namespace engine
