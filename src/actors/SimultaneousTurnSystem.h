#pragma once

#include <memory>
#include <vector>

#include "actors/ActorManager.h"
#include "data/Kinds.h"

class Actor;
class ActorActionBase;
class Gimmick;
class Prop;
class Unit;

// The turns of a dungeon floor. A turn starts when the hero's action is accepted. Then every unit gets its own, team by
// team; those of one team act at the same time, a skill lets the next team wait, an exclusive skill runs alone. The
// gimmicks come last. When everybody is idle again the turn ends, and control is with the player.
class SimultaneousTurnSystem : public ActorManager {
public:
    MEMBER_ENUM(States, int, Control = 0, Action)
    using ActionPtr = std::shared_ptr<ActorActionBase>;
    template <class T>
    using Actors = std::vector<engine::Ref<T>>;  // they come and go while turns run: walk a copy

    int TurnCount() const { return _turnCount; }
    const Actors<Unit>& Units() const { return _units; }
    const Actors<Prop>& Props() const { return _props; }
    const Actors<Gimmick>& Gimmicks() const { return _gimmicks; }
    Unit* Player() const { return _player; }  // the hero of this device

    virtual bool MayPlayerAct() const;  // control is with the player, and the hero is idle and can act
    // An action that the player asks for. False, and nothing happens, unless the player may act.
    bool PlayerInput(ActionPtr action);
    virtual void StartTurn(ActionPtr playerAction);  // none: the hero lets the turn pass
    virtual void EndTurn();
    void ExecuteTurn(ActionPtr playerAction = nullptr);  // as far as it can go now
    bool CanProceedNextTurn() const;                     // everybody who lives is idle

    Actor* FindActor(int actorId) const;
    Unit* FindNextActor(const Actor* target) const;  // who acts after it in this turn
    void RemoveActor(ActorBase* actor) override;

protected:
    Actors<Unit> _units;
    Actors<Prop> _props;
    Actors<Gimmick> _gimmicks;
    engine::Ref<Unit> _player;
    int _turnCount = 0;

private:
    void GroupActors();
    bool IsExclusiveActionRunning();
    bool StartNextSkill();
    void StartExclusiveAction();
    bool WalkGroup(const ActionPtr& playerAction);
    void GimmickPhase();

    bool _isTeamWaiting = false;         // the next team waits for an action of this one
    Actors<Actor> _unitGroup;            // who hasn't acted yet
    ActionPtr _exclusiveAction;          // waits until everybody is idle, or runs
    engine::Ref<Actor> _exclusiveActor;  // whose exclusive action runs
    ActorTeam _currentTeam = ActorTeam::NONE;
    bool _gimmickUpdated = false;
};
