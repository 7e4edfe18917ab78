/*
 * Collects textured rectangles and draws them with as few calls as their order allows. Add puts
 * each into the last batch, which may use several textures at once, and opens a new one when its
 * slots are full. Draw sends the vertices if they have changed and makes one call per batch, in
 * the order of adding, so later quads cover earlier ones. Call Clear before collecting the next
 * picture, since Draw may leave older vertices behind. Draw needs the OpenGL context, and makes
 * its buffers and programs when first used.
 */
#include "engine/ui/Quads.h"

#include <cstddef>
#include <cstring>
#include <string>

#include "engine/draw/Graphics.h"

namespace ui {

namespace {

// Places are in pixels: 640 of 1280 becomes 0, the middle. Clip and slot are flat, as they hold
// for the whole quad and must not be blended between corners. The locations have to match those in
// Prepare.
constexpr char vertexCode[] = R"(
layout(location = 0) in vec2 place;
layout(location = 1) in vec2 part;
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 clip;
layout(location = 4) in uint slot;
uniform vec2 size;
out vec2 at;
out vec4 tint;
flat out vec4 bounds;
flat out uint source;
void main() {
    gl_Position = vec4(place / size * 2.0 - 1.0, 0.0, 1.0);
    at = part;
    tint = color;
    bounds = clip;
    source = slot;
})";

// The low four bits of the slot name the texture, and 16 marks straight alpha: 18 is slot 2, whose
// colour is first multiplied by its alpha to suit the blending in Draw.
constexpr char fragmentCode[] = R"(
in vec2 at;
in vec4 tint;
flat in vec4 bounds;
flat in uint source;
uniform sampler2D pages[SLOTS];
out vec4 result;
vec4 Texel(int page) {
    vec2 dx = dFdx(at), dy = dFdy(at);  // behind a choice they'd be undefined
    CHOICE
    return textureGrad(pages[0], at, dx, dy);
}
void main() {
    if (any(lessThan(gl_FragCoord.xy, bounds.xy)) || any(greaterThan(gl_FragCoord.xy, bounds.zw))) discard;
    vec4 texel = Texel(int(source & 15u));
    if (source >= 16u) texel.rgb *= texel.a;
    result = texel * tint;
})";

// Sampler arrays of GLSL 3.30 and ES 3.00 take only constant indices, so each choice is written
// out. Three slots give tests for 1 and 2, with 0 as the rest; one slot needs no test. A define
// ends with its line, so the choice must stay on one.
std::string Defines(int slots) {
    std::string choice;
    for (int i = 1; i < slots; ++i) {
        const std::string slot = std::to_string(i);
        choice += "if (page == " + slot + ") return textureGrad(pages[" + slot + "], at, dx, dy); ";
    }
    return "#define SLOTS " + std::to_string(slots) + "\n#define CHOICE " + choice + "\n";
}

}  // namespace

Quads::Quads() = default;
Quads::~Quads() = default;  // the buffers end with the display, which ends next

void Quads::Clear() {
    _vertices.clear();
    _batches.clear();
}

void Quads::Add(unsigned texture, const Corner (&corners)[4], const Clip& clip, std::uint32_t color, bool straight) {
    // Only the last batch is searched: a quad put into an earlier one would be drawn beneath those
    // added since.
    if (_batches.empty()) _batches.push_back({0});
    Batch* batch = &_batches.back();
    int slot = 0;
    while (slot < batch->slots && batch->textures[slot] != texture) ++slot;
    if (slot == Slots) {
        _batches.push_back({Count()});
        batch = &_batches.back();
        slot = 0;
    }
    // The slot is one past those in use, so the texture is new to this batch.
    if (slot == batch->slots) batch->textures[batch->slots++] = texture;
    for (const Corner& corner : corners)
        _vertices.push_back({corner, color, clip, static_cast<std::uint32_t>(slot | (straight ? 16 : 0))});
}

