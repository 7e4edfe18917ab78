/*
 * Ties the floor to its UI tree and fits that tree to portrait or landscape. AttachUI finds the
 * widgets by path, keeps them in fields and hooks up the click handlers, so it comes before the
 * rest. LayOutFor picks one of two side panels and refills _skillButtons from it, then hands over
 * to InvalidateUI, which settles what an event scene leaves visible and has SetupControlLayout
 * place the control pad again. The skill buttons are bound to the hero's slots on each layout, and
 * the cooldown update binds them again when a slot has changed.
 */
#include "account/EgoPlayer.h"
#include "account/SkillItem.h"
#include "actors/control/PlayerInputController.h"
#include "core/RepeatButton.h"
#include "core/SoundManager.h"
#include "data/battle/SkillDescriptor.h"
#include "data/world/DungeonLevelDescriptor.h"
#include "data/world/EventSceneDescriptor.h"
#include "engine/draw/Environment.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Tween.h"
#include "engine/ui/Widget.h"
#include "screens/character/skills/SkillSlotUI.h"
#include "screens/dungeon/event/EventPopup.h"
#include "stage/StageInstance.h"
#include "units/Unit.h"

namespace {

using Side = ui::Widget::Side;

constexpr float SOUND_REACH = 65;

}  // namespace

void StageInstance::AttachUI() {
    engine::Object& ui = *_stageUI;
    _itemOverlay = ui.Find("GetItemOverlay");
    _objectiveOverlay = ui.Find("ObjectiveOverlay");
    _hudPanelLower = ui.Find("HUDPanel-Lower");
    _hudPanelUpper = ui.Find("HUDPanel-Upper");
    _classicBG = ui.Find("ControlPanel/ClassicBackground");
    _smartBG = ui.Find("ControlPanel/SmartBackground");
    _entrance = ui.Find("Entrance");
    _tipLabel = ui.Find<ui::Label>("TipLabel");
    _turnCountLabel = ui.Find<ui::Label>("TurnCountLabel");
    _failButton = ui.Find("FailButton");
    _newItemIcon = ui.Find("UIPanel-Common/inv_bg/InventoryButton/NewIcon");

    const struct {
        const char* button;
        void (StageInstance::*handler)();
    } clicks[] = {
        {"UIPanel-Common/Background/MenuButton", &StageInstance::OnClickMenuButton},
        {"UIPanel-Common/Background/Buttons/InventoryButton", &StageInstance::OnClickInventoryButton},
        {"UIPanel-Common/Background/Buttons/CharacterButton", &StageInstance::OnClickCharacterButton},
        {"UIPanel-Common/Background/Buttons/SkillButton", &StageInstance::OnClickMainSkillButton},
        {"UIPanel-Common/Background/Buttons/OptionButton", &StageInstance::OnClickOptionButton},
        {"UIPanel-Common/Background/Buttons/ExitButton", &StageInstance::OnClickExitButton},
        {"UIPanel-Common/inv_bg/InventoryButton", &StageInstance::OnClickInventoryButton},
        {"UIPanel-Common/inv_bg/QuestButton", &StageInstance::OnClickQuestButton},
        {"FailButton", &StageInstance::OnClickFailButton},
    };
    // A path that the tree lacks is skipped, so a button can be left out of the UI without
    // breaking the others.
    for (const auto& [path, handler] : clicks)
        if (auto* button = ui.Find<ui::Button>(path)) button->clicked.Add(engine::Bind(this, handler));
    // Both buttons do the same: the first belongs to the pad and serves portrait, the second
    // stands alone for landscape. SetupControlLayout shows one of them at most.
    for (const char* path : {"ControlPanel/ClassicBackground/Action", "ControlPanel/ActionButton"})
        if (auto* button = ui.Find<ui::Button>(path)) button->clicked.Add(engine::Bind(this, &StageInstance::Action));
    if (auto* last = ui.Find<ui::Tween>("UIPanel-Common/Background/Buttons/InventoryButton"))
        last->finished.Add(engine::Bind(this, &StageInstance::MenuButtonsAnimationFinish));
    if (_classicBG)
        for (RepeatButton* arrow : _classicBG->GetAllInChildren<RepeatButton>()) arrow->Target = &Host();

    // The flag and the row of buttons are set together, so that the menu starts closed in both.
    _isMenuOpen = false;
    Show(ui.Find("UIPanel-Common/Background/Buttons"), false);
    if (SoundManager* sounds = SoundManager::Instance()) {
        sounds->SetListenerObj(_listenerObj);
        sounds->SetMaxDistance(SOUND_REACH);
    }
}

