/*
 * Fills a row from a skill and passes its taps on to the SkillPopup above it. Both Setup overloads
 * draw through SetupItem, but only the one with a bag slot leaves the row able to react: without a
 * slot it is in information mode, and the handlers do nothing. The equipped mark and the highlight
 * are set by the owner after Setup.
 */
#include "screens/character/skills/SkillRowUI.h"

#include "account/heroes/SkillItem.h"
#include "data/battle/PcSkillLevelDescriptor.h"
#include "data/battle/SkillDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "screens/character/skills/SKillInfoPopup.h"
#include "screens/character/skills/SkillLook.h"
#include "screens/character/skills/SkillPopup.h"
#include "shell/Tell.h"

REGISTER_COMPONENT(SkillRowUI);

void SkillRowUI::Describe(engine::ClassInfo& as) {
    as.Method("OnClick", &SkillRowUI::OnClick).Method("OnLongPress", &SkillRowUI::OnLongPress);
    as.Method("OnClickEnhanceButton", &SkillRowUI::OnClickEnhanceButton);
}

void SkillRowUI::Setup(ItemSlot* slot, bool enableUpgrade) {
    _slot = slot;
    // With a null slot nothing is redrawn and the former item stays in _item, but the row falls
    // into information mode.
    if (slot) SetupItem(slot->Item(), enableUpgrade);
}

void SkillRowUI::Setup(std::shared_ptr<ItemBase> item, bool enableUpgrade) {
    // Clearing the slot is what turns the handlers off, even if the row served as a list entry
    // before.
    _slot = nullptr;
    SetupItem(item, enableUpgrade);
    SetEquipHighLight(false);
}

void SkillRowUI::SetupItem(const std::shared_ptr<ItemBase>& item, bool enableUpgrade) {
    _item = std::dynamic_pointer_cast<SkillItem>(item);
    const SkillDescriptor* skill = _item ? _item->SkillDesc() : nullptr;
    engine::Show(Find("EnhanceButton"), enableUpgrade);
    Part("SkillSlot").SetActive(skill);
    // For null or an item that isn't a SkillItem the cast gives null, and the skill part stays
    // hidden with its old contents. The enhance button has been set by then, as it depends on
    // enableUpgrade alone.
    if (!skill) return;
    Part<ui::Sprite>("SkillSlot/Icon").SetName(skill->_iconName);
    Part<ui::Sprite>("SkillSlot/SkillType").SetName(IsAttack(*skill) ? "panel_skill_bg_red" : "panel_skill_bg_blue");
    Part<ui::Label>("SkillSlot/NameLabel").SetText(engine::Localized(skill->GetLocalNameKey()));
    Part<ui::Label>("SkillSlot/LevelLabel").SetText("Lv." + std::to_string(_item->Level()));
    if (auto* gauge = Find<ui::Sprite>("SkillSlot/Rarity")) ShowRarityGauge(*gauge, skill);
}

void SkillRowUI::SetIsEquipped(bool isEquipped) {
    _isEquipped = isEquipped;
    engine::Show(Find("SkillSlot/Icon/Equipped"), isEquipped);
}

void SkillRowUI::SetEquipHighLight(bool on) { engine::Show(Find("HighLight"), on); }

void SkillRowUI::OnClick() {
    if (!InformationMode()) Host().GetInParents<SkillPopup>()->OnClickEquipButton(*this);
}

void SkillRowUI::OnClickEnhanceButton() {
    if (InformationMode()) return;
    // The enhance popup is opened only for a skill with at least one level row; otherwise the
    // player gets a message.
    if (_item && _item->LevelInfo() && !_item->LevelInfo()->_levels.empty())
        Host().GetInParents<SkillPopup>()->OnClickEnhanceButton(*this);
    else
        Tell(engine::Localized("SKILL_LEVEL_INFO_NULL"));
}

void SkillRowUI::OnLongPress() {
    if (!InformationMode()) SKillInfoPopup::Open(_item);
}
