/*
 * Turns picture files into pixels and pixels into OpenGL textures. PNG and JPEG files are decoded
 * as soon as they are parsed, while an SVG file is kept as text, with one clear pixel in its
 * place, until Id() is first called. That call hands the text to a Drawing, and this and later
 * calls collect what it has ready. SetData marks the pixels as changed, and the next Id() uploads
 * them.
 */
#include "engine/draw/Texture.h"

#include <SDL_image.h>

#include <cmath>
#include <filesystem>
#include <stdexcept>

#include "engine/base/Log.h"
#include "engine/draw/Drawing.h"
#include "engine/draw/Graphics.h"

namespace engine {

namespace {

struct FreeSurface {
    void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

// The content decides the kind, not a file name. Neither loader closes the stream, so it is closed
// here whatever came of it. Null means failure, with the reason left in SDL's error.
Surface Decode(std::string_view bytes, int width, int height) {
    SDL_RWops* file = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
    if (!file) return nullptr;
    const bool drawing = IMG_isSVG(file), picture = drawing || IMG_isPNG(file) || IMG_isJPG(file);
    Surface decoded;
    if (drawing && width > 0)
        decoded.reset(IMG_LoadSizedSVG_RW(file, width, height));
    else if (picture)
        decoded.reset(IMG_Load_RW(file, 0));
    else
        SDL_SetError("neither SVG nor PNG nor JPEG");
    SDL_RWclose(file);
    return decoded;
}

}  // namespace

Pixels ReadPicture(std::string_view bytes, int width, int height) {
    Surface surface = Decode(bytes, width, height);
    if (surface) surface.reset(SDL_ConvertSurfaceFormat(surface.get(), SDL_PIXELFORMAT_RGBA32, 0));
    if (!surface) throw std::runtime_error(std::string("can't read the picture: ") + SDL_GetError());
    Pixels pixels{surface->w, surface->h, {}};
    const std::size_t row = static_cast<std::size_t>(surface->w) * 4;
    pixels.rgba.reserve(row * static_cast<std::size_t>(surface->h));
    for (int y = 0; y < surface->h; ++y) {
        // A surface may pad its rows, so pitch can exceed width * 4; copying row by row leaves the
        // padding out.
        const auto* from =
            static_cast<const std::uint8_t*>(surface->pixels) + static_cast<std::size_t>(y) * surface->pitch;
        pixels.rgba.insert(pixels.rgba.end(), from, from + row);
    }
    return pixels;
}

bool WritePng(const std::string& file, const Pixels& pixels) {
    std::error_code error;
    if (const auto folder = std::filesystem::path(file).parent_path(); !folder.empty())
        std::filesystem::create_directories(folder, error);
    // The surface only borrows the pixels, and saving just reads them, hence the cast. A folder
    // that couldn't be made shows up as a failed save.
    const Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(const_cast<std::uint8_t*>(pixels.rgba.data()),
                                                             pixels.width, pixels.height, 32, pixels.width * 4,
                                                             SDL_PIXELFORMAT_RGBA32));
    return surface && IMG_SavePNG(surface.get(), file.c_str()) == 0;
}

std::shared_ptr<Texture> Texture::Parse(std::string_view bytes, const std::string& path) {
    auto texture = std::make_shared<Texture>();
    if (!bytes.starts_with('<')) {
        texture->SetData(ReadPicture(bytes));
        return texture;
    }
    const vec2 size = glm::ceil(Drawing::ReadHead(bytes).size);
    Drawing::Check(bytes, path + ".svg");
    // SetData drops any SVG text and takes the size from the pixels, so the true size and the text
    // must be set after it.
    texture->SetData({1, 1, {0, 0, 0, 0}});
    texture->_width = static_cast<int>(size.x);
    texture->_height = static_cast<int>(size.y);
    texture->_svg = bytes;
    return texture;
}

std::shared_ptr<Texture> Texture::StandIn(const std::string& path) {
    auto texture = std::make_shared<Texture>(64, 64);
    auto& rgba = texture->_pixels.rgba;
    // i / 4 is the pixel's index. Pixel 0 gives 0 and turns magenta, pixel 16 gives 1 + 0 and
    // stays white, and pixel 1024, which starts row 16, gives 64 + 1 and stays white too.
    for (std::size_t i = 0; i < rgba.size(); i += 4)
        if ((i / 4 / 16 + i / 4 / 64 / 16) % 2 == 0) rgba[i + 1] = 0;  // squares of magenta and white
    texture->path = path;
    return texture;
}

Texture::Texture() = default;

Texture::Texture(int width, int height) {
    SetData({width, height, std::vector<std::uint8_t>(static_cast<std::size_t>(width) * height * 4, 255)});
}

Texture::~Texture() {
    // In another context the same number may name a different texture, so it is deleted only in
    // its own.
    if (_id && _context == gl::Context()) glDeleteTextures(1, &_id);
}

bool Texture::LoadImage(std::string_view bytes) {
    // ReadPicture raises before SetData runs, so the old picture survives unreadable bytes.
    return log::Guarded("texture " + path, [&] { SetData(ReadPicture(bytes)); });
}

void Texture::SetData(Pixels pixels) {
    _width = pixels.width;
    _height = pixels.height;
    _svg.clear();
    _drawing.reset();
    _pixels = std::move(pixels);
    _changed = true;
}

void Texture::DrawOn() const {
    // Taking the text out of _svg makes sure that it is given to a Drawing only once.
    if (!_svg.empty())
        _drawing = std::make_unique<Drawing>(std::exchange(_svg, ""), _width, _height, Drawing::Colors::Straight);
    if (!_drawing || _drawing->Finished()) return;
    log::Guarded("texture " + path, [&] {
        std::optional<Pixels> better = _drawing->Take();
        if (!better) return;
        _pixels = std::move(*better);
        _changed = true;
    });
}

unsigned Texture::Id() const {
    DrawOn();
    if (_id && _context == gl::Context() && !_changed) return _id;
    // Changed pixels go up under the old name; a new one is made only at the first upload or in a
    // new context.
    if (!_id || _context != gl::Context()) glGenTextures(1, &_id);
    _context = gl::Context();
    _changed = false;
    glBindTexture(GL_TEXTURE_2D, _id);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, _pixels.width, _pixels.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 _pixels.rgba.data());
    glGenerateMipmap(GL_TEXTURE_2D);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return _id;
}

}  // namespace engine
