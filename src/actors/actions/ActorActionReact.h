#pragma once

#include "actors/actions/ActorAction.h"

// A gimmick or a prop switches on or off because somebody has used it.
class ActorActionReact final : public ActorAction {
public:
    explicit ActorActionReact(Actor* owner) : ActorAction(owner, ActionKind::REACTION) {}
    void Setup(Actor* caster, float animPlaySpeed = 1);

    bool ExecuteAction() override;
    void FinishAction() override;
    bool CheckCompleted() override;

private:
    engine::Ref<Actor> _caster;
    float _animPlaySpeed = 1;
    bool _animForward = true;
};