int Quads::Draw(int width, int height) {
    if (_vertices.empty()) return 0;
    if (!_array) Prepare();
    // Taken before Send, which may swap the vertices for those of the picture before.
    const int count = Count();
    MakeIndices(count);

    glBindVertexArray(_array);
    Send();
    // Without a depth test the order of drawing alone decides what is on top. Depth test, culling
    // and blending stay this way after the return.
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    for (std::size_t i = 0; i < _batches.size(); ++i) {
        const Batch& batch = _batches[i];
        const engine::gl::Program& program = ProgramFor(batch.slots);
        program.Use();
        program.Set("size", vec2(width, height));
        for (int slot = 0; slot < batch.slots; ++slot) {
            glActiveTexture(GL_TEXTURE0 + static_cast<unsigned>(slot));
            glBindTexture(GL_TEXTURE_2D, batch.textures[slot]);
        }
        // A batch reaches to the start of the next. From quad 10 to 25 it draws 15 * 6 = 90
        // indices, starting at byte 10 * 6 * 4 = 240.
        const int end = i + 1 < _batches.size() ? _batches[i + 1].first : count;
        glDrawElements(
            GL_TRIANGLES, (end - batch.first) * 6, GL_UNSIGNED_INT,
            reinterpret_cast<const void*>(static_cast<std::size_t>(batch.first) * 6 * sizeof(std::uint32_t)));
    }
    glActiveTexture(GL_TEXTURE0);
    glBindVertexArray(0);
    return static_cast<int>(_batches.size());
}

// Most pictures look like the last one: then the graphics card has it all.
void Quads::Send() {
    const std::size_t bytes = _vertices.size() * sizeof(Vertex);
    if (_sent.size() == _vertices.size() && std::memcmp(_sent.data(), _vertices.data(), bytes) == 0) return;
    glBindBuffer(GL_ARRAY_BUFFER, _buffer);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(bytes), _vertices.data(), GL_STREAM_DRAW);
    // Keeps what was sent for the next comparison and hands the old storage back for reuse, with
    // its old contents still in it.
    _sent.swap(_vertices);
}

// Reading from one texture is much faster than choosing among many, where a processor draws the picture.
const engine::gl::Program& Quads::ProgramFor(int slots) {
    // Takes the first kind with enough slots, so the counts must rise and the last must cover a
    // full batch.
    int kind = 0;
    while (SlotCounts[kind] < slots) ++kind;
    auto& program = _programs[kind];
    if (program) return *program;
    program = std::make_unique<engine::gl::Program>(vertexCode, fragmentCode, Defines(SlotCounts[kind]));
    program->Use();
    int places[Slots];
    for (int i = 0; i < Slots; ++i) places[i] = i;
    // Sampler i reads from texture unit i, where Draw binds slot i. This is stored in the program,
    // so once is enough, but the program must be in use.
    glUniform1iv(program->Place("pages"), SlotCounts[kind], places);
    return *program;
}

void Quads::Prepare() {
    glGenVertexArrays(1, &_array);
    glGenBuffers(1, &_buffer);
    glGenBuffers(1, &_indices);
    glBindVertexArray(_array);
    glBindBuffer(GL_ARRAY_BUFFER, _buffer);
    const auto at = [](std::size_t offset) { return reinterpret_cast<const void*>(offset); };
    glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), at(offsetof(Vertex, corner.place)));
    glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), at(offsetof(Vertex, corner.part)));
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), at(offsetof(Vertex, color)));
    glVertexAttribPointer(3, 4, GL_SHORT, GL_FALSE, sizeof(Vertex), at(offsetof(Vertex, clip)));
    glVertexAttribIPointer(4, 1, GL_UNSIGNED_INT, sizeof(Vertex), at(offsetof(Vertex, slot)));
    for (unsigned i = 0; i < 5; ++i) glEnableVertexAttribArray(i);
}

void Quads::MakeIndices(int quads) {
    if (quads <= _indexed) return;
    // At least doubles, so that a slowly growing picture doesn't rebuild the indices each time:
    // from 100, a need of 120 makes 200.
    _indexed = std::max(quads, 2 * _indexed);
    std::vector<std::uint32_t> indices;
    indices.reserve(static_cast<std::size_t>(_indexed) * 6);
    for (std::uint32_t first = 0; indices.size() < static_cast<std::size_t>(_indexed) * 6; first += 4)
        for (const std::uint32_t corner : {0, 1, 2, 2, 1, 3}) indices.push_back(first + corner);
    // The index buffer is bound into the vertex array, so the array has to be bound first.
    glBindVertexArray(_array);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _indices);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indices.size() * sizeof(std::uint32_t)),
                 indices.data(), GL_STATIC_DRAW);
}

}  // namespace ui
