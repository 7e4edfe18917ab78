#pragma once

#include "engine/base/Enum.h"

// How far a floor is from its end. Hero input is read in NOT_CLEAR and POST_CLEAR alone.
ENUM(StageClearState, int, NOT_CLEAR = 0, BOSS_CINEMA, PRE_CLEAR, CLEAR_POPUP, CLEAR_EVENT, POST_CLEAR, FAIL)
