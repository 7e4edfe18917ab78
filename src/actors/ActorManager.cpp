/*
 * Passes the frames, steps and cleanup of a scene on to its actors. Each round goes over a copy of
 * the ids and looks every actor up again before its call, so actors may change the dictionary
 * meanwhile.
 */
#include "actors/ActorManager.h"

#include "actors/ActorBase.h"
#include "engine/base/Log.h"

namespace {

// Actors come and go meanwhile: those that have left are passed over, new ones wait. One that fails doesn't hold up the
// others.
template <class F>
void ForEach(const OrderedMap<int, engine::Ref<ActorBase>>& actors, F call) {
    std::vector<int> ids;
    ids.reserve(actors.size());
    for (const auto& [id, actor] : actors) ids.push_back(id);
    for (const int id : ids)
        if (const auto* found = actors.Find(id); found && *found) {
            ActorBase& actor = **found;
            engine::log::Guarded(actor.Host().Name(), [&] { (actor.*call)(); });
        }
}

}  // namespace

ActorBase* ActorManager::FindActorBase(int actorId) const {
    const auto* found = _actorDict.Find(actorId);
    return found ? found->Get() : nullptr;
}

void ActorManager::RemoveActor(ActorBase* actor) {
    if (!actor) return;
    _actorDict.Remove(actor->Id());
    actor->Host().SetActive(false);
}

void ActorManager::OnFrame() {
    // The phase goes first, so the actors already act under what it changed in this frame.
    _phase.Update();
    ForEach(_actorDict, &ActorBase::CustomUpdate);
}

void ActorManager::OnStep() { ForEach(_actorDict, &ActorBase::CustomFixedUpdate); }

void ActorManager::Cleanup() {
    // The dictionary is cleared only afterwards, so that actors can still find each other while
    // they clean up.
    ForEach(_actorDict, &ActorBase::Cleanup);
    _actorDict.clear();
    SceneBase::Cleanup();
}

void ActorManager::OnDestroy() {
    SceneBase::OnDestroy();
    _actorDict.clear();
}
