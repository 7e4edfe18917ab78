/*
 * Turns the sorted panels, widgets and particles of a frame into textured quads in screen pixels.
 * Draw works through the sheets: Begin sets the transform, alpha and clipping of a panel, Place
 * those of a widget, and the widget's Paint then calls back into Sprite, Texture, Triangle or
 * Letter. These rely on what Place has left in Impl, so they make sense only during such a Paint.
 * Place also compares a widget with the last frame: what stands still is snapped to pixels and
 * drawn in its exact size, what changes size takes its images in coarse steps.
 */
#include "engine/ui/Canvas.h"

#include <algorithm>
#include <cmath>

#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Texture.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/DrawOrder.h"
#include "engine/ui/Font.h"
#include "engine/ui/Quads.h"

namespace ui {

namespace {

constexpr float same = 1e-3f;  // pixels

// Colours are multiplied by alpha and packed with red in the lowest byte: white at alpha 0.5 gives
// 128 in all four. An additive colour has alpha 0, so under the usual blending for such colours it
// adds light and covers nothing.
std::uint32_t Pack(const Color& color, float alpha, bool additive = false) {
    const auto byte = [](float value) { return static_cast<std::uint32_t>(glm::clamp(value, 0.f, 1.f) * 255 + 0.5f); };
    return byte(color.r * alpha) | byte(color.g * alpha) << 8 | byte(color.b * alpha) << 16 |
           (additive ? 0 : byte(alpha) << 24);
}

// The next of a few fixed sizes: what grows and shrinks is not drawn anew in every frame.
float StepUp(float scale, float base) { return base * std::exp2(std::ceil(std::log2(scale / base) * 2 - 0.05f) / 2); }

// As if the picture were written on paper and seen from behind, around the figure's own place.
mat4 Mirror(const engine::Object& figure) {
    mat4 flip(1);
    flip[0][0] = -1;
    // Read from the right: into the figure's own space, x turned round there, and back into the
    // world.
    return figure.ToWorld() * flip * glm::inverse(figure.ToWorld());
}

}  // namespace

// Where a widget lies on the screen: its origin and its unit vectors in pixels.
struct Canvas::Impl {
    struct Sheet {
        mat4 toPixels;
        Quads::Clip clip;
        float alpha, density;  // pixels per unit of an unscaled widget
        bool snaps;            // what stands still lies on whole pixels
    };

    void Begin(const DrawOrder::Sheet& sheet, const mat4& toPixels, vec2 screen);
    void Place(Widget& widget);
    bool Outside(const Widget& widget) const;
    Rect Snapped(Rect place) const;
    float ScaleFor(const SpriteInfo& info, const Rect& place) const;
    Atlas::Picture& Picture(std::string_view atlas, std::string_view name) {
        return Atlas::Current().Find(atlas, name);
    }
    void Piece(const Image& image, Rect place, Rect part, const Rect& seen, std::uint32_t color, bool straight = false);
    void Paint(const engine::Particles& particles);
    vec2 Pixel(vec2 local) const { return origin + x * local.x + y * local.y; }
    // The widget's tint works on colour and alpha, the panels' alpha on top of that.
    std::uint32_t Ink(const Color& color) const { return Pack(color * tint, color.a * tint.a * sheet.alpha); }

