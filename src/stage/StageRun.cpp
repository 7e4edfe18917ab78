/*
 * Keeps a stage running: fixed steps move the actors, frames draw them in between and drive HUD,
 * input and camera, and turns let everybody act. OnStep records where units and gimmicks came from
 * and went to, and Glide places them between the two until the next step puts them back. OnFrame
 * does little more than that until the start is complete, then handles a reserved change of stage
 * before it checks challenges. A turn goes from StartTurn to EndTurn, whose order matters, since
 * cooldowns, challenges and stairs build on what came before.
 */
#include <algorithm>
#include <cmath>

#include "account/EgoPlayer.h"
#include "account/EventQuestTrigger.h"
#include "account/RecordManager.h"
#include "actors/ActorController.h"
#include "core/ResourceManager.h"
#include "core/Well512.h"
#include "data/store/TableManager.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/Clock.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "shell/SceneManagerGame.h"
#include "stage/Costume.h"
#include "stage/GridRoom.h"
#include "stage/Map.h"
#include "stage/Minimap.h"
#include "stage/StageInstance.h"
#include "units/Gimmick.h"
#include "units/Prop.h"
#include "units/Unit.h"

using engine::Localized;
using engine::Object;

namespace {

constexpr float HEARING_HEIGHT = 30;  // the ear is on the view line, so far above the floor
constexpr float PINCH_SPEED = 20;
constexpr float LOOK_UP = 0.9f, LOOK_UP_RANGE = 6;  // how far, and from the threshold to the nearest zoom
constexpr int FALL_DISTANCE = 3;                    // from the hero, at most

void ShowNumber(Object* part, int number) {
    auto* label = part ? part->Get<ui::Label>() : nullptr;
    if (label) label->SetText(std::to_string(number));
}

// Where a line through `from` comes to a height.
vec3 At(vec3 from, vec3 direction, float height) { return from - direction * ((from.y - height) / direction.y); }

}  // namespace

// Actors move in fixed steps. Between two steps they are shown on their way: else they, and the whole picture with the
// hero, would stutter on every screen that has another rate. Steps find everybody where the last one has put them.
void StageInstance::OnStep() {
    // Glide left the objects short of their goal, and the step must start from the goal. One that
    // no longer stands where Glide put it was moved by something else, and that place is
    // respected.
    for (const Gliding& one : _gliding)
        if (one.object && one.object->LocalPosition() == one.shown) one.object->SetLocalPosition(one.to);
    _gliding.clear();
    const auto add = [this](const auto& actors) {
        for (const auto& actor : actors)
            if (actor) _gliding.push_back({&actor->Host(), actor->Host().LocalPosition()});
    };
    // Only units and gimmicks glide; props are drawn where they are.
    add(_units);
    add(_gimmicks);
    ActorManager::OnStep();
    std::erase_if(_gliding, [](Gliding& one) {
        if (!one.object) return true;
        // Glide moves an object only while it stands at `shown`, so this has to begin as its true
        // place after the step.
        one.to = one.shown = one.object->LocalPosition();
        return one.to == one.from || glm::distance(one.from, one.to) > TILE_SIZE;  // that was no step, but a leap
    });
}

void StageInstance::Glide() {
    const float part = engine::Clock::Current().StepPart();
    for (Gliding& one : _gliding) {
        if (!one.object || one.object->LocalPosition() != one.shown) continue;
        // With a part of 0.25, an actor on its way from x 4 to x 5 is drawn at 4.25. The picture
        // thus trails the steps a little.
        one.shown = glm::mix(one.from, one.to, part);
        one.object->SetLocalPosition(one.shown);
    }
}

void StageInstance::OnFrame() {
    Glide();
    if (!_preUpdateCompleted) PreUpdate();
    // Until the start is complete, a frame only glides and runs PreUpdate.
    if (!_postStartCompleted) return;
    CheckExit();
    ActorManager::OnFrame();
    if (_minimap) _minimap->UpdateTarget(_player);
    if (IsCalm()) UpdatePlayer();

    // Taken before the camera moves, to tell below whether it has reached another cell.
    const auto seen = _cameraGridPos;
    UpdateCameraTransform();
    const bool hasMoved = _cameraGridPos != seen;
    // The flag turns true with the first report, so the quests hear of this floor once. The room
    // is given as 0; rooms report themselves in OnRoomPhaseChanged.
    if (!std::exchange(_updateEnterDungeon, true))
        EgoPlayer::Instance().Trigger().UpdateEnterDungeon(_desc->_id, _levelDesc->_id, _floorDesc->_id, 0);
    // The stage is about to be left, so the rest of the frame is dropped.
    if (_clearState == StageClearState::NOT_CLEAR && ExecuteReservedEvent()) return;
    CheckClearGridBlock();
    // A scene has no turns, and so no EndTurn to refresh what is visible; the camera's movement
    // does it instead.
    if (IsEventMode() && hasMoved) UpdateVisibility();
    if (_mode == StagePlayMode::SURVIVAL && _scoreLabel) {
        const std::string score = std::to_string(EgoPlayer::Instance().BossrunCurrentScore);
        if (_scoreLabel->Text() != score) _scoreLabel->SetText(score);
    }
}

