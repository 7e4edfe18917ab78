#pragma once

#include "actors/actions/ActorAction.h"
#include "actors/actions/Walking.h"

// One step to a neighbouring cell. Steps that are queued back to back hand on what they went too far, so that a chain
// of them is one smooth walk.
class ActorActionMove final : public ActorAction {
public:
    explicit ActorActionMove(Actor* owner) : ActorAction(owner, ActionKind::MOVE) {}
    // From the given cell, or from where the actor stands. With `dirToTarget` a monster turns to its target at the end.
    void Setup(Direction dir, bool dirToTarget = false, int sx = -1, int sy = -1);

    float Accumulated() const { return _accumulated; }  // of the step; 1 is the whole cell
    void SetAccumulated(float progress) { _accumulated = progress; }
    bool CanBegin() const;  // the actor lives, and still holds the cell that it goes to

    void Cleanup() override;
    bool CanAcceptNextAction(ActionKind type) const override;
    bool PreExecuteAction() override;
    bool ExecuteAction() override;
    void FixedUpdateAction() override;
    void PreFinishAction() override;
    void FinishAction() override;
    bool CheckCompleted() override;

private:
    Gait CurrentGait() const;
    void TellPub() const;

    GridCell _from{-1, -1}, _to;
    Direction _dir = Direction::NONE;
    bool _dirToTarget = false;
    float _accumulated = 0, _speedModifier = 1, _skipTimeCount = 0;
    Stride _stride;
};
