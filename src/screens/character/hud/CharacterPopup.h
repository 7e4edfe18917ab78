#pragma once

#include "account/heroes/Character.h"
#include "screens/character/hud/UIModelController.h"
#include "shell/PopupBase.h"

class CustomEvent;

// The sheet of the hero: the level, the numbers that count in a fight, and what the hero wears. Its tabs lead to the
// inventory and to the skills. There is one for the whole run.
class CharacterPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as);

    static CharacterPopup* Shared();  // the game's; none if it has no such sheet
    // Sets that one up for the current hero, and pushes it.
    static CharacterPopup* Open(bool stageMode = false, bool skipTweening = false);

    void Setup(Character* hero, bool stageMode);

    bool Reusable() const override { return true; }
    void Sync() override;

    void OnEnable() override;
    void OnFrame() override { _modelController.Update(true); }
    void OnDisable() override;

private:
    void OnStartTweenFinished() override;
    void ShowModel();
    void ShowLevel();
    void ShowRow(const std::string& row, std::string_view value, Color color);
    void OnEgoCharacterChanged(CustomEvent& event);
    void OnClickDetail() { Part("Background/Detail").SetActive(true); }
    void OnClickCloseDetail() { Part("Background/Detail").SetActive(false); }
    void OnClickInventoryButton();
    void OnClickSkillButton();

    engine::Ref<Character> _hero;
    bool _stageMode = false;  // it was opened in a dungeon
    UIModelController _modelController;
};
