#pragma once

#include "engine/scene/Object.h"
#include "stage/StagePart.h"

// The buttons that lead from the floor to other screens: a menu that unfolds, and the bag's short cut.
class HudMenu final : public StagePart {
public:
    void Attach(engine::Object& stageUI);  // folded
    void AllowSkillScreen(bool allow);
    void ShowNews();  // that the bag has some

private:
    void OnClickMenuButton();
    void MenuButtonsAnimationFinish();
    void Fold();
    void OnClickInventoryButton();
    void OnClickCharacterButton();
    void OnClickMainSkillButton();
    void OnClickOptionButton();
    void OnClickExitButton();

    engine::Ref<engine::Object> _menu, _newItemIcon;
    bool _isMenuOpen = false;
};
