#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"

namespace engine {
class Camera;
class Texture;
}

namespace ui {

class Panel;
class Widget;

// What an atlas knows of a sprite without drawing it.
struct SpriteInfo {
    vec2 size{0};
    vec4 border{0};  // left, bottom, right, top
    bool known = false;
};
SpriteInfo FindSprite(std::string_view atlas, std::string_view name);

// How far a character moves the pen, and how high a line is, in units of the font size. The same at every size.
float GlyphAdvance(char32_t code, bool bold);
constexpr float LineHeight = 1.25f;

// Collects what the widgets of the screen look like, as few quads in few batches, and draws it.
class Canvas {
public:
    static Canvas& Current();
    Canvas();
    ~Canvas();

    // For Widget::Paint. Places are in the widget's own units; `color` is already dimmed by the panel.
    void Sprite(std::string_view atlas, std::string_view name, Rect place, Color color, bool flipX = false);
    void SpritePart(std::string_view atlas, std::string_view name, Rect place, Rect part, Color color);  // part: 0 to 1
    void Glyph(char32_t code, bool bold, vec2 baseline, float size, Color color, Color outline);
    void Texture(const engine::Texture& texture, Rect place, Color color);
    void Triangle(std::string_view atlas, std::string_view name, const vec2 places[3], const vec2 parts[3], Color color);

    // Where a sprite's pixels lie on the graphics card: for particles in the world.
    struct Image {
        unsigned texture = 0;
        vec2 from{0}, to{0};
    };
    Image Locate(std::string_view atlas, std::string_view name);

    // Draws all panels and figures as this camera sees them. Returns the draw calls.
    int Draw(const engine::Camera& camera);
    int QuadCount() const;

private:
    struct Impl;
    Impl* _impl;
};

}  // namespace ui
