#pragma once

#include "units/Skill.h"
#include "units/SkillDamageInfo.h"

class Abnormality;

// A skill with its rules of fighting: who is hit, from which side, how hard, and what conditions come of it. All dice
// are those of Well512; what is certain isn't rolled.
class ActiveSkill final : public Skill, public std::enable_shared_from_this<ActiveSkill> {
public:
    using Skill::Skill;

    bool CalculateHit(Actor& target);  // rolls it, and remembers it for that target
    bool IsHit() const { return _isHit; }
    bool Knockback() const { return _knockback; }  // whether the last one who was hit is to be pushed

    // Applies the skill. Without an info it was a miss. Whether the target has no hit points left.
    bool OnDamage(Actor& target, std::optional<SkillDamageInfo>& info);

private:
    class Blow;  // the work on one target

    std::shared_ptr<ActorActionBase> MakeAction() override;

    engine::Ref<Actor> _hitTarget;
    bool _isHit = false, _knockback = false, _hasHitEffect = false;
    int _knockBackValue = 1;
};

struct SkillFactory {
    static std::shared_ptr<ActiveSkill> GetSkill(Actor& caster, const SkillDescriptor& desc);
    static std::shared_ptr<ActiveSkill> GetSkill(Actor& caster, int skillId);  // none when the actor hasn't got it
    // The attack that everybody has who fights.
    static std::shared_ptr<ActiveSkill> GetDefaultSkill(Actor& caster);
    static const SkillDescriptor* GetDefaultSkillDesc(const Actor& caster);
};
