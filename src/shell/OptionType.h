#pragma once

#include "engine/base/Enum.h"

// The settings whose change everybody hears of at once: the event OPTION_CHANGED, with "type" and "value".
ENUM(OptionType, int, CONTROL = 0, CONTROL_SCALE, GRAPHIC, ROTATION, FPS, GRID, HDR, BGM, SOUND, CHAT)

inline constexpr const char* OPTION_CHANGED = "OPTION_CHANGED";
