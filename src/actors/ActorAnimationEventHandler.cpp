/*
 * Turns the calls that clips make into lines of text, the command first and its arguments behind
 * semicolons. Describe binds the names, OnStart looks up the receiver once, and the event methods
 * hand their line to Tell. Without a receiver the events are dropped silently.
 */
#include "actors/ActorAnimationEventHandler.h"

#include "actors/AnimationEventReceiver.h"
#include "core/StringHelper.h"
#include "engine/base/Log.h"

REGISTER_COMPONENT(ActorAnimationEventHandler);

void ActorAnimationEventHandler::Describe(engine::ClassInfo& as) {
    // The quoted names are the ones that clips call, so they have to stay as they are even when a
    // method of the class is renamed.
    as.Method("StopFrame", &ActorAnimationEventHandler::StopFrame)
        .Method("PlayEffect", &ActorAnimationEventHandler::PlayEffect)
        .Method("PlaySkillEffect", &ActorAnimationEventHandler::PlaySkillEffect)
        .Method("DetachEffect", &ActorAnimationEventHandler::DetachEffect)
        .Method("PlaySound", &ActorAnimationEventHandler::PlaySound)
        .Method("PlaySkillSound", &ActorAnimationEventHandler::PlaySkillSound)
        .Method("CameraShake", &ActorAnimationEventHandler::CameraShake)
        .Method("Attack", &ActorAnimationEventHandler::Attack)
        .Method("Move", &ActorAnimationEventHandler::Move)
        .Method("TrailOn", &ActorAnimationEventHandler::TrailOn)
        .Method("TrailOff", &ActorAnimationEventHandler::TrailOff)
        .Method("HitStopFrame", &ActorAnimationEventHandler::HitStopFrame)
        .Method("ProjectileShot", &ActorAnimationEventHandler::ProjectileShot)
        .Method("CustomEvent", &ActorAnimationEventHandler::CustomEvent)
        .Method("SkipEnable", &ActorAnimationEventHandler::SkipEnable);
}

void ActorAnimationEventHandler::OnStart() {
    // The search starts at the parent, not at the model's own object; without a parent _receiver
    // stays null.
    if (const engine::Object* parent = Host().Parent()) _receiver = parent->GetInParents<AnimationEventReceiver>();
}

void ActorAnimationEventHandler::Tell(std::string_view text) {
    if (_receiver) _receiver->AnimationEventHandler(text);
}

void ActorAnimationEventHandler::PlayEffect(std::string effect) {
    // Tested here although Tell does so too, because the warning needs the receiver's name.
    if (!_receiver) return;
    if (effect.empty()) return engine::log::Warning(_receiver->Host().Name() + " PlayEffect FAILED.");
    // An effect without a height gets 0: "Spark" goes out as "PlayEffect;Spark;0", while "Spark;2"
    // keeps its own.
    if (effect.find(';') == effect.npos) effect += ";0";
    Tell("PlayEffect;" + effect);
}

void ActorAnimationEventHandler::PlaySound(std::string sound) {
    if (!_receiver) return;
    if (sound.empty()) return engine::log::Warning(_receiver->Host().Name() + " PlaySound FAILED.");
    const auto fields = StringHelper::Split(sound, ";");
    // The volume is added at the end even if sound has one, so the field behind the name is a
    // volume in both cases: "hit" becomes "PlaySound;hit;1" and "hit;0.5" becomes
    // "PlaySound;hit;0.5;0.5".
    Tell("PlaySound;" + sound + ";" + (fields.size() > 1 ? std::string(fields[1]) : "1"));
}

void ActorAnimationEventHandler::StopFrame(float duration) { Tell("StopFrame;" + engine::NumberText(duration)); }
void ActorAnimationEventHandler::HitStopFrame(float duration) { Tell("HitStopFrame;" + engine::NumberText(duration)); }
void ActorAnimationEventHandler::PlaySkillEffect(std::string key) { Tell("PlaySkillEffect;" + key); }
void ActorAnimationEventHandler::PlaySkillSound(std::string key) { Tell("PlaySkillSound;" + key); }
void ActorAnimationEventHandler::CameraShake(std::string arguments) { Tell("CameraShake;" + arguments); }
void ActorAnimationEventHandler::DetachEffect() { Tell("DetachEffect"); }
void ActorAnimationEventHandler::Attack() { Tell("Attack"); }
void ActorAnimationEventHandler::Move() { Tell("Move"); }
void ActorAnimationEventHandler::TrailOn() { Tell("TrailOn"); }
void ActorAnimationEventHandler::TrailOff() { Tell("TrailOff"); }
void ActorAnimationEventHandler::ProjectileShot() { Tell("ProjectileShot"); }
void ActorAnimationEventHandler::CustomEvent() { Tell("CustomEvent"); }
void ActorAnimationEventHandler::SkipEnable() { Tell("SkipEnable"); }