    Quads quads;
    Sheet sheet;
    vec2 origin{0}, x{1, 0}, y{0, 1};
    Color tint;
    bool steady = true;   // of the same size as in the last frame
    bool still = true;    // and in the same place
    bool upright = true;  // neither turned nor mirrored
    vec2 screen{0};
    bool fresh = true;  // the screen has another size than in the last frame
    int count = 0;
};

Canvas& Canvas::Current() { return engine::Runtime::Current().Single<Canvas>(); }
Canvas::Canvas() : _impl(std::make_unique<Impl>()) {}
Canvas::~Canvas() = default;

int Canvas::QuadCount() const { return _impl->count; }

int Canvas::Draw(const engine::Camera& camera) {
    const engine::Screen& screen = engine::Screen::Current();
    const vec2 size(screen.Width(), screen.Height());
    // Fit and BeginFrame may throw away pages, so both come before the first quad is made.
    Atlas::Current().Fit(size);
    Atlas::Current().BeginFrame();
    mat4 toPixels(1);
    // Maps -1 to 1 onto the screen, counted from the bottom left: at a width of 1280, -1 becomes 0
    // and 1 becomes 1280. Later code never divides by w, so the camera has to project in parallel.
    toPixels[0][0] = toPixels[3][0] = size.x * 0.5f;
    toPixels[1][1] = toPixels[3][1] = size.y * 0.5f;
    toPixels = toPixels * camera.Projection() * camera.View();

    Impl& impl = *_impl;
    // Compares with the size of the last call and stores the new one in a single step.
    impl.fresh = std::exchange(impl.screen, size) != size;
    impl.quads.Clear();
    DrawOrder& order = DrawOrder::Current();
    order.Update();
    for (const DrawOrder::Sheet& sheet : order.Sheets()) {
        if (!(camera.mask & 1 << sheet.panel->Host().Layer())) continue;
        impl.Begin(sheet, toPixels, size);
        // Panels that don't overlap leave a clip whose low edge lies beyond its high one; nothing
        // of such a sheet can be seen.
        if (impl.sheet.alpha <= 0 || impl.sheet.clip.left >= impl.sheet.clip.right ||
            impl.sheet.clip.bottom >= impl.sheet.clip.top)
            continue;
        for (int i = sheet.first; i < sheet.first + sheet.count; ++i) {
            const DrawOrder::Item& item = order.Items()[static_cast<std::size_t>(i)];
            if (item.particles) {
                impl.Paint(*item.particles);
            } else if (item.widget->Alpha() > 0) {
                // Comes before Outside, which needs the new origin and unit vectors. Widgets off
                // the screen are placed as well, so that their movement is known when they come
                // in.
                impl.Place(*item.widget);
                if (!impl.Outside(*item.widget)) item.widget->Paint(*this);
            }
        }
    }
    impl.count = impl.quads.Count();
    return impl.quads.Draw(screen.Width(), screen.Height());
}

void Canvas::Impl::Begin(const DrawOrder::Sheet& of, const mat4& pixels, vec2 screen) {
    const auto* figure = dynamic_cast<const Figure*>(of.panel);
    // Mirrored ahead of the widgets' own transforms, so that the whole figure turns round as one.
    sheet.toPixels = figure && figure->mirrored ? pixels * Mirror(figure->Host()) : pixels;
    sheet.snaps = !figure;  // its joints would come apart
    const engine::Object& unit = of.root ? of.root->Host() : of.panel->Host();
    // The length of the root's x unit in pixels. Place compares new widgets with it, and StepUp
    // counts its steps from it.
    sheet.density = glm::length(vec2(pixels * unit.ToWorld()[0]));

    // A panel is seen through those around it.
    vec2 low(0), high = screen;
    sheet.alpha = 1;
    for (const Panel* panel = of.panel; panel; panel = panel->Around()) {
        // Alphas multiply on the way outwards: 0.5 within 0.5 leaves 0.25.
        sheet.alpha *= panel->alpha;
        if (!panel->clips) continue;
        const Rect area = Placed(panel->ClipArea(), pixels * panel->Host().ToWorld());
        // Each clipping panel can only narrow the area, never widen it.
        low = glm::max(low, vec2(area.x, area.y));
        high = glm::min(high, vec2(area.x + area.width, area.y + area.height));
    }
    const auto whole = [](float value) {
        // The clip is kept in 16 bits, so larger values are held back before the cast.
        return static_cast<std::int16_t>(glm::clamp(std::round(value), -32000.f, 32000.f));
    };
    sheet.clip = {whole(low.x), whole(low.y), whole(high.x), whole(high.y)};
}

void Canvas::Impl::Place(Widget& widget) {
    // The columns of this matrix are the widget's unit vectors in pixels, the last one its origin.
    const mat4 place = sheet.toPixels * widget.Host().ToWorld();
    origin = vec2(place[3]);
    x = vec2(place[0]);
    y = vec2(place[1]);
    tint = widget.tint;
    const auto near = [](vec2 a, vec2 b) { return std::abs(a.x - b.x) < same && std::abs(a.y - b.y) < same; };
    Widget::Seen& seen = widget._seen;
    // What is seen for the first time stands, unless something makes it grow into the screen.
    const bool first = fresh || seen.x == vec2(0);
    // A new widget is steady if its x unit is within 1 percent of the sheet's density; one that
    // starts at half size and grows is not. Later, both vectors must match the last frame's.
    steady =
        first ? std::abs(glm::length(x) - sheet.density) < 0.01f * sheet.density : near(x, seen.x) && near(y, seen.y);
    still = steady && (first || near(origin, seen.origin));
    upright = x.x > 0 && y.y > 0 && std::abs(x.y) < same && std::abs(y.x) < same;
    // Must come last, as the lines above compare with the former values.
    seen = {origin, x, y};
}

bool Canvas::Impl::Outside(const Widget& widget) const {
    const Rect rect = widget.LocalRect();
    const vec2 middle = Pixel({rect.x + rect.width / 2, rect.y + rect.height / 2});
    // Texts may stand out of their room, and turned widgets out of their rectangle.
    const float reach = (rect.width + rect.height) * std::max(glm::length(x), glm::length(y)) + 40;
    return middle.x + reach < sheet.clip.left || middle.x - reach > sheet.clip.right ||
           middle.y + reach < sheet.clip.bottom || middle.y - reach > sheet.clip.top;
}

// The place whose edges lie on whole pixels.
Rect Canvas::Impl::Snapped(Rect place) const {
    // What moves would jump from pixel to pixel. `upright` also ensures that the divisions below
    // are by numbers above zero.
    if (!still || !upright || !sheet.snaps) return place;
    // Both edges are rounded, not the width, so neighbours that share an edge still meet. With an
    // origin of 10.3 and one pixel per unit, a place from 0 to 20.5 gets its edges at 10 and 31,
    // thus x is -0.3 and the width 21.
    const vec2 low = glm::round(Pixel({place.x, place.y}));
    const vec2 high = glm::round(Pixel({place.x + place.width, place.y + place.height}));
    return {(low.x - origin.x) / x.x, (low.y - origin.y) / y.y, (high.x - low.x) / x.x, (high.y - low.y) / y.y};
}

// How finely a picture must be drawn to be sharp in its place.
float Canvas::Impl::ScaleFor(const SpriteInfo& info, const Rect& place) const {
    const float unit = std::max(glm::length(x), glm::length(y));
    // Borders keep their width in units however large the place is, so only the size of a unit
    // counts. While that changes, StepUp goes by factors of the square root of 2 and an animation
    // needs only a few images.
    if (info.border != vec4(0)) return steady ? unit : StepUp(unit, sheet.density);
    const float across = place.width / info.size.x, up = place.height / info.size.y;
    // A picture 32 wide in a place of 48 needs 1.5 pixels per unit if a unit is one pixel. If it
    // is moving in size and the density is 1, StepUp makes that 2.
    const float scale = std::max(std::max(across, up) * unit, 0.05f);
    // An unevenly stretched picture, such as a bar that fills up, takes the steps too, or each new
    // length would call for another image.
    const bool even = std::abs(across - up) < 0.02f * up;
    return steady && even ? scale : StepUp(scale, sheet.density);
}

// A part of an image in a place, as far as it lies in `seen`.
void Canvas::Impl::Piece(const Image& image, Rect place, Rect part, const Rect& seen, std::uint32_t color,
                         bool straight) {
    // Cuts a stretch and its part of the image in the same ratio: 0 to 100 cut at 50 turns a part
    // from 0 to 1 into 0 to 0.5. A mirrored part with negative length works alike. With nothing
    // left it returns false before dividing, so the length is above zero there.
    const auto cut = [](float& from, float& length, float& partFrom, float& partLength, float low, float high) {
        const float a = std::max(from, low), b = std::min(from + length, high);
        if (b <= a) return false;
        partFrom += (a - from) / length * partLength;
        partLength *= (b - a) / length;
        from = a;
        length = b - a;
        return true;
    };
    if (!cut(place.x, place.width, part.x, part.width, seen.x, seen.x + seen.width)) return;
    if (!cut(place.y, place.height, part.y, part.height, seen.y, seen.y + seen.height)) return;
    Quads::Corner corners[4];
    for (int i = 0; i < 4; ++i) {
        // The lowest bit of i goes right, the next one up: bottom left, bottom right, top left,
        // top right.
        const vec2 at(i & 1, i >> 1);
        // Parts are counted from the bottom, while an image's `from` is its top, so the vertical
        // is turned over.
        const vec2 in(part.x + part.width * at.x, 1 - part.y - part.height * at.y);
        corners[i] = {Pixel({place.x + place.width * at.x, place.y + place.height * at.y}),
                      glm::mix(image.from, image.to, in)};
    }
    quads.Add(image.texture, corners, sheet.clip, color, straight);
}

void Canvas::Sprite(std::string_view atlas, std::string_view name, Rect place, const Look& look) {
    Impl& impl = *_impl;
    if (place.width <= 0 || place.height <= 0) return;
    // Snapped before the scale is worked out, so that the image is asked for in the size it really
    // takes up.
    place = impl.Snapped(place);
    Atlas::Picture& picture = impl.Picture(atlas, name);
    const SpriteInfo& info = picture.info;
    const Image image = Atlas::Current().Draw(picture, impl.ScaleFor(info, place));
    // Nothing has been drawn of this picture yet; a later frame will find it.
    if (!image.texture) return;
    const std::uint32_t color = impl.Ink(look.color);
    // `shown` is given in fractions of the place and cuts the picture off there without squeezing
    // it.
    const Rect seen{place.x + look.shown.x * place.width, place.y + look.shown.y * place.height,
                    look.shown.width * place.width, look.shown.height * place.height};
    const auto piece = [&](Rect at, Rect part) {
        // The part runs backwards from the other side: 0 to 0.25 becomes 1 to 0.75.
        if (look.flipX) part = {1 - part.x, part.y, -part.width, part.height};
        impl.Piece(image, at, part, seen, color);
    };
    if (info.border == vec4(0)) return piece(place, {0, 0, 1, 1});

    // The edges keep their width, as long as there is room for them.
    vec4 border = info.border;
    // The columns are laid out as seen on the screen, where the picture's right border now stands
    // left. With borders of 10 and 4 in a width of 100, the left column becomes 4 wide and `piece`
    // takes it from 1 back to 0.96.
    if (look.flipX) std::swap(border.x, border.z);
    // Borders of 8 and 8 in a place 12 wide shrink by 0.75 to 6 each. The middle is then empty and
    // is left out below.
    const float across = std::min(1.f, place.width / std::max(border.x + border.z, 1.f));
    const float up = std::min(1.f, place.height / std::max(border.y + border.w, 1.f));
    const float xs[] = {place.x, place.x + border.x * across, place.x + place.width - border.z * across,
                        place.x + place.width};
    const float ys[] = {place.y, place.y + border.y * up, place.y + place.height - border.w * up,
                        place.y + place.height};
    // Measured with the full borders, so that shrunken edges are squeezed and not cut off.
    const float us[] = {0, border.x / info.size.x, 1 - border.z / info.size.x, 1};
    const float vs[] = {0, border.y / info.size.y, 1 - border.w / info.size.y, 1};
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            const Rect at{xs[column], ys[row], xs[column + 1] - xs[column], ys[row + 1] - ys[row]};
            if (at.width > 0 && at.height > 0)
                piece(at, {us[column], vs[row], us[column + 1] - us[column], vs[row + 1] - vs[row]});
        }
}

