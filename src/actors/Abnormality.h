#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "data/battle/AbnormalityDescriptor.h"
#include "data/battle/Influence.h"

// A condition that an actor is in: poison, a stun, a shield, more strength. Made by whoever applies it; it belongs to
// one actor and isn't used again.
class Abnormality {
public:
    explicit Abnormality(int id);  // an unknown id leaves it without a record, and no actor takes it

    const AbnormalityDescriptor* Desc() const { return _desc; }
    std::int64_t UId() const { return _uid; }
    int TurnCount() const { return _turnCount; }  // turns left; without a limit a very great number
    void SetTurnCount(int turns) { _turnCount = turns; }
    int EffectInterval() const { return _effectInterval; }      // turns until its periodic effects act again
    int SkillCancelCount() const { return _skillCancelCount; }  // skills that the actor has used meanwhile
    void CountSkill() { ++_skillCancelCount; }
    const Influence::List& Influences() const { return _influences; }
    // What isn't a change of a parameter.
    const std::vector<const AbnormalEffectDescriptor*>& Effects() const { return _effects; }
    bool Has(AbnormalityEffectType type) const;
    bool Controllable() const { return !Has(AbnormalityEffectType::STUN_EFFECT); }
    bool Movable() const { return !Has(AbnormalityEffectType::ROOT_EFFECT); }

    void UpdateAbnormality();  // a turn has ended
    void ResetEffectInterval();

private:
    const AbnormalityDescriptor* _desc = nullptr;
    std::int64_t _uid;
    int _turnCount = 0, _effectInterval = 0, _skillCancelCount = 0;
    Influence::List _influences;
    std::vector<const AbnormalEffectDescriptor*> _effects;
};

// All conditions that an actor is in.
class ActorCondition {
public:
    using List = std::vector<std::shared_ptr<Abnormality>>;

    // As they were at the last update.
    bool Controllable() const { return _controllable; }
    bool Movable() const { return _movable; }
    const List& AbnormalityList() const { return _abnormalityList; }  // changes while effects act: walk a copy
    std::vector<const AbnormalEffectDescriptor*> Effects(AbnormalityEffectType type) const;  // of all of them

    void AddAbnormality(std::shared_ptr<Abnormality> abnormality);  // one of each record
    void RemoveAbnormality(const Abnormality& abnormality);         // the flags stay until the next update
    void UpdateCondition();

private:
    List _abnormalityList;
    bool _controllable = true, _movable = true;
};
