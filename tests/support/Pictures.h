#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/draw/Display.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"

// Tests to look at. With PICTURES=DIR in the environment they draw, and Look saves what is to be seen.
inline const char* const pictures = std::getenv("PICTURES");

inline engine::Runtime::Mode PictureMode() {
    return pictures ? engine::Runtime::Mode::Offscreen : engine::Runtime::Mode::Headless;
}

// Before the game starts. SIZE=2340x1080 is a device of that size; SIZE=720x1280 holds one upright.
// LANGUAGE=Japanese plays in that one.
inline void PreparePictures() {
    engine::Display::Current().onlyForPictures = true;
    const char* size = std::getenv("SIZE");
    if (int width, height; size && std::sscanf(size, "%dx%d", &width, &height) == 2)
        engine::Screen::Current().Resize(width, height);
    // A desktop has a variable of this name too, with other values.
    if (const char* language = std::getenv("LANGUAGE");
        language && std::ranges::count(engine::Localization::Current().Languages(), language))
        engine::Preferences::Current().SetString("localization", language);
}

inline void Look(const std::string& name) {
    if (!pictures) return;
    std::filesystem::create_directories(pictures);
    ASSERT_TRUE(engine::Display::Current().SavePicture((std::filesystem::path(pictures) / (name + ".png")).string()));
}
