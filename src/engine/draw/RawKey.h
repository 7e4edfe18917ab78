#pragma once

#include <optional>
#include <string>

union SDL_Event;

namespace engine {

// A key that went down and is no letter, as X11 tells of it before an input method has seen it.
struct RawKey {
    int code = 0;      // SDL's
    std::string text;  // that it types; ASCII only

    static std::optional<RawKey> Of(const SDL_Event& event);
};

}  // namespace engine
