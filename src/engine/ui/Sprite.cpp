/*
 * Hands pictures to the canvas, either named ones from an atlas or a texture of their own.
 * Sprite's setters only keep the names, and Paint passes these on with the rectangle and colour of
 * the widget. A gauge cuts a smaller rectangle out of the picture, while a clockwise one is put
 * together from triangles about the centre.
 */
#include "engine/ui/Sprite.h"

#include <cmath>
#include <numbers>

#include "engine/files/Resources.h"
#include "engine/ui/Canvas.h"

namespace ui {

using engine::ClassInfo;

REGISTER_COMPONENT(Sprite);
REGISTER_COMPONENT(Picture);

void Sprite::Describe(ClassInfo& as) {
    Widget::Describe(as);
    as.Field("sprite", &Sprite::SetName).Field("atlas", &Sprite::SetAtlas);
    as.Field("flipX", &Sprite::flipX).Field("fill", &Sprite::fill).Field("fillAmount", &Sprite::fillAmount);
    as.Element("sprite");
}

void Sprite::SetName(std::string name) { _name = std::move(name); }
void Sprite::SetAtlas(std::string path) { _atlas = std::move(path); }

void Sprite::Paint(Canvas& canvas) {
    if (_name.empty()) return;
    Canvas::Look look{_color, flipX};
    const float amount = glm::clamp(fillAmount, 0.f, 1.f);
    switch (fill) {
        case Fill::All:
            break;
        case Fill::FromLeft:
            look.shown = {0, 0, amount, 1};
            break;
        case Fill::FromRight:
            // The cut starts where the hidden part ends: an amount of 0.25 shows x from 0.75 to 1.
            look.shown = {1 - amount, 0, amount, 1};
            break;
        case Fill::FromBottom:
            look.shown = {0, 0, 1, amount};
            break;
        case Fill::FromTop:
            look.shown = {0, 1 - amount, 1, amount};
            break;
        case Fill::Clockwise:
            // A full turn needs no triangles and is drawn whole below.
            if (amount < 1) return PaintSector(canvas, look, amount);
    }
    canvas.Sprite(_atlas, _name, LocalRect(), look);
}

// A piece of cake that begins at the top, cut at the corners of the picture.
void Sprite::PaintSector(Canvas& canvas, const Canvas::Look& look, float amount) const {
    constexpr float eighth = 0.125f;
    const auto rim = [](float turn) {
        const float angle = turn * 2 * std::numbers::pi_v<float>;
        const vec2 way(std::sin(angle), std::cos(angle));
        // Dividing by the longer side moves the point from the circle out to the square: a turn of
        // 0 gives (0.5, 1), one of 0.125 the corner (1, 1).
        return vec2(0.5f) + way * (0.5f / std::max(std::abs(way.x), std::abs(way.y)));
    };
    for (float from = 0; from < amount;) {
        // No triangle may reach past a corner, as its outer edge is straight. An amount of 0.5
        // takes three, with turns from 0 to 0.125, 0.375 and 0.5.
        const float corner = from < eighth ? eighth : from + 2 * eighth, to = std::min(corner, amount);
        canvas.Triangle(_atlas, _name, LocalRect(), {vec2(0.5f), rim(from), rim(to)}, look);
        from = to;
    }
}

void Picture::Describe(ClassInfo& as) {
    Widget::Describe(as);
    as.Field("texture", &Picture::LoadTexture);
    as.Element("picture");
}

void Picture::LoadTexture(std::string path) { _texture = engine::Resources::Current().Load<engine::Texture>(path); }

void Picture::Paint(Canvas& canvas) {
    if (_texture) canvas.Texture(*_texture, LocalRect(), _color);
}

}  // namespace ui
