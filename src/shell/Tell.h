#pragma once

#include <string_view>

#include "shell/SceneManagerGame.h"

// A short note to the player, which goes by itself.
inline void Tell(std::string_view text, float seconds = 2.5f) {
    SceneManagerGame::Instance()->ShowMessage(text, seconds);
}
