/*
 * Turns a skill's rarity into the width of a gauge, and its icon type into the choice between two
 * colours.
 */
#include "screens/character/skills/SkillLook.h"

#include <algorithm>

#include "data/battle/SkillDescriptor.h"
#include "engine/scene/Object.h"
#include "engine/ui/Sprite.h"

void ShowRarityGauge(ui::Sprite& gauge, const SkillDescriptor* skill) {
    constexpr float widthOfARank = 18;
    // Rarity 3 gives rank 1 and width 18; from 7 up it stays at rank 5, width 90.
    const int rank = skill ? std::min(static_cast<int>(skill->_rarity), 7) - 2 : 0;  // above the common ones
    gauge.Host().SetActive(rank > 0);
    if (rank > 0) gauge.SetWidth(widthOfARank * static_cast<float>(rank));
}

bool IsAttack(const SkillDescriptor& skill) { return skill._iconType == SkillDescriptor::SkillIconType::ATTACK; }
