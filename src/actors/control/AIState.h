#pragma once

#include <memory>
#include <vector>

#include "core/OrderedMap.h"
#include "data/battle/AIDescriptor.h"

class PassiveSkill;

// What an AI remembers of the phase and of the set that it is in. The records are shared and never change.
class AIState {
public:
    explicit AIState(const std::vector<AITransferDescriptor>& transfers);
    virtual ~AIState() = default;
    virtual void Reset();  // who was hit by which skills stays, and so does how often each transfer may still happen

    int TurnCount = 0, DamageCount = 0;
    OrderedMap<int, int> ReceiveSkillDict, UseSkillDict;  // hits, by the skill's category
    const std::vector<AITransferDescriptor>& TransList;
    OrderedMap<const AITransferDescriptor*, int> TransCount;  // how often each may still happen
};

class AISetState final : public AIState {
public:
    explicit AISetState(const AISetDescriptor& desc);
    void Reset() override;

    const AISetDescriptor& Desc;
    OrderedMap<const AIActionDescriptor*, int> ActionCoolDict;  // turns until it is ready; below 0 it has been for long
    std::vector<std::shared_ptr<const PassiveSkill>> Passives;  // while the set is current
};

class AIPhaseState final : public AIState {
public:
    explicit AIPhaseState(const AIPhaseDescriptor& desc);
    void Reset() override;

    const AIPhaseDescriptor& Desc;
    std::vector<std::unique_ptr<AISetState>> AISetStateList;
    int PrePhaseId = 0, LastAISetId = 0;
};
