#include "engine/draw/Display.h"

#include "engine/Runtime.h"

namespace engine {

struct Display::Impl {};

Display& Display::Current() { return Runtime::Current().Single<Display>(); }
Display::Display() = default;
Display::~Display() = default;
void Display::TakeInput() {}
void Display::Draw() {}
void Display::WaitForNextFrame(std::chrono::steady_clock::time_point) {}
Pixels Display::Picture() const { return {}; }
bool Display::SavePicture(const std::string&) const { return false; }

}  // namespace engine
