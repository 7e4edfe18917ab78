#pragma once

#include "actors/actions/ActorAction.h"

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
    bool CalcMovePath();
    bool UpdateNextDirection(bool initial);
    bool PlatformingCheck();

    std::vector<GridCell> _movePath;
    int _dx = 0, _dy = 0, _sx = 0, _sy = 0, _cx = 0, _cy = 0;
    bool _walk = true, _dirToTarget = false, _platformingCheck = false;
    Direction _dir = Direction::NONE;
    float _accumulated = 0, _skipTimeCount = 0;
    vec3 _startPosition{0};
};
