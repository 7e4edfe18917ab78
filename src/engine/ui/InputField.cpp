/*
 * Keeps one line of text as single characters with a caret among them, and rebuilds what its label
 * shows after each edit. Input comes in through Write, text from code through SetText; both pass
 * Insert, which filters it and keeps to the length limit. Letters still being composed stand
 * directly before the caret and make way at the next Write. Show then makes the UTF-8 text, picks
 * the part that fits the label and places the marks, measuring with WidthOf.
 */
#include <cmath>

#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/base/Utf.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "engine/ui/Report.h"
#include "engine/ui/Sprite.h"

namespace ui {

REGISTER_COMPONENT(InputField);

void InputField::Describe(engine::ClassInfo& as) {
    as.Field("text", &InputField::SetText).Field("hint", &InputField::_hint).Field("length", &InputField::_most);
    as.Field("secret", &InputField::_secret).Field("submit", &InputField::_submit);
    as.Element("input", {"Sprite", "BoxCollider"});
}

void InputField::OnCreate() {
    constexpr float margin = 20;
    auto* label = Find<Label>("Label");
    if (const auto* frame = Host().Get<Widget>(); frame && label) label->SetWidth(frame->Width() - 2 * margin);
    Show();
}

void InputField::SetText(std::string text) {
    _letters.clear();
    _caret = _first = _composed = 0;
    Insert(text);
    Show();
}

// Gives the focus up only while this field holds it, so that leaving one field doesn't take the
// focus from another.
void InputField::SetFocus(bool focus) {
    Pointer& pointer = Pointer::Current();
    if (focus)
        pointer.SetFocus(this);
    else if (pointer._focus == this)
        pointer.SetFocus(nullptr);
}

void InputField::OnClick() {
    SetFocus(true);
    const auto* label = Find<Label>("Label");
    if (!label) return;
    // The caret goes to the gap between letters that is nearest to the finger.
    const float x = Pointer::Current().PlaceOn(label->Host()).x - label->LocalRect().x;
    // With letters 10 wide and the finger at 14, gap 0 fails (5 > 14) and gap 1 holds (15 > 14).
    // Beyond the last letter the caret goes to the end.
    for (_caret = _first; _caret < _letters.size(); ++_caret)
        if (WidthOf(_first, _caret) + WidthOf(_caret, _caret + 1) / 2 > x) break;
    Show();
}

void InputField::Write(engine::Input& input) {
    using engine::Key;
    const auto erase = [&](std::size_t at) {
        if (at < _letters.size()) _letters.erase(at, 1);
    };
    // What was being composed makes way for what has become of it.
    _caret -= _composed;
    _letters.erase(_caret, _composed);
    Insert(input.Typed());
    const std::size_t start = _caret;
    Insert(input.Composed());
    _composed = _caret - start;
    if (_composed == 0) {
        if (input.KeyTyped(Key::Backspace) && _caret > 0) erase(--_caret);
        if (input.KeyTyped(Key::Delete)) erase(_caret);
        if (input.KeyTyped(Key::Left) && _caret > 0) --_caret;
        if (input.KeyTyped(Key::Right) && _caret < _letters.size()) ++_caret;
        if (input.KeyTyped(Key::Home)) _caret = 0;
        if (input.KeyTyped(Key::End)) _caret = _letters.size();
    }
    const bool isDone = input.KeyDown(Key::Return), isLeft = input.KeyDown(Key::Escape);
    input.TakeKeys();
    Show();
    if (isDone || isLeft) SetFocus(false);
    if (isDone) Report(*this, submitted, _submit, _text, *this);
}

// The composed letters are in _letters already, so clearing the count keeps them: the next Write
// erases none. Without TakeComposed it could insert them a second time.
void InputField::KeepComposed() {
    _composed = 0;
    engine::Input::Current().TakeComposed();
    Show();
}

void InputField::Insert(std::string_view text) {
    // The limit counts UTF-16 units: with _most at 5, "abc" leaves room for one character from
    // 0x10000 up, "abcd" doesn't.
    const auto units = [](char32_t letter) { return letter < 0x10000 ? 1 : 2; };
    int length = 0;
    for (const char32_t letter : _letters) length += units(letter);
    while (!text.empty()) {
        const char32_t letter = engine::TakeCharacter(text);
        if (letter < ' ' || letter == 0x7f) continue;  // a single line, whatever was pasted
        length += units(letter);
        if (_most > 0 && length > _most) break;
        _letters.insert(_caret++, 1, letter);
    }
}

float InputField::WidthOf(std::size_t from, std::size_t to) const {
    float width = 0;
    for (; from < to && from < _letters.size(); ++from) width += GlyphAdvance(_secret ? U'•' : _letters[from], false);
    return width * _letterSize;
}

void InputField::Show() {
    _text.clear();
    for (const char32_t letter : _letters) engine::AppendCharacter(_text, letter);
    auto* label = Find<Label>("Label");
    if (!label) return;

    // A text that is too long moves along, so that the caret stays in sight.
    const float room = label->Width();
    _letterSize = label->FontSize();
    // A caret left of the view pulls it back; one beyond the right edge drops letters from the
    // front: ten letters 12 wide in a room of 100 give 120, 108, 96, so _first becomes 2. After a
    // deletion, letters return at the front while all the rest fits.
    _first = std::min(_first, _caret);
    for (float left = WidthOf(_first, _caret); left > room; ++_first) left -= WidthOf(_first, _first + 1);
    while (_first > 0 && WidthOf(_first - 1, _letters.size()) <= room) --_first;
    std::string seen;
    float width = 0;
    for (std::size_t i = _first; i < _letters.size() && (width += WidthOf(i, i + 1)) <= room; ++i)
        engine::AppendCharacter(seen, _secret ? U'•' : _letters[i]);

    const bool empty = _letters.empty();
    label->markup = false;
    label->SetAlign(Align::Left);
    label->SetKey(empty ? _hint : "");
    // For an empty field SetKey has put the hint in the label already, and setting the text here
    // would wipe it.
    if (!empty || _hint.empty()) label->SetText(seen);
    label->tint.a = empty ? 0.5f : 1;
    ShowMarks(*label);
}

// The caret, and a line below what is being composed.
void InputField::ShowMarks(Label& label) {
    const bool focus = HasFocus();
    // No sprites are made until the field first has the focus; after that this goes on without
    // focus too, to hide them.
    if (!_mark && !focus) return;
    const auto draw = [&](engine::Ref<Widget>& mark, const char* name, vec2 at, vec2 size, bool shown) {
        if (!mark) {
            auto& sprite = label.Host().AddChild(name).Add<Sprite>();
            sprite.SetName("white");
            sprite.SetDepth(label.Depth());
            mark = &sprite;
        }
        const Rect rect = label.LocalRect();
        mark->Host().SetLocalPosition({rect.x + at.x, rect.y + rect.height / 2 + at.y, 0});
        mark->SetSize(size);
        mark->SetColor(label.GetColor().WithAlpha(shown ? 1 : 0));
    };
    const bool lit = std::fmod(engine::Clock::Current().RealNow(), 1) < 0.6;
    // The line covers only composed letters in view: letters 12 wide, _first 2, the caret at 5 and
    // 4 composed give end 36 and length 36, centred at 18.
    const float end = WidthOf(_first, _caret), length = WidthOf(std::max(_first, _caret - _composed), _caret);
    draw(_mark, "Caret", {end + 1, 0}, {2, _letterSize * 1.1f}, focus && lit);
    draw(_line, "Line", {end - length / 2, -0.6f * _letterSize}, {length, 2}, length > 0);
}

}  // namespace ui
