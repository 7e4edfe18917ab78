/*
 * Decides what of a unit is drawn, and plays its turns, trails, effects, icons and animations.
 * UpdateVisibility shows or hides the parts and switches between solid and see-through drawing,
 * while CustomUpdate moves a turn and the fading of a trail on by the time that has passed. Their
 * progress is kept in members, so SetDir, StartEmitTrail and StopEmitTrail only set where they
 * begin. Abnormalities pass through the base class first and then reach the health bar and the
 * icons. Much of this depends on the stage, and does less or nothing without one.
 */
#include <algorithm>

#include "actors/ActorController.h"
#include "core/ResourceManager.h"
#include "core/StringHelper.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/Clock.h"
#include "engine/Screen.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/draw/Lines.h"
#include "engine/draw/Model.h"
#include "engine/files/Localization.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Sprite.h"
#include "stage/StageInstance.h"
#include "stage/hud/ActorHpBar.h"
#include "stage/map/Map.h"
#include "units/Unit.h"

namespace {

constexpr int CHARGE_EFFECT = 33;
constexpr std::string_view CHARGE_SOUNDS[] = {"Character/knight_skill ambi", "Character/archer_skill1 ambi"};
constexpr float TRAIL_REST = 0.3f;   // seconds that a trail needs to fade
constexpr float IDLE_DELAY = 0.05f;  // between two actions nobody falls back to idling
constexpr int NEAR_CAMERA = 2;
constexpr std::string_view SOLID_SHADER = "Lit", SEE_THROUGH_SHADER = "Harrowfen/Unlit/TransparentDisableZAdd";

void Emit(engine::Object* trail, bool emit) {
    if (auto* renderer = trail ? trail->Get<engine::TrailRenderer>() : nullptr) renderer->emit = emit;
}

}  // namespace

// The text is a name and its arguments, split at semicolons: "StopFrame;0.5;0.1" gives a wait of
// 0.5 and a delay of 0.1, and the delay may be left out. What is neither handled nor dropped here
// goes on to the base class.
void Unit::AnimationEventHandler(std::string_view text) {
    const auto parts = StringHelper::Split(text, ";");
    if (parts.front() == "StopFrame") {
        const StageInstance* stage = CurrentStage();
        if (_skipChargeEffect || (stage && !stage->IsCalm())) return;
        float wait = 0, delay = 0;
        const bool good = parts.size() > 1 && engine::ReadNumber(parts[1], wait) &&
                          (parts.size() < 3 || engine::ReadNumber(parts[2], delay));
        if (good)
            RestoreTimeScale(wait, delay);
        else
            engine::log::Warning(Host().Path() + ": \"" + std::string(text) + "\" doesn't say for how long");
        return;
    }
    if (parts.front() == "PlaySkillSound") {
        if (Controller()) Controller()->SendAnimationEvent(text);
        return;
    }
    if (_skipChargeEffect && parts.front() == "PlaySound" && parts.size() > 1 &&
        std::ranges::count(CHARGE_SOUNDS, parts[1]) > 0) {
        return;
    }
    Actor::AnimationEventHandler(text);
}

void Unit::SetDir(Direction dir) {
    _dir = dir;
    // The short way round.
    _startRot = Host().LocalAngles().y;
    _endRot = DirectionMethods::ToEulerAngle(dir);
    // Angles that differ by 360 are the same heading, so one end is moved: from 270 to 0 the end
    // becomes 360, and the turn covers 90 degrees instead of 270.
    if (_endRot - _startRot > 180)
        _startRot += 360;
    else if (_startRot - _endRot > 180)
        _endRot += 360;
    // _rotationTime is for a quarter turn, so 180 degrees take twice as long. With no angle to
    // cover the time is 0, and UpdateTurn has nothing to do.
    _rotTime = _rotationTime * std::abs(_endRot - _startRot) / 90;
    _rotTimeCount = 0;
}

void Unit::CustomUpdate() {
    Actor::CustomUpdate();
    UpdateTurn();
    UpdateTrail();
}

// The last step sets the rotation of the direction itself, so that no overshoot and no angle past
// 360 remains.
void Unit::UpdateTurn() {
    if (_rotTimeCount >= _rotTime) return;
    _rotTimeCount += engine::Clock::Current().Delta();
    if (_rotTimeCount < _rotTime)
        Host().SetLocalAngles({0, _startRot + _rotTimeCount / _rotTime * (_endRot - _startRot), 0});
    else
        Host().SetLocalRotation(GetRotationCached(_dir));
}

engine::Object* Unit::WeaponTrail() const {
    if (_weaponTrail) return _weaponTrail;
    const engine::Object* weapon = _modelController.WeaponObj();
    return weapon ? weapon->Find("Trail") : nullptr;
}

// The full time keeps UpdateTrail from hiding the trail while it is being drawn.
void Unit::StartEmitTrail() {
    _emitTrailTime = TRAIL_REST;
    Show(WeaponTrail(), true);
    Emit(WeaponTrail(), true);
}

