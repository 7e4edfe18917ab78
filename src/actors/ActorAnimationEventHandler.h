#pragma once

#include <string>
#include <string_view>

#include "engine/scene/Component.h"

class AnimationEventReceiver;

// Stands on a model and has the functions that its clips call. Each call goes on as one line of text to the actor that
// the model belongs to: the nearest one above.
class ActorAnimationEventHandler final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    void StopFrame(float duration);
    void PlayEffect(std::string effect);    // "name" or "name;height"; no action shows it
    void PlaySkillEffect(std::string key);  // of the skill that is being used, as its sound
    void DetachEffect();
    void PlaySound(std::string sound);  // "name" or "name;volume"
    void PlaySkillSound(std::string key);
    void CameraShake(std::string arguments);  // "count;amount;speed", as many as are given
    void Attack();
    void Move();
    void TrailOn();
    void TrailOff();
    void HitStopFrame(float duration);
    void ProjectileShot();
    void CustomEvent();
    void SkipEnable();

private:
    void Tell(std::string_view text);
    void OnStart() override;

    engine::Ref<AnimationEventReceiver> _receiver;
};
