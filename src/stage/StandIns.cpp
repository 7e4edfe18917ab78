// What others still write of the stage. These stand in for it, so that a floor can be entered and battles can be tried.
// The real ones take their place by themselves: functions here are weak, and classes vanish as soon as they have a file
// of their own. This file goes when all of them are there.

#include "actors/control/AIInputController.h"
#include "actors/control/GimmickInputController.h"
#include "actors/control/PlayerInputController.h"
#include "core/ResourceManager.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "stage/BlockClearState.h"
#include "stage/StageInstance.h"
#include "stage/hud/UIFollowTarget.h"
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

STAND_IN engine::Object* StageInstance::AddEffect(int x, int y, std::string_view effectName, float adjustY) {
    return Show("Prefab/Effect/" + std::string(effectName), _actorsObj, GetActorPosition(x, y) + vec3(0, adjustY, 0));
}
STAND_IN engine::Object* StageInstance::AddEffect(int effectId, Actor& target, const Actor*) {
    return AddEffect(target.x(), target.y(), effectId, 0);
}
STAND_IN Prop* StageInstance::AddItemProp(ItemDescriptor::ItemType, int, int, int x, int y, Direction, int) {
    Show("Prefab/Prop/fen/pouch", _actorsObj, GetActorPosition(x, y));
    return nullptr;
}

STAND_IN void StageInstance::AddHUDText(Actor*, const std::string&, Color) {}
STAND_IN void StageInstance::AddHUDText(Actor*, const SkillDamageInfo&) {}
STAND_IN void StageInstance::AddHUDName(Actor*, ItemDescriptor::ItemRarity) {}
STAND_IN engine::Object* StageInstance::AddHUDChat(Actor*, const std::string&, float) { return nullptr; }
STAND_IN engine::Object* StageInstance::RequestHpBar(Unit*) { return nullptr; }
STAND_IN std::string StageInstance::GetUnitNickName(const Unit&, bool) const { return ""; }
STAND_IN void StageInstance::EquipModel_RULER_OF_MINE(Unit&) {}
STAND_IN void StageInstance::ShakeCamera(int, float, float) {}
STAND_IN void StageInstance::SetBossHpBar(Unit*) {}
STAND_IN void StageInstance::SetLastHitBoss(Actor*) {}
STAND_IN void StageInstance::PlaySkillCoolEffect(const SkillDescriptor&, bool) {}
STAND_IN void UIFollowTarget::Destroy() {}

STAND_IN void StageInstance::AttachUI() {}
STAND_IN void StageInstance::DetachUI() {}
STAND_IN void StageInstance::SetupPortraitLayout(int orientation) { _currentOrientation = orientation; }
STAND_IN void StageInstance::SetupLandscapeLayout(int orientation) { _currentOrientation = orientation; }
STAND_IN void StageInstance::InvalidateUI() {}
STAND_IN void StageInstance::UpdateSkillButton() {}
STAND_IN void StageInstance::UpdateSkillButtonCoolTime() {}
STAND_IN void StageInstance::OnDeviceOrientationChanged(CustomEvent& event) {
    _currentOrientation = event.Get<int>("orientation");
}
STAND_IN void StageInstance::OnOptionChanged(CustomEvent&) {}
STAND_IN void StageInstance::OnQuestObjectiveUpdated(CustomEvent&) {}
STAND_IN void StageInstance::OnExecuteEventScene(CustomEvent&) {}
STAND_IN void StageInstance::OnSkillPopupClosed(CustomEvent&) {}
STAND_IN void StageInstance::OnRecvChatMessage(CustomEvent&) {}
STAND_IN NetworkResult StageInstance::NetworkEventHandler(std::uint16_t, std::string_view) {
    return NetworkResult::NOT_PROCESSED;
}
STAND_IN void StageInstance::SendEnterPub(int, int, Direction) {}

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
STAND_IN void StageInstance::PowerWordKill(Actor&, int) {}
STAND_IN void StageInstance::ShowResurrection() {}
STAND_IN void BlockClearState::CheckClearCondition() {}

STAND_IN void AIInputController::ChangeDirectionToTarget() {}
STAND_IN void AIInputController::UpdateStateForReceiveSkill(int) {}
STAND_IN void AIInputController::UpdateStateForUseSkill(int) {}
STAND_IN void AIInputController::CheckAIStateChange(const std::vector<AITransferType>*, bool) {}

#if !__has_include("actors/control/PlayerInputController.cpp")
class PlayerInputStrategy {};
PlayerInputController::PlayerInputController() = default;
PlayerInputController::~PlayerInputController() = default;
void PlayerInputController::Setup(ActorBase* actor) { ActorInputController::Setup(actor); }
void PlayerInputController::Cleanup() { ActorInputController::Cleanup(); }
std::shared_ptr<ActorActionBase> PlayerInputController::ProcessInput() { return nullptr; }
void PlayerInputController::DisableActionTiles() {}
#endif

#if !__has_include("actors/control/GimmickInputController.cpp")
std::shared_ptr<ActorActionBase> GimmickInputController::ProcessInput() { return nullptr; }
#endif