// Starts the count at 0. The trail stays shown until UpdateTrail has counted up to TRAIL_REST, so
// that what is drawn can fade.
void Unit::StopEmitTrail() {
    _emitTrailTime = 0;
    Emit(WeaponTrail(), false);
}

void Unit::UpdateTrail() {
    if (_emitTrailTime >= TRAIL_REST) return;
    _emitTrailTime += engine::Clock::Current().Delta();
    if (_emitTrailTime >= TRAIL_REST) Show(WeaponTrail(), false);
}

bool Unit::IsShow() const {
    const StageInstance* stage = CurrentStage();
    return IsLocalPlayer() || (Controller() && Controller()->IsEngaged()) || (stage && stage->IsPub()) ||
           Actor::IsShow();
}

void Unit::UpdateVisibility() {
    const StageInstance* stage = CurrentStage();
    if (!stage || !stage->CameraGridPos()) return;
    const Map* map = stage->CurrentMap();
    _occluded = map && map->IsOccluded(_x, _y) && !stage->IsEventMode();

    if (IsShow()) {
        ShowModel();
        UpdateRing();
        Show(_hpBarObj, _showHpBar);
        const int distance = GridCell::GetDistance(*stage->CameraGridPos(), Cell(), false);
        // Set only when the distance changes, so another choice, such as that of AddEngagedEffect,
        // holds until then. A distance of 1 gives ByRenderers, 2 gives Always.
        if (distance != _lastDistance)
            SetCullingType(distance < NEAR_CAMERA ? engine::Culling::ByRenderers : engine::Culling::Always);
        _lastDistance = distance;
    } else {
        for (engine::Object* part : {_modelObj.Get(), _hpBarObj.Get(), _shadowObj.Get(), _ringObj.Get()})
            Show(part, false);
    }
    // What it puts on behind the scenery has to be seen, too.
    if (_modelObj && (_occluded || _seeThrough)) ShowOccluded();
}

// LazyInit has to go first, since it may make the very model that is shown here.
void Unit::ShowModel() {
    LazyInit();
    Show(_modelObj, true);
    Show(_shadowObj, engine::Screen::Current().Quality() <= 1);  // with the best quality, the light throws one
}

// Needs a stage, which the callers check. A friend has its ring while the player fights, others
// while they fight themselves. Behind scenery a friend has it anyway, and others if they have an
// awareness range. An event hides it.
void Unit::UpdateRing() {
    const StageInstance* stage = CurrentStage();
    const bool friendly = _team == ActorTeam::PLAYER;
    const bool fights = friendly ? stage->IsPlayerEngaged() : Controller()->IsEngaged();
    const bool noticed = _occluded && (friendly || _desc->_awarenessRange > 0);
    Show(_ringObj, !stage->IsEventMode() && (fights || noticed));
}

// Draws it over the scenery, or as ever.
void Unit::ShowOccluded() {
    // UpdateVisibility calls this at each update behind scenery, so that newly worn pieces are
    // changed, too, and once more after the unit has come out, as _seeThrough is still set then.
    _seeThrough = _occluded;
    if (_ringObj) {
        const std::string ring = _team == ActorTeam::ENEMY ? "ring_enemy" : "ring_ally";
        const auto material =
            ResourceManager::Load<engine::Material>("Prefab/Effect/Material/" + ring + (_occluded ? "_disablez" : ""));
        for (engine::Model* model : _ringObj->GetAllInChildren<engine::Model>()) model->SetMaterials({material});
    }
    // Swaps one shader for the other and leaves materials with any third shader alone. One that is
    // already changed no longer matches, so repeated calls do no harm.
    const std::string_view from = _occluded ? SOLID_SHADER : SEE_THROUGH_SHADER,
                           to = _occluded ? SEE_THROUGH_SHADER : SOLID_SHADER;
    for (engine::Model* model : _modelObj->GetAllInChildren<engine::Model>())
        for (int i = 0; i < static_cast<int>(model->Materials().size()); ++i)
            if (model->Materials()[static_cast<std::size_t>(i)]->shader == from) model->OwnMaterial(i).shader = to;
}

void Unit::SetCullingType(engine::Culling culling) {
    if (_animator) _animator->culling = culling;
}

void Unit::AddEngagedEffect() {
    const StageInstance* stage = CurrentStage();
    if (!stage || stage->IsEventMode()) return SetCullingType(engine::Culling::Always);

    if (engine::Object* object = ResourceManager::Create("Prefab/Effect/exclamation mark", &Host())) {
        object->SetName("ExcalmationMarkEffect");
        object->SetLocalPosition({0, _desc->_hudPositionY + 0.7f, 0});
        object->SetLocalScale(1);
    }
    // Before the culling, because the animator that it is set on comes with the model.
    ShowModel();
    SetCullingType(engine::Culling::Always);
    UpdateRing();
    SetShowHpBar(true);
}

void Unit::SetShowHpBar(bool show) {
    _showHpBar = show;
    Show(_hpBarObj, show);
}

engine::Object* Unit::AddEffect(int effectId, Actor* caster, bool overwrite, int instanceId, bool previewMode) {
    // Callers have to be ready for null here.
    if (effectId == CHARGE_EFFECT && _skipChargeEffect) return nullptr;
    return Actor::AddEffect(effectId, caster, overwrite, instanceId, previewMode);
}

