#include "screens/character/skills/SkillEnhancePopup.h"

void SkillEnhancePopup::Setup(std::shared_ptr<SkillItem>) {}
