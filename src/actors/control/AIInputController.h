#pragma once

#include <optional>

#include "actors/ActorInputController.h"
#include "actors/control/AIState.h"
#include "core/FiniteStateMachine.h"
#include "data/GridCell.h"

class ActiveSkill;
class Actor;
class SkillDescriptor;

// Plays every unit that no finger steers. Idle, it looks out for enemies; once engaged, it chooses one action each
// turn: by the AI record of its level, or, without one, by what its skills are worth.
//
// AIInputController.cpp has the watch and the fight, AITransfers.cpp the changes of phases and sets, AIActions.cpp the
// choice of actions and the ways there.
class AIInputController final : public ActorInputController {
public:
    MEMBER_ENUM(States, int, IDLE = 0, NORMAL)

    void Setup(ActorBase* actor) override;
    std::shared_ptr<ActorActionBase> ProcessInput() override;

    // Starts the fight against that actor, and takes the allies around along.
    void Engage(int targetId, bool immediate = false);
    bool IsEngaged() const { return _isEngaged; }
    void EndTurn();
    void ChangeDirectionToTarget();

    // What happens to the unit, for the conditions of its record.
    void CountDamage(int damage);
    void UpdateStateForReceiveSkill(int category);
    void UpdateStateForUseSkill(int category);
    // Changes phase or set if a transfer says so; with a list, only transfers of those types.
    void CheckAIStateChange(const std::vector<AITransferType>* checkList, bool initState);

    // For the gauge of a boss.
    const AIPhaseState* CurrentPhase() const { return _currentPhase; }
    const AISetState* CurrentSet() const { return _currentSet; }

private:
    using Action = std::shared_ptr<ActorActionBase>;

    Actor* ThisActor() const;
    Actor* PrimaryTarget() const;
    std::vector<Actor*> GetNearEnemies() const;
    std::vector<Actor*> GetNearUnits() const;
    void UpdateIdle();
    void UpdateNormal();
    void LeaveNormal();
    void ChoosePrimaryTarget();
    void EngageAllies(int targetId);

    bool CheckStateChange(AIState* state, const std::vector<AITransferType>* checkList);
    bool IsDue(AIState& state, const AITransferDescriptor& transfer);
    void Fire(AIState& state, const AITransferDescriptor& transfer);
    bool ChangePhase(bool initState);
    void ChangeSet();

    Action ProcessAI(Actor* target);
    Action ProcessAIAction(const AIActionDescriptor& action);
    Action ProcessAI_PVP(Actor* target);
    Action MakeMoveAction(const AIActionDescriptor& action, Actor* target, std::optional<GridCell> targetCell);
    Action MakeMoveAction(int x, int y, bool dirToTarget, bool ignorePathfindingLimit, bool noAttack);
    Direction GetPathDirection(int x, int y, bool ignorePathfindingLimit);
    Direction GetNextDirection() const;

    FiniteStateMachine _state;
    const AIDescriptor* _desc = nullptr;
    bool _isEngaged = false, _requestEngage = false;
    OrderedMap<int, std::unique_ptr<AIPhaseState>> _phaseDict;
    AIPhaseState* _currentPhase = nullptr;
    AISetState* _currentSet = nullptr;
    int _phaseChangeId = 0;
    bool _requestPhaseReset = false, _requestSetChange = false, _requestSetReset = false, _requestSavePosition = false;
    int _setChangeActionId = -1, _setChangeId = -1;
    const AIActionDescriptor* _priorityAI = nullptr;
    Action _action;
    std::vector<GridCell> _movePath;  // the next cell first
    int _primaryTargetId = 0;
    std::optional<GridCell> _savePosition;
    int _savePhaseId = 0, _saveSetId = 0;
};
