/*
 * Plays one clip as an action: the key from setup is exchanged for the actor's own clip when the
 * action starts, and the action lasts as long as that clip plays.
 */
#include "actors/actions/ActorActionAnimation.h"

void ActorActionAnimation::Setup(std::string animName, float speed, bool loop, bool) {
    _animName = std::move(animName);
    _speed = speed;
    _loop = loop;
}

bool ActorActionAnimation::ExecuteAction() {
    SendState("WAIT");
    _animName = _thisActor->FindAnimation(_animName);
    // An actor without this clip refuses the action.
    if (_animName.empty()) return false;
    _thisActor->Animator()->Find(_animName)->speed = _speed;
    _thisActor->PlayAnimation(_animName, false, 0.1f, true);
    return true;
}

bool ActorActionAnimation::CheckCompleted() {
    const engine::Animation* animator = _thisActor->Animator();
    return !animator || !animator->IsPlaying(_animName) || (_loop && NextAction());
}

void ActorActionAnimation::FinishAction() { SendState("FINISH"); }
