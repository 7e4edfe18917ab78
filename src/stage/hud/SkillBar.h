#pragma once

#include <array>

#include "engine/scene/Object.h"
#include "stage/StagePart.h"

class ItemSlot;
class SkillDescriptor;
class SkillSlotUI;

// The hero's skill buttons: what each offers, and how long it still rests. A tap goes to the hero's controller.
class SkillBar final : public StagePart {
public:
    static constexpr int NUMBER_OF_SKILL_SLOT = 4;

    void Attach(engine::Object& panel);  // each layout has buttons of its own

    SkillSlotUI* GetSkillButton(int index) const;
    SkillSlotUI* FindSkillButton(const SkillDescriptor& skill) const;
    void UpdateSkillButton();  // all anew; that ends any aiming
    void UpdateSkillButtonCoolTime();
    void OnSkillsChanged();
    // A rest has become shorter, or longer.
    void PlaySkillCoolEffect(const SkillDescriptor& skillDesc, bool isPositive);
    void PlaySkillCoolEffect(const SkillSlotUI* button, bool isPositive);

private:
    ItemSlot* SkillSlotOf(int button) const;
    void ShowSkill(SkillSlotUI& button, ItemSlot* slot);
    void OnClickSkillButton(engine::Object* skillButtonObj);

    std::array<engine::Ref<SkillSlotUI>, NUMBER_OF_SKILL_SLOT> _skillButtons;
};
