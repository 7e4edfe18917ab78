/*
 * Gathers the pieces of many models into one buffer of instances and draws those with the same
 * shader, texture and shape in one call. For a frame, Clear comes first, then Add for each model,
 * then Upload, which fixes where each run starts; SetScene must have filled the uniform block
 * before Draw is called for the passes. Opaque pieces are sorted into groups, where order doesn't
 * matter, while blended ones are kept in a list of their own and sorted by depth.
 */
#include "engine/draw/PieceBatches.h"

#include <algorithm>

#include "engine/draw/Environment.h"

namespace engine {

PieceBatches::PieceBatches() {
    glGenVertexArrays(1, &_array);
    glGenBuffers(1, &_buffer);
    glGenBuffers(1, &_scene);
    glBindVertexArray(_array);
    _shapes.Attach();
    // These attributes advance once per instance, not per vertex: three rows of the matrix, the
    // tint, and the last three numbers together. DrawRun sets where they are read from.
    for (unsigned attribute = 3; attribute <= 7; ++attribute) {
        glEnableVertexAttribArray(attribute);
        glVertexAttribDivisor(attribute, 1);
    }
}

PieceBatches::~PieceBatches() {
    glDeleteVertexArrays(1, &_array);
    const unsigned buffers[] = {_buffer, _scene};
    glDeleteBuffers(2, buffers);
}

void PieceBatches::Clear() {
    // The groups themselves stay, with the memory of their lists, for the next frame to fill
    // again.
    for (Group& group : _groups)
        for (auto& shape : group.shapes) shape.clear();
    _blended.clear();
    _count = 0;
}

PieceBatches::Look PieceBatches::LookOf(const Material* material) {
    static const Material plain;
    if (!material) material = &plain;
    const Shader& shader = _shaders.Find(material->shader);
    const unsigned texture = material->texture ? material->texture->Id() : 0;
    const auto same = [&](const Group& group) { return group.shader == &shader && group.texture == texture; };
    auto group = std::find_if(_groups.begin(), _groups.end(), same);
    // Looks and blended pieces point at groups, so those already in the container must not move
    // when another is added.
    if (group == _groups.end()) group = _groups.insert(group, {&shader, texture, {}});
    return {&*group, material->color.WithAlpha(material->color.a * shader.opacity), material->tiling};
}

void PieceBatches::Add(const Model& model, vec3 eye, vec3 forward) {
    _looks.clear();
    for (const auto& material : model.Materials()) _looks.push_back(LookOf(material.get()));
    if (_looks.empty()) _looks.push_back(LookOf(nullptr));

    const auto& bones = model.Bones();
    for (const Piece& piece : model.SharedPieces()->list) {
        const Object* on = &model.Host();
        if (piece.bone >= 0) {
            on = static_cast<std::size_t>(piece.bone) < bones.size() ? bones[static_cast<std::size_t>(piece.bone)].Get()
                                                                     : nullptr;
            // A piece whose bone is missing, gone or inactive is left out rather than drawn at the
            // model.
            if (!on || !on->ActiveInScene()) continue;
        }
        mat4 place = on->ToWorld() * piece.place;
        // Shapes are the same on their left and right: turned inside out by a mirror, one is put right so.
        if (glm::dot(glm::cross(vec3(place[0]), vec3(place[1])), vec3(place[2])) < 0) place[0] = -place[0];
        // Placed relative to the eye, so that numbers stay small and precise far from the origin,
        // and the depth below is a plain dot product.
        place[3] -= vec4(eye, 0);

        // An index without a material falls back to the first; a negative one turns huge in the
        // cast and does so too.
        const Look& look = _looks[static_cast<std::size_t>(piece.material) < _looks.size() ? piece.material : 0];
        // Only three rows are kept, turned from glm's columns: the fourth is 0 0 0 1 for such a
        // placement.
        const Instance instance{{{place[0].x, place[1].x, place[2].x, place[3].x},
                                 {place[0].y, place[1].y, place[2].y, place[3].y},
                                 {place[0].z, place[1].z, place[2].z, place[3].z}},
                                piece.color * look.color,
                                piece.taper,
                                piece.glow,
                                look.tiling};
        const int shape = static_cast<int>(piece.shape);
        const Shader& shader = *look.group->shader;
        // The depth test sorts out opaque pieces in whatever order they come. What blends or
        // ignores depth needs its distance along the view for the sorting in Upload.
        if (shader.blend == Blend::None && shader.depthTest) {
            look.group->shapes[static_cast<std::size_t>(shape)].push_back(instance);
        } else {
            _blended.push_back({glm::dot(vec3(place[3]), forward), look.group, shape, instance});
        }
        ++_count;
    }
}

void PieceBatches::Upload() {
    _buffered.clear();
    for (Group& group : _groups)
        for (std::size_t shape = 0; shape < group.shapes.size(); ++shape) {
            // Runs lie one after another: with 3 boxes and 2 balls in a single group, the boxes
            // start at 0, the balls at 3 and the blended pieces at 5.
            group.first[shape] = static_cast<int>(_buffered.size());
            _buffered.insert(_buffered.end(), group.shapes[shape].begin(), group.shapes[shape].end());
        }
    _firstBlended = static_cast<int>(_buffered.size());
    // What is seen through everything comes last, and its nearest pieces first: they are drawn over each other only
    // once.
    std::sort(_blended.begin(), _blended.end(), [](const BlendedPiece& a, const BlendedPiece& b) {
        // Tested pieces go first, from far to near, so that each blends over what is behind it.
        // Depths of 4 and 9 tested, 7 and 2 untested, come out as 9, 4, 2, 7.
        const bool tested = a.group->shader->depthTest;
        if (tested != b.group->shader->depthTest) return tested;
        return tested ? a.depth > b.depth : a.depth < b.depth;
    });
    // Copied only after the sorting, since Draw takes an index in _blended for the place in the
    // buffer.
    for (const BlendedPiece& piece : _blended) _buffered.push_back(piece.instance);

    glBindBuffer(GL_ARRAY_BUFFER, _buffer);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(_buffered.size() * sizeof(Instance)), _buffered.data(),
                 GL_STREAM_DRAW);
}

