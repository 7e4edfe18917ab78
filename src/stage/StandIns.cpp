// What others still write of the stage. These stand in for it, so that a floor can be entered and battles can be tried.
// The real ones take their place by themselves: functions here are weak, and classes vanish as soon as they have a file
// of their own. This file goes when all of them are there.

#include "core/ResourceManager.h"
#include "data/battle/EffectDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "stage/BlockClearState.h"
#include "stage/StageInstance.h"
#include "stage/hud/UIFollowTarget.h"
#include "units/Gimmick.h"
#include "units/Prop.h"
#include "units/Unit.h"

#define STAND_IN __attribute__((weak))

namespace {

engine::Object* Show(const std::string& path, engine::Object* parent, vec3 place) {
    engine::Object* object =
        engine::Scene::Current().Instantiate(ResourceManager::Load<engine::Template>(path).get(), parent);
    if (object) object->SetPosition(object->LocalPosition() + place);
    return object;
}

}  // namespace

STAND_IN void StageInstance::InteractProp(Actor&, int, int, bool) {}
STAND_IN void StageInstance::EndTurnPlatforming() {}
STAND_IN void StageInstance::CheckPlayerEngaged() {}
STAND_IN void StageInstance::ShowMinimapAndQuests(bool) {}
STAND_IN void StageInstance::OnRoomPhaseChanged(CustomEvent&) {}
STAND_IN void StageInstance::OnLevelClear(CustomEvent&) {}
STAND_IN void StageInstance::OnEventSceneFinished(CustomEvent&) {}
STAND_IN void StageInstance::OnPressBackButton(CustomEvent&) {}
STAND_IN void StageInstance::ExitPassage() {}
STAND_IN void StageInstance::ExitDown() {}
STAND_IN void StageInstance::ExitStage() {}
STAND_IN bool StageInstance::ExitStage(AlertPopup&) { return true; }
STAND_IN void StageInstance::OnClickFailButton() {}
STAND_IN void StageInstance::PickAllNearbyItems(Actor&) {}
STAND_IN void StageInstance::SendDataToServer(bool, std::string) {}
STAND_IN void StageInstance::PowerWordKill(Actor&, int) {}
STAND_IN void StageInstance::ShowResurrection() {}
STAND_IN void BlockClearState::CheckClearCondition() {}

#if !__has_include("units/Gimmick.cpp")
namespace {
const engine::Registered<Gimmick> gimmicks{"Gimmick"};
}
void Gimmick::Describe(engine::ClassInfo&) {}
bool Gimmick::Setup(ActorManager* manager, int id, Direction dir, ActorTeam team, int level, bool) {
    _manager = manager;
    _desc = _gimmickDesc = TableManager::Instance().FindGimmickData(id);
    _team = team;
    _level = level;
    SetDir(dir);
    _modelObj = Show("Prefab/Prop/" + _desc->_prefab, &Host(), vec3(0));
    return true;
}
void Gimmick::SetKeyCategory(std::vector<int>) {}
void Gimmick::PlaceDoor() {}
void Gimmick::LeaveStage() {}
bool Gimmick::CanInteract(const Actor*) const { return false; }
void Gimmick::Interact(Actor*) {}
bool Gimmick::IsMovable(int&, int, const Actor*) const { return false; }
bool Gimmick::IsRotatable(int&, int, const Actor*) const { return false; }
bool Gimmick::IsShow() const { return true; }
void Gimmick::UpdateVisibility() {}
engine::Object* Gimmick::AddEffect(int, Actor*, bool, int, bool) { return nullptr; }
void Gimmick::CustomFixedUpdate() {}
void Gimmick::Cleanup() {}
void Gimmick::OnCreate() { _state.Setup<States>(), _state.Init(States::IDLE); }
void Gimmick::OnDestroy() {}
#endif

#if !__has_include("units/Prop.cpp")
namespace {
const engine::Registered<Prop> props{"Prop"};
}
void Prop::Describe(engine::ClassInfo&) {}
bool Prop::Setup(ActorManager* manager, int id, Direction dir, ActorTeam team, int level, bool) {
    _manager = manager;
    _desc = TableManager::Instance().FindProp(id);
    _team = team;
    _level = level;
    SetDir(dir);
    _modelObj = Show("Prefab/Prop/" + _desc->_prefab, &Host(), vec3(0));
    return true;
}
bool Prop::CanInteract(const Actor*) const { return false; }
void Prop::Interact(Actor*) {}
bool Prop::IsShow() const { return true; }
void Prop::UpdateVisibility() {}
void Prop::CustomUpdate() {}
void Prop::CustomFixedUpdate() {}
void Prop::OnCreate() { _state.Setup<States>(), _state.Init(States::IDLE); }
#endif
