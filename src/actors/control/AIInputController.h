#pragma once

#include <optional>

#include "actors/ActorInputController.h"
#include "actors/control/AIState.h"
#include "core/FiniteStateMachine.h"
#include "data/GridCell.h"

class ActiveSkill;
class Actor;

// Plays every unit that no finger steers. Idle, it looks out for enemies; once engaged, it chooses one action each
// turn: by the AI record of its level, or, without one, by what its skills are worth.
//
// AIInputController.cpp has the watch and the fight, AITransfers.cpp the changes of phases and sets, AIActions.cpp the
// choice of what to do, AIMoves.cpp the ways there.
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
    using CheckList = std::vector<AITransferType>;

    Actor* ThisActor() const;
    Actor* PrimaryTarget() const;
    std::vector<Actor*> GetNearEnemies() const;
    std::vector<Actor*> GetNearUnits() const;
    std::vector<Actor*> FindNear(int range) const;  // nearer ones first; a large one once for each of its cells
    void UpdateIdle();
    void UpdateNormal();
    void LeaveNormal();
    bool MayFight(const Actor* target) const;
    void ChoosePrimaryTarget();
    void EngageAllies(int targetId);
    void Say(const std::string& key) const;           // above its head
    void ShowThought(const std::string& text) const;  // of a boss, to developers who ask for it

    bool CheckStateChange(AIState* state, const CheckList* checkList);
    bool IsDue(AIState& state, const AITransferDescriptor& transfer) const;
    void Fire(AIState& state, const AITransferDescriptor& transfer);
    void ChooseNextPhase(const AITransferDescriptor& transfer);
    void ChooseNextSet(const AITransferDescriptor& transfer);
    bool ChangePhase(bool initState);
    void ChangeSet();
    void NoteSpecialActions(const AISetDescriptor& set);
    void LeaveSet();  // without another

    Action ProcessAI(Actor* target);
    Action ProcessAIAction(const AIActionDescriptor& desc);
    std::optional<GridCell> FindTargetCell(const AIActionDescriptor& desc) const;
    GridCell FindFreeCell(const ActiveSkill& skill, GridCell cell) const;
    Action UseSkill(const AIActionDescriptor& desc, ActiveSkill* skill, std::optional<GridCell> cell);
    Action ProcessAI_PVP(Actor* target);
    std::shared_ptr<ActiveSkill> ChooseSkill(const Actor& target, int& worth) const;
    Action CastMoveSkill(ActiveSkill& skill, const Actor& target);

    Action MakeMoveAction(const AIActionDescriptor& desc, const Actor& target, std::optional<GridCell> cell);
    Action MakeMoveAction(GridCell cell, bool dirToTarget, bool ignorePathfindingLimit, bool noAttack);
    Action Evade(const AIActionDescriptor& desc, GridCell from);
    Action Approach(const AIActionDescriptor& desc, const Actor& target, GridCell cell);
    GridCell ChooseNear(const std::vector<GridCell>& cells) const;
    Action AttackBlocker(Direction dir);
    bool CanGoTo(GridCell cell) const;  // without leaving its room
    Direction GetPathDirection(GridCell cell, bool ignorePathfindingLimit);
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
