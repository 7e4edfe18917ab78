#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/files/Asset.h"

namespace engine {

class Drawing;

// A picture in memory: four bytes a pixel, red first, the upper left corner first.
struct Pixels {
    int width = 0, height = 0;
    std::vector<std::uint8_t> rgba;
};

// An SVG, PNG or JPEG file as pixels; SVG is drawn as large as fits, when a size is given. Raises
// std::runtime_error.
Pixels ReadPicture(std::string_view bytes, int width = 0, int height = 0);
bool WritePng(const std::string& file, const Pixels& pixels);

// A picture that can be shown: a file of its own, or one filled by the game. An SVG file is drawn when it is
// first shown.
class Texture final : public Asset {
public:
    static std::shared_ptr<Texture> Parse(std::string_view bytes, const std::string& path);
    static std::shared_ptr<Texture> StandIn(const std::string& path);

    Texture();
    Texture(int width, int height);  // white
    ~Texture() override;

    int Width() const { return _width; }
    int Height() const { return _height; }
    // New contents, which may change the size. `bytes` is a PNG or JPEG file, from the network for instance. False, and
    // nothing changed, when it can't be read.
    bool LoadImage(std::string_view bytes);
    void SetData(Pixels pixels);

    unsigned Id() const;  // for the painters: the texture on the graphics card, made at the first call

private:
    void DrawOn() const;

    int _width = 0, _height = 0;
    mutable std::string _svg;  // until it is being drawn
    mutable std::unique_ptr<Drawing> _drawing;
    mutable Pixels _pixels;
    mutable unsigned _id = 0, _context = 0;  // of no use in another graphics context than its own
    mutable bool _changed = true;
};

}  // namespace engine
