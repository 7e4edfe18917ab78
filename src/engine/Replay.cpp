/*
 * Turns a script into a queue of timed actions and plays it into Input, Screen and Display. The
 * constructor reads the whole file, so a malformed line throws before anything is played. Step
 * then runs what is due before each frame, in the order of the file. Paths of objects are looked
 * up only when their action runs, because earlier actions may create them; one that isn't found
 * sets _failed, and the replay goes on.
 */
#include "engine/Replay.h"

#include <chrono>
#include <optional>
#include <sstream>

#include "engine/Input.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Display.h"
#include "engine/files/Resources.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

namespace engine {

namespace {

using WallClock = std::chrono::steady_clock;
constexpr std::chrono::seconds longestWait{20};  // for an object to appear

}  // namespace

vec2 ScreenPointOf(const Object& object) {
    const bool onPanel = object.GetInParents<ui::Panel>() != nullptr;
    for (const Camera* camera : Camera::All()) {
        // The first fitting camera counts: for an object under a Panel one that draws panels, for
        // others one whose mask has the bit of the object's layer. Layer 3 needs bit 8.
        if (camera->panels != onPanel || (!onPanel && !(camera->mask & 1 << object.Layer()))) continue;
        vec3 middle(0);
        if (const auto* widget = object.Get<ui::Widget>()) {
            // The middle is in the object's own coordinates: x -50 and width 100 give 0. Without a
            // widget it is the object's origin.
            const Rect rect = widget->LocalRect();
            middle = {rect.x + rect.width / 2, rect.y + rect.height / 2, 0};
        }
        return vec2(camera->WorldToScreen(vec3(object.ToWorld() * vec4(middle, 1))));
    }
    return vec2(0);
}

Replay::Replay(const std::filesystem::path& file, std::filesystem::path pictures) : _pictures(std::move(pictures)) {
    std::istringstream lines(ReadFile(file));
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        // Counts blank lines and remarks too, so that the number in an error is the one an editor
        // shows.
        ++number;
        const std::string_view text = Trimmed(line);
        if (text.empty() || text.starts_with('#')) continue;
        try {
            Read(text);
        } catch (const std::exception& e) {
            throw std::runtime_error(file.string() + ":" + std::to_string(number) + ": " + e.what());
        }
    }
}