void PieceBatches::SetScene(const Scene& scene, int shadowTaps) {
    _shadowTaps = shadowTaps;
    glBindBuffer(GL_UNIFORM_BUFFER, _scene);
    glBufferData(GL_UNIFORM_BUFFER, sizeof scene, &scene, GL_STREAM_DRAW);
}

int PieceBatches::Draw(Pass pass) {
    int calls = 0;
    glBindVertexArray(_array);
    glBindBuffer(GL_ARRAY_BUFFER, _buffer);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, _scene);
    if (pass == Pass::Blended) {
        for (std::size_t from = 0, to; from < _blended.size(); from = to) {
            const BlendedPiece& first = _blended[from];
            // Only neighbours are joined, to keep the order by depth: of the groups A A B A, with
            // one shape, three calls are made.
            for (to = from + 1; to < _blended.size(); ++to)
                if (_blended[to].group != first.group || _blended[to].shape != first.shape) break;
            Use(*first.group, pass);
            DrawRun(first.shape, _firstBlended + static_cast<int>(from), static_cast<int>(to - from));
            ++calls;
        }
        return calls;
    }
    // Blended pieces aren't in these lists, so they get no outline and cast no shadow.
    for (const Group& group : _groups) {
        if (pass == Pass::Outline && group.shader->outline <= 0) continue;
        if (pass == Pass::Shadow && !group.shader->lit) continue;
        bool used = false;
        for (std::size_t shape = 0; shape < group.shapes.size(); ++shape) {
            if (group.shapes[shape].empty()) continue;
            // Sets the program up once per group, and not at all for groups left empty since
            // Clear.
            if (!std::exchange(used, true)) Use(group, pass);
            DrawRun(static_cast<int>(shape), group.first[shape], static_cast<int>(group.shapes[shape].size()));
            ++calls;
        }
    }
    return calls;
}