void Canvas::Texture(const engine::Texture& texture, Rect place, Color color) {
    if (texture.Width() <= 0 || texture.Height() <= 0) return;
    const Rect snapped = _impl->Snapped(place);
    // The place serves as `seen` too, so only the sheet's clip cuts the texture.
    _impl->Piece({texture.Id(), vec2(0), vec2(1)}, snapped, {0, 0, 1, 1}, snapped, _impl->Ink(color), true);
}

void Canvas::Triangle(std::string_view atlas, std::string_view name, Rect place, const vec2 (&parts)[3],
                      const Look& look) {
    Impl& impl = *_impl;
    if (place.width <= 0 || place.height <= 0) return;
    place = impl.Snapped(place);
    Atlas::Picture& picture = impl.Picture(atlas, name);
    const Image image = Atlas::Current().Draw(picture, impl.ScaleFor(picture.info, place));
    if (!image.texture) return;
    Quads::Corner corners[4];
    for (int i = 0; i < 3; ++i) {
        const vec2 part = parts[i];
        // The three points are fractions of the place from its bottom left. The same fractions
        // pick the spot in the image, turned over vertically and, if wanted, sideways.
        corners[i] = {impl.Pixel({place.x + part.x * place.width, place.y + part.y * place.height}),
                      glm::mix(image.from, image.to, vec2(look.flipX ? 1 - part.x : part.x, 1 - part.y))};
    }
    // A quad with its last two corners in one spot has only this one triangle with any area.
    corners[3] = corners[2];
    impl.quads.Add(image.texture, corners, impl.sheet.clip, impl.Ink(look.color));
}

