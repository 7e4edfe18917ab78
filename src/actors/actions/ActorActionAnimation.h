#pragma once

#include "actors/actions/ActorAction.h"

// Plays a clip. One that loops ends as soon as something is queued behind it.
class ActorActionAnimation final : public ActorAction {
public:
    explicit ActorActionAnimation(Actor* owner) : ActorAction(owner, ActionKind::WAIT) {}
    void Setup(std::string animName, float speed = 1, bool loop = false, bool remain = false);

    bool ExecuteAction() override;
    void FinishAction() override;
    bool CheckCompleted() override;

private:
    std::string _animName;  // the key, then the clip
    float _speed = 1;
    bool _loop = false;
};
