/*
 * Fills the buttons of the current layout with the hero's skill slots and passes taps on to the
 * hero's controller. Attach finds the buttons and fills them at once; later, UpdateSkillButton
 * sets all of them up anew, while UpdateSkillButtonCoolTime refreshes the turns and sets up again
 * just those whose slot is empty or has changed. Both get the slot from SkillSlotOf, so a chain
 * skill shows in the same way in either, and both do nothing without a hero.
 */
#include "stage/hud/SkillBar.h"

#include "account/EgoPlayer.h"
#include "account/items/ItemBase.h"
#include "actors/control/PlayerInputController.h"
#include "core/ResourceManager.h"
#include "data/battle/SkillDescriptor.h"
#include "engine/draw/Camera.h"
#include "screens/character/skills/SkillSlotUI.h"
#include "shell/SceneManagerGame.h"
#include "stage/StageInstance.h"
#include "units/Unit.h"

// A button that the panel doesn't have leaves an empty reference, which the loops below skip. If
// there is no hero yet, the buttons stay unfilled until a later update.
void SkillBar::Attach(engine::Object& panel) {
    for (std::size_t i = 0; i < _skillButtons.size(); ++i)
        _skillButtons[i] = panel.Find<SkillSlotUI>("Background/SkillButton" + std::to_string(i + 1) + "/Background");
    UpdateSkillButton();
    UpdateSkillButtonCoolTime();
}

SkillSlotUI* SkillBar::GetSkillButton(int index) const {
    return 0 <= index && index < NUMBER_OF_SKILL_SLOT ? _skillButtons[static_cast<std::size_t>(index)].Get() : nullptr;
}

SkillSlotUI* SkillBar::FindSkillButton(const SkillDescriptor& skill) const {
    for (const auto& button : _skillButtons) {
        const ItemSlot* slot = button ? button->Slot() : nullptr;
        const auto item = slot ? slot->Item() : nullptr;
        if (item && item->Desc() && item->Desc()->_id == skill._id) return button;
    }
    return nullptr;
}

// The slot whose skill a button offers: after its main skill, the chain skill behind it.
ItemSlot* SkillBar::SkillSlotOf(int button) const {
    Character* hero = EgoPlayer::Instance().Current();
    // The chain skills lie in the slots behind the main ones, NUMBER_OF_SKILL_SLOT further on.
    // When the hero's ChainSkillIndex is 1, button 1 offers slot 5, and the others keep their own.
    const bool chained = Hero() && Hero()->ChainSkillIndex() == button;
    return hero ? hero->GetSkillSlotBySlotIndex(chained ? button + NUMBER_OF_SKILL_SLOT : button) : nullptr;
}

// A button without a slot gets no callback, so a tap on it doesn't reach the controller.
void SkillBar::ShowSkill(SkillSlotUI& button, ItemSlot* slot) {
    button.Setup(slot, true,
                 slot ? SkillSlotUI::OnClickCallback(engine::Bind(this, &SkillBar::OnClickSkillButton)) : nullptr);
}

void SkillBar::UpdateSkillButton() {
    if (!Hero()) return;
    // The buttons start anew, without the one that would call it off.
    if (PlayerInputController* control = Hero()->PlayerControl()) control->CancelAiming();
    for (int i = 0; i < NUMBER_OF_SKILL_SLOT; ++i)
        if (SkillSlotUI* button = GetSkillButton(i)) ShowSkill(*button, SkillSlotOf(i));
}

void SkillBar::UpdateSkillButtonCoolTime() {
    if (!Hero()) return;
    for (int i = 0; i < NUMBER_OF_SKILL_SLOT; ++i) {
        SkillSlotUI* button = GetSkillButton(i);
        if (!button) continue;
        ItemSlot* slot = SkillSlotOf(i);
        // The slot changes under a button when a chain begins or ends. Comparing first spares the
        // others a new setup.
        if (!slot || button->Slot() != slot) ShowSkill(*button, slot);
        const auto* skill = slot && slot->Item() ? dynamic_cast<const SkillDescriptor*>(slot->Item()->Desc()) : nullptr;
        if (skill) {
            const int* turns = Hero()->SkillCoolDict().Find(skill);
            // A skill that isn't in the dictionary has no turns left to wait. The comparison
            // relies on the order of Actor::SkillUse: the values behind COOLING count as true,
            // COOLING itself and those before it don't.
            button->UpdateCoolTime(turns ? *turns : 0, Hero()->CanUseSkill(*skill) > Actor::SkillUse::COOLING);
        } else if (!slot) {
            button->UpdateCoolTime(0, false);
        }
    }
}

void SkillBar::OnSkillsChanged() {
    UpdateSkillButton();
    UpdateSkillButtonCoolTime();
}

void SkillBar::OnClickSkillButton(engine::Object* skillButtonObj) {
    PlayerInputController* control = Hero() ? Hero()->PlayerControl() : nullptr;
    if (!Floor().IsReady() || !control) return;
    // The callback brings just the object that was tapped, while the controller wants the index
    // too, so the button is looked up by its address.
    for (int i = 0; i < NUMBER_OF_SKILL_SLOT; ++i)
        if (const SkillSlotUI* button = GetSkillButton(i); button && &button->Host() == skillButtonObj)
            return control->Skill(i, skillButtonObj, _skillButtons);
}

void SkillBar::PlaySkillCoolEffect(const SkillDescriptor& skillDesc, bool isPositive) {
    PlaySkillCoolEffect(FindSkillButton(skillDesc), isPositive);
}

void SkillBar::PlaySkillCoolEffect(const SkillSlotUI* button, bool isPositive) {
    SceneManagerGame* manager = SceneManagerGame::Instance();
    if (!button || !manager) return;
    const engine::Camera* camera = manager->UX3DCamera();
    engine::Object* effect = ResourceManager::Create(
        isPositive ? "Prefab/Effect/Fx_Ui/ui_cooltime_buff" : "Prefab/Effect/Fx_Ui/ui_cooltime_debuff",
        manager->UI3DRoot());
    if (!effect || !camera) return;
    // The prefab's own position is kept as an offset from the button's place, which is first
    // carried over into the space of the 3D interface. The effect then takes the camera's
    // rotation, so that it is seen straight on.
    effect->SetPosition(effect->LocalPosition() + manager->TransformUIToUI3D(button->Host().Position()));
    effect->SetRotation(camera->Host().Rotation());
}
