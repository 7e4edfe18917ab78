/*
 * Keeps drawn pictures and letters on shared textures and hands back where they lie. A picture is
 * looked up by Find, which reads only its head; Draw then starts a drawing in the wanted size,
 * collects its pixels over the frames and gives the nearest image until the sharp one is there.
 * Letters are drawn whole at first use and kept under a packed key. Both end in Add, which finds
 * room on a page and uploads the pixels. The page side is zero until Fit has run, so Fit and then
 * BeginFrame come before the drawing of a frame.
 */
#include "engine/ui/Atlas.h"

#include <cmath>
#include <cstring>

#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/draw/Graphics.h"
#include "engine/files/Resources.h"
#include "engine/ui/Font.h"

namespace ui {

namespace {

// With an eleventh page, the next BeginFrame starts the atlas anew.
constexpr std::size_t mostPages = 10;
constexpr int formerFrames = 300;  // by then, all that is seen has been drawn anew

// What is shown in place of a picture that isn't there.
constexpr std::string_view standIn =
    R"(<svg xmlns="http://www.w3.org/2000/svg" width="32" height="32" data-border="8 8 8 8">
<rect x="1" y="1" width="30" height="30" rx="6" fill="#8f93a3" fill-opacity="0.55"/>
<rect x="2" y="2" width="28" height="28" rx="5" fill="none" stroke="#e6e8f0" stroke-opacity="0.7" stroke-width="2"/></svg>)";

// Compares the bytes with those four places earlier, so it is true just when all pixels equal the
// first. It needs at least one pixel.
bool IsPlain(const engine::Pixels& pixels) {
    const auto& rgba = pixels.rgba;
    return std::equal(rgba.begin() + 4, rgba.end(), rgba.begin());
}

}  // namespace

SpriteInfo FindSprite(std::string_view atlas, std::string_view name) { return Atlas::Current().Find(atlas, name).info; }

Atlas& Atlas::Current() { return engine::Runtime::Current().Single<Atlas>(); }

// A name that can't be read is remembered too, so its file is tried and its warning logged only
// once. The reference stays good while others are added, since an unordered_map doesn't move its
// elements.
Atlas::Picture& Atlas::Find(std::string_view atlas, std::string_view name) {
    auto folder = _folders.find(atlas);
    if (folder == _folders.end()) folder = _folders.emplace(std::string(atlas), Folder()).first;
    if (const auto known = folder->second.find(name); known != folder->second.end()) return known->second;
    Picture& picture = folder->second.emplace(std::string(name), Picture()).first->second;
    ReadHead(picture, std::string(atlas) + "/" + std::string(name) + ".svg");
    return picture;
}

void Atlas::ReadHead(Picture& picture, const std::string& path) {
    try {
        picture.file = engine::Resources::Current().FileOf(path);
        if (picture.file.empty()) throw std::runtime_error("no such picture");
        const std::string svg = engine::ReadFile(picture.file);
        const auto [size, border] = engine::Drawing::ReadHead(svg);
        engine::Drawing::Check(svg, path);
        picture.info = {size, border, true};
    } catch (const std::exception& e) {
        engine::log::Warning(path + ": " + e.what());
        picture.file.clear();
        picture.info = {{32, 32}, vec4(8), false};
    }
}

Canvas::Image Atlas::Draw(Picture& picture, float scale) {
    // What is stretched far is often a plain colour: then a small piece will do.
    if (scale > 4 && (picture.drawn.empty() || picture.drawn.front().drawing)) {
        // Tries the picture small first, in size 1 or the one already begun, and asks for nothing
        // large until that is finished and has told whether the picture is plain.
        Picture::Drawn& small = InSize(picture, picture.drawn.empty() ? 1 : picture.drawn.front().scale);
        DrawOn(picture, small);
        if (small.drawing) return Closest(picture, scale);
    }
    if (!picture.plain) {
        // Nothing is larger than a page.
        const float largest = static_cast<float>(_side - 4) / std::max(picture.info.size.x, picture.info.size.y);
        // With pages of 2048, a picture of 100 by 50 units gets at most 20.44 pixels per unit. The
        // four pixels held back leave room for the border that Add puts around it.
        Picture::Drawn& wanted = InSize(picture, std::min(scale, largest));
        DrawOn(picture, wanted);
        if (wanted.image.texture && !wanted.drawing) return wanted.image;
    }
    // Reached by plain pictures, for which one size is as good as another, and by those whose
    // wanted size isn't sharp yet.
    return Closest(picture, scale);
}

// A rough image counts as the small one that it is.
Canvas::Image Atlas::Closest(Picture& picture, float scale) {
    const Picture::Drawn* closest = nullptr;
    // Measured in ratios: for a scale of 2, images of fineness 1 and 4 are equally far, and the
    // one found first stays.
    const auto distance = [&](const Picture::Drawn& drawn) { return std::abs(std::log(drawn.fineness / scale)); };
    for (auto* known : {&picture.drawn, &picture.former})
        for (Picture::Drawn& drawn : *known) {
            // Only until something can be shown are waiting drawings asked for their pixels here;
            // the others are left for when their size is wanted.
            if (!closest) DrawOn(picture, drawn);
            if (drawn.image.texture && (!closest || distance(drawn) < distance(*closest))) closest = &drawn;
        }
    return closest ? closest->image : Canvas::Image();
}

