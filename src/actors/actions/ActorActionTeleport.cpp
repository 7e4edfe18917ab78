/*
 * Moves an actor to another cell without a walk. PreExecuteAction claims the cell and shows the
 * first effect at the old one; at ARRIVAL the second effect appears, and at END the model is set
 * on the new cell and the action completes.
 */
#include "actors/actions/ActorActionTeleport.h"

#include "actors/actions/Walking.h"
#include "engine/base/Log.h"
#include "stage/StageInstance.h"

namespace {

constexpr int TELEPORT_EFFECT = 5063;
constexpr float ARRIVAL = 0.2f, END = 0.5f;  // seconds

}  // namespace

void ActorActionTeleport::Setup(GridCell targetCell, bool dirToTarget) {
    _targetCell = targetCell;
    _dirToTarget = dirToTarget;
    if (targetCell == _thisActor->Cell()) engine::log::Warning("teleport grid position is same!");
}

// The cell is taken as soon as the action is queued. Without one the actor vanishes and appears where it is.
bool ActorActionTeleport::PreExecuteAction() {
    // Remembered before the claim, since Cell() gives the new cell afterwards.
    const GridCell from = _thisActor->Cell();
    StageInstance* stage = CurrentStage();
    if (!stage || !_targetCell || !stage->TryAcquireGrid(*_thisActor, *_targetCell)) return false;
    stage->AddEffect(from.x, from.y, TELEPORT_EFFECT, 0);
    return true;
}

void ActorActionTeleport::FixedUpdateAction() {
    // The exchange shows the effect once, though the time condition holds in every later step.
    if (_elapsedTime >= ARRIVAL && !std::exchange(_effectSpawned, true)) {
        if (StageInstance* stage = CurrentStage())
            stage->AddEffect(_thisActor->x(), _thisActor->y(), TELEPORT_EFFECT, 0);
        _thisActor->PlaySound("Character/slime_teleport ambi");
    }
    if (_elapsedTime < END) return;
    StandOnCell(*_thisActor);
    if (_dirToTarget) TurnToTarget();
    _complete = true;
}

void ActorActionTeleport::FinishAction() { SendState("FINISH"); }
