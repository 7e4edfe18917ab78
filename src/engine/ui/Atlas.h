#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/draw/Drawing.h"
#include "engine/ui/Canvas.h"

namespace ui {

// Packs the pictures and letters of the UI onto a few large textures, each drawn from its file in the size in which it
// is shown. Colours are multiplied by their alpha.
class Atlas {
public:
    static Atlas& Current();

    // A picture and what its file says of it. Holds as long as the atlas.
    struct Picture {
        SpriteInfo info;  // a stand-in's when the picture isn't known
        std::string file;
        struct Drawn {
            float scale;
            Canvas::Image image;
            std::optional<engine::Drawing> drawing;  // until the image is sharp
            float fineness = 0;                      // pixels per unit that the image has
            int lastFrame = 0;                       // that wanted it
        };
        std::vector<Drawn> drawn;
        std::vector<Drawn> former;  // before the atlas started anew
        bool plain = false;         // one colour all over
    };
    Picture& Find(std::string_view atlas, std::string_view name);
    // On the graphics card, drawn with so many pixels per unit. Until that is sharp, what there is that comes closest.
    Canvas::Image Draw(Picture& picture, float scale);

    struct Letter {
        Canvas::Image image;
        vec2 low{0}, high{0};  // corners in pixels from the pen; equal for what shows nothing
    };
    enum class Ink { Plain, Bold, Halo, BoldHalo };
    const Letter& Draw(char32_t code, Ink ink, float pixels, int phase);

    void Fit(vec2 screen);  // starts anew when such a screen takes pages of another size
    void BeginFrame();      // starts anew when too much has come together, and the letters with a new font for them

private:
    struct Page {
        unsigned texture;
        int top;  // the rows below are free
        struct Shelf {
            int y, height, end;
        };
        std::vector<Shelf> shelves;
    };
    struct Hash {
        using is_transparent = void;
        std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>{}(text); }
    };
    void ReadHead(Picture& picture, const std::string& path);
    Picture::Drawn& InSize(Picture& picture, float scale);
    void GiveUpOldSizes(Picture& picture);
    Canvas::Image Closest(Picture& picture, float scale);
    void DrawOn(Picture& picture, Picture::Drawn& drawn);
    Canvas::Image Add(int width, int height, const std::uint8_t* rgba);  // with a border of one pixel around it
    Page& PageFor(int width, int height, int& x, int& y);
    void StartAnew();  // what was drawn serves until it is drawn anew
    void ForgetFormer();

    using Folder = std::unordered_map<std::string, Picture, Hash, std::equal_to<>>;
    std::unordered_map<std::string, Folder, Hash, std::equal_to<>> _folders;
    std::unordered_map<std::uint64_t, Letter> _letters;
    std::string _ideographs;  // the font of those among them
    std::vector<Page> _pages, _formerPages;
    std::vector<std::uint8_t> _buffer;
    int _side = 0;  // of a page, in pixels
    int _frame = 0, _anewSince = 0;
};

}  // namespace ui
