#pragma once

#include <map>
#include <string>
#include <vector>

#include "actors/AnimationEventReceiver.h"
#include "core/FiniteStateMachine.h"

class ActorControllerBase;
class ActorManager;

// What acts on a stage: it has an id there, a state machine, and a controller that runs its actions.
class ActorBase : public AnimationEventReceiver {
public:
    ActorBase();
    ~ActorBase() override;

    ActorManager* Manager() const { return _manager; }
    int Id() const { return _id; }  // unique on its stage
    void SetId(int id) { _id = id; }
    // Each kind of actor has its own States. Those of one name count as the same: a unit's IDLE is a prop's.
    FiniteStateMachine& State() { return _state; }
    const FiniteStateMachine& State() const { return _state; }
    ActorControllerBase* Controller() const { return _controller.get(); }  // none for what never acts
    void SetController(std::unique_ptr<ActorControllerBase> controller, bool useLocalController = false);

    // By the manager: once per frame, once per fixed step, and when the stage ends.
    virtual void CustomUpdate();
    virtual void CustomFixedUpdate();
    virtual void Cleanup();

    // Clips are looked up by a part of their name; an empty text means that there is none. An empty key finds the
    // first.
    const std::string& FindAnimation(std::string_view key);
    std::vector<std::string> FindAnimations(std::string_view key) const;
    // The clip that plays already isn't started again unless it is to repeat. A queued one always starts.
    void PlayAnimation(std::string_view animName, bool queued, float fadeTime, bool repeat);
    const std::string& LastAnimName() const { return _lastAnimName; }

    using AnimationEventReceiver::PlaySound;
    void PlaySound(int soundId);  // of the table of sounds

protected:
    engine::Ref<ActorManager> _manager;
    int _id = 0;
    FiniteStateMachine _state;
    std::unique_ptr<ActorControllerBase> _controller;
    std::string _lastAnimName;

private:
    std::map<std::string, std::string, std::less<>> _animCacheDict;
};
