#pragma once

#include "engine/Clock.h"

// The second tap of a double tap falls on whatever the first one has brought under the finger. A button that would cost
// something there asks with the time since when it is there, or does what it does.
inline bool IsSecondTap(double since) {
    constexpr double DOUBLE_TAP = 0.5;  // seconds
    return engine::Clock::Current().Now() - since < DOUBLE_TAP;
}
