/*
 * Declares a jump to a cell that runs alone and accepts no next action; it is over when _complete
 * is set.
 */
#pragma once

#include "actors/actions/ActorAction.h"

// Vanishes here and appears there.
class ActorActionTeleport final : public ActorAction {
public:
    explicit ActorActionTeleport(Actor* owner) : ActorAction(owner, ActionKind::TELEPORT) {}
    void Setup(GridCell targetCell, bool dirToTarget = false);

    bool CanAcceptNextAction(ActionKind) const override { return false; }
    ExclusiveState GetExclusiveState() const override { return ExclusiveState::ALONE; }
    bool PreExecuteAction() override;
    void FixedUpdateAction() override;
    void FinishAction() override;
    bool CheckCompleted() override { return _complete; }

private:
    // Empty until Setup is called; without it PreExecuteAction refuses.
    std::optional<GridCell> _targetCell;
    bool _dirToTarget = false, _complete = false, _effectSpawned = false;
};
