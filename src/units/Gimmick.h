#pragma once

#include "data/battle/GimmickDescriptor.h"
#include "data/battle/GimmickPatternDescriptor.h"
#include "units/Thing.h"

class CustomEvent;
class GridRoom;
class ItemSlot;
class Unit;

// A mechanism of a dungeon: a trap, a switch, a lever, a box to push, a door, a wall that breaks. Its pattern says what
// switches it on and off, and what it does meanwhile. Those of a room wait until the room's fight begins.
//
// Gimmick.cpp is the mechanism, GimmickTriggers.cpp what switches it, GimmickUse.cpp what it does for whoever uses it,
// doors above all.
class Gimmick final : public Thing {
public:
    MEMBER_ENUM(States, int, PREIDLE = 0, IDLE, ACTIVE, COMPLETE)
    using GimmickTypeEnum = GimmickDescriptor::GimmickTypeEnum;

    // Give it its cell and its block first: a door takes its cells here. False when the table lacks the id.
    bool Setup(ActorManager* manager, int id, Direction dir, ActorTeam team, int level, bool lazyInit);

    const GimmickDescriptor* GimmickDesc() const { return _gimmickDesc; }
    const GimmickPatternDescriptor* PatternDesc() const { return _patternDesc; }
    bool IsA(GimmickTypeEnum type) const { return _gimmickDesc && _gimmickDesc->_gimmickType == type; }
    bool IsIn(States state) const { return State().IsCurrentState(state); }

    int Repeat() const { return _repeat; }            // activations left
    int EffectCount() const { return _effectCount; }  // casts left in this one
    void SetEffectCount(int count) { _effectCount = count; }
    int HitSkillCount() const { return _hitCount; }
    void SetHitSkillCount(int count) { _hitCount = count; }
    void CountReceivedSkill() { ++_receiveCount; }
    void ResetTurn() { _turnCount = 0; }
    bool AnimForward() const { return _animForward; }  // how a reaction that it causes is played

    // Doors. Keys of these categories open it; without any, it isn't locked.
    void SetKeyCategory(std::vector<int> categories);
    bool IsLocked() const { return _doorLocked; }
    void Unlock() { _doorLocked = false; }
    void PlaceDoor();  // after it has come onto the grid: an open one leaves the way free

    void WakePreIdle(int blockId);
    bool CanInteract(const Actor* caster) const override;
    void SayWhyShut() const;  // the hero does, about a door
    bool IsSwitchedByBlows() const;
    void Interact(Actor* actor) override;

    // Pushing. Who pushes slides along.
    static constexpr int PUSH_STEPS = 20;
    static constexpr float PUSH_BEGIN = 0.3f;  // seconds until a box gives way
    bool IsMovable(Direction dir) const;
    void Move(Direction dir);
    bool IsMovable(int& resistLv, int moveBalanceLv, const Actor* attacker) const override;
    bool IsRotatable(int& resistLv, int dirBalanceLv, const Actor* attacker) const override;

    void LeaveStage();  // stops listening; the stage calls it when the gimmick is taken out of it
    bool IsShow() const override;
    void LazyInit() override;
    engine::Object* AddEffect(int effectId, Actor* caster = nullptr, bool overwrite = true, int instanceId = 0,
                              bool previewMode = false) override;
    void CustomFixedUpdate() override;
    void Cleanup() override;
    void OnCreate() override;
    void OnDestroy() override;

private:
    using Trigger = GimmickPatternDescriptor::ActiveType;

    bool RemoveFrom(StageInstance& stage) override;
    void Wake();
    void InitActiveState();
    void InitIdleState();
    void InitCompleteState();
    void BeginState(bool on);
    void PlayClip(bool reverse, bool playSound);
    void ShowState(bool on);
    void OnRoomPhaseChanged(CustomEvent& event);
    void OnLevelClear(CustomEvent& event);
    GridRoom* Room() const;  // where it belongs; none outside of rooms

    // GimmickTriggers.cpp
    void UpdateIdleState();
    void UpdateActiveState();
    bool CanBeTriggered() const;
    bool IsReached(Trigger by) const;
    bool IsLeft(Trigger by) const;
    bool IsDue(Trigger type, int condition, const std::string& value) const;
    bool AreOthers(States state, int category, const std::string& which) const;
    bool HasLasted(const std::string& updates);

    // GimmickUse.cpp
    bool IsRoomPhase() const;     // its room is played: a door stays shut
    const char* WhyShut() const;  // a text's key; none when the door opens
    bool IsWide() const { return Width() >= Height(); }
    ItemSlot* FindKey() const;
    void HitWhoeverStandsHere(Actor& actor);
    void UseDoor();
    void SpendKey();
    void OpenDoor();
    void HoldDoorway(Actor* holder);
    void PushIn(Unit& unit);
    void LetHeroIn();

    const GimmickDescriptor* _gimmickDesc = nullptr;
    const GimmickPatternDescriptor* _patternDesc = nullptr;
    bool _animForward = true;
    int _repeat = 0, _effectCount = 0, _hitCount = 0, _receiveCount = 0;
    int _reachTurn = 0;  // updates for which it was reached, or left, in this state
    std::vector<int> _keyCategory;
    bool _doorLocked = false;
    float _timeCounter = 0;
    int _moveCount = 0;  // steps until a pushed box stands on its cell
    vec3 _separation{0};
    std::vector<engine::Ref<engine::Object>> _lightningEffects;
};
