#pragma once

#include "core/FiniteStateMachine.h"
#include "core/OrderedMap.h"
#include "shell/SceneBase.h"

class ActorBase;
class DungeonDescriptor;
class StageInstance;

// Has the actors of one scene by their ids, and drives them.
class ActorManager : public SceneBase {
public:
    const OrderedMap<int, engine::Ref<ActorBase>>& ActorDict() const { return _actorDict; }
    FiniteStateMachine& Phase() { return _phase; }
    const DungeonDescriptor* Desc() const { return _desc; }
    virtual StageInstance* AsStage() { return nullptr; }  // itself, when it is a dungeon floor that is played

    int GenerateInstanceActorId() { return ++_actorIdCount; }
    ActorBase* FindActorBase(int actorId) const;
    virtual void RemoveActor(ActorBase* actor);  // hides it, too; it is destroyed with the scene

    void Cleanup() override;
    void OnFrame() override;
    void OnStep() override;
    void OnDestroy() override;

protected:
    int _actorIdCount = 10001;  // the last one given
    OrderedMap<int, engine::Ref<ActorBase>> _actorDict;
    FiniteStateMachine _phase;
    const DungeonDescriptor* _desc = nullptr;
};
