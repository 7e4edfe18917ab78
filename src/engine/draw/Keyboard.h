#pragma once

#include <optional>
#include <string>

union SDL_Event;

namespace engine {

// The keys of the window, and what an input method makes of them while a text field is written in.
class Keyboard {
public:
    void BeginFrame();                  // before the window's events come
    void Take(const SDL_Event& event);  // all of them: whatever else happens ends a composition first
    void EndFrame();

private:
    // A key that went down and is no letter, as X11 tells of it before an input method has seen it.
    struct Raw {
        int code = 0;      // SDL's
        std::string text;  // that it types; ASCII only
        std::string composedBefore;
        bool isAnswered = false, typedSince = false;
    };
    static std::optional<Raw> ReadRaw(const SDL_Event& event);
    static void Press(int code, bool down);
    void Compose(const char* text);
    void EndComposition();
    void TakeUnheard();

    std::string _composed;        // by an input method, up to now
    bool _hasTaken = false;       // what was composed, without its being handed over
    std::optional<Raw> _unheard;  // the last key, until SDL tells of it
};

}  // namespace engine
