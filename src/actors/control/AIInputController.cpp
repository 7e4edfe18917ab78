#include "actors/control/AIInputController.h"

#include "actors/ActorActionBase.h"

// Units stand where they are, and think nothing yet.
void AIInputController::Setup(ActorBase* actor) { ActorInputController::Setup(actor); }
std::shared_ptr<ActorActionBase> AIInputController::ProcessInput() { return nullptr; }
void AIInputController::Engage(int, bool) {}
void AIInputController::EndTurn() {}
void AIInputController::CountDamage(int) {}
