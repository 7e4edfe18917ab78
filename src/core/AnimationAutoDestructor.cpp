/*
 * Plays the effect's sound at its place, then sets the speed of the first animation state that is
 * playing and destroys the object when that state has run its length; with no such state the
 * object stays.
 */
#include "core/AnimationAutoDestructor.h"

#include "core/SoundManager.h"

REGISTER_COMPONENT(AnimationAutoDestructor);

void AnimationAutoDestructor::Describe(engine::ClassInfo& as) {
    as.Field("Speed", &AnimationAutoDestructor::Speed).Field("EffectSound", &AnimationAutoDestructor::EffectSound);
}

void AnimationAutoDestructor::OnStart() {
    if (!EffectSound.empty()) {
        if (SoundManager* sounds = SoundManager::Instance())
            sounds->PlaySound("Sound/" + EffectSound, Host().Position());
    }
    auto* animation = Host().Get<engine::Animation>();
    if (!animation) return;
    for (engine::Animation::State& state : animation->States()) {
        if (!state.playing) continue;
        state.speed = Speed;
        // A state of 3 seconds at a Speed of 2 ends after 1.5.
        Run(DestroyAfter(state.Length() / Speed));
        return;
    }
}

engine::Routine AnimationAutoDestructor::DestroyAfter(float seconds) {
    co_await engine::Seconds(seconds);
    Host().Destroy();
}
