#pragma once

#include "actors/actions/ActorAction.h"
#include "actors/actions/Walking.h"

// A walk to a cell, planned anew before each step. When its way stays blocked it gives up and ends where the actor is.
class ActorActionMoveTo final : public ActorAction {
public:
    explicit ActorActionMoveTo(Actor* owner) : ActorAction(owner, ActionKind::MOVE) {}
    void Setup(int dx, int dy, bool walk = true, bool dirToTarget = false);

    bool CanAcceptNextAction(ActionKind type) const override;
    bool ExecuteAction() override;
    void FixedUpdateAction() override;
    void FinishAction() override;
    bool CheckCompleted() override;

private:
    bool HasArrived() const { return _thisActor->Cell() == _destination; }
    engine::Animation::State* FindClip() const;
    bool TakeNextCell();
    std::optional<GridCell> PlanNextCell() const;
    bool PlatformingCheck() const;

    GridCell _destination;
    Gait _gait;
    bool _dirToTarget = false;
    float _accumulated = 0, _skipTimeCount = 0;  // of the step that is under way, and since it began
    Stride _stride;
};
