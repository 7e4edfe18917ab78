#pragma once

#include "actors/actions/ActorAction.h"

// One step to a neighbouring cell. Steps that are queued back to back hand on what they went too far, so that a chain
// of them is one smooth walk.
class ActorActionMove final : public ActorAction {
public:
    explicit ActorActionMove(Actor* owner) : ActorAction(owner, ActionKind::MOVE) {}
    // From the given cell, or from where the actor stands. With `dirToTarget` a monster turns to its target at the end.
    void Setup(Direction dir, bool dirToTarget = false, int sx = -1, int sy = -1);

    float Accumulated() const { return _accumulated; }  // of the step; 1 is the whole cell
    void SetAccumulated(float progress) { _accumulated = progress; }

    bool CanAcceptNextAction(ActionKind type) const override;
    bool PreExecuteAction() override;
    bool ExecuteAction() override;
    void FixedUpdateAction() override;
    void PreFinishAction() override;
    void FinishAction() override;
    bool CheckCompleted() override;

private:
    int _dx = 0, _dy = 0, _sx = -1, _sy = -1, _cx = 0, _cy = 0;
    Direction _dir = Direction::NONE;
    bool _dirToTarget = false;
    float _accumulated = 0, _speedModifier = 1, _skipTimeCount = 0;
    vec3 _startPosition{0};
};
