// What others still write of the stage. These stand in for it, so that a floor can be entered and battles can be tried.
// The real ones take their place by themselves: functions here are weak, and classes vanish as soon as they have a file
// of their own. This file goes when all of them are there.

#include "actors/control/PlayerInputController.h"
#include "stage/BlockClearState.h"
#include "stage/StageInstance.h"

#define STAND_IN __attribute__((weak))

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

#if !__has_include("actors/control/PlayerInputController.cpp")
class PlayerInputStrategy {};
PlayerInputController::PlayerInputController() = default;
PlayerInputController::~PlayerInputController() = default;
void PlayerInputController::Setup(ActorBase* actor) { ActorInputController::Setup(actor); }
void PlayerInputController::Cleanup() { ActorInputController::Cleanup(); }
std::shared_ptr<ActorActionBase> PlayerInputController::ProcessInput() { return nullptr; }
void PlayerInputController::DisableActionTiles() {}
void PlayerInputController::Skill(int, engine::Object*, const SkillButtons&) {}
bool PlayerInputController::Action() { return false; }
#endif
