#pragma once

#include "actors/actions/ActorAction.h"
#include "actors/actions/LootDrop.h"

class GridRoom;
class SpawnDescriptor;
class Unit;

// The death of an actor: its clip, what it leaves behind, and what that means for its room. Nothing follows it.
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
    void TellRoom(Unit& unit);
    void SpawnWave(GridRoom& room, const SpawnDescriptor& spawn);
    void ClearBossRoom(const Unit& unit);

    Phase _phase = Phase::ANIMATION;
    engine::Ref<Actor> _attacker;
    LootDrop _loot;
    Direction _dir = Direction::NONE;
    bool _playAnimation = true, _remain = false;
};
