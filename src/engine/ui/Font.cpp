/*
 * Measures characters and turns them into coverage images. Widths come from one large ruler font
 * and are kept per character, so that a text breaks the same at each size. Images come from a pen
 * set to the size in question: ReadRows draws at four times the width, MendVowel and Embolden
 * alter that wide image, and Draw gathers its columns into pixels. DrawHalo builds on the result
 * of Draw. The images are members that the next call overwrites.
 */
#include "engine/ui/Font.h"

#include <fontconfig/fontconfig.h>

#include <algorithm>
#include <cmath>

#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/ui/Canvas.h"

namespace ui {

namespace {

// Measures divided by this are in units of the font size.
constexpr int rulerSize = 1000;
constexpr float boldStroke = 0.045f;  // how much wider, in units of the font size

struct FontFile {
    std::string path;
    int face = 0;
};

// The font of that name, or the nearest one for the languages that stand behind it.
FontFile FindFont(const std::string& name) {
    FontFile found;
    FcPattern* wanted = FcNameParse(reinterpret_cast<const FcChar8*>(name.c_str()));
    FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);
    FcResult result;
    if (FcPattern* match = FcFontMatch(nullptr, wanted, &result)) {
        FcChar8* path = nullptr;
        // The path belongs to the match, so it is copied before the match is destroyed. Without a
        // match it stays empty, and opening the font fails.
        if (FcPatternGetString(match, FC_FILE, 0, &path) == FcResultMatch) found.path = reinterpret_cast<char*>(path);
        // One file may hold several faces; this says which.
        FcPatternGetInteger(match, FC_INDEX, 0, &found.face);
        FcPatternDestroy(match);
    }
    FcPatternDestroy(wanted);
    return found;
}

TTF_Font* OpenPen(const FontFile& file) {
    // The 20 is only a start: ReadRows sets the size that it draws with.
    TTF_Font* pen = TTF_OpenFontIndex(file.path.c_str(), 20, file.face);
    if (pen) TTF_SetFontHinting(pen, TTF_HINTING_LIGHT);  // sharp lines on top and bottom, true widths
    return pen;
}

// The font has curly quotes as wide as an ideograph, which tears words apart.
bool IsTooWide(char32_t code) { return code >= 0x2018 && code <= 0x201d; }

}  // namespace

bool IsIdeograph(char32_t c) {
    return (c >= 0x2e80 && c < 0xa000) || (c >= 0xf900 && c < 0xfb00) || (c >= 0xff00 && c < 0xffa0) || c >= 0x20000;
}

float GlyphAdvance(char32_t code, bool bold) { return Font::Current().Advance(code, bold); }

Font& Font::Current() { return engine::Runtime::Current().Single<Font>(); }

Font::Font() {
    TTF_Init();
    static const FontFile file = FindFont("WenQuanYi Micro Hei:lang=ko:lang=ja:lang=zh-cn:lang=zh-tw:lang=es");
    _ruler = TTF_OpenFontIndex(file.path.c_str(), rulerSize, file.face);
    _pen.font = OpenPen(file);
    if (!_ruler || !_pen.font) {
        engine::log::Error("no font to write with (install fonts-wqy-microhei): " + std::string(TTF_GetError()));
        return;
    }
    // Hinting would bend the widths to the pixels of this one size, and they have to fit the
    // others too.
    TTF_SetFontHinting(_ruler, TTF_HINTING_NONE);
}

Font::~Font() {
    // The fonts must be closed while the library still runs.
    for (TTF_Font* font : {_ruler, _pen.font, _ideographPen.font})
        if (font) TTF_CloseFont(font);
    TTF_Quit();
}

void Font::SetIdeographs(std::string family) {
    if (family == _ideographs) return;
    _ideographs = std::move(family);
    if (_ideographPen.font) TTF_CloseFont(_ideographPen.font);
    // The new pen's size is 0 again, so ReadRows will set it. The measures stay, since they come
    // from the ruler and not from this font.
    _ideographPen = {_ideographs.empty() ? nullptr : OpenPen(FindFont(_ideographs))};
}

Font::Pen& Font::PenFor(char32_t code) {
    TTF_Font* font = _ideographPen.font;
    return font && IsIdeograph(code) && TTF_GlyphIsProvided32(font, code) ? _ideographPen : _pen;
}