// Sizes within 0.2 percent count as the same. The reference points into a vector, so it is good
// only until InSize is called again for this picture.
Atlas::Picture::Drawn& Atlas::InSize(Picture& picture, float scale) {
    for (Picture::Drawn& drawn : picture.drawn)
        if (std::abs(drawn.scale - scale) < 0.002f * scale) {
            drawn.lastFrame = _frame;
            return drawn;
        }

    GiveUpOldSizes(picture);
    const int width = std::max(1, static_cast<int>(std::lround(picture.info.size.x * scale)));
    const int height = std::max(1, static_cast<int>(std::lround(picture.info.size.y * scale)));
    std::string svg(standIn);
    if (!picture.file.empty()) engine::log::Guarded(picture.file, [&] { svg = engine::ReadFile(picture.file); });
    engine::Drawing drawing(std::move(svg), width, height, engine::Drawing::Colors::MultipliedByAlpha);
    return picture.drawn.emplace_back(
        Picture::Drawn{.scale = scale, .drawing = std::move(drawing), .lastFrame = _frame});
}

// While a window's edge is dragged, each frame wants another size. A rough image stays, as the small one that it is.
void Atlas::GiveUpOldSizes(Picture& picture) {
    // Wanted neither in this frame nor in the last: in frame 10, a drawing last wanted in frame 8
    // is old, one from frame 9 is not. A finished image has no drawing and is never old.
    const auto isOld = [this](const Picture::Drawn& drawn) { return drawn.drawing && drawn.lastFrame < _frame - 1; };
    std::erase_if(picture.drawn, [&](const auto& drawn) { return isOld(drawn) && !drawn.image.texture; });
    // With its scale set to what it really has, InSize no longer takes the rough image for the
    // size once wanted, and would begin that one afresh.
    for (Picture::Drawn& drawn : picture.drawn)
        if (isOld(drawn)) drawn.drawing.reset(), drawn.scale = drawn.fineness;
}

void Atlas::DrawOn(Picture& picture, Picture::Drawn& drawn) {
    if (!drawn.drawing) return;
    std::optional<engine::Pixels> pixels;
    // The pixels are taken out before the finished drawing is dropped, as they come from it.
    engine::log::Guarded(picture.file, [&] { pixels = drawn.drawing->Take(); });
    if (drawn.drawing->Finished()) drawn.drawing.reset();
    if (!pixels || pixels->width > _side - 2 || pixels->height > _side - 2) return;
    // Judged on the finished image only; a rough one might show one colour where the sharp one has
    // several.
    if (!drawn.drawing) picture.plain = IsPlain(*pixels);
    // From the real width, not the wanted scale: 50 pixels for a picture 100 units wide make 0.5.
    drawn.fineness = static_cast<float>(pixels->width) / picture.info.size.x;
    drawn.image = Add(pixels->width, pixels->height, pixels->rgba.data());
}

const Atlas::Letter& Atlas::Draw(char32_t code, Ink ink, float pixels, int phase) {
    // Sizes are counted in eighths of a pixel, so that nearly equal ones share a letter: 15.3
    // becomes 122, which is drawn as 15.25.
    const auto size = static_cast<std::uint64_t>(std::lround(pixels * 8));
    // The code takes the bits below 24, the ink those from 24, the phase those from 28 and the
    // size those from 32. A phase must stay below 16 to keep out of the size.
    const std::uint64_t key = static_cast<std::uint64_t>(code) | static_cast<std::uint64_t>(ink) << 24 |
                              static_cast<std::uint64_t>(phase) << 28 | size << 32;
    const auto [at, fresh] = _letters.try_emplace(key);
    Letter& letter = at->second;
    // Letters that show nothing are found here as well, with their empty image, and aren't drawn
    // again.
    if (!fresh) return letter;

    const bool bold = ink == Ink::Bold || ink == Ink::BoldHalo;
    const float exact = static_cast<float>(size) / 8;
    Font& font = Font::Current();
    const Font::Image& drawn = ink == Ink::Plain || ink == Ink::Bold ? font.Draw(code, bold, exact, phase)
                                                                     : font.DrawHalo(code, bold, exact, phase);
    // Most of the room around a letter is empty.
    int left = drawn.width, right = 0, top = drawn.height, bottom = 0;
    for (int y = 0; y < drawn.height; ++y)
        for (int x = 0; x < drawn.width; ++x)
            if (drawn.cover[y * drawn.width + x]) {
                left = std::min(left, x), right = std::max(right, x + 1);
                top = std::min(top, y), bottom = y + 1;
            }
    // An empty letter leaves left at the full width and right at 0. The limit allows for two clear
    // pixels here and two more of border in Add, which together just fill a page.
    if (left >= right || right - left > _side - 4 || bottom - top > _side - 4) return letter;

    // One clear pixel on every side, so that a letter between two pixels fades out.
    const int width = right - left + 2, height = bottom - top + 2;
    std::vector<std::uint8_t> rgba(static_cast<std::size_t>(width) * height * 4, 0);
    // The same cover goes into all four bytes: white, already multiplied by its alpha, which the
    // quad's colour can then tint.
    for (int y = top; y < bottom; ++y)
        for (int x = left; x < right; ++x)
            std::memset(&rgba[((y - top + 1) * width + x - left + 1) * 4], drawn.cover[y * drawn.width + x], 4);
    // Rows run downwards but corners are counted upwards from the pen. With a top of 12 and
    // covered rows 2 to 9, bottom is 10, so low.y is 1 and, ten pixels higher, high.y is 11.
    letter.low = {drawn.left + left - 1, drawn.top - bottom - 1};
    letter.high = letter.low + vec2(width, height);
    letter.image = Add(width, height, rgba.data());
    return letter;
}