// The hero

void StageInstance::PreUpdate() {
    // Set before the hero is looked for, so that this runs once even on a stage without one.
    _preUpdateCompleted = true;
    if (!_player) return;
    DressHero();
    _player->Restore(0, false);
    UpdateSkillButtonCoolTime();
}

void StageInstance::DressHero() { PutOnCostume(*_player, _charDesc); }

void StageInstance::UpdatePlayer() {
    if (!_player) return;
    const vec3 place = _player->Host().Position();
    if (_pointLightObj) _pointLightObj->SetPosition(place + LAMP);
    // It follows the hero over the floor but keeps its own height.
    if (_envEffectObj) _envEffectObj->SetLocalPosition({place.x, _envEffectObj->LocalPosition().y, place.z});
    const EgoPlayer& account = EgoPlayer::Instance();
    // The last amount shown is remembered in the same expression, so the label is written only
    // when the gold has changed.
    if (account.Gold() != _gold) ShowNumber(HudPart("UIPanel-Common/Background/GoldLabel"), _gold = account.Gold());
    if (account.Crystal() != _crystal)
        ShowNumber(HudPart("UIPanel-Common/Background/CrystalLabel"), _crystal = account.Crystal());
    _player->Controller()->ProcessInput();
}

bool StageInstance::ExecuteReservedEvent() {
    if (!_reservedEvent) return false;
    // Taken out before it is acted on, so that the next frame can't enter the same stage again.
    const CustomEvent event = *std::exchange(_reservedEvent, std::nullopt);
    _manager->SetSetupJson(MakeSetupJson({.spotId = event.Get<int>("spotId"),
                                          .levelId = event.Get<int>("levelId"),
                                          .floorId = event.Get<int>("floorId"),
                                          .eventId = event.Get<int>("eventId")}));
    _manager->State().SendEvent("ENTER_STAGE");
    return true;
}

void StageInstance::UpdateVisibility() {
    // A copy, since actors may be added or removed during the loop.
    const auto actors = _actorDict;
    for (const auto& [id, each] : actors)
        if (auto* actor = dynamic_cast<Actor*>(each.Get())) actor->UpdateVisibility();
    // A single boss has the large bar of the HUD.
    for (const auto& boss : _bossList)
        if (boss && boss->Controller()->IsEngaged()) boss->SetShowHpBar(_bossList.size() > 1);
}

// Turns

bool StageInstance::MayPlayerAct() const {
    // The turn system's own conditions come first; a scene, a departure or an open offer of
    // resurrection also holds the hero back.
    return SimultaneousTurnSystem::MayPlayerAct() && IsCalm() && !_isLeaving && !IsOfferingResurrection();
}

void StageInstance::UpdateControlState() {
    // A hero who can't be controlled would hold up everybody, so the turn starts without an
    // action.
    if (_player && _player->IsAlive() && !_player->Condition().Controllable()) StartTurn(nullptr);
}

void StageInstance::StartTurn(ActionPtr playerAction) {
    if (IsEventMode()) return;
    if (IsPub()) {  // without turns
        // In the pub the action goes straight into the hero's queue, and is dropped if the queue
        // takes no more.
        if (_player && playerAction && _player->Controller()->CanAddActionQueue())
            _player->Controller()->AddActionQueue(std::move(playerAction));
        return;
    }
    Object* skills = HudPart("UIPanel-Common/Background/Buttons/SkillButton");
    // Off for the length of the turn. CheckPlayerEngaged, called from EndTurn, switches it on
    // again once no skill is cooling down.
    if (auto* button = skills ? skills->Get<ui::Button>() : nullptr) button->SetEnabled(false);
    SimultaneousTurnSystem::StartTurn(std::move(playerAction));
}

