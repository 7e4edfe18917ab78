/*
 * Fills a turn with a clip chosen by _waitType, or refuses when there is nothing to wait for.
 * CheckCompleted ends the wait with the clip, at the time limit, or as soon as another action is
 * queued.
 */
#include "actors/actions/ActorActionWait.h"

#include "core/Well512.h"
#include "stage/StageInstance.h"

void ActorActionWait::Setup(WaitType waitType, bool dirToTarget) {
    _waitType = waitType;
    _dirToTarget = dirToTarget;
}

bool ActorActionWait::ExecuteAction() {
    if (_dirToTarget) TurnToTarget();
    if (_waitType == WaitType::NONE) return false;
    if (_waitType == WaitType::APPEARANCE) _clip = _thisActor->FindAnimation("_appearance");
    // An APPEARANCE without its own clip falls back on a random taunt; PROVOKE comes straight
    // here.
    if (_clip.empty())
        if (const auto taunts = _thisActor->FindAnimations("_provoke"); !taunts.empty()) _clip = Well512::Pick(taunts);
    // PROVOKE goes on without a clip, as it still turns to the enemy.
    if (_clip.empty() && _waitType == WaitType::APPEARANCE) return false;
    SendState("WAIT");
    _thisActor->PlayAnimation(_clip, false, 0.1f, true);
    if (_waitType == WaitType::PROVOKE) FaceEnemy();
    return true;
}

void ActorActionWait::FaceEnemy() {
    constexpr int range = 5;
    const StageInstance* stage = CurrentStage();
    int distance = 0;
    const Actor* enemy = stage ? stage->FindNearestEnemy(*_thisActor, distance) : nullptr;
    // At a distance of 5 it still turns, at 6 it does not.
    if (enemy && distance <= range) _thisActor->SetDir(_thisActor->GetDirectionTo(*enemy));
}

bool ActorActionWait::CheckCompleted() {
    const engine::Animation* animator = _thisActor->Animator();
    return !animator || !animator->IsPlaying(_clip) || _elapsedTime > SAFE_FINISH_TIME || NextAction();
}

void ActorActionWait::FinishAction() { SendState("FINISH"); }
