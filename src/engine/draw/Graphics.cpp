/*
 * Wraps shader programs and pictures to draw into. A Target holds two framebuffers: one with as
 * many samples as asked for, which is drawn into, and a plain one with textures. Drawing goes to
 * the first after Resize and Bind; Resolve and ResolveDepth copy it to the second, which is where
 * shaders, CopyToWindow and Read get the picture from. Most calls change what is bound in the
 * driver, so callers bind what they need afterwards.
 */
#include "engine/draw/Graphics.h"

#include <algorithm>
#include <stdexcept>
#include <string>

#include "engine/base/Log.h"

namespace engine::gl {

namespace {

// Changed by SetContext alone; the driver isn't asked.
unsigned current = 0;

// OpenGL ES wants to be told how exact the numbers are.
std::string_view ShaderHead() {
    if (epoxy_is_desktop_gl()) return "#version 330 core\n";
    return R"(#version 300 es
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp sampler2DShadow;
)";
}

unsigned Compile(unsigned kind, std::string_view source, std::string_view defines) {
    const unsigned shader = glCreateShader(kind);
    const std::string_view parts[] = {ShaderHead(), defines, "\n#line 1\n", source};
    const char* texts[4];
    int lengths[4];
    // The lengths are passed along because a string_view needn't end with a zero.
    for (int i = 0; i < 4; ++i) texts[i] = parts[i].data(), lengths[i] = static_cast<int>(parts[i].size());
    glShaderSource(shader, 4, texts, lengths);
    glCompileShader(shader);
    int done = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
    if (done) return shader;
    char words[1024] = {};
    glGetShaderInfoLog(shader, sizeof words, nullptr, words);
    glDeleteShader(shader);
    throw std::runtime_error(std::string("shader: ") + words);
}

// Works on the texture that is bound now. Without a filter set, a texture with a single level
// would count as incomplete, since the default one wants smaller levels too. Clamping keeps reads
// beyond the edge from fetching the opposite side.
void SetSmooth(int filter) {
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

}  // namespace

unsigned Context() { return current; }
void SetContext(unsigned number) { current = number; }

// Looks at the framebuffer bound now, so it is called before another is bound. It logs and
// returns; the caller goes on.
void CheckFrame(const char* purpose) {
    const unsigned status = glCheckFramebufferStatus(GL_FRAMEBUFFER);
    if (status == GL_FRAMEBUFFER_COMPLETE) return;
    log::Error(std::string("the graphics driver can't make ") + purpose + ", status " + std::to_string(status));
}

// Program

Program::Program(std::string_view vertex, std::string_view fragment, std::string_view defines)
    : _id(glCreateProgram()) {
    const unsigned shaders[] = {Compile(GL_VERTEX_SHADER, vertex, defines),
                                Compile(GL_FRAGMENT_SHADER, fragment, defines)};
    for (unsigned shader : shaders) glAttachShader(_id, shader);
    glLinkProgram(_id);
    // An attached shader is just marked here, and goes when the program does.
    for (unsigned shader : shaders) glDeleteShader(shader);
    int done = 0;
    glGetProgramiv(_id, GL_LINK_STATUS, &done);
    if (done) return;
    char words[1024] = {};
    glGetProgramInfoLog(_id, sizeof words, nullptr, words);
    // The destructor doesn't run for a constructor that throws, so the program is deleted by hand.
    glDeleteProgram(_id);
    throw std::runtime_error(std::string("shader program: ") + words);
}

Program::~Program() { glDeleteProgram(_id); }

void Program::Use() const { glUseProgram(_id); }
// The driver ignores a value set at -1, so setting a uniform that the shaders don't use does
// nothing. The Set methods write to the program in use: call Use first.
int Program::Place(const char* uniform) const { return glGetUniformLocation(_id, uniform); }
void Program::Set(const char* uniform, int value) const { glUniform1i(Place(uniform), value); }
void Program::Set(const char* uniform, float value) const { glUniform1f(Place(uniform), value); }
void Program::Set(const char* uniform, vec2 value) const { glUniform2fv(Place(uniform), 1, &value.x); }
void Program::Set(const char* uniform, vec3 value) const { glUniform3fv(Place(uniform), 1, &value.x); }
void Program::Set(const char* uniform, vec4 value) const { glUniform4fv(Place(uniform), 1, &value.x); }
void Program::Set(const char* uniform, const Color& value) const { glUniform4fv(Place(uniform), 1, &value.r); }
void Program::Set(const char* uniform, const mat4& value) const {
    glUniformMatrix4fv(Place(uniform), 1, GL_FALSE, &value[0].x);
}

// Target

Target::~Target() { Free(); }

// The driver skips names that are 0, so this also suits a target that was never resized.
// _plainDepth goes back to 0 because ResolveDepth takes that as the sign to make it anew; Resize
// overwrites the other names.
void Target::Free() {
    const unsigned frames[] = {_drawn, _plain}, buffers[] = {_color, _depth};
    glDeleteFramebuffers(2, frames);
    glDeleteRenderbuffers(2, buffers);
    const unsigned textures[] = {_texture, _plainDepth};
    glDeleteTextures(2, textures);
    _plainDepth = 0;
}

void Target::Resize(int width, int height, int samples) {
    if (width == _width && height == _height && samples == _samples) return;
    Free();
    _width = width;
    _height = height;
    // Keeps the number asked for, not what the driver grants. If 8 were asked and 4 stored, each
    // call with 8 would build everything again.
    _samples = samples;
    int most = 0;
    glGetIntegerv(GL_MAX_SAMPLES, &most);

    // Attaches to the framebuffer that is bound, so _drawn is bound before the first call. With 0
    // samples the storage has one per pixel.
    const auto part = [&](unsigned& buffer, unsigned format, unsigned place) {
        glGenRenderbuffers(1, &buffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, std::min(samples, most), format, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
    };
    glGenFramebuffers(1, &_drawn);
    glBindFramebuffer(GL_FRAMEBUFFER, _drawn);
    part(_color, GL_RGBA8, GL_COLOR_ATTACHMENT0);
    part(_depth, GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT);
    CheckFrame("a picture to draw into");

    glGenTextures(1, &_texture);
    glBindTexture(GL_TEXTURE_2D, _texture);
    // The same format as the colour buffer, which OpenGL ES demands when several samples are
    // resolved into one.
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    SetSmooth(GL_LINEAR);
    glGenFramebuffers(1, &_plain);
    glBindFramebuffer(GL_FRAMEBUFFER, _plain);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _texture, 0);
    CheckFrame("the texture of a picture");
}

void Target::Bind() const {
    glBindFramebuffer(GL_FRAMEBUFFER, _drawn);
    glViewport(0, 0, _width, _height);
}

// The texture is a copy: what is drawn later isn't in it until the next call. Afterwards _drawn is
// bound again, so drawing can go on.
unsigned Target::Resolve() const {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _drawn);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _plain);
    glBlitFramebuffer(0, 0, _width, _height, 0, 0, _width, _height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glBindFramebuffer(GL_FRAMEBUFFER, _drawn);
    return _texture;
}