void Replay::Read(std::string_view line) {
    // Without a space find gives npos, so the whole line is the command and rest is empty.
    const std::string command(line.substr(0, line.find(' ')));
    const std::string rest(Trimmed(line.substr(command.size())));
    const auto press = [](bool held) { return [held] { Input::Current().Press(0, held); }; };
    const auto point = [](std::function<vec2()> place) { return [place] { Input::Current().Point(place()); }; };

    if (command == "wait") {
        Then(ParseValue<float>(rest), [] {});
    } else if (command == "await") {
        // Frames may come much faster than a server answers, so patience is counted by the wall clock.
        const auto appeared = [this, rest, end = std::optional<WallClock::time_point>()]() mutable {
            if (Scene::Current().Find(rest)) return true;
            // The clock starts at the first try, when this action reaches the front of the queue,
            // not when the file is read.
            if (!end) end = WallClock::now() + longestWait;
            if (WallClock::now() < *end) return false;
            log::Error("nothing appeared at \"" + rest + "\"");
            // Sets the flag and also returns true, so the queue moves on instead of hanging here.
            return _failed = true;
        };
        _actions.push_back({0, appeared});
    } else if (command == "tap") {
        // Pointing and pressing happen in one Step, the release in a later one. The empty action
        // at the end keeps the next command out of the frame of the release.
        Then(0, point(Place(rest)));
        Then(0, press(true));
        Then(0.08f, press(false));
        Then(0.05f, [] {});
    } else if (command == "hold") {
        // Splits at the last space, since paths may contain spaces: "UI Root/Grid/Slot3 0.8" gives
        // the path and 0.8.
        const auto split = rest.find_last_of(' ');
        Then(0, point(Place(rest.substr(0, split))));
        Then(0, press(true));
        Then(ParseValue<float>(rest.substr(split + 1)), press(false));
    } else if (command == "drag") {
        // Searched from the end, so a path may itself contain " by " or " in ". In "640 200 by 0
        // 300 in 0.4" by is 7 and in is 16, which leaves the 5 characters "0 300" between them.
        const auto by = rest.rfind(" by "), in = rest.rfind(" in ");
        if (by == rest.npos || in == rest.npos || in < by) BadValue(rest, "PLACE by X Y in SECONDS");
        const auto from = Place(rest.substr(0, by));
        const vec2 way = ParseValue<vec2>(std::string_view(rest).substr(by + 4, in - by - 4));
        const float seconds = ParseValue<float>(rest.substr(in + 4));
        // The start is known only once the first action has run; the moves share it through this
        // pointer.
        const auto start = std::make_shared<vec2>();
        Then(0, [start, from] { Input::Current().Point(*start = from()); });
        Then(0, press(true));
        constexpr int moves = 12;
        for (int i = 1; i <= moves; ++i) {
            // Each move is reckoned from the start, so errors don't add up: with a way of 0 300,
            // move 6 of 12 stands 150 pixels up. With seconds above 0 each move takes a frame of
            // its own.
            Then(seconds / moves, [start, way, i] { Input::Current().Point(*start + way * (float(i) / moves)); });
        }
        Then(0.02f, press(false));
    } else if (command == "key") {
        const Key key = ParseValue<Key>(rest);
        Then(0, [key] { Input::Current().Press(key, true); });
        Then(0.05f, [key] { Input::Current().Press(key, false); });
    } else if (command == "type") {
        Then(0, [rest] { Input::Current().Type(rest); });
        Then(0.05f, [] {});
    } else if (command == "size") {
        const vec2 size = ParseValue<vec2>(rest);
        Then(0, [size] { Screen::Current().Resize(static_cast<int>(size.x), static_cast<int>(size.y)); });
        Then(0.1f, [] {});
    } else if (command == "picture") {
        Then(0, [this, rest] { SavePicture(rest); });
    } else if (command == "quit") {
        Then(0, [] { Runtime::Current().Quit(); });
    } else {
        BadValue(command, "a command");
    }
}

void Replay::Then(float after, std::function<void()> run) {
    // Actions made here are done in one try; await pushes its own, which may ask to be tried
    // again.
    _actions.push_back({after, [run = std::move(run)] {
                            run();
                            return true;
                        }});
}

std::function<vec2()> Replay::Place(std::string text) {
    float point[2];
    if (ReadNumbers(text, point, 2) == 2) return [place = vec2(point[0], point[1])] { return place; };
    return [this, text] {
        const Object* object = Scene::Current().Find(text);
        if (object) return ScreenPointOf(*object);
        log::Error("nothing to touch at \"" + text + "\"");
        // The gesture still plays, at a point outside the screen, and Failed tells of it
        // afterwards.
        _failed = true;
        return vec2(-1);
    };
}

bool Replay::Step(float seconds) {
    _waited += seconds;
    // run is reached only when the time is up, and its false leaves the action in front for the
    // next Step.
    while (!_actions.empty() && _waited >= _actions.front().after && _actions.front().run()) {
        // Read before pop_front, which destroys the action.
        const bool instant = _actions.front().after == 0;
        _actions.pop_front();
        // Time left over is dropped: with frames of 0.2, a wait of 0.5 ends at 0.6 and the next
        // action counts from 0.
        _waited = 0;
        if (!instant) break;  // the game sees each step of a gesture
    }
    return !_actions.empty();
}

void Replay::SavePicture(const std::string& name) {
    const std::filesystem::path file = _pictures / (name + ".png");
    std::error_code error;
    std::filesystem::create_directories(_pictures, error);
    if (Display::Current().SavePicture(file.string()))
        log::Info("saved " + file.string());
    else
        log::Warning("no picture to save as " + file.string());
}

}  // namespace engine
