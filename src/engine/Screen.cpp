/*
 * Keeps the size and orientations of the screen, beginning with the runtime's settings.
 */
#include "engine/Screen.h"

#include "engine/Runtime.h"

namespace engine {

Screen& Screen::Current() { return Runtime::Current().Single<Screen>(); }

Screen::Screen() {
    Resize(Runtime::Current().Settings().width, Runtime::Current().Settings().height);
    _shown = _device;
}

void Screen::Resize(int width, int height) {
    _width = width;
    _height = height;
    // A square counts as landscape. What is shown stays as it was.
    _device = height > width ? Orientation::Portrait : Orientation::LandscapeLeft;
}

void Screen::Allow(Orientation orientation, bool allowed) {
    // Portrait is 1, so its flag is 0b10; the initial 0b11110 allows values 1 to 4.
    const int flag = 1 << static_cast<int>(orientation);
    _allowed = allowed ? _allowed | flag : _allowed & ~flag;
}

}  // namespace engine
