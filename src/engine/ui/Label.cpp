#include "engine/ui/Label.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "engine/base/Utf.h"
#include "engine/files/Localization.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Font.h"

namespace ui {

using engine::ClassInfo;

REGISTER_COMPONENT(Label);

namespace {

constexpr float middle = 0.355f;  // of letters and ideographs above their line, in units of the font size
constexpr float smallest = 0.5f;  // how far a text shrinks to fit, at most
constexpr float endless = 1e9f;
constexpr int dotCount = 3;  // at the end of a text that was cut

bool MayNotBegin(char32_t c) {  // a line
    return std::u32string_view(
               U"、。，．・：；？！）」』】〉》〕］｝ーぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ々〜…‥,.:;?!)]}%”’")
               .find(c) != std::u32string_view::npos;
}
bool MayNotEnd(char32_t c) {
    return std::u32string_view(U"（「『【〈《〔［｛([{“‘").find(c) != std::u32string_view::npos;
}

// Ideographs stand without gaps: a line may end after each of them. Korean has gaps, and breaks there.
bool MayBreakBetween(char32_t left, char32_t right) {
    if (right == ' ') return false;  // gaps stay on their line
    if (left == ' ' || left == 0x200b) return true;
    if (MayNotBegin(right) || MayNotEnd(left)) return false;
    return left == '-' || IsIdeograph(left) || IsIdeograph(right);
}

// A colour that is too dark for thin letters has a stand-in in the palette, named "text_" and its six digits.
Color Legible(Color color) {
    const auto byte = [](float part) { return static_cast<unsigned char>(std::lround(part * 255)); };
    char name[sizeof "text_rrggbb"];
    std::snprintf(name, sizeof name, "text_%02x%02x%02x", byte(color.r), byte(color.g), byte(color.b));
    Color standIn;
    return engine::ReadColor(name, standIn) ? standIn.WithAlpha(color.a) : color;
}

// Takes "[RRGGBB]" or "[-]" off the text. False when it is no mark but a bracket.
bool TakeMark(std::string_view& text, std::vector<Color>& colors) {
    const auto end = text.find(']');
    if (end == text.npos) return false;
    Color color;
    if (text.starts_with("[-]")) {
        if (!colors.empty()) colors.pop_back();
    } else if (engine::ReadColor(text.substr(1, end - 1), color)) {
        colors.push_back(Legible(color));
    } else {
        return false;
    }
    text.remove_prefix(end + 1);
    return true;
}

}  // namespace

void Label::Describe(ClassInfo& as) {
    Widget::Describe(as);
    as.Field("text", &Label::SetText).Field("key", &Label::SetKey).Field("markup", &Label::SetMarkup);
    as.Field("fontSize", &Label::SetFontSize).Field("bold", &Label::SetBold).Field("outline", &Label::_outline);
    as.Field("overflow", &Label::SetOverflow).Field("align", &Label::SetAlign).Field("spacing", &Label::SetSpacing);
    as.Element("label");
}

void Label::SetText(std::string_view text) {
    if (text == _text && markup == _readMarkup) return;
    _text = text;
    Read();
    Layout();
}

void Label::SetMarkup(bool on) {
    markup = on;
    SetText(std::string(_text));
}

void Label::SetKey(std::string key) {
    _key = std::move(key);
    if (!_key.empty() && Running()) {
        engine::Localization::Current().languageChanged.Add(engine::Bind(this, &Label::ShowKey));
    }
    ShowKey();
}

void Label::ShowKey() {
    if (!_key.empty()) SetText(engine::Localized(_key));
}

void Label::OnEnable() {
    Widget::OnEnable();
    SetKey(std::move(_key));
}

void Label::OnDisable() {
    if (_key.empty()) return;
    engine::Localization::Current().languageChanged.Remove(engine::Bind(this, &Label::ShowKey));
}

void Label::SetFontSize(float size) {
    _fontSize = size;
    Layout();
}

void Label::SetBold(bool bold) {
    _bold = bold;
    Layout();
}

void Label::SetSpacing(float spacing) {
    _spacing = spacing;
    Layout();
}

void Label::SetOverflow(Overflow overflow) {
    _overflow = overflow;
    Layout();
}

void Label::SetAlign(Align align) { _align = align; }

void Label::SetSize(vec2 size) {
    if (size == _size) return;
    Widget::SetSize(size);
    Layout();
}

// The text as characters with their colours.
void Label::Read() {
    _readMarkup = markup;
    _glyphs.clear();
    std::vector<Color> colors;
    for (std::string_view rest = _text; !rest.empty();) {
        if (markup && rest.front() == '[' && TakeMark(rest, colors)) continue;
        if (markup && rest.starts_with("\\n")) {
            rest.remove_prefix(2);
            _glyphs.push_back({U'\n', {}, false});
            continue;
        }
        const char32_t code = engine::TakeCharacter(rest);
        if (code < ' ' && code != '\n') continue;
        _glyphs.push_back({code, colors.empty() ? Color() : colors.back(), !colors.empty()});
    }
    LowerDots();
}

// The font has "…" at half height, as it stands among ideographs. Beside other letters it becomes three dots: beside
// the one before it or, at the start of a line, the one that follows.
void Label::LowerDots() {
    const auto endsLine = [this](std::size_t i) { return i >= _glyphs.size() || _glyphs[i].code == '\n'; };
    for (std::size_t i = 0; i < _glyphs.size(); ++i) {
        if (_glyphs[i].code != U'…') continue;
        std::size_t beside = i - 1;
        if (endsLine(beside))
            for (beside = i + 1; !endsLine(beside) && _glyphs[beside].code == U'…';) ++beside;
        if (endsLine(beside) || _glyphs[beside].code == U'…' || IsIdeograph(_glyphs[beside].code)) continue;
        _glyphs[i].code = U'.';
        _glyphs.insert(_glyphs.begin() + static_cast<std::ptrdiff_t>(i), dotCount - 1, Glyph(_glyphs[i]));
        i += dotCount - 1;
    }
}

float Label::HeightAt(float size) const {
    const auto lines = static_cast<float>(_lines.size());
    return _lines.empty() ? 0 : lines * LineHeight * size + (lines - 1) * _spacing;
}

void Label::Layout() {
    _shownSize = _fontSize;
    const bool grows = _overflow == Overflow::Grow;
    const auto widthAt = [&](float size) { return grows || _size.x <= 0 ? endless : _size.x / size + 1e-4f; };
    bool whole = Break(widthAt(_fontSize));
    // The room above the first line and below the last one may be lost.
    const auto fits = [&] {
        const float spare = (LineHeight - 1) * _shownSize;
        return whole && (HeightAt(_shownSize) - spare <= _size.y + 0.01f || _size.y <= 0);
    };

    if (_overflow == Overflow::Shrink && !fits()) {
        // The largest size that fits, found by halving.
        float low = _fontSize * smallest, high = _fontSize;
        for (int i = 0; i < 7; ++i) {
            _shownSize = (low + high) / 2;
            whole = Break(widthAt(_shownSize));
            (fits() ? low : high) = _shownSize;
        }
        _shownSize = low;
        Break(widthAt(low));
    } else if (_overflow == Overflow::Clamp && !fits()) {
        const float spare = (LineHeight - 1) * _fontSize, line = LineHeight * _fontSize + _spacing;
        const auto room = static_cast<std::size_t>(std::max(1.f, (_size.y + spare + _spacing) / line + 0.01f));
        while (room < _lines.size() && _lines.back().count == 0) _lines.pop_back();  // nothing is lost with them
        if (room < _lines.size()) Cut(room, widthAt(_fontSize));
    }

    float widest = 0;
    for (const Line& line : _lines) widest = std::max(widest, line.width);
    _textSize = {widest * _shownSize, HeightAt(_shownSize)};
    if (grows)
        Widget::SetSize(_textSize);
    else if (_overflow == Overflow::GrowDown)
        Widget::SetSize({_size.x, _textSize.y});
}

// Cuts the text into lines of at most this width, in units of the font size. False when a word had to be broken.
bool Label::Break(float width) {
    _lines.clear();
    if (_glyphs.empty()) return true;
    Font& font = Font::Current();
    bool whole = true;
    std::size_t first = 0, gap = 0;  // gap: where the next line could begin
    float x = 0;
    const auto end = [&](std::size_t last, std::size_t next) {
        while (last > first && _glyphs[last - 1].code == ' ') --last;
        const float length = last > first ? _glyphs[last - 1].x + font.Advance(_glyphs[last - 1].code, _bold) : 0;
        _lines.push_back({first, last - first, length});
        first = gap = next;
        x = 0;
    };
    for (std::size_t i = 0; i < _glyphs.size(); ++i) {
        Glyph& glyph = _glyphs[i];
        if (glyph.code == '\n') {
            end(i, i + 1);
            continue;
        }
        if (i > first && MayBreakBetween(_glyphs[i - 1].code, glyph.code)) gap = i;
        const float advance = font.Advance(glyph.code, _bold);
        if (x + advance > width && i > first && glyph.code != ' ') {
            if (gap == first) {
                gap = i;
                whole = false;
            }
            gap = WithCompany(first, gap);
            end(gap, gap);
            i = first - 1;  // what was taken beyond the gap begins the next line
            continue;
        }
        glyph.x = x;
        x += advance;
    }
    end(_glyphs.size(), _glyphs.size());
    return whole;
}

// A last line of up to three kana or ideographs looks lost: some more letters go there with them.
std::size_t Label::WithCompany(std::size_t first, std::size_t gap) const {
    constexpr std::size_t few = 4;
    std::size_t end = gap;
    while (end < _glyphs.size() && _glyphs[end].code != '\n' && end - gap < few) ++end;
    if (end - gap == few || end < first + 2 * few || !IsIdeograph(_glyphs[gap].code)) return gap;
    for (std::size_t at = end - few; at >= first + few; --at)
        if (MayBreakBetween(_glyphs[at - 1].code, _glyphs[at].code)) return at;
    return gap;
}

// Keeps so many lines; the last one ends in "…" where it was cut.
void Label::Cut(std::size_t lines, float width) {
    _lines.resize(lines);
    Line& last = _lines.back();
    Font& font = Font::Current();
    const float dots = dotCount * font.Advance(U'.', _bold);
    std::size_t end = last.first;
    float x = 0;
    for (; end < _glyphs.size() && _glyphs[end].code != '\n'; ++end) {
        const float advance = font.Advance(_glyphs[end].code, _bold);
        if (x + advance + dots > width) break;
        _glyphs[end].x = x;
        x += advance;
    }
    last = {last.first, end - last.first, x + dots, true};
}

void Label::Paint(Canvas& canvas) {
    if (_outline.a > 0) Write(canvas, true);
    Write(canvas, false);
}

// A text grows away from the pivot: down from its upper edge, or both ways from its middle.
Rect Label::TextRect() const {
    const Rect room = LocalRect();
    const int row = static_cast<int>(GetPivot()) / 3;
    const float left = (room.width - _textSize.x) * 0.5f * static_cast<float>(_align);
    const float below = (room.height - _textSize.y) * 0.5f * static_cast<float>(2 - row);
    return {room.x + left, room.y + below, _textSize.x, _textSize.y};
}

void Label::Write(Canvas& canvas, bool halo) const {
    const Rect room = LocalRect(), text = TextRect();
    float y = text.y + text.height - (LineHeight / 2 + middle) * _shownSize;
    const Canvas::Letters style{_shownSize, _bold, halo};
    const Color own = halo ? _outline : Legible(_color);
    for (const Line& line : _lines) {
        const float left = room.x + (room.width - line.width * _shownSize) * 0.5f * static_cast<float>(_align);
        const auto write = [&](char32_t code, float x, const Color& color, bool colored) {
            // The alpha of the label fades all of its text.
            const Color& ink = colored && !halo ? color : own;
            const float alpha = halo || colored ? ink.a * _color.a : ink.a;
            canvas.Letter(code, style, {left + x * _shownSize, y}, ink.WithAlpha(alpha));
        };
        for (std::size_t i = line.first; i < line.first + line.count; ++i) {
            const Glyph& glyph = _glyphs[i];
            if (glyph.code != ' ') write(glyph.code, glyph.x, glyph.color, glyph.colored);
        }
        for (int dot = line.cut ? dotCount : 0; dot > 0; --dot)
            write(U'.', line.width - static_cast<float>(dot) * Font::Current().Advance(U'.', _bold), {}, false);
        y -= LineHeight * _shownSize + _spacing;
    }
}

}  // namespace ui
