#pragma once

#include <deque>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

#include "engine/base/Math.h"
#include "engine/scene/Object.h"

namespace engine {

// Where an object stands on the screen, in pixels: the middle of its widget, or its place in the world.
vec2 ScreenPointOf(const Object& object);

// Plays a person's touches from a text file, one command a line:
//
//   wait 0.5                      seconds of play, however long they take
//   await UI Root/AlertPopup(Clone)    until there is such an object, and it is active
//   tap 640 360                   a point in pixels from the lower left corner, or the path of an object
//   hold UI Root/Grid/Slot3 0.8
//   drag 640 200 by 0 300 in 0.4  from a point or an object
//   key Escape
//   type Hello
//   size 720 1280                 turns or resizes the screen
//   picture 01-start              saves what is shown, as 01-start.png
//   quit
class Replay {
public:
    Replay(const std::filesystem::path& file, std::filesystem::path pictures);

    // Before each frame. False once everything has been played.
    bool Step(float seconds);
    bool Failed() const { return _failed; }  // something that was to be touched wasn't there

private:
    struct Action {
        float after;                // seconds since the one before
        std::function<bool()> run;  // false: not yet
    };
    void Read(std::string_view line);
    void Then(float after, std::function<void()> run);
    std::function<vec2()> Place(std::string text);
    void SavePicture(const std::string& name);

    std::filesystem::path _pictures;
    std::deque<Action> _actions;
    float _waited = 0;
    bool _failed = false;
};

}  // namespace engine
