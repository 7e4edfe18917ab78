#pragma once

#include <epoxy/gl.h>

#include <string>
#include <string_view>

#include "engine/base/Math.h"

// The few things that all painters need of the graphics card.
namespace engine::gl {

// The graphics context that is current, numbered through the run of the program; 0 for none. What was made in one is of
// no use in another, and gone with it.
unsigned Context();
void SetContext(unsigned number);

// A vertex and a fragment shader, linked. Raises std::runtime_error with the compiler's words.
class Program {
public:
    Program(std::string_view vertex, std::string_view fragment, std::string_view defines = "");
    ~Program();
    Program(const Program&) = delete;

    void Use() const;
    int Place(const char* uniform) const;  // -1 when the shaders don't use it
    void Set(const char* uniform, int value) const;
    void Set(const char* uniform, float value) const;
    void Set(const char* uniform, vec2 value) const;
    void Set(const char* uniform, vec3 value) const;
    void Set(const char* uniform, vec4 value) const;
    void Set(const char* uniform, const Color& value) const;
    void Set(const char* uniform, const mat4& value) const;

private:
    unsigned _id;
};

// Logs when the framebuffer that was just put together can't be drawn into: all would stay black without a word.
void CheckFrame(const char* purpose);

// A picture to draw into: smooth edges by several samples a pixel, and a plain texture of the result.
class Target {
public:
    Target() = default;
    ~Target();
    Target(const Target&) = delete;

    // With as many samples as the driver has, at most. Nothing happens when it is so already.
    void Resize(int width, int height, int samples);
    void Bind() const;                               // what is drawn from now on goes here
    unsigned Resolve() const;                        // the texture with all that was drawn until now
    void ResolveLast() const;                        // nothing more is drawn on it, or it is cleared first
    unsigned ResolveDepth();                         // how far away it is, from 0 to 1
    void CopyToWindow(int width, int height) const;  // after Resolve
    void Read(std::uint8_t* rgba) const;             // after Resolve; the lowest row first

    int Width() const { return _width; }
    int Height() const { return _height; }

private:
    void Free();

    int _width = 0, _height = 0, _samples = 0;
    unsigned _drawn = 0, _color = 0, _depth = 0;  // the framebuffer with its parts
    unsigned _plain = 0, _texture = 0;            // the same with one sample a pixel
    unsigned _plainDepth = 0;                     // made when somebody asks for it
};

// Covers the whole picture with one triangle; the vertex shader makes it from gl_VertexID.
void DrawWhole();
extern const std::string_view WholeVertexShader;  // gives `in vec2 place`, 0 to 1 from the lower left corner

}  // namespace engine::gl
