#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

namespace engine {

// Everything that lives for one run of the game. One runtime is current at a time, from its making to its end, so a
// test has a fresh world in one line. Services are reached as Clock::Current() and so on.
class Runtime {
public:
    enum class Mode {
        Window,     // a window, input from a person, sound
        Offscreen,  // draws into a picture that can be saved; no display needed
        Headless,   // the game alone
    };
    struct Options {
        Mode mode = Mode::Headless;
        int width = 1280, height = 720;
        std::filesystem::path content = "content";
        std::filesystem::path data;  // where preferences and downloads are kept; none: nothing is kept
        std::string title = "Harrowfen";
    };

    explicit Runtime(Options options);
    Runtime() : Runtime(Options{}) {}
    ~Runtime();
    Runtime(const Runtime&) = delete;
    static Runtime& Current();

    // Moves the game on by so many real seconds: input, fixed steps, first starts, per-frame hooks, clips and their
    // events, routines, the first starts of what these have made, the end of what was destroyed, and the picture.
    void Frame(float seconds);
    // Frames until somebody quits.
    void Run();
    void Quit() { _quitting = true; }
    // Also while everything ends: no time to open or send anything. A frame is now the game alone, without input or
    // picture.
    bool Quitting() const { return _quitting; }
    bool IsInFrame() const { return _inFrame; }  // between input and picture: no time for another one

    const Options& Settings() const { return _options; }

    // The one instance of T in this runtime: made on first use, ended with the runtime, the last made first.
    template <class T>
    T& Single();

private:
    template <class T>
    void*& Slot();
    static std::size_t NextSlot();

    Options _options;
    Runtime* _outer;
    bool _quitting = false, _inFrame = false;
    std::vector<void*> _singles;
    std::vector<std::shared_ptr<void>> _order;
};

template <class T>
void*& Runtime::Slot() {
    static const std::size_t slot = NextSlot();
    if (slot >= _singles.size()) _singles.resize(slot + 1);
    return _singles[slot];
}

template <class T>
T& Runtime::Single() {
    if (void* known = Slot<T>()) return *static_cast<T*>(known);
    auto made = std::make_shared<T>();
    Slot<T>() = made.get();
    _order.push_back(made);
    return *made;
}

}  // namespace engine