// Expects four bytes per pixel without gaps, the top row first. The corners it returns leave the
// border out, and `from` belongs to the top left of the picture.
Canvas::Image Atlas::Add(int width, int height, const std::uint8_t* rgba) {
    int x = 0, y = 0;
    const Page& page = PageFor(width + 2, height + 2, x, y);
    // The outermost pixels are repeated: a stretched picture keeps its colour up to its edge.
    const int stride = width + 2;
    _buffer.resize(static_cast<std::size_t>(stride) * (height + 2) * 4);
    for (int row = 0; row < height + 2; ++row) {
        // Clamping gives the first row twice at the start and the last one twice at the end.
        const std::uint8_t* from = rgba + static_cast<std::size_t>(std::clamp(row - 1, 0, height - 1)) * width * 4;
        std::uint8_t* to = &_buffer[static_cast<std::size_t>(row) * stride * 4];
        std::memcpy(to, from, 4);
        std::memcpy(to + 4, from, static_cast<std::size_t>(width) * 4);
        std::memcpy(to + 4 + width * 4, from + (width - 1) * 4, 4);
    }
    glBindTexture(GL_TEXTURE_2D, page.texture);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width + 2, height + 2, GL_RGBA, GL_UNSIGNED_BYTE, _buffer.data());
    const float side = static_cast<float>(_side);
    return {page.texture, vec2(x + 1, y + 1) / side, vec2(x + 1 + width, y + 1 + height) / side};
}

// Finds room on a shelf of about that height, or puts up a new one.
Atlas::Page& Atlas::PageFor(int width, int height, int& x, int& y) {
    for (Page& page : _pages) {
        for (Page::Shelf& shelf : page.shelves) {
            if (height > shelf.height || height * 4 < shelf.height * 3 || shelf.end + width > _side) continue;
            x = std::exchange(shelf.end, shelf.end + width);
            y = shelf.y;
            return page;
        }
        if (page.top + height > _side) continue;
        page.shelves.push_back({page.top, height, width});
        x = 0;
        y = std::exchange(page.top, page.top + height);
        return page;
    }
    unsigned texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, _side, _side, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    // The usual filter for shrinking wants mipmaps, and without them the texture would count as
    // incomplete.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    _pages.push_back({texture, height, {{0, height, width}}});
    x = y = 0;
    return _pages.back();
}

void Atlas::BeginFrame() {
    // Done between frames, since it can delete textures that quads of a running frame would still
    // name.
    if (_pages.size() > mostPages) StartAnew();
    if (++_frame - _anewSince > formerFrames && !_formerPages.empty()) ForgetFormer();
    const std::string& ideographs = Font::Current().Ideographs();
    if (_ideographs == ideographs) return;
    _ideographs = ideographs;
    // The old letters' room on the pages stays taken until the atlas starts anew.
    _letters.clear();
}

void Atlas::Fit(vec2 screen) {
    const int side = std::max(screen.x, screen.y) > 2600 ? 4096 : 2048;
    if (side == _side) return;
    // Images keep their corners as fractions of their own page, so former ones stay right after
    // the side changes.
    StartAnew();
    _side = side;
}

void Atlas::StartAnew() {
    // Only one former set is kept; starting anew twice in a short time drops the older one at
    // once.
    ForgetFormer();
    _formerPages = std::exchange(_pages, {});
    _anewSince = _frame;
    _letters.clear();
    // Letters are simply drawn again, but pictures may take several frames, so their images move
    // to `former`. `plain` must go back to false, or Draw would ask for no new image and be left
    // with none once the former ones are gone.
    for (auto& [path, folder] : _folders)
        for (auto& [name, picture] : folder) picture.former = std::exchange(picture.drawn, {}), picture.plain = false;
}

// Pages and images go together, because an image left in `former` would name a deleted texture.
void Atlas::ForgetFormer() {
    for (const Page& page : _formerPages) glDeleteTextures(1, &page.texture);
    _formerPages.clear();
    for (auto& [path, folder] : _folders)
        for (auto& [name, picture] : folder) picture.former.clear();
}

}  // namespace ui