void StageInstance::DetachUI() {
    if (SoundManager::HasInstance()) SoundManager::Instance()->SetListenerObj(nullptr);
    Show(_stageUI, false);
}

void StageInstance::SetupPortraitLayout(int deviceOrientation) { LayOutFor(deviceOrientation, false); }

void StageInstance::SetupLandscapeLayout(int deviceOrientation) { LayOutFor(deviceOrientation, true); }

// Both panels are hidden first, and the chosen one is switched on only after its buttons are
// filled. InvalidateUI has to stay last: it may hide the panel again, for an event scene or when
// skills are disabled.
void StageInstance::LayOutFor(int deviceOrientation, bool landscape) {
    _currentOrientation = deviceOrientation;
    for (const char* panel : {"UIPanel-Portrait", "UIPanel-Landscape"}) Show(_stageUI->Find(panel), false);

    // On a wide screen the camera is nearer: there, fog must be thicker to look alike.
    if (_levelDesc) {
        auto& air = engine::Environment::Current();
        // Computed from the level's record and not from the current values, so turning the device
        // repeatedly does not add up. In landscape a density of 0.01 becomes 0.018, and a start of
        // 16 moves in to 10.
        air.fogDensity = _levelDesc->_fogDensity * (landscape ? 1.8f : 1);
        air.fogStart = _levelDesc->_fogStart / (landscape ? 1.6f : 1);
        air.fogEnd = _levelDesc->_fogEnd / (landscape ? 1.6f : 1);
    }
    SetupControlLayout();

    engine::Object& panel = _stageUI->Part(landscape ? "UIPanel-Landscape" : "UIPanel-Portrait");
    // The names count from 1 and the array from 0, so entry 0 is SkillButton1. The old panel's
    // buttons are replaced here, which is why the updates below must come after. An entry may be
    // null, and the loops over the array test for that.
    for (int i = 0; i < NUMBER_OF_SKILL_SLOT; ++i)
        _skillButtons[static_cast<std::size_t>(i)] =
            panel.Find<SkillSlotUI>("Background/SkillButton" + std::to_string(i + 1) + "/Background");
    // The skill buttons sit under this Background, so hiding it takes them all away at once in the
    // pub.
    if (IsPub()) {
        Show(panel.Find("Background"), false);
        Show(_stageUI->Find("UIPanel-Common/ExpBackground"), false);
    }
    if (engine::Object* boss = _stageUI->Find("BossHp")) boss->SetLocalPosition({0, landscape ? 280 : 436, 0});
    UpdateSkillButton();
    UpdateSkillButtonCoolTime();
    // A camera held on a cell is aimed at it again under the new layout.
    if (_cameraFixed) SetCameraTarget(_cameraFixedCell.x, _cameraFixedCell.y, 1);
    panel.SetActive(true);
    InvalidateUI();
}

void StageInstance::SetupControlLayout() {
    const bool landscape = IsLandscapeLayout();
    const bool classic =
        EgoPlayer::Instance().ControlType() == static_cast<int>(PlayerInputController::ControlType::CLASSIC);
    const bool shown = classic && !IsEventMode();
    engine::Object* actionButton = _stageUI->Find("ControlPanel/ActionButton");
    // Set before the return below, so this button is right even if the tree has no classic pad.
    Show(actionButton, shown && landscape);
    if (!_classicBG) return;
    if (auto* pad = _classicBG->Get<ui::Widget>()) {
        // Its middle: by the left thumb, or between both.
        const vec2 middle = landscape ? vec2(240, 210) : vec2(0, 354);
        const vec2 half = landscape ? vec2(2, 2) : vec2(1, 1);
        const float column = landscape ? 0 : 0.5f;
        // Each edge is the middle less or plus the half size, measured from the column: in
        // landscape 238 to 242 across and 208 to 212 up, in portrait -1 to 1 and 353 to 355.
        pad->SetAnchor(Side::Left, column, middle.x - half.x);
        pad->SetAnchor(Side::Right, column, middle.x + half.x);
        pad->SetAnchor(Side::Bottom, 0, middle.y - half.y);
        pad->SetAnchor(Side::Top, 0, middle.y + half.y);
    }
    Show(_classicBG->Find("Action"), !landscape);
    _classicBG->SetActive(shown);
    ScalePad(EgoPlayer::Instance().ControlScale());
}

