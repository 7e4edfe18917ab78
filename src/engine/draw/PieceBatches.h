#pragma once

#include <array>
#include <deque>
#include <map>
#include <vector>

#include "engine/draw/Graphics.h"
#include "engine/draw/Shaders.h"
#include "engine/draw/Shapes.h"

namespace engine {

// The pieces of one picture, sorted so that all of one shape, shader and texture are drawn at once. The lists keep
// their memory from picture to picture.
class PieceBatches {
public:
    PieceBatches();
    ~PieceBatches();
    PieceBatches(const PieceBatches&) = delete;

    void Clear();
    void Add(const Model& model, vec3 eye, vec3 forward);
    void Upload();
    int Count() const { return _count; }

    // What all surfaces of a picture share, as the shaders read it.
    struct Scene {
        mat4 toClip, toShadows;
        vec4 eye, ambient, sunColor, toSun, lampColor, lamp, fogColor, fogNumbers, shadowTexel, toViewer;
    };
    void SetScene(const Scene& scene, int shadowTaps);

    enum class Pass { Shadow, Solid, Outline, Blended };
    int Draw(Pass pass);  // what belongs to the pass; returns the draw calls

private:
    struct Instance {  // as the vertex shader reads it
        vec4 rows[3];
        Color tint;
        float taper, glow, tiling;
    };
    // What is drawn with one shader and one texture.
    struct Group {
        const Shader* shader;
        unsigned texture;
        std::array<std::vector<Instance>, Shapes::Count> shapes;
        std::array<int, Shapes::Count> first{};  // their places in the buffer
    };
    struct BlendedPiece {  // drawn one behind the other, the farthest first
        float depth;
        Group* group;
        int shape;
        Instance instance;
    };
    struct Look {
        Group* group;
        Color color;
        float tiling;
    };

    Look LookOf(const Material* material);
    const gl::Program& ProgramFor(const Group& group, Pass pass);
    void Use(const Group& group, Pass pass);
    void DrawRun(int shape, int first, int count) const;

    Shapes _shapes;
    ShaderList _shaders;
    std::map<int, gl::Program> _programs;  // by what their surfaces need
    std::deque<Group> _groups;
    std::vector<BlendedPiece> _blended;
    std::vector<Instance> _buffered;
    std::vector<Look> _looks;  // of the model that is being added
    unsigned _array = 0, _buffer = 0, _scene = 0;
    int _shadowTaps = 0, _count = 0, _firstBlended = 0;
};

}  // namespace engine
