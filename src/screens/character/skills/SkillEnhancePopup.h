#pragma once

#include <memory>
#include <string>

#include "shell/PopupBase.h"

class PcSkillLevelDescriptor;
class SkillItem;

// Raises a skill of the hero by one level: it shows both levels, and the price in research points, gold and material.
// There is one for the whole run, SceneManagerGame::SkillEnhancePopup: set it up, and push it.
class SkillEnhancePopup final : public PopupBase {
public:
    static constexpr const char* SKILL_LEVEL_ENHANCED = "SKILL_LEVEL_ENHANCED";  // on the bus

    static void Describe(engine::ClassInfo& as);

    void Setup(std::shared_ptr<SkillItem> skill);
    bool Reusable() const override { return true; }
    void Sync() override;
    bool CanEnhanceSkill(std::string& reasonKey) const;

    void OnEnable() override;

private:
    void ShowLevel(const std::string& which, const PcSkillLevelDescriptor* level);
    void ShowCost(const PcSkillLevelDescriptor& level);
    void OnEnhance();
    void ExplainRp();
    void Send();
    engine::Routine PlayEffect();

    std::shared_ptr<SkillItem> _skillItem;
};
