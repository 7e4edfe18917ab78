#include "engine/draw/Display.h"

#include <gtest/gtest.h>

#include "engine/Runtime.h"
#include "engine/Screen.h"

namespace {

using engine::Runtime;

TEST(Display, KeepsToTheSizeOfTheScreen) {
    Runtime runtime{{.mode = Runtime::Mode::Offscreen, .width = 320, .height = 180}};
    runtime.Frame(0.02f);
    EXPECT_EQ(engine::Display::Current().Picture().width, 320);
    engine::Screen::Current().Resize(90, 160);
    runtime.Frame(0.02f);
    const engine::Pixels picture = engine::Display::Current().Picture();
    EXPECT_EQ(picture.height, 160);
    EXPECT_EQ(picture.rgba.size(), 90u * 160 * 4);
}

}  // namespace
