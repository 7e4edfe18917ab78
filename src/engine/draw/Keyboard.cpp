#include "engine/draw/Keyboard.h"

#include <cctype>
#include <clocale>
#include <utility>

#include "engine/Input.h"
#include "engine/Replay.h"
#include "engine/Screen.h"
#include "engine/base/Utf.h"
#include "engine/ui/Controls.h"

// The headers of X11 make macros of everyday words: they come last, and this file is compiled by itself.
#include <SDL.h>
#include <SDL_syswm.h>
#include <X11/Xutil.h>
#undef None

namespace engine {

namespace {

constexpr std::pair<int, Key> keys[] = {
    {SDLK_RETURN, Key::Return},
    {SDLK_KP_ENTER, Key::Return},
    {SDLK_ESCAPE, Key::Escape},
    {SDLK_AC_BACK, Key::Escape},
    {SDLK_BACKSPACE, Key::Backspace},
    {SDLK_DELETE, Key::Delete},
    {SDLK_KP_PERIOD, Key::Delete},
    {SDLK_TAB, Key::Tab},
    {SDLK_SPACE, Key::Space},
    {SDLK_LEFT, Key::Left},
    {SDLK_KP_4, Key::Left},
    {SDLK_RIGHT, Key::Right},
    {SDLK_KP_6, Key::Right},
    {SDLK_UP, Key::Up},
    {SDLK_KP_8, Key::Up},
    {SDLK_DOWN, Key::Down},
    {SDLK_KP_2, Key::Down},
    {SDLK_PAGEUP, Key::PageUp},
    {SDLK_KP_9, Key::PageUp},
    {SDLK_PAGEDOWN, Key::PageDown},
    {SDLK_KP_3, Key::PageDown},
    {SDLK_HOME, Key::Home},
    {SDLK_KP_7, Key::Home},
    {SDLK_END, Key::End},
    {SDLK_KP_1, Key::End},
    {SDLK_LSHIFT, Key::Shift},
    {SDLK_RSHIFT, Key::Shift},
    {SDLK_LCTRL, Key::Control},
    {SDLK_RCTRL, Key::Control},
    {SDLK_a, Key::A},
    {SDLK_c, Key::C},
    {SDLK_d, Key::D},
    {SDLK_s, Key::S},
    {SDLK_v, Key::V},
    {SDLK_w, Key::W},
    {SDLK_x, Key::X},
};

Key KnownKey(int code) {
    for (const auto& [known, key] : keys)
        if (known == code) return key;
    return Key::None;
}

Key KnownKey(const SDL_Keysym& pressed) {
    const bool isDigit = pressed.sym >= SDLK_KP_1 && pressed.sym <= SDLK_KP_PERIOD && pressed.mod & KMOD_NUM;
    return isDigit ? Key::None : KnownKey(pressed.sym);
}

bool IsKorean(std::string_view text) {
    const char32_t letter = TakeCharacter(text);
    return (letter >= U'ㄱ' && letter <= U'ㆎ') || (letter >= U'가' && letter <= U'힣');
}

// In the place of SDL 2, newer systems have a layer over SDL 3, whose patch levels begin at 50. It tells of all keys
// that an input method passes on, and in their order.
bool IsSdl3() {
    SDL_version version;
    SDL_GetVersion(&version);
    return version.patch >= 50;
}

// An input method opens its list below the caret.
void PlaceCandidates() {
    const ui::InputField* field = ui::Pointer::Current().Focus();
    const Object* caret = field ? field->Find("Label/Caret") : nullptr;
    SDL_Window* window = SDL_GetKeyboardFocus();
    if (!caret || !window) return;
    const Screen& screen = Screen::Current();
    const vec2 size(screen.Width(), screen.Height()), at = ScreenPointOf(*caret) / size;
    int width = 0, height = 0;
    SDL_GetWindowSize(window, &width, &height);
    const SDL_Rect place{static_cast<int>(at.x * static_cast<float>(width)),
                         static_cast<int>((1 - at.y) * static_cast<float>(height)), 1, height / 36};
    SDL_SetTextInputRect(&place);
}

}  // namespace

// An input method has the keys only while a field is written in.
void Keyboard::BeginFrame() {
    const bool writes = ui::Pointer::Current().Focus();
    if (writes == SDL_IsTextInputActive()) return;
    _hasTaken |= !_composed.empty();
    _composed.clear();
    Input::Current().Compose("");
    _isKorean = true;
    // For good: else nobody would tell that the last key is let go.
    if (!IsSdl3()) SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
    if (!writes) return SDL_StopTextInput();
    std::setlocale(LC_CTYPE, "C.UTF-8");  // else Xlib never comes to the end of a composition like "viê"
    SDL_StartTextInput();
    if (!std::exchange(_hasTaken, false)) return;
    SDL_PumpEvents();
    SDL_FlushEvents(SDL_TEXTEDITING, SDL_TEXTINPUT);  // it hands over what is text already
}

// When several keys fall into one frame, X11 and SDL tell of all of them first, and then comes what an input method has
// made of them: each letter is answered with what is composed now. So what a key does by itself waits for the answers
// to those before it.
void Keyboard::Take(const SDL_Event& event) {
    const std::optional<Stroke> raw = std::exchange(_raw, {}), heard = std::exchange(_heard, {});
    const std::string cleared = std::exchange(_cleared, "");
    switch (event.type) {
        case SDL_WINDOWEVENT:
            if (event.window.event != SDL_WINDOWEVENT_FOCUS_LOST) return;
            EndComposition();
            for (const auto& [code, key] : keys) Do({.key = key, .isDown = false});  // another window hears of that
            return;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP:
            return EndComposition();
        case SDL_SYSWMEVENT: {
            const SDL_SysWMmsg* message = event.syswm.msg;
            if (!message || message->subsystem != SDL_SYSWM_X11) return;
            XKeyEvent key = message->msg.x11.event.xkey;
            if (key.type != KeyPress && key.type != KeyRelease) return;
            KeySym symbol = NoSymbol;
            XLookupString(&key, nullptr, 0, &symbol, nullptr);
            return TakeRaw(symbol, key.state, key.type == KeyPress);
        }
        case SDL_KEYDOWN: {
            const Key key = KnownKey(event.key.keysym);
            if (!cleared.empty() && event.key.keysym.mod & (KMOD_CTRL | KMOD_ALT))
                Input::Current().Type(cleared);  // SDL 3 drops what is handed over while they are held
            if (raw)
                _strokes.pop_back();  // it is this one
            else if (_hearsRaw)
                return;  // Xlib has it for an accent, or for a method of its own kind, which passes it on
            _heard =
                raw.value_or(Stroke{.isCommand = (event.key.keysym.mod & (KMOD_CTRL | KMOD_LALT | KMOD_GUI)) != 0});
            return Do({.key = key});
        }
        case SDL_KEYUP:
            return Do({.key = KnownKey(event.key.keysym), .isDown = false});
        case SDL_TEXTINPUT:
            if (heard && (IsIdle() || heard->text == event.text.text)) {  // the key types it by itself
                if (!heard->isCommand) Do({.text = event.text.text});
                return;
            }
            _isPassedOn = IsKorean(event.text.text);
            return Input::Current().Type(event.text.text);
        case SDL_TEXTEDITING:
            return Compose(event.edit.text, cleared);
        case SDL_TEXTEDITING_EXT:  // a long one
            Compose(event.editExt.text, cleared);
            return SDL_free(event.editExt.text);
    }
}

void Keyboard::EndFrame() {
    Settle(false);
    _cleared.clear();
}

void Keyboard::TakeRaw(unsigned long symbol, unsigned modifiers, bool isDown) {
    _hearsRaw = true;
    if (symbol == XK_KP_Enter) symbol = XK_Return;
    if (symbol == XK_KP_Delete) symbol = XK_Delete;
    if (symbol >= XK_KP_Home && symbol <= XK_KP_End) symbol -= XK_KP_Home - XK_Home;
    const char* name = XKeysymToString(symbol);
    if (!name) return;  // no key, but a text that Xlib has made
    const Key key = KnownKey(SDL_GetKeyFromName(name));
    if (!isDown) return Do({.key = key, .isDown = false});
    if (symbol >= XK_KP_Multiply && symbol <= XK_KP_9) symbol -= XK_KP_0 - '0';
    const bool switches = symbol == ' ' && modifiers & ShiftMask;  // between Korean and Latin
    _raw = Stroke{.key = key,
                  .text = symbol >= ' ' && symbol < 127 ? std::string(1, static_cast<char>(symbol)) : "",
                  .isCommand = (modifiers & (ControlMask | Mod1Mask | Mod4Mask)) != 0,
                  .isLetter = switches || (symbol < 127 && std::isalpha(static_cast<int>(symbol)))};
    _strokes.push_back(*_raw);
}

void Keyboard::Do(Stroke stroke) {
    stroke.isHeard = true;
    if (IsIdle()) return Act(stroke);
    _strokes.push_back(std::move(stroke));
}

void Keyboard::Act(const Stroke& stroke) {
    Input& input = Input::Current();
    if (!stroke.text.empty() && !stroke.isCommand) input.Type(stroke.text);
    if (stroke.key != Key::None) input.Press(stroke.key, stroke.isDown);
}

// The keys that have been answered do what they do by themselves, if an input method has passed them on: all that wait,
// or those before the one that is being answered now.
void Keyboard::Settle(bool toThisOne) {
    while (!_strokes.empty()) {
        const Stroke stroke = std::move(_strokes.front());
        _strokes.pop_front();
        const bool isThisOne = toThisOne && (!_isPassedOn || stroke.isLetter);
        if (stroke.isHeard || (!isThisOne && !stroke.isLetter && _isKorean && _isPassedOn.value_or(_composed.empty())))
            Act(stroke);
        else if (isThisOne)
            break;
    }
    _isPassedOn.reset();
}

void Keyboard::Compose(const char* text, const std::string& cleared) {
    if (*text && text == cleared) {
        _isPassedOn.reset();  // it is only drawn again: the answer is still to come
    } else if (*text) {
        _isKorean = IsKorean(text);
        Settle(true);
        if (_composed.empty()) PlaceCandidates();
    } else if (!_isPassedOn) {
        _isPassedOn = _composed.empty();
        _cleared = _composed;
    } else if (_isKorean && !*_isPassedOn && _composed.empty()) {  // the key before has ended the composition
        _isPassedOn.reset();
        Settle(true);
        _isPassedOn = true;
    }
    _composed = text;
    Input::Current().Compose(text);
}

// What is being composed is text before anything else happens. Of the input methods, some would hand it over too late,
// and some never.
void Keyboard::EndComposition() {
    if (_composed.empty()) return;
    Input::Current().Type(std::exchange(_composed, ""));
    Input::Current().Compose("");
    Settle(false);
    _hasTaken = true;
    SDL_StopTextInput();
    SDL_FlushEvents(SDL_TEXTEDITING, SDL_TEXTINPUT);
}

}  // namespace engine
