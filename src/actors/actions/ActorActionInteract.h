#pragma once

#include "actors/actions/ActorAction.h"

// The hero kicks, pulls or pushes what stands on a cell.
class ActorActionInteract final : public ActorAction {
public:
    explicit ActorActionInteract(Actor* owner) : ActorAction(owner, ActionKind::WAIT) {}
    void Setup(Direction dir, int dx, int dy, Actor* target);

    bool CanAcceptNextAction(ActionKind) const override { return false; }
    ExclusiveState GetExclusiveState() const override { return ExclusiveState::ALONE; }
    bool ExecuteAction() override;
    void FixedUpdateAction() override;
    void FinishAction() override;
    bool CheckCompleted() override;
    void AnimationEventHandler(std::string_view text) override;

private:
    Direction _dir = Direction::NONE;
    int _dx = 0, _dy = 0;
    engine::Ref<Actor> _target;
    int _moveCount = 0;
    vec3 _separation{0};
    bool _isSkippable = false, _reactEventFired = false;
    float _timeCounter = 0;
};
