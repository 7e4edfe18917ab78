#pragma once

#include "actors/actions/ActorAction.h"
#include "data/battle/AIDescriptor.h"

class ActiveSkill;

// What a blow does to whom it hits: the damage, the clip, the push, and perhaps the death.
class ActorActionDamage final : public ActorAction {
public:
    // What an AI looks at again after each hit.
    static const std::vector<AITransferType> AI_CHECK_LIST;

    explicit ActorActionDamage(Actor* owner) : ActorAction(owner, ActionKind::REACTION) {}
    // Rolls the hit, and tells whether it lands. A miss has to be queued all the same: it is shown.
    bool Setup(Actor* attacker, std::shared_ptr<ActiveSkill> skill, bool skipAnimation);

    // Queues it on the target, or starts it beside what the target is doing. Whether the blow lands.
    static bool Give(Actor& target, Actor* attacker, std::shared_ptr<ActiveSkill> skill);

    bool ExecuteAction() override;
    void FixedUpdateAction() override;
    void FinishAction() override;
    bool CheckCompleted() override;

private:
    engine::Ref<Actor> _attacker;
    std::shared_ptr<ActiveSkill> _skill;
    bool _requestFinish = false, _skipAnimation = false, _isKnockBack = false;
    int _moveCount = 0;
    vec3 _separation{0};
};
