#pragma once

#include "actors/actions/ActorAction.h"
#include "data/battle/AIDescriptor.h"

class ActiveSkill;
struct SkillDamageInfo;

// What follows for whoever is hit: the clip, the push, and perhaps the death. How hard a blow is, ActiveSkill tells.
class ActorActionDamage final : public ActorAction {
public:
    // What an AI looks at again after each hit.
    static const std::vector<AITransferType> AI_CHECK_LIST;

    explicit ActorActionDamage(Actor* owner) : ActorAction(owner, ActionKind::REACTION) {}
    // Rolls the hit, and tells whether it lands. A miss has to be queued all the same: it is shown.
    bool Setup(Actor* attacker, std::shared_ptr<ActiveSkill> skill, bool skipAnimation);

    // Queues it on the target, or starts it beside what the target is doing. Whether the blow lands.
    static bool Give(Actor& target, Actor* attacker, std::shared_ptr<ActiveSkill> skill);
    // The AI of the attacker takes note that it has used the skill on a unit.
    static void TellAttacker(Actor* attacker, const Actor& target, const ActiveSkill& skill);

    bool ExecuteAction() override;
    void FixedUpdateAction() override;
    void FinishAction() override;
    bool CheckCompleted() override;

private:
    void WakeTarget();
    void Fall();
    void TellAI();
    bool Fail();
    void ShowHit(const SkillDamageInfo& info);
    void ShowSpark(const SkillDamageInfo& info);
    bool IsPushed(const SkillDamageInfo& info) const;
    void KnockBack(int distance);

    engine::Ref<Actor> _attacker;
    std::shared_ptr<ActiveSkill> _skill;
    bool _requestFinish = false, _skipAnimation = false;
    int _moveCount = 0;  // steps until it is where it was pushed to
    vec3 _separation{0};
};
