/*
 * Builds and resets the counters that an AI keeps for a phase or a set. Records are held by
 * reference and serve as map keys by their address, so they must outlive these states and must not
 * move. Resetting a phase resets all its sets too.
 */
#include "actors/control/AIState.h"

#include <limits>

#include "data/battle/PassiveSkill.h"
#include "data/store/TableManager.h"

AIState::AIState(const std::vector<AITransferDescriptor>& transfers) : TransList(transfers) {
    // A count of 0 stands for no limit, hence the largest int; 2 lets the transfer happen twice.
    for (const AITransferDescriptor& transfer : transfers)
        TransCount.Add(&transfer, transfer._count != 0 ? transfer._count : std::numeric_limits<int>::max());
}

void AIState::Reset() { TurnCount = DamageCount = 0; }

AISetState::AISetState(const AISetDescriptor& desc) : AIState(desc._transferSets), Desc(desc) {
    for (const AIActionDescriptor& action : desc._actions) ActionCoolDict.Add(&action, 0);
    AISetState::Reset();
    for (const int id : desc._passiveIds)
        if (const PassiveDescriptor* passive = TableManager::Instance().FindPassiveData(id))
            Passives.push_back(std::make_shared<PassiveSkill>(*passive));
}

void AISetState::Reset() {
    AIState::Reset();
    // Priority actions are ready at once; others first wait out their full number of turns.
    for (auto& [action, turns] : ActionCoolDict) turns = action->_isPriority ? 0 : action->_turn;
}

AIPhaseState::AIPhaseState(const AIPhaseDescriptor& desc) : AIState(desc._transfers), Desc(desc) {
    for (const AISetDescriptor& set : desc._aiSets) AISetStateList.push_back(std::make_unique<AISetState>(set));
}

void AIPhaseState::Reset() {
    AIState::Reset();
    for (const auto& set : AISetStateList) set->Reset();
}
