#pragma once

class SkillDescriptor;
namespace ui {
class Sprite;
}

// The bar that is the longer the rarer a skill is. Common skills have none.
void ShowRarityGauge(ui::Sprite& gauge, const SkillDescriptor* skill);
// Skills that attack lie on red, all others on blue.
bool IsAttack(const SkillDescriptor& skill);
