#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/Widget.h"

namespace ui {

ENUM(Overflow, int, Shrink, Clamp, Grow, GrowDown)  // GrowDown keeps the width and takes the height that it needs
ENUM(Align, int, Left, Center, Right)

// Text. "[RRGGBB]" colours what follows, up to its "[-]"; they may be nested. Size and lines are worked out in the call
// that changes the text, so that Height tells at once how much room it takes.
class Label final : public Widget {
public:
    static void Describe(engine::ClassInfo& as);

    const std::string& Text() const { return _text; }
    void SetText(std::string_view text);
    void SetKey(std::string key);  // shows a localized text, and follows the language
    bool markup = true;            // off, before the text is set, for what other players wrote: it is shown as it is

    float FontSize() const { return _fontSize; }
    void SetFontSize(float size);
    void SetOverflow(Overflow overflow);
    void SetAlign(Align align);
    void SetOutline(Color color) { _outline = color; }  // for reading on any ground; clear: none
    void SetSize(vec2 size) override;
    int LineCount() const { return static_cast<int>(_lines.size()); }
    vec2 TextSize() const { return _textSize; }  // of the text itself, without the room around it
    Rect TextRect() const;                       // where that lies within LocalRect
    float ShownSize() const { return _shownSize; }  // of its letters: less than FontSize where it had to shrink
    bool IsCut() const { return !_lines.empty() && _lines.back().cut; }

    void OnEnable() override;
    void OnDisable() override;
    void Paint(Canvas& canvas) override;

private:
    friend class FloatingText;
    struct Glyph {
        char32_t code;
        Color color;
        bool colored;  // by the markup: then the label's own colour doesn't tint it
        float x = 0;   // from the start of its line, in units of the font size
    };
    struct Line {
        std::size_t first, count;
        float width;       // in units of the font size
        bool cut = false;  // it ends in "…", for what isn't shown
    };
    void Read();
    void LowerDots();
    void Layout();
    bool Break(float width);
    std::size_t WithCompany(std::size_t first, std::size_t gap) const;
    void Cut(std::size_t lines, float width);
    float HeightAt(float size) const;
    void Write(Canvas& canvas, bool halo) const;
    void ShowKey();
    void SetMarkup(bool on);
    void SetBold(bool bold);
    void SetSpacing(float spacing);

    std::string _text, _key;
    float _fontSize = 24, _shownSize = 24;
    float _spacing = 0;  // between lines
    Color _outline{0, 0, 0, 0};
    Overflow _overflow = Overflow::Shrink;
    Align _align = Align::Center;
    bool _bold = false;
    bool _readMarkup = true;  // as `markup` was when the text was read
    std::vector<Glyph> _glyphs;
    std::vector<Line> _lines;
    vec2 _textSize{0};
};

// Texts that rise from a point and fade: damage, "+12 gold". They stack while several are shown, and lie above whatever
// has no depth there.
class FloatingText final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);
    // Each starts with a jump. One of a greater size stands out, and lies above the others.
    void Add(std::string_view text, Color color, float staySeconds, float size = 1);
    void OnDisable() override;
    void OnFrame() override;

private:
    struct Entry {
        engine::Ref<Label> label;
        float stay, age = 0, height = 0;
    };
    float _rise = 60, _fontSize = 26;
    bool _bold = false;
    std::vector<Entry> _entries;
};

}  // namespace ui
