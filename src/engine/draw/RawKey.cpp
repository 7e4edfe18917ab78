/*
 * Picks key presses out of SDL's raw X11 messages, which SDL delivers only once SDL_SYSWMEVENT has
 * been enabled; other events, and presses that type a letter, give nothing.
 */
#include "engine/draw/RawKey.h"

// Compiled by itself: the headers of X11 make macros of everyday words.
#include <SDL.h>
#include <SDL_syswm.h>
#include <X11/Xutil.h>

#include <cctype>

namespace engine {

std::optional<RawKey> RawKey::Of(const SDL_Event& event) {
    const SDL_SysWMmsg* message = event.type == SDL_SYSWMEVENT ? event.syswm.msg : nullptr;
    if (!message || message->subsystem != SDL_SYSWM_X11 || message->msg.x11.event.type != KeyPress) return {};
    XKeyEvent press = message->msg.x11.event.xkey;
    char letter = 0;
    KeySym symbol = NoSymbol;
    // With Ctrl held, C types the control character 3: the text stays empty, but the key is still
    // reported.
    const bool types = XLookupString(&press, &letter, 1, &symbol, nullptr) == 1 && letter >= ' ' && letter < 127;
    if (std::isalpha(static_cast<unsigned char>(letter))) return {};
    const char* name = XKeysymToString(symbol);
    return RawKey{name ? SDL_GetKeyFromName(name) : 0, types ? std::string(1, letter) : ""};
}

}  // namespace engine