// Calls the base directly, so the cases for scenes and the pub and the switching off of the button
// don't apply.
void StageInstance::SkipTurn() { SimultaneousTurnSystem::StartTurn(nullptr); }

void StageInstance::EndTurn() {
    // Before all else, so that things within reach are taken or broken before challenges are
    // counted.
    if (_player && _player->IsAlive()) InteractProp(*_player, _player->x(), _player->y(), true);
    UpdateVisibility();
    // They come and go meanwhile. One that fails takes nothing from the others.
    const auto each = [](const auto& actors, auto call) {
        const auto now = actors;
        for (const auto& actor : now)
            if (actor) engine::log::Guarded(actor->Host().Name(), [&] { call(*actor); });
    };
    // Cooldowns fall before CheckPlayerEngaged looks whether any are left for the skill button.
    each(_units, [](Unit& unit) { unit.SkillCoolTimeDown(); });
    EndTurnPlatforming();
    CheckSpawnUnitAndTreasure(false);
    CheckPlayerEngaged();
    const auto end = [](Actor& actor) { actor.EndTurn(); };
    each(_units, end);
    each(_props, end);
    each(_gimmicks, end);
    // Late, because it may lead away from this floor, and by now every actor's turn has been
    // ended.
    UseStairs();
    UpdateSkillButtonCoolTime();
    SimultaneousTurnSystem::EndTurn();
}

// What the hero stands on may lead to another floor. Who has fallen stays.
void StageInstance::UseStairs() {
    if (!_player || !_player->IsAlive()) return;
    switch (_map->GetCollision(_player->x(), _player->y())) {
        case GridCell::PASSAGE:
            return ExitPassage();
        case GridCell::END: {
            const DungeonLevelDescriptor* last = _levelDesc->_prevLevel;
            const bool isOpen = last && EgoPlayer::Instance().Record().IsLevelCleared(_desc->_id, last->_id);
            // Any one of three opens the way: the level before is on record as cleared, this stage
            // is no longer uncleared, or more floors follow. On the last floor of a level with
            // none before it, only clearing the stage helps.
            if (isOpen || _clearState != StageClearState::NOT_CLEAR || !_levelDesc->IsLastFloor(_floorDesc))
                return ExitDown();
            return Refuse("CANNOT_MOVE_DOWNSTAIRS_");
        }
        case GridCell::START:
            // The way up leads nowhere; in a dungeon the hero says so.
            if (_desc->_type == DungeonDescriptor::DungeonType::DUNGEON) Refuse("CANNOT_MOVE_UPSTAIRS_");
            return;
        default:
            return;
    }
}

void StageInstance::Refuse(const std::string& words) {
    // The text's key ends in the hero's keyword, so each hero can have own words. Staying on the
    // stairs for several turns keeps one bubble, as AddHUDChat leaves the same text alone.
    if (const Character* hero = EgoPlayer::Instance().Current())
        AddHUDChat(_player, Localized(words + hero->Keyword()), 3);
}

// The camera

void StageInstance::SetCameraTarget(Actor* actor, float time) {
    // Brings the camera up to date for the old target first, since the transition starts from
    // where it stands.
    UpdateCameraTransform();
    _cameraFixed = false;
    _cameraTarget = actor;
    // Null means back to the hero.
    if (const Actor* target = actor ? actor : _player.Get()) StartTransition(target->Host().Position(), time);
}

void StageInstance::SetCameraTarget(int x, int y, float time) {
    UpdateCameraTransform();
    // Keeps UpdateCameraTransform from following the hero once the cell has been reached.
    _cameraFixed = true;
    _cameraFixedCell = {x, y};
    _cameraTarget = nullptr;
    StartTransition(GetActorPosition(x, y), time);
}

void StageInstance::StartTransition(vec3 target, float time) {
    if (!_mainCamera) return;
    _cameraTransition = true;
    _cameraTransitionCount = 0;
    _cameraTransitionTime = time;
    _cameraPosFrom = _mainCamera->Position();
    // The goal is worked out once. If the target walks on meanwhile, Follow catches up when the
    // transition ends.
    _cameraPosTo = CameraPlaceFor(target);
}

vec3 StageInstance::CameraPlaceFor(vec3 target) const {
    const float distance = _mainCameraZoom * (IsLandscapeLayout() ? 0.6f : 1);
    // Quarter turns, shifted by 45 degrees: rotation 0 looks along 45, rotation 1 along 135. The
    // camera stands as high as it stands back, so a zoom of 20 puts it 20 up and 20 away, or 12
    // and 12 in landscape.
    const float turn = static_cast<float>(_mainCameraRotation) * 90 + 45;
    return target + engine::FromAngles({0, turn, 0}) * vec3(0, distance, -distance);
}

