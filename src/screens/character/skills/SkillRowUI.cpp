#include "screens/character/skills/SkillRowUI.h"

void SkillRowUI::Describe(engine::ClassInfo&) {}
void SkillRowUI::Setup(ItemSlot*, bool) {}
void SkillRowUI::Setup(std::shared_ptr<ItemBase>, bool) {}
