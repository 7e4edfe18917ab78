/*
 * Declares a wait whose WaitType decides which clip is looked for, if one is.
 */
#pragma once

#include "actors/actions/ActorAction.h"

// Lets a turn pass, perhaps with a taunt.
class ActorActionWait final : public ActorAction {
public:
    // NONE at most turns the actor, and ExecuteAction then returns false; APPEARANCE prefers its
    // own clip to a taunt.
    MEMBER_ENUM(WaitType, int, NONE = 0, PROVOKE, APPEARANCE)

    explicit ActorActionWait(Actor* owner) : ActorAction(owner, ActionKind::WAIT) {}
    void Setup(WaitType waitType, bool dirToTarget = false);

    bool CanAcceptNextAction(ActionKind) const override { return _elapsedTime > 0.5f; }
    bool ExecuteAction() override;
    void FinishAction() override;
    bool CheckCompleted() override;

private:
    void FaceEnemy();

    WaitType _waitType = WaitType::NONE;
    std::string _clip;
    bool _dirToTarget = false;
};
