#pragma once

#include <deque>
#include <string>
#include <string_view>

#include "engine/base/Enum.h"

namespace engine {

ENUM(Blend, int, None, Alpha, Add)

// How a kind of surface is drawn. Materials name it.
struct Shader {
    std::string name;
    bool lit = true;
    Blend blend = Blend::None;
    float opacity = 1;      // of what is blended
    bool depthTest = true;  // whether what stands in front hides it
    float outline = 0;      // width of a dark line around it, in 720ths of the picture's height
    std::string around;     // a value of the environment that is a place: seen near it only, ...
    float reach = 0;        // ... up to this distance
};

// The kinds of surfaces, from content/Shaders.xml:
//   <shaders> <shader name="Glass" lit="false" blend="Alpha"/> ... </shaders>
class ShaderList {
public:
    ShaderList();
    // "Lit" for a name that is not listed, with one line in the log.
    const Shader& Find(std::string_view name);

private:
    std::deque<Shader> _shaders;  // "Lit" first
};

extern const std::string_view PieceSceneBlock, PieceVertexShader, PieceFragmentShader, SkyFragmentShader;
extern const std::string_view FilmVertexShader, FilmFragmentShader;
extern const std::string_view CornerFragmentShader, MixFragmentShader, CopyFragmentShader, ShineFragmentShader,
    BlurFragmentShader, FadeFragmentShader;

}  // namespace engine
