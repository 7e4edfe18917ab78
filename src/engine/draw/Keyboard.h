#pragma once

#include <deque>
#include <optional>
#include <string>

#include "engine/Input.h"

union SDL_Event;

namespace engine {

// The keys of the window, and what an input method makes of them while a text field is written in.
class Keyboard {
public:
    void BeginFrame();                  // before the window's events come
    void Take(const SDL_Event& event);  // all of them: whatever else happens ends a composition first
    void TakeRaw(unsigned long symbol, unsigned modifiers, bool isDown);  // a key, as X11 tells of it before SDL does
    void EndFrame();

private:
    // What a key does by itself.
    struct Stroke {
        Key key = Key::None;
        bool isDown = true;
        std::string text;
        bool isCommand = false;  // with Ctrl, Alt or Super it types nothing
        bool isLetter = false;   // an input method that has it doesn't pass it on
        bool isHeard = false;    // SDL tells of it, so no input method has it
    };
    bool IsIdle() const { return _composed.empty() && _strokes.empty(); }
    void Do(Stroke stroke);
    static void Act(const Stroke& stroke);
    void Settle(bool toThisOne);
    void Compose(const char* text, const std::string& cleared);
    void EndComposition();

    std::string _composed;               // by an input method, up to now
    bool _hasTaken = false;              // what was composed, without its being handed over
    std::deque<Stroke> _strokes;         // those that wait
    std::optional<Stroke> _raw, _heard;  // of the event before this one: X11's, before any method has the key, or SDL's
    std::string _cleared;                // by the event before this one, without its being handed over
    bool _hearsRaw = false;              // as from SDL 2 on X11, from the first key on
    // The Korean methods take every key, and pass on what they have no use for in a way that SDL 2 doesn't hear:
    // blanks, digits, Return. All that is seen of it is that nothing is composed any more, or still nothing. Other
    // methods really use the key that ends a composition.
    bool _isKorean = true;            // unless it has composed something else
    std::optional<bool> _isPassedOn;  // the key that waits, as the answers since the last letter tell
};

}  // namespace engine
