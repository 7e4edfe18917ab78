#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/draw/Display.h"
#include "engine/files/Preferences.h"

// Tests to look at. With PICTURES=DIR in the environment they draw, and Look saves what is to be seen.
inline const char* const pictures = std::getenv("PICTURES");

inline engine::Runtime::Mode PictureMode() {
    return pictures ? engine::Runtime::Mode::Offscreen : engine::Runtime::Mode::Headless;
}

// Before the game starts. SIZE=720x1280 holds the device upright.
inline void PreparePictures() {
    engine::Display::Current().onlyForPictures = true;
    const char* size = std::getenv("SIZE");
    if (!size || std::string_view(size) != "720x1280") return;
    engine::Screen::Current().Resize(720, 1280);
    engine::Preferences::Current().SetInt("RotationType", 1);
}

inline void Look(const std::string& name) {
    if (!pictures) return;
    std::filesystem::create_directories(pictures);
    ASSERT_TRUE(engine::Display::Current().SavePicture((std::filesystem::path(pictures) / (name + ".png")).string()));
}
