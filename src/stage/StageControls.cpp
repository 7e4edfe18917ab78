/*
 * Turns what the player presses on the stage's screen into changes of the floor, and follows
 * changes of options, orientation and quests. The pad merely records a direction and a count,
 * while the action and the skills go straight to the hero's PlayerInputController. The menu takes
 * two steps: OnClickMenuButton flips it and starts the movement, and MenuButtonsAnimationFinish
 * has to follow before its button works again.
 */
#include "account/EgoPlayer.h"
#include "account/QuestManager.h"
#include "account/UserlogManager.h"
#include "actors/ActorController.h"
#include "actors/control/PlayerInputController.h"
#include "data/world/DungeonLevelDescriptor.h"
#include "engine/draw/Camera.h"
#include "engine/files/Preferences.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/Tween.h"
#include "screens/character/hud/CharacterPopup.h"
#include "screens/character/skills/SkillSlotUI.h"
#include "screens/dungeon/social/OptionPopup.h"
#include "screens/items/InventoryPopup.h"
#include "shell/OptionType.h"
#include "shell/SceneManagerGame.h"
#include "stage/Map.h"
#include "stage/StageInstance.h"
#include "units/Unit.h"

// The direction pad

void StageInstance::Hold(Direction direction, int count) {
    // Nothing moves in this call. Stop goes the same way, with NONE as the direction, and so
    // replaces whatever was held.
    _controlDirection = direction;
    _controlCount = count;
}
void StageInstance::MoveTop(int count) { Hold(Direction::TOP, count); }
void StageInstance::MoveTopRight(int count) { Hold(Direction::TOP_RIGHT, count); }
void StageInstance::MoveRight(int count) { Hold(Direction::RIGHT, count); }
void StageInstance::MoveBottomRight(int count) { Hold(Direction::BOTTOM_RIGHT, count); }
void StageInstance::MoveBottom(int count) { Hold(Direction::BOTTOM, count); }
void StageInstance::MoveBottomLeft(int count) { Hold(Direction::BOTTOM_LEFT, count); }
void StageInstance::MoveLeft(int count) { Hold(Direction::LEFT, count); }
void StageInstance::MoveTopLeft(int count) { Hold(Direction::TOP_LEFT, count); }
void StageInstance::Stop(int count) { Hold(Direction::NONE, count); }

bool StageInstance::Action() {
    PlayerInputController* control = Player() ? Player()->PlayerControl() : nullptr;
    return control && control->Action();
}

// Goes through 0, 1, 2, 3 and back: (3 + 1) % 4 = 0.
void StageInstance::ChangeCameraView() { _mainCameraRotation = (_mainCameraRotation + 1) % 4; }

void StageInstance::ToTheBoss() {
    if (_bossRoomPos) TeleportHero(*_bossRoomPos);
}

void StageInstance::TeleportHero(GridCell cell) {
    // When neither the cell nor one beside it can be had, camera and visibility stay as they were.
    if (!Player() || !PlaceHero(cell)) return;
    UpdateCameraTransform();
    UpdateVisibility();
}

void StageInstance::OnClickSkillButton(engine::Object* skillButtonObj) {
    PlayerInputController* control = Player() ? Player()->PlayerControl() : nullptr;
    if (!_postStartCompleted || !control) return;
    // The pressed object is looked up among the buttons, and its index is the skill's slot. Empty
    // slots are skipped, and an unknown object does nothing.
    for (int i = 0; i < NUMBER_OF_SKILL_SLOT; ++i)
        if (const SkillSlotUI* button = _skillButtons[static_cast<std::size_t>(i)];
            button && &button->Host() == skillButtonObj)
            return control->Skill(i, skillButtonObj, _skillButtons);
}

// The menu

void StageInstance::OnClickMenuButton() {
    engine::Object& menu = _stageUI->Part("UIPanel-Common/Background");
    engine::Object& entries = menu.Part("Buttons");
    menu.Part<ui::Button>("MenuButton").SetEnabled(false);  // until everything has arrived
    // Hidden while the entries move; MenuButtonsAnimationFinish shows it again if the menu ended
    // up open.
    entries.Get<ui::Sprite>()->SetEnabled(false);
    _isMenuOpen = !_isMenuOpen;
    // To open, the entries must be active before their tweens play. To close, they stay active
    // until the movement has ended, or nobody would see them go.
    if (_isMenuOpen) entries.SetActive(true);
    for (const auto& entry : entries.Children())
        if (auto* way = entry->Get<ui::Tween>()) way->Play(_isMenuOpen);
}