// Phones draw in tiles, and write to memory whatever might be read again.
void Target::ResolveLast() const {
    const auto forget = [](std::initializer_list<unsigned> parts) {
        if (!epoxy_is_desktop_gl())
            glInvalidateFramebuffer(GL_FRAMEBUFFER, static_cast<int>(parts.size()), parts.begin());
    };
    Bind();
    // Depth and stencil can go before the copy, which takes colour alone. The colour is needed by
    // that copy and goes after it; Resolve has bound _drawn again by then, so the plain texture
    // isn't touched.
    forget({GL_DEPTH_ATTACHMENT, GL_STENCIL_ATTACHMENT});
    Resolve();
    forget({GL_COLOR_ATTACHMENT0});
}

unsigned Target::ResolveDepth() {
    if (!_plainDepth) {
        glGenTextures(1, &_plainDepth);
        glBindTexture(GL_TEXTURE_2D, _plainDepth);
        // Depth can be copied just between equal formats, so this has to match the depth buffer
        // made in Resize.
        glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH24_STENCIL8, _width, _height, 0, GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8,
                     nullptr);
        SetSmooth(GL_NEAREST);
        glBindFramebuffer(GL_FRAMEBUFFER, _plain);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, _plainDepth, 0);
        CheckFrame("the depths of a picture");
    }
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _drawn);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _plain);
    glBlitFramebuffer(0, 0, _width, _height, 0, 0, _width, _height, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
    glBindFramebuffer(GL_FRAMEBUFFER, _drawn);
    return _plainDepth;
}

void Target::CopyToWindow(int width, int height) const {
    // Reads the plain framebuffer because one with several samples can't be stretched to another
    // size. The window stays bound for drawing.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _plain);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, _width, _height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_LINEAR);
}

// `rgba` needs room for width * height * 4 bytes: 16 for a picture of 2 by 2. Rows of 4-byte
// pixels fit the alignment of 4 without gaps.
void Target::Read(std::uint8_t* rgba) const {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _plain);
    glPixelStorei(GL_PACK_ALIGNMENT, 4);
    glReadPixels(0, 0, _width, _height, GL_RGBA, GL_UNSIGNED_BYTE, rgba);
}

// The whole picture

const std::string_view WholeVertexShader = R"(
out vec2 place;
void main() {
    place = vec2(gl_VertexID == 1 ? 2 : 0, gl_VertexID == 2 ? 2 : 0);
    gl_Position = vec4(place * 2.0 - 1.0, 1, 1);  // behind everything
}
)";

void DrawWhole() {
    unsigned array = 0;  // core contexts draw nothing without an array, be it empty
    glGenVertexArrays(1, &array);
    glBindVertexArray(array);
    // The corners land at (-1, -1), (3, -1) and (-1, 3); what sticks out of the picture is cut
    // off. No vertex array is bound after the deletion, so the next painter has to bind its own.
    glDrawArrays(GL_TRIANGLES, 0, 3);
    glDeleteVertexArrays(1, &array);
}

}  // namespace engine::gl
