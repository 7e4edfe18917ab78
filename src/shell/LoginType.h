#pragma once

#include "engine/base/Enum.h"

// How a player signs in. The names are kept on the device.
ENUM(LoginType, int, GUEST = 0, GOOGLEPLAY, GAMECENTER, FACEBOOK, NONE)
