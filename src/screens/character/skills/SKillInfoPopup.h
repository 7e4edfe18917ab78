#pragma once

#include <memory>

#include "shell/PopupBase.h"

class ItemBase;
class SkillItem;

// All about one skill: what it does, how long it rests, and what its levels bring. There is one for the whole run.
class SKillInfoPopup final : public PopupBase {
public:
    static void Open(const std::shared_ptr<ItemBase>& item);  // nothing happens unless it is a skill

    void Setup(const std::shared_ptr<SkillItem>& skill);
    bool Reusable() const override { return true; }

private:
    static constexpr int NUMBER_OF_SKILL_ABILITY = 4;

    void ShowAbilities(const SkillItem& skill);
};
