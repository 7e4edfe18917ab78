#pragma once

#include <SDL_ttf.h>

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/base/Math.h"

namespace ui {

// Kana and full-width marks count as well. All are as wide as the font is high.
bool IsIdeograph(char32_t code);

// The one font of the game, which has the letters of all its languages. It measures without a display too.
class Font {
public:
    static Font& Current();
    Font();
    ~Font();

    // Japan writes many ideographs in other shapes than China: they come from the font of that name, as far as it has
    // them; empty, from this one. Texts keep their lines.
    void SetIdeographs(std::string family);
    const std::string& Ideographs() const { return _ideographs; }

    // How far the pen moves, in units of the font size.
    float Advance(char32_t code, bool bold);

    // What a character looks like at one size: how much of each pixel it covers, the upper row first. The upper left
    // pixel lies at `left`, `top` from the pen, which stands on the line of the text.
    struct Image {
        int left = 0, top = 0, width = 0, height = 0;
        std::vector<std::uint8_t> cover;
    };
    // The pen may stand between two pixels: `phase` of 4 parts to the right of one.
    static constexpr int Phases = 4;
    const Image& Draw(char32_t code, bool bold, float pixels, int phase);  // holds until the next call
    // The same, grown on all sides with a soft edge: what lies under a text that must be read on any ground.
    const Image& DrawHalo(char32_t code, bool bold, float pixels, int phase);

private:
    struct Measure {
        float advance = 0, shift = 0;
    };
    struct Pen {
        TTF_Font* font = nullptr;
        unsigned size = 0;
    };
    const Measure& MeasureOf(char32_t code);
    Pen& PenFor(char32_t code);
    void ReadRows(char32_t code, float pixels);
    void MendVowel(float pixels);
    void Embolden(int stroke);

    TTF_Font* _ruler = nullptr;  // very large, for measures
    Pen _pen, _ideographPen;
    std::string _ideographs;
    std::unordered_map<char32_t, Measure> _measures;
    Image _wide, _image, _halo;  // _wide: each pixel cut into Phases columns
};

}  // namespace ui