const gl::Program& PieceBatches::ProgramFor(const Group& group, Pass pass) {
    const bool surface = pass == Pass::Solid || pass == Pass::Blended;
    const bool lit = surface && group.shader->lit, pictured = surface && group.texture;
    // Unlit programs read no shadows; with 0 here they share one variant whatever the setting.
    const int taps = lit ? _shadowTaps : 0;
    // The two flags fill the lowest bits, so that keys can't collide: 4 taps, lit and pictured
    // give 19. The negative keys belong to the passes that look at neither.
    const int key = pass == Pass::Shadow ? -1 : pass == Pass::Outline ? -2 : taps * 4 + lit * 2 + pictured;
    if (const auto known = _programs.find(key); known != _programs.end()) return known->second;

    std::string variant = "#define SHADOW_TAPS " + std::to_string(taps) + "\n";
    if (pass == Pass::Shadow) variant += "#define DEPTHS\n";
    if (pass == Pass::Outline) variant += "#define OUTLINE\n";
    if (lit) variant += "#define LIT\n";
    if (pictured) variant += "#define PICTURE\n";
    variant += PieceSceneBlock;
    const gl::Program& made = _programs.try_emplace(key, PieceVertexShader, PieceFragmentShader, variant).first->second;
    // A uniform keeps its value in its program, so the texture units are set once, at the making:
    // the picture on 0, the shadows on 1.
    made.Use();
    made.Set("picture", 0);
    made.Set("shadows", 1);
    return made;
}

void PieceBatches::Use(const Group& group, Pass pass) {
    const gl::Program& program = ProgramFor(group, pass);
    program.Use();
    if (pass == Pass::Shadow) return;
    const Shader& shader = *group.shader;
    // Binds to whichever unit is active, and the program reads the picture from unit 0, so the
    // caller must leave that one active.
    if (group.texture) glBindTexture(GL_TEXTURE_2D, group.texture);
    program.Set("transparent", shader.blend != Blend::None);
    if (pass == Pass::Outline) program.Set("outline", shader.outline);

    // Stays 0, and with it the reach, when the environment has no value under the shader's name.
    vec4 near(0);
    const auto& values = Environment::Current().values;
    if (const auto place = values.find(shader.around); place != values.end())
        near = vec4(vec3(place->second), shader.reach);
    program.Set("near", near);

    if (pass != Pass::Blended) return;
    (shader.depthTest ? glEnable : glDisable)(GL_DEPTH_TEST);
    (shader.depthTest ? glDisable : glEnable)(GL_STENCIL_TEST);
    // Counts for pieces without a depth test: a pixel is drawn only while its lowest stencil bit
    // is 0, and then raised. As the nearest come first, farther ones don't show through them. The
    // stencil must be cleared beforehand.
    glStencilFunc(GL_EQUAL, 0, 1);
    glStencilOp(GL_KEEP, GL_KEEP, GL_INCR);
    // Replaces what is there even while blending is on. These functions take effect only with
    // GL_BLEND enabled, which isn't done here and is up to the caller.
    if (shader.blend == Blend::None) glBlendFunc(GL_ONE, GL_ZERO);
    // Colours mix as usual, while the target's own alpha only shrinks: 0.25 drawn over 1 leaves
    // 0.75. Adding, below, leaves that alpha as it was.
    if (shader.blend == Blend::Alpha)
        glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE_MINUS_SRC_ALPHA);
    if (shader.blend == Blend::Add) glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
}

void PieceBatches::DrawRun(int shape, int first, int count) const {
    const auto attribute = [&](unsigned index, int size, std::size_t offset) {
        // The draw call has no first instance to give, so the attributes are pointed at the run
        // instead: for first = 3 they start three instances into the buffer. They refer to the
        // array buffer bound at this moment, which is why Draw binds it along with the vertex
        // array.
        const std::size_t from = static_cast<std::size_t>(first) * sizeof(Instance) + offset;
        glVertexAttribPointer(index, size, GL_FLOAT, GL_FALSE, sizeof(Instance), reinterpret_cast<const void*>(from));
    };
    for (unsigned row = 0; row < 3; ++row) attribute(3 + row, 4, offsetof(Instance, rows) + row * sizeof(vec4));
    attribute(6, 4, offsetof(Instance, tint));
    // Reads three floats at once, so taper, glow and tiling must stay next to each other in
    // Instance, in this order.
    attribute(7, 3, offsetof(Instance, taper));
    const Shapes::Part& part = _shapes[static_cast<Shape>(shape)];
    glDrawArraysInstanced(GL_TRIANGLES, part.first, part.count, count);
}

}  // namespace engine