void Canvas::Letter(char32_t code, const Letters& style, vec2 baseline, Color color) {
    Impl& impl = *_impl;
    const float wanted = style.size * glm::length(impl.y);
    // For a size of 20 at 1.5 pixels per unit, 30 are wanted; while that changes, with a density
    // of 1, the letter is drawn with 40 and shrunk below.
    const float pixels = impl.steady ? wanted : StepUp(wanted, style.size * impl.sheet.density);
    if (pixels < 1) return;
    using enum Atlas::Ink;
    const Atlas::Ink ink = style.halo ? (style.bold ? BoldHalo : Halo) : (style.bold ? Bold : Plain);
    const std::uint32_t packed = impl.Ink(color);
    const vec2 pen = impl.Pixel(baseline);

    // A standing text is drawn pixel for pixel.
    const bool exact = impl.still && impl.upright && impl.sheet.snaps;
    // Counts the pen's place in fractions of a pixel. With four phases, 10.3 gives 41, which is
    // phase 1 of column 10. The mask needs Phases to be a power of two, and the shift by 2 below
    // needs it to be 4, so these change together.
    const int columns = exact ? static_cast<int>(std::floor(pen.x * Font::Phases + 0.5f)) : 0;
    const Atlas::Letter& letter = Atlas::Current().Draw(code, ink, pixels, columns & (Font::Phases - 1));
    if (!letter.image.texture) return;
    const vec2 start = exact ? vec2(columns >> 2, std::round(pen.y)) : pen;
    // One pixel of the letter on the screen. A letter drawn with 40 pixels where 30 are wanted
    // gets 0.75 of a pixel for each of its own.
    const vec2 right = exact ? vec2(1, 0) : impl.x * (style.size / pixels),
               up = exact ? vec2(0, 1) : impl.y * (style.size / pixels);
    Quads::Corner corners[4];
    for (int i = 0; i < 4; ++i) {
        const vec2 at(i & 1, i >> 1), place = glm::mix(letter.low, letter.high, at);
        corners[i] = {start + right * place.x + up * place.y,
                      glm::mix(letter.image.from, letter.image.to, vec2(at.x, 1 - at.y))};
    }
    impl.quads.Add(letter.image.texture, corners, impl.sheet.clip, packed);
}

