/*
 * Walks an actor one cell. PreExecuteAction claims the target cell when the step is queued,
 * ExecuteAction picks the gait and clip, and FixedUpdateAction adds up progress until _accumulated
 * reaches 1, while _stride shows the model on its way. FinishAction hands the surplus to a
 * following move, or stands the actor on its cell. One multiplier is shared by all these moves and
 * follows the hero's diagonal steps, so it has to be set back to 1 afterwards.
 */
#include "actors/actions/ActorActionMove.h"

#include "account/EgoPlayer.h"
#include "core/EventManager.h"
#include "data/battle/PassiveSkill.h"
#include "engine/Clock.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "shell/SceneManagerGame.h"
#include "shell/net/GameServer.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "units/Unit.h"

namespace {

// While the hero goes diagonally, everybody's steps take longer.
struct Pace {
    float SPEED_MULTIPLIER = 1;
};
float& SpeedMultiplier() { return engine::Runtime::Current().Single<Pace>().SPEED_MULTIPLIER; }

}  // namespace

void ActorActionMove::Setup(Direction dir, bool dirToTarget, int sx, int sy) {
    _dir = dir;
    _dirToTarget = dirToTarget;
    _from = {sx, sy};
    _accumulated = 0;
}

void ActorActionMove::Cleanup() {
    SpeedMultiplier() = 1;  // the stage ends, perhaps in the middle of the hero's step
    ActorAction::Cleanup();
}

bool ActorActionMove::CanAcceptNextAction(ActionKind) const {
    // The next step is let in during the last tenth, before this one ends, so that FinishAction
    // finds it and can join the two.
    return _accumulated > 0.9f || _state == ActionState::ABORT;
}

// The cell is taken as soon as the step is queued: whoever chooses next finds it held.
bool ActorActionMove::PreExecuteAction() {
    // -1 stands for the actor's present coordinate, each axis on its own.
    if (_from.x == -1) _from.x = _thisActor->x();
    if (_from.y == -1) _from.y = _thisActor->y();
    _to = _from;
    _to.Move(_dir, 1);
    StageInstance* stage = CurrentStage();
    if (!stage || !stage->TryAcquireGrid(*_thisActor, _to)) {
        engine::log::Warning("ActorActionMove PreExecuteAction() failed. name=" + _thisActor->Desc()->_name);
        return false;
    }
    if (stage->IsPub() && IsHero()) TellPub();
    return true;
}

void ActorActionMove::TellPub() const {
    engine::Object* server = SceneManagerGame::Instance()->GameServerObj();
    if (!server) return;
    server->Get<GameServer>()->Send(MoveGridRequest{
        ._playerId = EgoPlayer::Instance().PlayerId(), ._x = _from.x, ._y = _from.y, ._dir = static_cast<int>(_dir)});
}

bool ActorActionMove::CanBegin() const {
    const StageInstance* stage = CurrentStage();
    // Outside the pub the claimed cell must still be the actor's own; in the pub this is not
    // checked.
    return stage && !_thisActor->IsFallen() && (stage->IsPub() || _thisActor->Cell() == _to);
}

Gait ActorActionMove::CurrentGait() const { return {CurrentStage()->IsPlayerEngaged(), _speedModifier}; }

bool ActorActionMove::ExecuteAction() {
    if (!CanBegin()) return false;
    _thisActor->SetRotationTime(0.12f);
    // Effects come first, then passives, each working on the result of the one before, so their
    // order can matter.
    for (const auto* effect : _thisActor->Condition().Effects(AbnormalityEffectType::RUN_SPEED))
        _speedModifier = effect->CalMethodValue(_speedModifier);
    for (const auto& passive : _thisActor->Passives())
        if (passive->Desc()._type == PassiveType::RUN_SPEED) _speedModifier = passive->CalMethodValue(_speedModifier);
    if (_thisActor->Desc()->_type == ActorDescriptor::ActorType::UNIT) EndConditionsOfRest(*_thisActor);

    const Gait gait = CurrentGait();
    const std::string clipName = gait.ClipName(*_thisActor);
    if (auto* clip = _thisActor->Animator() ? _thisActor->Animator()->Find(clipName) : nullptr)
        gait.Play(*_thisActor, *clip);
    else
        WarnOfMissingClip(clipName);
    SendState("MOVE");
    _stride.Begin(*_thisActor, _from, _dir);
    // Only the hero's step sets the shared pace: DIAGONAL for a slanting step outside the pub, 1
    // for the others.
    if (IsHero()) SpeedMultiplier() = _stride.IsDiagonal() && !CurrentStage()->IsPub() ? Gait::DIAGONAL : 1;
    return true;
}

void ActorActionMove::FixedUpdateAction() {
    _skipTimeCount += engine::Clock::StepLength;
    _accumulated += CurrentGait().Progress(*_thisActor) * SpeedMultiplier();
    _stride.Show(*_thisActor, _accumulated);
}

bool ActorActionMove::CheckCompleted() {
    if (_accumulated >= 1) return true;
    // The limit ends a step whose progress stalls, so that the queue does not hang on it.
    if (_skipTimeCount <= SAFE_FINISH_TIME) return false;
    WarnOfTime("ActorActionMove");
    return true;
}

// In the pub, the hero uses what lies in the way, and leaves through the door.
void ActorActionMove::PreFinishAction() {
    StageInstance* stage = CurrentStage();
    // The exchange keeps a second call from using the prop or leaving again.
    if (!stage || !stage->IsPub() || !IsHero() || std::exchange(_preFinishCompleted, true)) return;
    stage->UpdateVisibility();
    const GridCell cell = _thisActor->Cell();
    stage->InteractProp(*_thisActor, cell.x, cell.y, false);
    if (stage->CurrentMap()->GetCollision(cell.x, cell.y) != GridCell::END) return;
    CustomEvent leave;
    stage->OnPressBackButton(leave);
}

void ActorActionMove::FinishAction() {
    if (IsHero()) SpeedMultiplier() = 1;
    // A step that ends at 1.04 starts the next at 0.04, without standing still in between;
    // CanBegin makes sure that the next one is still able to run.
    if (auto* next = dynamic_cast<ActorActionMove*>(NextAction().get()); next && next->CanBegin()) {
        next->SetAccumulated(_accumulated - 1);
    } else {
        StandOnCell(*_thisActor);
        SendState("FINISH");
    }
    if (_dirToTarget) TurnToTarget();
}
