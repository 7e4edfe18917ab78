/*
 * Turns the hero to a cell, plays a kick, lever or push clip, and passes the effect on to what
 * stands there. The clip's Attack event queues an ActorActionReact on the target. A box is set
 * moving by Push instead, while FixedUpdateAction slides the hero's model after it and
 * FinishAction settles a model that was stopped halfway.
 */
#include "actors/actions/ActorActionInteract.h"

#include "actors/ActorController.h"
#include "actors/actions/ActorActionReact.h"
#include "actors/actions/Walking.h"
#include "stage/StageInstance.h"
#include "units/Gimmick.h"

void ActorActionInteract::Setup(Direction dir, int dx, int dy, Actor* target) {
    _dir = dir;
    _cell = {dx, dy};
    _target = target;
}

bool ActorActionInteract::ExecuteAction() {
    _thisActor->SetDir(_dir);
    // The kick is the default that Use may replace; an actor with neither clip cannot interact.
    if (!ChooseClip("_kick", 1) && !ChooseClip("_attack_0", 1)) {
        WarnOfMissingClip("*_kick ");
        return false;
    }
    bool repeat = true;
    if (auto* gimmick = dynamic_cast<Gimmick*>(_target.Get())) {
        if (IsOnUsefulSide(*gimmick))
            Use(*gimmick);
        else
            _reactEventFired = true;                                 // a kick, and nothing else
        repeat = !gimmick->IsA(Gimmick::GimmickTypeEnum::PUSH_BOX);  // one long push, however many cells
    }
    SendState("INTERACT");
    _thisActor->PlayAnimation(_clip, false, 0.1f, repeat);
    return true;
}

bool ActorActionInteract::ChooseClip(std::string_view key, float speed) {
    const std::string& clip = _thisActor->FindAnimation(key);
    if (clip.empty()) return false;
    _clip = clip;
    _thisActor->Animator()->Find(clip)->speed = speed;
    return true;
}

bool ActorActionInteract::IsOnUsefulSide(const Gimmick& gimmick) const {
    const Direction side = gimmick.GimmickDesc()->_interactDir;
    if (side == Direction::NONE) return true;
    // The side is relative to the gimmick's own facing, so it is turned by Dir() before the
    // neighbouring cell is looked up.
    const GridCell place = gimmick.GetTargetDirectionGrid(Actor::ConvertDirection(gimmick.Dir(), side), 1);
    return CurrentStage()->GetActorOnGrid(place) == _thisActor;
}

void ActorActionInteract::Use(Gimmick& gimmick) {
    // From IDLE the lever clip runs forwards; from any other state the same clip runs backwards at
    // speed -1.
    if (gimmick.IsA(Gimmick::GimmickTypeEnum::SWITCH_LEVER))
        ChooseClip("_pulllever", gimmick.IsIn(Gimmick::States::IDLE) ? 1 : -1);
    if (gimmick.IsA(Gimmick::GimmickTypeEnum::PUSH_BOX) && gimmick.IsMovable(_dir)) Push(gimmick);
}

void ActorActionInteract::Push(Gimmick& box) {
    ChooseClip("_push", 0.5f);
    _moveCount = Gimmick::PUSH_STEPS;
    _separation =
        (PlaceOn(*_thisActor, _cell) - _thisActor->Host().Position()) / static_cast<float>(Gimmick::PUSH_STEPS);
    // The box goes first, so that its cell is free for the hero to take.
    box.Move(_dir);
    CurrentStage()->TryAcquireGrid(*_thisActor, _cell);
}

void ActorActionInteract::FixedUpdateAction() {
    if (_elapsedTime <= Gimmick::PUSH_BEGIN || _moveCount == 0) return;
    _thisActor->Host().SetPosition(_thisActor->Host().Position() + _separation);
    _isSkippable = --_moveCount == 0;
}

void ActorActionInteract::AnimationEventHandler(std::string_view text) {
    // The exchange lets only the first Attack event through, and none after a kick from the wrong
    // side.
    if (text != "Attack" || std::exchange(_reactEventFired, true)) return;
    Actor* target = CurrentStage()->GetActorOnGrid(_cell);
    if (!target || !target->Controller() || !target->Controller()->CanAddActionQueue()) return;
    const auto reaction = std::make_shared<ActorActionReact>(target);
    reaction->Setup(_thisActor);
    target->Controller()->AddActionQueue(reaction);
}

bool ActorActionInteract::CheckCompleted() { return _isSkippable || !_thisActor->Animator()->IsPlaying(_clip); }

void ActorActionInteract::FinishAction() {
    // Cut off in mid-push, the model is between two cells and has to be put on its own.
    if (_moveCount > 0) StandOnCell(*_thisActor);
    SendState("FINISH");
}
