#pragma once

#include "actors/actions/ActorAction.h"

class Gimmick;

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
    bool IsOnUsefulSide(const Gimmick& gimmick) const;
    void Use(Gimmick& gimmick);
    void Push(Gimmick& box);
    bool ChooseClip(std::string_view key, float speed);  // false, and no change, when there is none

    Direction _dir = Direction::NONE;
    GridCell _cell;  // where the target stands
    engine::Ref<Actor> _target;
    std::string _clip;
    int _moveCount = 0;  // steps until the hero stands where the box was
    vec3 _separation{0};
    bool _isSkippable = false, _reactEventFired = false;
};