float Font::Advance(char32_t code, bool bold) {
    const float advance = MeasureOf(code).advance;
    // The stroke adds 0.027, so 0.5 becomes 0.527. Marks that don't move the pen still don't when
    // bold.
    return bold && advance > 0 ? advance + boldStroke * 0.6f : advance;
}

const Font::Measure& Font::MeasureOf(char32_t code) {
    // Measured once per character. The reference stays good when the map grows, as its elements
    // don't move.
    const auto [at, fresh] = _measures.try_emplace(code);
    Measure& measure = at->second;
    if (!fresh) return measure;
    // Without a ruler a character counts as half the font size wide.
    int left = 0, right = 0, advance = rulerSize / 2;
    if (_ruler) TTF_GlyphMetrics32(_ruler, code, &left, &right, nullptr, nullptr, &advance);
    if (IsTooWide(code)) {
        constexpr int gap = 50;
        // Leaves 50 units free on both sides of the ink: ink from 600 to 800 gives a shift of
        // -0.55 and an advance of 0.3.
        measure.shift = static_cast<float>(gap - left) / rulerSize;
        advance = right - left + 2 * gap;
    }
    measure.advance = static_cast<float>(advance) / rulerSize;
    return measure;
}

// The character at its height, but Phases times as wide.
void Font::ReadRows(char32_t code, float pixels) {
    // Emptied first, so that a character that can't be drawn leaves nothing instead of the one
    // before it.
    _wide.width = _wide.height = 0;
    Pen& pen = PenFor(code);
    if (!pen.font) return;
    // One point at 72 dots per inch is one pixel, so 20.5 pixels become 1476 dots per inch upright
    // and four times that across.
    const unsigned size = static_cast<unsigned>(pixels * 72 + 0.5f);  // at 1 point, dots per inch say it finest
    if (size != pen.size) TTF_SetFontSizeDPI(pen.font, 1, size * Phases, size);
    pen.size = size;
    int left = 0;
    TTF_GlyphMetrics32(pen.font, code, &left, nullptr, nullptr, nullptr, nullptr);
    SDL_Surface* drawn = TTF_RenderGlyph32_Blended(pen.font, code, {255, 255, 255, 255});
    if (!drawn) return;
    // The drawn surface begins at the pen, so space on the left is already in it; only an overhang
    // to the left must be added.
    _wide.left = std::min(left, 0);
    _wide.top = TTF_FontAscent(pen.font);
    _wide.width = drawn->w;
    _wide.height = drawn->h;
    _wide.cover.resize(static_cast<std::size_t>(drawn->w) * drawn->h);
    for (int y = 0; y < drawn->h; ++y) {
        // Rows are found by pitch, which may be more than the width. The cover is the alpha, in
        // the top byte.
        const auto* row = reinterpret_cast<const Uint32*>(static_cast<const char*>(drawn->pixels) + y * drawn->pitch);
        for (int x = 0; x < drawn->w; ++x) _wide.cover[y * drawn->w + x] = static_cast<std::uint8_t>(row[x] >> 24);
    }
    SDL_FreeSurface(drawn);
}

// The font draws 낸 as 냰: its vowel is taken from 댄, which is the same but for the first letter.
void Font::MendVowel(float pixels) {
    // A copy, because ReadRows overwrites the wide image. The columns left of the vowel then go
    // back over the new one: at 20 pixels, 41 of the 80 that make up the font's height.
    const Image wrong = _wide;
    ReadRows(U'댄', pixels);
    const int height = std::min(wrong.height, _wide.height), width = std::min(wrong.width, _wide.width);
    const int vowel = std::min(width, static_cast<int>(pixels * Phases * 0.523f));
    for (int y = 0; y < height; ++y)
        std::copy_n(&wrong.cover[y * wrong.width], vowel, &_wide.cover[y * _wide.width]);
}