// If the base class refuses it, nothing is shown. The message is for the hero of this device only,
// while the icons depend on the record having one.
bool Unit::AddAbnormality(std::shared_ptr<Abnormality> abnormality) {
    if (!Actor::AddAbnormality(abnormality)) return false;
    const AbnormalityDescriptor& desc = *abnormality->Desc();
    StageInstance* stage = CurrentStage();
    if (stage && IsLocalPlayer() && !desc._noMessage) {
        const std::string kind = engine::Localized("ABNORMALITY_KIND_" + std::to_string(desc._kind));
        stage->AddHUDText(this, kind + " Lv" + std::to_string(desc._level),
                          desc._isPositive ? Color{0, 1, 0, 1} : Color{1, 0, 0, 1});
    }
    if (!desc._icon.empty()) {
        if (auto* bar = _hpBarObj ? _hpBarObj->Get<ActorHpBar>() : nullptr) bar->AddAbnormality(*abnormality);
        AddIcon(*abnormality);
    }
    if (!_condition.Controllable()) PlayAnimation(FindAnimation("_stun_"), false, 0.1f, true);
    return true;
}

// The pointer is taken by value, so the abnormality is still there for its icon after the base
// class has let go of it.
void Unit::RemoveAbnormality(std::shared_ptr<Abnormality> abnormality, bool reset) {
    Actor::RemoveAbnormality(abnormality, reset);
    if (abnormality->Desc()->_icon.empty()) return;
    if (auto* bar = _hpBarObj ? _hpBarObj->Get<ActorHpBar>() : nullptr) bar->RemoveAbnormality(*abnormality);
    RemoveIcon(*abnormality);
}

// A new grid is cleared and filled from the abnormalities that are already there; null only lets
// go of the old one.
void Unit::SetAbnormalIconGrid(ui::Grid* grid) {
    _abnormalIcons = grid;
    if (!grid) return;
    grid->Host().DestroyChildren();
    for (const auto& abnormality : _condition.AbnormalityList())
        if (!abnormality->Desc()->_icon.empty()) AddIcon(*abnormality);
}

void Unit::AddIcon(const Abnormality& abnormality) {
    if (!_abnormalIcons) return;
    engine::Object* icon = ResourceManager::Create("Prefab/UI/AbnormalityIcon", &_abnormalIcons->Host());
    if (!icon) return;
    // RemoveIcon finds the icon again by this name.
    icon->SetName(std::to_string(abnormality.UId()));
    icon->Get<ui::Sprite>()->SetName(abnormality.Desc()->_icon);
    _abnormalIcons->AddChild(*icon);
}

void Unit::RemoveIcon(const Abnormality& abnormality) {
    engine::Object* icon = _abnormalIcons ? _abnormalIcons->Host().Find(std::to_string(abnormality.UId())) : nullptr;
    if (!icon) return;
    icon->Destroy();
    _abnormalIcons->Reposition();
}

bool Unit::HasTwoHandedWeapon(bool reservedToo) const {
    return _equipItems.contains(EquipPart::B_HAND) ||
           (reservedToo &&
            std::ranges::count(_reservedEquipItems, EquipPart::B_HAND, &UnitModelController::Look::part));
}

// The first that applies wins: a requested clip, the stun, the clip of an abnormality, a fighter's
// one-handed stance, then sleep or plain idling. Reserved weapons count, too, unlike for walking.
std::string Unit::GetIdleAnimation() {
    if (!_requestIdleAnimation.empty()) return _requestIdleAnimation;
    if (!_condition.Controllable()) return FindAnimation("_stun_");
    for (const auto& abnormality : _condition.AbnormalityList())
        if (!abnormality->Desc()->_ani.empty()) return abnormality->Desc()->_ani;
    if (IsFighter() && !HasTwoHandedWeapon(true)) return FindAnimation("_idle_onehand_");
    // With an awareness range of 0 it sleeps until it is engaged. If no clip is found for that, it
    // idles.
    const bool awake = _desc->_awarenessRange != 0 || Controller()->IsEngaged();
    const std::string sleep = awake ? "" : FindAnimation("_sleep_");
    return sleep.empty() ? FindAnimation("_idle_0") : sleep;
}

std::string Unit::GetWalkAnimation() {
    return FindAnimation(IsFighter() && !HasTwoHandedWeapon(false) ? "_walk_onehand_" : "_walk_0");
}

bool Unit::IsFighter() const {
    const auto* hero = dynamic_cast<const PlayerDescriptor*>(_desc);
    return hero && hero->_classType == ActorClass::FIGHTER;
}

// Asks again for as long as the unit idles, so a changed condition shows. A clip that was the last
// one played isn't started again, or it would begin anew each time.
void Unit::UpdateIdleState() {
    if (_state.ElapsedTime() <= IDLE_DELAY) return;
    const std::string clip = GetIdleAnimation();
    if (!clip.empty() && clip != _lastAnimName) PlayAnimation(clip, false, 0.2f, true);
}
