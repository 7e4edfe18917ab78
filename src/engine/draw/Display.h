#pragma once

#include <chrono>
#include <memory>
#include <string>

#include "engine/draw/Texture.h"

namespace engine {

// The window, or the picture that stands in for it; draws what the scene shows. Headless, it does nothing.
class Display {
public:
    static Display& Current();
    static bool IsThere();  // whether somebody could see a window here
    // Raises std::runtime_error when there is no way to draw here.
    Display();
    ~Display();

    bool Draws() const { return _impl != nullptr; }
    void TakeInput();  // from the window to Input and Screen
    void Draw();       // nothing while the window is hidden
    void Turn();       // gives a window the other shape when the game doesn't allow its own (Screen::Allow)
    void WaitForNextFrame(std::chrono::steady_clock::time_point frameStart);

    // The last picture drawn. Empty when headless.
    Pixels Picture() const;
    bool SavePicture(const std::string& file);
    bool onlyForPictures = false;  // nobody watches: nothing is drawn but what is saved
    // With a window: a frame doesn't wait beyond its deadline for pictures that are still being drawn (Drawing.h).
    bool keepsPace = false;
    std::chrono::steady_clock::time_point Deadline() const { return _deadline; }

    // What the last picture cost.
    struct Cost {
        int drawCalls = 0, pieces = 0, quads = 0;
    };
    const Cost& LastCost() const { return _cost; }

private:
    struct Impl;
    std::unique_ptr<Impl> _impl;
    Cost _cost;
    std::chrono::steady_clock::time_point _deadline;
};

}  // namespace engine
