#pragma once

#include <memory>
#include <string>
#include <vector>

#include "data/world/PlatformingDescriptor.h"
#include "engine/base/Ref.h"

class StageInstance;
class Unit;

ENUM(BlockConditionState, int, IDLE = 0, PLAYING, CLEAR, FAIL)

// How the hero fares in a block that has a challenge. When that is decided, everybody hears of it: LEVEL_CLEAR first,
// ROOM_PHASE_CHANGED second.
class BlockClearState : public std::enable_shared_from_this<BlockClearState> {
public:
    BlockClearState(StageInstance* currentStage, int blockId, const PlatformingDescriptor& platforming);

    int BlockId() const { return _blockId; }  // the instance id of the block on the map
    void SetBlockId(int id) { _blockId = id; }
    BlockConditionState CurrentBlockCondition() const { return _currentBlockCondition; }
    int ClearTurnLimit() const { return _limitTurn; }
    bool HasTurnLimit() const { return 0 < _limitTurn && _limitTurn < PlatformingDescriptor::NO_TURN_LIMIT; }
    int TurnCount() const { return _turnCount; }  // turns left
    void SetTurnCount(int turns) { _turnCount = turns; }
    bool Skippable() const { return _skippable; }  // the player may give up
    bool Die() const { return _die; }              // who fails has lost the hero
    bool Reset() const { return _reset; }          // who is resurrected starts the block anew
    int TipDescNo() const;                         // one of the tips for a hero who fell here; 0: there is none
    std::string GetClearDescString() const;        // what there is to do, in the player's language

    void SetStateChange(bool comein);  // the play of the block begins, or is called off
    void CheckClearCondition();        // may decide it
    // Whether one of the conditions is met now. Whoever must be kept alive and isn't loses the block at once.
    bool CheckClearCondition(const ClearConditionDescriptor& condition);
    void ForceFail() { Decide(BlockConditionState::FAIL); }  // the player gives up

private:
    bool Counts(const Unit& unit) const;
    bool HasEnemyInside(int category = 0) const;  // 0: of any
    bool HasUnit(int id) const;
    bool IsAlive(int id) const;
    bool IsDone(const ClearConditionDescriptor& condition) const;
    bool HaveWavesPassed(int category, bool& isEmpty) const;
    void Decide(BlockConditionState outcome);

    engine::Ref<StageInstance> _currentStage;
    int _blockId;
    BlockConditionState _currentBlockCondition = BlockConditionState::IDLE;
    int _turnCount, _limitTurn;
    int _clearDescNo, _clearScore;
    bool _skippable, _die, _reset;
    std::vector<int> _tipDesc;
    std::vector<ClearConditionDescriptor> _clearDescList;
};
