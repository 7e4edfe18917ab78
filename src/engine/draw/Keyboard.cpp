#include "engine/draw/Keyboard.h"

#include <cctype>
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

namespace engine {

namespace {

constexpr std::pair<int, Key> keys[] = {
    {SDLK_RETURN, Key::Return},
    {SDLK_KP_ENTER, Key::Return},
    {SDLK_ESCAPE, Key::Escape},
    {SDLK_AC_BACK, Key::Escape},
    {SDLK_BACKSPACE, Key::Backspace},
    {SDLK_DELETE, Key::Delete},
    {SDLK_TAB, Key::Tab},
    {SDLK_SPACE, Key::Space},
    {SDLK_LEFT, Key::Left},
    {SDLK_RIGHT, Key::Right},
    {SDLK_UP, Key::Up},
    {SDLK_DOWN, Key::Down},
    {SDLK_PAGEUP, Key::PageUp},
    {SDLK_PAGEDOWN, Key::PageDown},
    {SDLK_HOME, Key::Home},
    {SDLK_END, Key::End},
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
    _unheard.reset();
    _hasTaken |= !_composed.empty();
    Compose("");
    SDL_EventState(SDL_SYSWMEVENT, writes);
    if (!writes) return SDL_StopTextInput();
    SDL_StartTextInput();
    if (!std::exchange(_hasTaken, false)) return;
    SDL_PumpEvents();
    SDL_FlushEvents(SDL_TEXTEDITING, SDL_TEXTINPUT);  // it hands over what is text already
}

void Keyboard::Take(const SDL_Event& event) {
    switch (event.type) {
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) EndComposition();
            return;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP:
            return EndComposition();
        case SDL_KEYDOWN:
            _unheard.reset();
            [[fallthrough]];
        case SDL_KEYUP:
            if (!event.key.repeat) Press(event.key.keysym.sym, event.type == SDL_KEYDOWN);  // Input repeats them itself
            return;
        case SDL_SYSWMEVENT:
            if (auto key = ReadRaw(event)) {
                TakeUnheard();
                _unheard = std::move(key);
                _unheard->composedBefore = _composed;
            }
            return;
        case SDL_TEXTINPUT:
            if (_unheard) _unheard->typedSince = true;
            return Input::Current().Type(event.text.text);
        case SDL_TEXTEDITING:
            return Compose(event.edit.text);
        case SDL_TEXTEDITING_EXT:  // a long one
            Compose(event.editExt.text);
            return SDL_free(event.editExt.text);
    }
}

void Keyboard::EndFrame() { TakeUnheard(); }

std::optional<Keyboard::Raw> Keyboard::ReadRaw(const SDL_Event& event) {
    const SDL_SysWMmsg* message = event.syswm.msg;
    if (!message || message->subsystem != SDL_SYSWM_X11 || message->msg.x11.event.type != KeyPress) return {};
    XKeyEvent press = message->msg.x11.event.xkey;
    char letter = 0;
    KeySym symbol = NoSymbol;
    const bool types = XLookupString(&press, &letter, 1, &symbol, nullptr) == 1 && letter >= ' ' && letter < 127;
    if (std::isalpha(static_cast<unsigned char>(letter))) return {};
    if (symbol == XK_KP_Enter) symbol = XK_Return;
    const char* name = XKeysymToString(symbol);
    return Raw{.code = name ? SDL_GetKeyFromName(name) : 0, .text = types ? std::string(1, letter) : ""};
}

void Keyboard::Press(int code, bool down) {
    for (const auto& [known, key] : keys)
        if (known == code) return Input::Current().Press(key, down);
}

void Keyboard::Compose(const char* text) {
    if (_composed.empty() && *text) PlaceCandidates();
    _composed = text;
    if (_unheard) _unheard->isAnswered = true;
    Input::Current().Compose(text);
}

// What is being composed is text before anything else happens. Of the input methods, some would hand it over too late,
// and some never.
void Keyboard::EndComposition() {
    if (_composed.empty()) return;
    Input::Current().Type(std::exchange(_composed, ""));
    Input::Current().Compose("");
    _unheard.reset();
    _hasTaken = true;
    SDL_StopTextInput();
    SDL_FlushEvents(SDL_TEXTEDITING, SDL_TEXTINPUT);
}

// The Korean methods take every key, and pass back what they have no use for in a way that SDL doesn't hear: blanks,
// digits, Return. All that is seen of it is that the composition ends, or that there still is none. Other methods
// really use the key that ends one.
void Keyboard::TakeUnheard() {
    if (!_unheard || !_unheard->isAnswered || !_composed.empty()) return;
    const auto isKorean = [](std::string_view text) {
        const char32_t letter = TakeCharacter(text);
        return (letter >= U'ㄱ' && letter <= U'ㆎ') || (letter >= U'가' && letter <= U'힣');
    };
    const std::string& before = _unheard->composedBefore;
    if (before.empty() ? _unheard->typedSince : !_unheard->typedSince || !isKorean(before)) return;
    const Raw key = *std::exchange(_unheard, {});
    Input::Current().Type(key.text);
    Press(key.code, true);
    Press(key.code, false);
}

}  // namespace engine
