#pragma once

#include <memory>

#include "shell/PopupBase.h"

class ItemBase;
class SkillItem;

// All about one skill: what it does, how long it rests, and what its levels bring. There is one for the whole run.
class SKillInfoPopup final : public PopupBase {
public:
    static void Open(const std::shared_ptr<ItemBase>& item);  // nothing happens unless it is a skill

    void Setup(std::shared_ptr<SkillItem> skill) { _skillItem = std::move(skill); }
    bool Reusable() const override { return true; }

private:
    std::shared_ptr<SkillItem> _skillItem;
};
