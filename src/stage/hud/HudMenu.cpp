/*
 * Connects the buttons of the common panel with the screens they open and runs the folding menu.
 * Opening and closing go through one toggle, which locks the menu button, plays the entries'
 * tweens and leaves the rest to the end of one of them. That final step unlocks the button and,
 * after folding, switches the entries off. _isMenuOpen changes at the start of the movement, so it
 * tells where the menu is heading.
 */
#include "stage/hud/HudMenu.h"

#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "engine/ui/Button.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/Tween.h"
#include "screens/character/hud/CharacterPopup.h"
#include "screens/dungeon/social/OptionPopup.h"
#include "screens/items/bag/InventoryPopup.h"
#include "shell/SceneManagerGame.h"
#include "stage/StageInstance.h"
#include "stage/play/StageExits.h"

void HudMenu::Attach(engine::Object& stageUI) {
    engine::Object& panel = stageUI.Part("UIPanel-Common");
    _menu = &panel.Part("Background");
    _newItemIcon = panel.Find("inv_bg/InventoryButton/NewIcon");

    // The paths start at the common panel. The bag has two buttons, one in the menu and one
    // outside it, and both lead to the same handler.
    const std::pair<const char*, void (HudMenu::*)()> clicks[] = {
        {"Background/MenuButton", &HudMenu::OnClickMenuButton},
        {"Background/Buttons/InventoryButton", &HudMenu::OnClickInventoryButton},
        {"Background/Buttons/CharacterButton", &HudMenu::OnClickCharacterButton},
        {"Background/Buttons/SkillButton", &HudMenu::OnClickMainSkillButton},
        {"Background/Buttons/OptionButton", &HudMenu::OnClickOptionButton},
        {"Background/Buttons/ExitButton", &HudMenu::OnClickExitButton},
        {"inv_bg/InventoryButton", &HudMenu::OnClickInventoryButton},
    };
    for (const auto& [path, handler] : clicks)
        if (auto* button = panel.Find<ui::Button>(path)) button->clicked.Add(engine::Bind(this, handler));
    // The tween of this one entry stands for them all: its end is what completes the folding or
    // unfolding.
    if (auto* last = _menu->Find<ui::Tween>("Buttons/InventoryButton"))
        last->finished.Add(engine::Bind(this, &HudMenu::MenuButtonsAnimationFinish));

    _isMenuOpen = false;
    // The entries are hidden to match the flag, without playing a tween.
    Show(_menu->Find("Buttons"), false);
}

void HudMenu::AllowSkillScreen(bool allow) {
    // May be called before Attach, when there is no menu yet, and then does nothing.
    if (auto* button = _menu ? _menu->Find<ui::Button>("Buttons/SkillButton") : nullptr) button->SetEnabled(allow);
}

void HudMenu::ShowNews() { Show(_newItemIcon, EgoPlayer::Instance().Inven().HasNews()); }

// Folding and unfolding

void HudMenu::OnClickMenuButton() {
    engine::Object& entries = _menu->Part("Buttons");
    _menu->Part<ui::Button>("MenuButton").SetEnabled(false);  // until everything has arrived
    _isMenuOpen = !_isMenuOpen;
    if (_isMenuOpen) entries.SetActive(true);  // first: the ground takes its place only while it is switched on
    // The ground behind the entries is hidden while they move and comes back in
    // MenuButtonsAnimationFinish.
    entries.Get<ui::Sprite>()->SetEnabled(false);
    // The same tweens serve both ways, forwards to unfold and backwards to fold.
    for (const auto& entry : entries.Children())
        if (auto* way = entry->Get<ui::Tween>()) way->Play(_isMenuOpen);
}

void HudMenu::MenuButtonsAnimationFinish() {
    _menu->Part<ui::Button>("MenuButton").SetEnabled(true);
    // Entries that fold are switched off only now; any earlier and their way back wouldn't be
    // seen.
    _menu->Part("Buttons").SetActive(_isMenuOpen);
    _menu->Part<ui::Sprite>("Buttons").SetEnabled(true);
}

void HudMenu::Fold() {
    // The bag's outer button can be pressed while the menu is folded. A plain toggle would unfold
    // it then.
    if (_isMenuOpen) OnClickMenuButton();
}

// The entries

void HudMenu::OnClickInventoryButton() {
    InventoryPopup::Open(InventoryPopup::OpenMode::INVENTORY, true);
    Fold();
}

void HudMenu::OnClickCharacterButton() {
    CharacterPopup::Open(true);
    Fold();
}

void HudMenu::OnClickMainSkillButton() {
    SceneManagerGame& manager = *SceneManagerGame::Instance();
    // Without a skill screen nothing is pushed, but the menu folds all the same.
    if (engine::Object* screen = manager.SkillPopup()) manager.PushModal(screen, {});
    Fold();
}

void HudMenu::OnClickOptionButton() {
    OptionPopup::Open();
    Fold();
}

void HudMenu::OnClickExitButton() {
    Floor().Exits().OnPressBackButton();
    OnClickMenuButton();
}
