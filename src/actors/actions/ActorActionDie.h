#pragma once

#include "actors/actions/ActorAction.h"
#include "actors/actions/LootDrop.h"

// The death of an actor: its clip, and what it leaves behind. The play of its room hears of it. Nothing follows it.
class ActorActionDie final : public ActorAction {
public:
    MEMBER_ENUM(Phase, int, ANIMATION = 0, ITEM_DROP, COMPLETED)

    explicit ActorActionDie(Actor* owner) : ActorAction(owner, ActionKind::REACTION) {}
    // One that remains never ends: the body stays.
    void Setup(Actor* attacker, Direction dir = Direction::NONE, bool playAnimation = true, bool remain = false);
    // Queues it by force. False when the actor is dying already, or dead.
    static bool Kill(Actor& actor, Actor* attacker = nullptr, Direction dir = Direction::NONE);

    bool CanAcceptNextAction(ActionKind) const override { return false; }
    bool CanAcceptNextForceAction() const override { return false; }
    bool ExecuteAction() override;
    void FixedUpdateAction() override;
    void FinishAction() override;
    bool CheckCompleted() override;

private:
    void RollLoot();
    void GiveExp();
    void Fall();
    void Break();
    void Score();
    void Puff();

    Phase _phase = Phase::ANIMATION;
    engine::Ref<Actor> _attacker;
    LootDrop _loot;
    Direction _dir = Direction::NONE;
    bool _playAnimation = true, _remain = false;
};