const Font::Image& Font::Draw(char32_t code, bool bold, float pixels, int phase) {
    ReadRows(code, pixels);
    if (code == U'낸') MendVowel(pixels);
    // Comes after the mending, which swaps columns of thin letters. At 20 pixels the stroke is
    // 3.6, rounded to 4 columns, or one pixel.
    if (bold) Embolden(std::max(2, static_cast<int>(std::lround(pixels * Phases * boldStroke))));
    const int shift = phase + static_cast<int>(std::lround(MeasureOf(code).shift * pixels * Phases));
    const int first = _wide.left + shift;  // in columns from the pixel that the pen stands on
    // Rounds down, as plain division would turn -3 / 4 into 0. With first at -3 the image starts
    // at pixel -1, and one column is skipped in it.
    _image.left = static_cast<int>(std::floor(static_cast<float>(first) / Phases));
    _image.top = _wide.top;
    _image.width = (first + _wide.width - 1) / Phases - _image.left + 1;
    _image.height = _wide.height;
    _image.cover.assign(static_cast<std::size_t>(_image.width) * _image.height, 0);
    const int skipped = first - _image.left * Phases;
    for (int y = 0; y < _wide.height; ++y) {
        const std::uint8_t* from = &_wide.cover[y * _wide.width];
        std::uint8_t* to = &_image.cover[y * _image.width];
        // Divided before adding: four full columns make 4 * 63 = 252, which still fits a byte.
        for (int x = 0; x < _wide.width; ++x) to[(x + skipped) / Phases] += from[x] / Phases;
    }
    return _image;
}

// Draws each row several times, side by side.
void Font::Embolden(int stroke) {
    // Takes the brightest of the shifted copies, not their sum, so soft edges stay soft. The
    // letter grows to the right only; its left edge stays.
    const Image thin = _wide;
    _wide.width += stroke;
    _wide.cover.assign(static_cast<std::size_t>(_wide.width) * _wide.height, 0);
    for (int y = 0; y < thin.height; ++y)
        for (int shift = 0; shift <= stroke; ++shift) {
            const std::uint8_t* from = &thin.cover[y * thin.width];
            std::uint8_t* to = &_wide.cover[y * _wide.width + shift];
            for (int x = 0; x < thin.width; ++x) to[x] = std::max(to[x], from[x]);
        }
}

const Font::Image& Font::DrawHalo(char32_t code, bool bold, float pixels, int phase) {
    Draw(code, bold, pixels, phase);
    // Each pixel shines on its surroundings, along the rows and then along the columns: with these weights that makes
    // discs. What is brighter than the rim of the halo is full, and beyond it the light fades out.
    const float radius = std::max(1.f, pixels * 0.07f), end = radius + std::max(1.f, pixels * 0.05f);
    // The light of two distances multiplied is that of the diagonal between them, so a pass along
    // the rows and one along the columns give a round spread.
    const auto light = [&](float distance) { return std::exp(-distance * distance / (radius * radius)); };
    const int reach = static_cast<int>(std::ceil(end));
    std::vector<int> weights(reach + 1);
    // In parts of 256, so the middle weight leaves the cover as it is: 255 * 256 >> 8 is 255.
    for (int i = 0; i <= reach; ++i) weights[i] = static_cast<int>(light(static_cast<float>(i)) * 256);
    std::uint8_t shine[256];
    for (int i = 0; i < 256; ++i) {
        // Maps the light at the end to 0 and at the radius to 1. At 20 pixels, values up to 13
        // vanish and those from 94 on are full.
        const float inside = (static_cast<float>(i) / 255 - light(end)) / (light(radius) - light(end));
        shine[i] = static_cast<std::uint8_t>(255 * glm::clamp(inside, 0.f, 1.f));
    }

    const int width = _image.width + 2 * reach, height = _image.height + 2 * reach;
    std::vector<std::uint8_t> rows(static_cast<std::size_t>(width) * _image.height, 0);
    // Keeps the brightest light at each pixel. The step is 1 along a row and the width along a
    // column; callers start `reach` pixels inside, so negative offsets stay in the buffer.
    const auto spread = [&](std::uint8_t cover, std::uint8_t* to, int step) {
        for (int i = -reach; cover && i <= reach; ++i)
            to[i * step] =
                std::max(to[i * step], static_cast<std::uint8_t>(std::min(cover * weights[std::abs(i)] >> 8, 255)));
    };
    for (int y = 0; y < _image.height; ++y)
        for (int x = 0; x < _image.width; ++x)
            spread(_image.cover[y * _image.width + x], &rows[y * width + x + reach], 1);
    // The margin moves the corner left and up; top counts upwards from the line of the text.
    _halo.left = _image.left - reach;
    _halo.top = _image.top + reach;
    _halo.width = width;
    _halo.height = height;
    _halo.cover.assign(static_cast<std::size_t>(width) * height, 0);
    for (int y = 0; y < _image.height; ++y)
        for (int x = 0; x < width; ++x) spread(rows[y * width + x], &_halo.cover[(y + reach) * width + x], width);
    // Comes last, since the table expects the light of both passes.
    for (std::uint8_t& cover : _halo.cover) cover = shine[cover];
    return _halo;
}

}  // namespace ui
