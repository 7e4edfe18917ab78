#pragma once

#include "engine/base/Enum.h"

namespace engine {

// How the device is held; the numbers are used in events and settings.
ENUM(Orientation, int, Unknown = 0, Portrait = 1, PortraitUpsideDown = 2, LandscapeLeft = 3, LandscapeRight = 4,
     FaceUp = 5, FaceDown = 6)

// The screen or window that the game is shown on, in pixels.
class Screen {
public:
    static Screen& Current();
    Screen();

    int Width() const { return _width; }
    int Height() const { return _height; }
    void Resize(int width, int height);

    // The device itself. A window counts as held upright when it is taller than wide.
    Orientation DeviceOrientation() const { return _device; }
    // What the game shows, and what it allows.
    Orientation Shown() const { return _shown; }
    void Show(Orientation orientation) { _shown = orientation; }
    bool Allows(Orientation orientation) const { return _allowed & 1 << static_cast<int>(orientation); }
    void Allow(Orientation orientation, bool allowed);

    int FrameRate() const { return _frameRate; }  // pictures a second at most
    void SetFrameRate(int rate) { _frameRate = rate; }
    int Quality() const { return _quality; }  // 0 low, 1 medium, 2 high
    void SetQuality(int level) { _quality = level; }

private:
    int _width, _height;
    Orientation _device, _shown;
    int _allowed = 0b11110;
    int _frameRate = 60, _quality = 1;
};

}  // namespace engine