void StageInstance::ScalePad(float setting) {
    // A setting of 0 gives a scale of 0.8, 0.5 gives 1 and 1 gives 1.2. The setting is not clamped
    // here.
    if (_classicBG) _classicBG->SetLocalScale(0.8f + 0.4f * setting);
}

void StageInstance::InvalidateUI() {
    if (!_stageUI) return;
    const bool scene = IsEventMode();
    Show(_hudPanelLower, !scene);
    const bool withSkills = !IsEventPlayMode() || _eventPopup->SkillEnabled();
    Show(_stageUI->Find(IsLandscapeLayout() ? "UIPanel-Landscape" : "UIPanel-Portrait"), !scene && withSkills);
    // During event play the common panel needs a popup whose record asks for it; a scene in event
    // mode hides it regardless.
    const bool withUI = !IsEventPlayMode() || (_eventPopup && _eventPopup->Desc()->_showPlayUI);
    Show(_stageUI->Find("UIPanel-Common"), !scene && withUI);
    SetupControlLayout();
}

// Skill buttons

// The slot whose skill a button offers: after its main skill, the chain skill behind it.
ItemSlot* StageInstance::SkillSlotOf(int button) const {
    Character* hero = EgoPlayer::Instance().Current();
    // Chain skills lie one full set of slots further on. With a chain index of 2, button 2 reads
    // slot 2 + NUMBER_OF_SKILL_SLOT while the other buttons keep their own index. Without a
    // current hero the result is null.
    const bool chained = Player() && Player()->ChainSkillIndex() == button;
    return hero ? hero->GetSkillSlotBySlotIndex(chained ? button + NUMBER_OF_SKILL_SLOT : button) : nullptr;
}

// An empty slot is still passed on, so that the button drops its former skill, but it comes
// without a click handler.
void StageInstance::ShowSkill(SkillSlotUI& button, ItemSlot* slot) {
    button.Setup(slot, true,
                 slot ? SkillSlotUI::OnClickCallback(engine::Bind(this, &StageInstance::OnClickSkillButton)) : nullptr);
}

void StageInstance::UpdateSkillButton() {
    if (!Player()) return;
    // The buttons start anew, without the one that would call it off.
    if (PlayerInputController* control = Player()->PlayerControl()) control->CancelAiming();
    for (int i = 0; i < NUMBER_OF_SKILL_SLOT; ++i)
        if (SkillSlotUI* button = _skillButtons[static_cast<std::size_t>(i)]) ShowSkill(*button, SkillSlotOf(i));
}

void StageInstance::UpdateSkillButtonCoolTime() {
    if (!Player()) return;
    for (int i = 0; i < NUMBER_OF_SKILL_SLOT; ++i) {
        SkillSlotUI* button = _skillButtons[static_cast<std::size_t>(i)];
        if (!button) continue;
        ItemSlot* slot = SkillSlotOf(i);
        // Catches a button moving to its chain skill and back, since SkillSlotOf then answers with
        // another slot. Buttons whose slot is unchanged are not set up again.
        if (!slot || button->Slot() != slot) ShowSkill(*button, slot);
        const auto* skill = slot && slot->Item() ? dynamic_cast<const SkillDescriptor*>(slot->Item()->Desc()) : nullptr;
        if (skill) {
            // A skill that is missing from the dictionary has no turns left to wait. The
            // comparison relies on the order of SkillUse: values after COOLING count as ready, so
            // a new value must be put on the proper side of it.
            const int* turns = Player()->SkillCoolDict().Find(skill);
            button->UpdateCoolTime(turns ? *turns : 0, Player()->CanUseSkill(*skill) > Actor::SkillUse::COOLING);
        } else if (!slot) {
            // Only an empty slot is reset here. A slot whose item is not a skill keeps what its
            // button shows.
            button->UpdateCoolTime(0, false);
        }
    }
}
