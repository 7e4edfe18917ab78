#pragma once

#include <memory>

#include "shell/PopupBase.h"

class SkillItem;

// Raises a skill of the hero by a level.
class SkillEnhancePopup final : public PopupBase {
public:
    static constexpr const char* SKILL_LEVEL_ENHANCED = "SKILL_LEVEL_ENHANCED";  // on the bus

    void Setup(std::shared_ptr<SkillItem> skill);
};
