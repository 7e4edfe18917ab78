#pragma once

#include "engine/base/Enum.h"

// Small words that tables, battle, stage and account share.

ENUM(ActorClass, int, ALL = 0, FIGHTER, ARCHER, WIZARD)
ENUM(ActorTeam, int, NONE = 0, PLAYER, ENEMY, NEUTRAL)
ENUM(StagePlayMode, int, NORMAL = 0, COLLAPSE, BOSSRUN, RULER_OF_MINE, SURVIVAL)
ENUM(MapGeneratorType, int, UNKNOWN = 0, NORMAL, NORMAL_EX, LINEAR, RANDOM)
