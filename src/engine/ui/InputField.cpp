#include <cmath>

#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/base/Utf.h"
#include "engine/files/Localization.h"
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

void InputField::SetText(std::string text) {
    _letters.clear();
    _caret = _first = 0;
    Insert(text);
    Show();
}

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
    for (_caret = _first; _caret < _letters.size(); ++_caret)
        if (WidthOf(_first, _caret) + WidthOf(_caret, _caret + 1) / 2 > x) break;
    Show();
}

void InputField::Write(engine::Input& input) {
    using engine::Key;
    const auto erase = [&](std::size_t at) {
        if (at < _letters.size()) _letters.erase(at, 1);
    };
    if (!input.Typed().empty()) Insert(input.Typed());
    if (input.KeyTyped(Key::Backspace) && _caret > 0) erase(--_caret);
    if (input.KeyTyped(Key::Delete)) erase(_caret);
    if (input.KeyTyped(Key::Left) && _caret > 0) --_caret;
    if (input.KeyTyped(Key::Right) && _caret < _letters.size()) ++_caret;
    if (input.KeyTyped(Key::Home)) _caret = 0;
    if (input.KeyTyped(Key::End)) _caret = _letters.size();
    const bool done = input.KeyDown(Key::Return);
    input.TakeKeys();
    Show();
    if (done) Report(*this, submitted, _submit, _text, *this);
}

void InputField::Insert(std::string_view text) {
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
    label->SetText(empty && !_hint.empty() ? engine::Localized(_hint) : seen);
    label->tint.a = empty ? 0.5f : 1;
    ShowCaret(*label);
}

void InputField::ShowCaret(Label& label) {
    const bool focus = HasFocus();
    if (!_mark) {
        if (!focus) return;
        auto& mark = label.Host().AddChild("Caret").Add<Sprite>();
        mark.SetName("white");
        mark.SetSize({2, _letterSize * 1.1f});
        mark.SetDepth(label.Depth());
        _mark = &mark;
    }
    const Rect rect = label.LocalRect();
    _mark->Host().SetLocalPosition({rect.x + WidthOf(_first, _caret) + 1, rect.y + rect.height / 2, 0});
    const bool lit = std::fmod(engine::Clock::Current().RealNow(), 1) < 0.6;
    _mark->SetColor(label.GetColor().WithAlpha(focus && lit ? 1 : 0));
}

}  // namespace ui
