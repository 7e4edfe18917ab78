/*
 * Copies a block's clear conditions from its descriptor, with the turn count starting at the full
 * limit, and offers a tip from the list.
 */
#include "stage/BlockClearState.h"

#include "core/Well512.h"

BlockClearState::BlockClearState(StageInstance* currentStage, int blockId, const PlatformingDescriptor& platforming)
    : _currentStage(currentStage),
      _blockId(blockId),
      _turnCount(platforming._clearConditionTurn),
      _limitTurn(platforming._clearConditionTurn),
      _clearDescNo(platforming._clearDescNo),
      _clearScore(platforming._clearScore),
      _die(platforming._die),
      _reset(platforming._reset),
      _tipDesc(platforming._tipDescList),
      _clearDescList(platforming._clearConditions) {}

// 0 means no tip; otherwise a call picks anew, so keep the result.
int BlockClearState::TipDescNo() const { return _tipDesc.empty() ? 0 : Well512::Pick(_tipDesc); }
