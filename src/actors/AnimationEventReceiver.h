#pragma once

#include <memory>
#include <string_view>

#include "engine/base/Handler.h"
#include "engine/scene/Animation.h"
#include "engine/sound/AudioClip.h"

// Takes what the clips of a model tell: "Attack", "PlaySound;hit;1", "CameraShake;2;0.5". The model below it carries
// the sending end, an ActorAnimationEventHandler.
class AnimationEventReceiver : public engine::Component {
public:
    using MayStopTime = engine::Handler<bool()>;

    engine::Animation* Animator() const { return _animator; }  // none for what has no model, or one that doesn't move

    virtual void PlaySound(const std::shared_ptr<engine::AudioClip>& clip, float volume);
    void PlaySound(std::string_view name, float volume = 1);  // "Sound/" + name, from here

    // An event's name and its arguments, parted by ';'.
    virtual void AnimationEventHandler(std::string_view arguments);

    // Almost stops the time for a moment when a blow lands.
    virtual void RestoreTimeScale(float waitTime, float delay);
    virtual void ShakeCamera(int numberOfShake, float shakeMultiplier, float speedMultiplier);

protected:
    // The same while it is allowed: asked before it begins, and before the time gets its pace back.
    static void StopTime(float waitTime, float delay, MayStopTime allowed);

    engine::Ref<engine::Animation> _animator;
};