void StageInstance::UpdateCameraTransform() {
    if (!_mainCamera) return;
    // This may end the transition, and then Follow takes over within the same frame.
    if (_cameraTransition) MoveOn();
    const Actor* target = _cameraTarget ? _cameraTarget.Get() : _player.Get();
    if (!_cameraTransition && !_cameraFixed && target) Follow(target->Host().Position());

    const vec3 place = _mainCamera->Position(), forward = _mainCamera->Forward();
    // At divides by this, so a level view has to stop here.
    if (forward.y == 0) return;  // it has never looked at the floor
    if (_listenerObj) {
        // From a height of 50 with a slope of -0.5, the line is followed for 40 units to come down
        // to 30.
        _listenerObj->SetPosition(At(place, forward, HEARING_HEIGHT));
        _listenerObj->SetRotation(_mainCamera->Rotation());
    }
    _cameraGridPos = GetNearestGrid(At(place, forward, 0));
}

void StageInstance::MoveOn() {
    _cameraTransitionCount += engine::Clock::Current().Delta();
    // After 0.5 of 2 seconds the camera is a quarter of the way. The clamp keeps a late last frame
    // from shooting past the goal.
    const float way = std::clamp(_cameraTransitionCount / _cameraTransitionTime, 0.f, 1.f);
    _mainCamera->SetPosition(_cameraPosFrom + (_cameraPosTo - _cameraPosFrom) * way);
    _cameraTransition = _cameraTransitionCount < _cameraTransitionTime;
}

// From nearby it looks at the hero's face, from farther away at the feet.
void StageInstance::Follow(vec3 target) {
    _mainCamera->SetPosition(CameraPlaceFor(target));
    // A zoom 3 below the threshold gives 0.5, so it looks 0.45 above the target's position; beyond
    // the threshold the value is negative and counts as 0.
    const float nearer = (CAMERA_ZOOM_THRESHOLD - _mainCameraZoom) / LOOK_UP_RANGE;
    _mainCamera->LookAt(target + vec3(0, std::max(0.f, nearer * LOOK_UP), 0));
}

void StageInstance::OnPinch(float change) {
    // A change that is no number would pass through the clamp and be saved as the zoom.
    if (IsEventMode() || std::isnan(change)) return;
    // Spreading by 0.1 brings the camera 2 nearer, within the limits.
    _mainCameraZoom = std::clamp(_mainCameraZoom - change * PINCH_SPEED, CAMERA_ZOOM_MIN, CAMERA_ZOOM_MAX);
    engine::Preferences::Current().SetFloat("mainCameraZoom", _mainCameraZoom);
}

// The sinking floor

engine::Routine StageInstance::Collapse() {
    _playCollapseEffect = true;
    co_await engine::Seconds(Well512::Next(1.f, 3.f));
    // The flag is cleared from elsewhere and read only between rounds, so a round that has begun
    // still drops its stones.
    while (_playCollapseEffect) {
        const int count = Well512::Next(1, 4);
        ShakeCamera(2, 0.6f + 0.1f * static_cast<float>(count), 1.2f);
        for (int i = 0; i < count; ++i) {
            GridCell cell;
            // Draws again while the cell is on the map but blocked. A cell off the map ends the
            // search too, and costs this round a stone.
            do {
                cell = {Well512::Next(_player->x() - FALL_DISTANCE, _player->x() + FALL_DISTANCE + 1),
                        Well512::Next(_player->y() - FALL_DISTANCE, _player->y() + FALL_DISTANCE + 1)};
            } while (_map->Collision().Contains(cell.x, cell.y) && _map->IsCollision(cell));
            if (!_map->Collision().Contains(cell.x, cell.y)) continue;
            DropFragment("Prefab/Prop/cliff/cavefragment_02", cell);
            co_await engine::Seconds(Well512::Next(0.1f, 0.3f));
        }
        if (_playCollapseEffect) co_await engine::Seconds(Well512::Next(1.f, 3.f));
    }
}

void StageInstance::DropFragment(std::string_view prefab, GridCell cell) {
    if (Object* stone = ResourceManager::Create(prefab, _actorsObj))
        stone->SetLocalPosition(GetActorPosition(cell.x, cell.y));
}
