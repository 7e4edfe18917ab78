#pragma once

#include "engine/base/Enum.h"

// What one blow has done to one target.
struct SkillDamageInfo {
    MEMBER_ENUM(ElementBonusEnum, int, NONE = 0, ADVANTAGE, PENALTY)
    MEMBER_ENUM(DirectionBonusEnum, int, FRONT = 0, SIDE, BACK)

    bool IsCritical = false;
    ElementBonusEnum ElementBonus = ElementBonusEnum::NONE;  // only to be told
    DirectionBonusEnum DirectionBonus = DirectionBonusEnum::FRONT;
    int Damage = 0;
    bool IsKnockBack = false;
    int KnockBackValue = 1;     // in cells
    bool IsTarget = true;       // off: the skill isn't meant for this one, which takes no damage
    bool HasHitEffect = false;  // the skill has shown one of its own
};
