/*
 * Walks an actor to a cell over as many strides as it takes, within one action. TakeNextCell plans
 * the route, claims its first cell and starts a stride; FixedUpdateAction repeats this when a
 * stride is full and the destination is not yet held. The actor holds a cell from the start of its
 * stride, so HasArrived turns true before the model gets there, and completion asks for the
 * progress too.
 */
#include "actors/actions/ActorActionMoveTo.h"

#include "actors/CellGroup.h"
#include "actors/actions/ActorActionMove.h"
#include "engine/Clock.h"
#include "engine/base/Log.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"

void ActorActionMoveTo::Setup(int dx, int dy, bool walk, bool dirToTarget) {
    _destination = {dx, dy};
    _gait.walks = walk;
    _dirToTarget = dirToTarget;
    _accumulated = 0;
}

bool ActorActionMoveTo::CanAcceptNextAction(ActionKind) const {
    return (HasArrived() && _accumulated > 0.9f) || _state == ActionState::ABORT;
}

bool ActorActionMoveTo::ExecuteAction() {
    if (!CurrentStage() || _thisActor->IsFallen()) return false;
    _thisActor->SetRotationTime(0.12f);
    // The clip is looked up before the cell is claimed: without one the actor takes no cell.
    return !HasArrived() && FindClip() && TakeNextCell();
}

engine::Animation::State* ActorActionMoveTo::FindClip() const {
    const std::string name = _gait.ClipName(*_thisActor);
    engine::Animation::State* clip = _thisActor->Animator() ? _thisActor->Animator()->Find(name) : nullptr;
    if (!clip) WarnOfMissingClip(name);
    return clip;
}

// When somebody is in the way, it stands and waits.
bool ActorActionMoveTo::TakeNextCell() {
    const GridCell from = _thisActor->Cell();
    const auto next = PlanNextCell();
    if (!next || !CurrentStage()->TryAcquireGrid(*_thisActor, *next)) {
        SendState("FINISH");
        return false;
    }
    if (engine::Animation::State* clip = FindClip()) _gait.Play(*_thisActor, *clip);
    SendState("MOVE");
    _stride.Begin(*_thisActor, from, Actor::CalcDirection(from.x, from.y, next->x, next->y));
    // The surplus of the last stride is dropped, and the time limit counts anew for each one.
    _accumulated = _skipTimeCount = 0;
    return true;
}

std::optional<GridCell> ActorActionMoveTo::PlanNextCell() const {
    const GridCell from = _thisActor->Cell();
    AStarAlgorithm::CellGroup& cells = *CurrentStage()->CurrentCellGroup();
    // The others are taken out of the group first, so that the route leads round them.
    cells.Erase(OthersThan(*_thisActor));
    cells.SetStartEndPoint(from.x, from.y, _destination.x, _destination.y);
    if (cells.Solve(_thisActor->Width(), true) && !cells.Route().empty()) return cells.Route().front();
    engine::log::Info("ActorActionMoveTo.Execute() : calcPath result=FAILED");
    return std::nullopt;
}

void ActorActionMoveTo::FixedUpdateAction() {
    _skipTimeCount += engine::Clock::StepLength;
    _accumulated += _gait.Progress(*_thisActor) * (IsHero() && _stride.IsDiagonal() ? Gait::DIAGONAL : 1);
    // Blocked, it stays at 1 and tries again in the next update. _skipTimeCount keeps running from
    // the last stride, so SAFE_FINISH_TIME ends a lasting block.
    if (_accumulated >= 1 && !HasArrived() && !TakeNextCell()) _accumulated = 1;
    _stride.Show(*_thisActor, _accumulated);
}

bool ActorActionMoveTo::CheckCompleted() {
    if (HasArrived() && _accumulated >= 1) return true;
    if (_skipTimeCount <= SAFE_FINISH_TIME) return false;
    WarnOfTime("ActorActionMoveTo");
    return true;
}

// Whether it stands in a room that has a challenge: there it stops before it walks on.
bool ActorActionMoveTo::PlatformingCheck() const {
    const GridRoom* room = CurrentStage()->CurrentMap()->RoomOf(_thisActor->CurrentBlockId());
    return room && room->ClearState();
}

void ActorActionMoveTo::FinishAction() {
    auto* next = dynamic_cast<ActorActionMove*>(NextAction().get());
    if (next && next->CanBegin() && !PlatformingCheck()) {
        // What goes beyond 1 is handed on: after 1.03 the next step starts at 0.03.
        next->SetAccumulated(_accumulated - 1);
    } else {
        SendState("FINISH");
        StandOnCell(*_thisActor);
    }
    if (_dirToTarget) TurnToTarget();
}
