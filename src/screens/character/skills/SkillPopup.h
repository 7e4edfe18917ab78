#pragma once

#include <vector>

#include "account/items/ItemSlot.h"
#include "screens/Pages.h"
#include "shell/PopupBase.h"

class SkillRowUI;

// The skills that the hero has learned, and the sets in which they are taken along: a tap chooses a skill, the next one
// its slot. There is one for the whole run (SceneManagerGame::SkillPopup); it needs no set-up before it is pushed.
class SkillPopup final : public PopupBase {
public:
    static constexpr const char* SKILL_POPUP_CLOSED = "SKILL_POPUP_CLOSED";  // on the bus, whenever it is hidden

    static void Describe(engine::ClassInfo& as);

    bool Reusable() const override { return true; }
    void Sync() override;

    // What its rows and slots report.
    void OnClickEquipButton(const SkillRowUI& row);
    void OnClickEnhanceButton(const SkillRowUI& row);
    void EquipSkillSelectedSlot(int index);  // without a chosen skill, the slot is emptied
    void OnClickBackground() override;

    void OnEnable() override;
    void OnDisable() override;

private:
    static constexpr int SKILL_NUMBER_PER_PAGE = 4;

    void SyncCharacter();
    void ShowTabs();
    void ShowColumn(int column);
    void ShowRows();
    bool IsEquippedSkill(const ItemSlot& slot) const;
    void ChooseSet(int index);
    void Select(ItemSlot* slot);

    void OnClickTab(engine::Object& tab);
    void OnClickForwardButton();
    void OnClickBackwardButton();
    void OnClickCharacterSwapButton();
    void OnClickCharacterButton();
    void OnClickInventoryButton();

    std::vector<engine::Ref<ItemSlot>> _skillInfoList;  // the slots of the skill bag that are listed
    Pages _pages{SKILL_NUMBER_PER_PAGE};
    engine::Ref<ItemSlot> _selectedSkillSlot;
};