void StageInstance::MenuButtonsAnimationFinish() {
    engine::Object& menu = _stageUI->Part("UIPanel-Common/Background");
    menu.Part<ui::Button>("MenuButton").SetEnabled(true);
    menu.Part<ui::Sprite>("Buttons").SetEnabled(_isMenuOpen);
    menu.Part("Buttons").SetActive(_isMenuOpen);
}

void StageInstance::OpenScreen(engine::Object* screen, PopupOptions options) {
    SceneManagerGame* manager = SceneManagerGame::Instance();
    if (manager && screen) manager->PushModal(screen, options);
    // OnClickMenuButton toggles, so without this test a closed menu would open. It runs even when
    // there was no screen to show.
    if (_isMenuOpen) OnClickMenuButton();
}

void StageInstance::OnClickMainSkillButton() { OpenScreen(SceneManagerGame::Instance()->SkillPopup(), {}); }

void StageInstance::OnClickOptionButton() {
    OptionPopup::Open();
    if (_isMenuOpen) OnClickMenuButton();
}

void StageInstance::OnClickInventoryButton() {
    if (_newItemIcon) _newItemIcon->SetActive(false);
    InventoryPopup::Open(InventoryPopup::OpenMode::INVENTORY, true);
    if (_isMenuOpen) OnClickMenuButton();
}

void StageInstance::OnClickCharacterButton() {
    CharacterPopup::Open(true);
    if (_isMenuOpen) OnClickMenuButton();
}

void StageInstance::OnClickQuestButton() {
    if (!_questInfoUI) return;
    _questInfoUI->SetActive(!_questInfoUI->Active());
    // Stored after the flip, so the preference holds what is now on the screen.
    engine::Preferences::Current().SetBool("SHOW_QUEST_INFO", _questInfoUI->Active());
}

void StageInstance::OnClickExitButton() {
    // Goes the way of the back button, with an event that carries no data.
    CustomEvent pressed;
    OnPressBackButton(pressed);
    OnClickMenuButton();
}

// What changes elsewhere

void StageInstance::OnOptionChanged(CustomEvent& event) {
    const int value = event.Get<int>("value");
    auto* camera = _mainCamera ? _mainCamera->Get<engine::Camera>() : nullptr;
    switch (event.Get<OptionType>("type")) {
        case OptionType::CONTROL:
            SetupControlLayout();
            break;
        case OptionType::CONTROL_SCALE:
            ScalePad(static_cast<float>(value) / 100);
            // The option is a percentage: 80 gives a scale of 0.8.
            break;
        case OptionType::GRAPHIC:
            // A level without a skybox keeps the camera's clear mode, whatever the option says;
            // visibility is updated in either case.
            if (camera && _levelDesc && !_levelDesc->_skybox.empty())
                camera->clear = value != 0 ? engine::Clear::Sky : engine::Clear::Color;
            UpdateVisibility();
            break;
        case OptionType::GRID:
            if (!_map) break;
            if (value == 1)
                _map->ShowBlockGrid();
            else
                _map->HideBlockGrid();
            break;
        case OptionType::HDR:
            if (camera) camera->hdr = value == 1;
            break;
        default:
            break;
    }
}

void StageInstance::OnDeviceOrientationChanged(CustomEvent& event) {
    const int orientation = event.Get<int>("orientation");
    // The same orientation reported again doesn't lay the screen out anew.
    if (orientation == _currentOrientation) return;
    _currentOrientation = orientation;
    if (IsLandscapeLayout())
        SetupLandscapeLayout(orientation);
    else
        SetupPortraitLayout(orientation);
}

void StageInstance::OnQuestObjectiveUpdated(CustomEvent&) {
    if (_questLabel) _questLabel->SetText(EgoPlayer::Instance().Quest().GetQuestText());
}

void StageInstance::OnSkillPopupClosed(CustomEvent&) {
    UpdateSkillButton();
    UpdateSkillButtonCoolTime();
}

// The way to another stage, which the next frame takes. What lies around the hero comes along.
void StageInstance::OnExecuteEventScene(CustomEvent& event) {
    _playCollapseEffect = false;
    // Without a spot the event leads to no other stage: nothing is picked up or reserved, though
    // the collapse effect is off by now.
    if (!event.Has("spotId")) return;
    if (Player()) PickAllNearbyItems(*Player());
    // OnBossRoomPopupClosed looks at this too: after a victory, a reserved event leads to
    // CLEAR_EVENT instead of POST_CLEAR.
    _reservedEvent = event;
    UserlogManager::Instance().SendToSyncUserlog(true);
}
