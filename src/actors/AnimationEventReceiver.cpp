/*
 * Carries out what animation clips and blows ask for: sounds, effects, shakes of the camera and
 * short stops of the time. Events come as text, which AnimationEventHandler splits and hands on.
 * The stops run as routines on one shared object instead of the receiver.
 */
#include "actors/AnimationEventReceiver.h"

#include "core/GlobalConfiguration.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "core/StringHelper.h"
#include "engine/Clock.h"
#include "engine/draw/Effects.h"
#include "engine/scene/Scene.h"

namespace {

// Runs all hit-stops. It outlives actors and scenes, so that the time gets its pace back whatever becomes of them.
class HitStop final : public engine::Component {
public:
    static HitStop& Instance() {
        engine::Ref<HitStop>& known = engine::Runtime::Current().Single<Holder>().instance;
        if (!known) {
            engine::Object& object = engine::Scene::Current().Create("HitStop");
            engine::Scene::Current().Keep(object);
            known = &object.Add<HitStop>();
        }
        return *known;
    }

    engine::Routine StopTime(float waitTime, float delay, AnimationEventReceiver::MayStopTime allowed) {
        if (delay > 0) co_await engine::Seconds(delay);
        if (!allowed()) co_return;
        engine::Clock& clock = engine::Clock::Current();
        // The pace before isn't remembered. The end sets the configured base instead, so stops
        // that overlap can't bring back 0.05 as the normal pace.
        clock.SetTimeScale(ALMOST_STOPPED);
        // Shortened by the same factor because the clock is slowed: a waitTime of 0.2 becomes
        // 0.01, which lasts 0.2 at normal pace.
        co_await engine::Seconds(waitTime * ALMOST_STOPPED);
        // Somebody else may rule the time by now; but nobody else makes it run at this pace.
        if (allowed() || clock.TimeScale() == ALMOST_STOPPED)
            clock.SetTimeScale(GlobalConfiguration::Current().BaseTimeScale);
    }

private:
    static constexpr float ALMOST_STOPPED = 0.05f;
    struct Holder {
        engine::Ref<HitStop> instance;
    };
};

}  // namespace

void AnimationEventReceiver::PlaySound(const std::shared_ptr<engine::AudioClip>& clip, float volume) {
    if (clip && volume > 0 && SoundManager::HasInstance())
        SoundManager::Instance()->PlaySound(clip, Host().Position(), volume);
}

void AnimationEventReceiver::PlaySound(std::string_view name, float volume) {
    // A clip that isn't found needs no check here, since the other overload passes over none.
    PlaySound(ResourceManager::Load<engine::AudioClip>("Sound/" + std::string(name)), volume);
}

void AnimationEventReceiver::AnimationEventHandler(std::string_view arguments) {
    const auto fields = StringHelper::Split(arguments, ";");
    float number = 0;
    // An event without a number in third place, like a bare "Attack", does nothing here.
    if (fields.size() < 3 || !engine::ReadNumber(fields[2], number)) return;
    if (fields[0] == "PlayEffect") {
        engine::Object* effect = ResourceManager::Create("Prefab/Effect/" + std::string(fields[1]), &Host());
        if (!effect) return;
        // The number is a height on top of the prefab's own offset: "PlayEffect;spark;0.5" puts it
        // 0.5 higher.
        effect->SetLocalPosition(effect->LocalPosition() + vec3(0, number, 0));
        effect->SetLocalScale(1);
    } else if (fields[0] == "PlaySound") {
        PlaySound(fields[1], number);
    }
}

void AnimationEventReceiver::RestoreTimeScale(float waitTime, float delay) { StopTime(waitTime, delay, {}); }

void AnimationEventReceiver::StopTime(float waitTime, float delay, MayStopTime allowed) {
    HitStop& hitStop = HitStop::Instance();
    hitStop.Run(hitStop.StopTime(waitTime, delay, std::move(allowed)));
}

void AnimationEventReceiver::ShakeCamera(int numberOfShake, float shakeMultiplier, float speedMultiplier) {
    // Needs a CameraShake on this same object. A shakeMultiplier of 2 turns the camera by up to
    // (1, 0.25, 0.5).
    if (auto* shake = Host().Get<engine::CameraShake>())
        shake->Play({.count = numberOfShake,
                     .rotation = vec3(0.5f, 0.125f, 0.25f) * shakeMultiplier,
                     .distance = 0,
                     .speed = speedMultiplier * 50,
                     .decay = 1});
}
