/*
 * Passes the frame on to the state machine and the fixed step to the controller, if there is one,
 * and finds and plays clips by a part of their names.
 */
#include "actors/ActorBase.h"

#include "actors/ActorControllerBase.h"
#include "actors/ActorManager.h"
#include "data/battle/SoundDescriptor.h"
#include "data/store/TableManager.h"

ActorBase::ActorBase() = default;
ActorBase::~ActorBase() = default;

void ActorBase::SetController(std::unique_ptr<ActorControllerBase> controller, bool useLocalController) {
    // Stored before Setup runs, so Controller() already returns the new one meanwhile. It must not
    // be null.
    _controller = std::move(controller);
    _controller->Setup(this, useLocalController);
}

void ActorBase::CustomUpdate() { _state.Update(); }

void ActorBase::CustomFixedUpdate() {
    if (_controller) _controller->Step();
}

// The controller stays, empty: it may be one of its own actions that ends the stage.
void ActorBase::Cleanup() {
    if (_controller) _controller->Cleanup();
    // From here on the clip lookups find nothing and PlayAnimation does nothing.
    _animator = nullptr;
}

const std::string& ActorBase::FindAnimation(std::string_view key) {
    static const std::string none;
    if (!_animator) return none;
    const auto known = _animCacheDict.find(key);
    if (known != _animCacheDict.end()) return known->second;
    const engine::Animation::State* found = _animator->FindContaining(key);
    // Only hits are cached; a key without a match is searched for again next time. References into
    // the map stay valid as it grows.
    return found ? _animCacheDict.emplace(key, found->Name()).first->second : none;
}

std::vector<std::string> ActorBase::FindAnimations(std::string_view key) const {
    std::vector<std::string> names;
    if (!_animator) return names;
    for (const engine::Animation::State& clip : _animator->States())
        if (clip.Name().find(key) != std::string::npos) names.push_back(clip.Name());
    return names;
}

void ActorBase::PlayAnimation(std::string_view animName, bool queued, float fadeTime, bool repeat) {
    if (animName.empty() || !_animator) return;
    if (queued)
        _animator->Play(animName);
    else if (repeat || animName != _lastAnimName)
        _animator->CrossFade(animName, fadeTime);
    // Noted for queued clips too, so the same clip asked for next, neither queued nor repeating,
    // isn't started again.
    _lastAnimName = animName;
}

void ActorBase::PlaySound(int soundId) {
    if (const SoundDescriptor* sound = TableManager::Instance().FindSound(soundId))
        PlaySound(sound->_name, sound->_volume);
}
