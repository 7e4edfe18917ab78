// The player's touches are still being written. This stands in for them, so that a floor can be entered and battles can be
// tried. It vanishes as soon as they have a file of their own, and then this one goes.

#include "actors/control/PlayerInputController.h"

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
