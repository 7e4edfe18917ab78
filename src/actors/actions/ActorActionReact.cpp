/*
 * Plays the switching clip of the used actor and leaves the change itself to Interact.
 * ExecuteAction starts the clip, and FinishAction calls Interact without waiting for it to end.
 */
#include "actors/actions/ActorActionReact.h"

#include "units/Gimmick.h"

void ActorActionReact::Setup(Actor* caster, float animPlaySpeed) {
    _caster = caster;
    _animPlaySpeed = animPlaySpeed;
    if (const auto* gimmick = dynamic_cast<Gimmick*>(caster)) _animForward = gimmick->AnimForward();
}

bool ActorActionReact::ExecuteAction() {
    if (!_thisActor->CanInteract(_caster)) return false;
    engine::Animation* animator = _thisActor->Animator();
    if (!animator) {
        // Without an animator there is nothing to play, so the interaction happens here and the
        // action is refused.
        _thisActor->Interact(_caster);
        return false;
    }
    const std::string& name = _thisActor->FindAnimation("");
    engine::Animation::State* clip = animator->Find(name);
    if (!clip) {
        WarnOfMissingClip(name);
        return false;
    }

    const ActorDescriptor& desc = *_thisActor->Desc();
    // Read before SendState, which may change the state. With _animForward and a speed of 1,
    // switching on plays at 1 and off at -1; without _animForward the signs swap.
    const bool switchesOn = _thisActor->State().IsCurrentState(Gimmick::States::IDLE);
    SendState(switchesOn ? "ACTIVATE" : "DEACTIVATE");
    // It starts at its end when it runs backwards.
    clip->speed = switchesOn == _animForward ? _animPlaySpeed : -_animPlaySpeed;
    // A trap sounds only when it switches on; others sound both ways.
    const bool isTrap = desc._type == ActorDescriptor::ActorType::TRAP;
    if (!desc._interactSound.empty() && (switchesOn || !isTrap)) _thisActor->PlaySound(desc._interactSound);
    _thisActor->PlayAnimation(name, false, 0.1f, true);
    return true;
}

// At once: nobody waits for the clip.
bool ActorActionReact::CheckCompleted() { return true; }

void ActorActionReact::FinishAction() { _thisActor->Interact(_caster); }