void Canvas::Impl::Paint(const engine::Particles& particles) {
    if (particles.Count() == 0) return;
    // Overwrites what Place left for the widget before; the next widget is placed anew, so nothing
    // has to be put back.
    steady = still = upright = false;
    Atlas::Picture& picture = Picture("Sprites", particles.sprite);
    const float perUnit = glm::length(vec2(sheet.toPixels[1]));
    // One image serves all sparks, fine enough for the larger of the two sizes they have at their
    // start and end.
    const float largest =
        std::max(particles.startSize, particles.endSize) * glm::length(vec3(particles.Host().ToWorld()[0]));
    const Image image =
        Atlas::Current().Draw(picture, StepUp(std::max(largest * perUnit / picture.info.size.x, 0.05f), sheet.density));
    if (!image.texture) return;
    for (int i = 0; i < particles.Count(); ++i) {
        const auto spark = particles.At(i);
        // The positions go through the sheet's transform alone, without that of the particles' own
        // object.
        origin = vec2(sheet.toPixels * vec4(spark.position, 1));
        const float half = spark.size * perUnit / 2, turn = glm::radians(spark.turn);
        // Half the size along the turned direction, and y the same at a right angle. The place
        // from -1 to 1 is therefore a square around the spark.
        x = half * vec2(std::cos(turn), std::sin(turn));
        y = vec2(-x.y, x.x);
        const Rect place{-1, -1, 2, 2};
        Piece(image, place, {0, 0, 1, 1}, place, Pack(spark.color, spark.color.a * sheet.alpha, particles.additive));
    }
}

Canvas::Image Canvas::Locate(std::string_view atlas, std::string_view name) {
    const engine::Screen& screen = engine::Screen::Current();
    // May be called before the first frame is drawn, when the pages have no size yet.
    Atlas::Current().Fit({screen.Width(), screen.Height()});
    // One unit is a 720th of the screen's height, so a height of 1080 asks for 1.5 pixels per
    // unit. The image may still be rough or have no texture, and its page can be deleted after the
    // atlas starts anew, so it shouldn't be kept for long.
    return Atlas::Current().Draw(_impl->Picture(atlas, name), static_cast<float>(screen.Height()) / 720);
}

}  // namespace ui
