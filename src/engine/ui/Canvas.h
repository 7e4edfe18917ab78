#pragma once

#include <memory>
#include <string_view>

#include "engine/base/Math.h"

namespace engine {
class Camera;
class Texture;
}  // namespace engine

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

    // For Widget::Paint. Places are in the widget's own units; the panel's alpha is added here.
    struct Look {
        Color color;
        bool flipX = false;
        Rect shown{0, 0, 1, 1};  // the part of the place that is seen, from its lower left corner
    };
    void Sprite(std::string_view atlas, std::string_view name, Rect place, const Look& look);
    void Texture(const engine::Texture& texture, Rect place, Color color);
    // A corner of a sprite: `parts` are 0 to 1 across `place`.
    void Triangle(std::string_view atlas, std::string_view name, Rect place, const vec2 (&parts)[3], const Look& look);
    // Characters of one text: all halos first, or they'd darken their neighbours.
    struct Letters {
        float size;
        bool bold = false, halo = false;
    };
    void Letter(char32_t code, const Letters& style, vec2 baseline, Color color);

    // Where a sprite's pixels lie on the graphics card: for particles in the world. Colours are multiplied by alpha.
    struct Image {
        unsigned texture = 0;
        vec2 from{0}, to{0};  // the upper left and the lower right corner, in parts of the texture
    };
    Image Locate(std::string_view atlas, std::string_view name);

    // Draws all panels and figures as this camera sees them. Returns the draw calls.
    int Draw(const engine::Camera& camera);
    int QuadCount() const;

private:
    struct Impl;
    std::unique_ptr<Impl> _impl;
};

}  // namespace ui
