#pragma once

#include <optional>
#include <vector>

#include "actors/Abnormality.h"
#include "actors/ActorBase.h"
#include "actors/ActorParameter.h"
#include "core/OrderedMap.h"
#include "data/GridCell.h"
#include "data/Kinds.h"
#include "data/battle/ActorDescriptor.h"
#include "data/battle/EffectTypes.h"
#include "data/economy/ItemData.h"

class ActorController;
class EffectDescriptor;
class GridRoad;
class LevelDescriptor;
class PassiveSkill;
class SkillDescriptor;
class StageInstance;
class UIFollowTarget;

struct DirectionMethods {
    static float ToEulerAngle(Direction direction) { return static_cast<float>(direction) * 45; }
};

// An actor on the grid of a dungeon: a unit, a prop or a gimmick. It covers its record's width and height in cells, of
// which its own cell is the lowest on the left. Who stands where is known to the stage, which moves it (StageInstance).
//
// Actor.cpp has its place and its look-ups, ActorCombat.cpp skills, conditions and hit points, ActorEffects.cpp the
// effects that it carries and its rewards.
class Actor : public ActorBase {
public:
    using PassiveList = std::vector<std::shared_ptr<const PassiveSkill>>;
    using SkillList = std::vector<const SkillDescriptor*>;

    Actor();

    const ActorDescriptor* Desc() const { return _desc; }
    StageInstance* CurrentStage() const;  // none in the town, on a screen, in an editor
    ActorController* Controller() const;
    const ActorParameter* Parameter() const { return _parameter.get(); }
    ActorParameter* Parameter() { return _parameter.get(); }
    float GetValue(ActorParameterType type) const;  // 0 without parameters

    bool IsAlive() const;   // can still be hit
    bool CanAct() const;    // alive, and not stunned
    bool IsFallen() const;  // dead, or on the way there
    bool IsBoss() const;
    bool Alive() const { return _alive; }  // off: its death is over, and it leaves the stage
    void SetAlive(bool alive) { _alive = alive; }
    int Level() const { return _level; }
    ElementType Element() const { return _element; }
    int TurnNumber() const { return _turnCount; }  // turns that it has started
    int Layer() const { return _layer; }
    const std::string& NickName() const { return _nickName; }
    void SetNickName(std::string name) { _nickName = std::move(name); }

    // Place.
    int x() const { return _x; }
    int y() const { return _y; }
    int z() const { return _z; }       // a level of height
    static constexpr int TALLEST = 4;  // levels up or down: what stands farther away is in nobody's way
    GridCell Cell() const { return {_x, _y}; }
    int Width() const { return _desc ? _desc->_width : 1; }
    int Height() const { return _desc ? _desc->_height : 1; }
    void SetCell(int x, int y);  // also finds out its block
    void SetZ(int z) { _z = z; }
    void SetPosition(int x, int y, int z);  // puts the model there, too; its block stays
    vec3 GetCenterPosition() const;
    std::vector<GridCell> GetActorGrids() const;
    virtual bool TestCollision(const Actor* target) const;

    // Blocks: rooms are 1 to 99. With `includeEndRoad`, the end of a road that has a challenge counts as one.
    int BlockId() const { return _blockId; }  // where it belongs
    void SetBlockId(int id) { _blockId = _currentBlockId = id; }
    int CurrentBlockId() const { return _currentBlockId; }
    void UpdateCurrentBlockId();
    bool InSpawnRoomBlock(bool includeEndRoad) const;
    bool InCurrentRoomBlock(bool includeEndRoad) const;
    bool IsPlayingRoomBlock() const;
    GridRoad* GetCurrentRoad() const;

    // Facing, and directions on the grid.
    virtual Direction Dir() const { return _dir; }
    virtual void SetDir(Direction dir);
    float RotationTime() const { return _rotationTime; }  // seconds for a quarter turn
    void SetRotationTime(float seconds) { _rotationTime = seconds; }
    vec3 GetDirectionVector() const;
    static const quat& GetRotationCached(Direction dir);
    static Direction ConvertDirection(Direction from, Direction to);
    static Direction RotateDirectionCCW(Direction dir, int length);
    static Direction CalcDirection(int sx, int sy, int dx, int dy);
    static Direction CalcDirection(int sx, int sy, int dx, int dy, int& distance);
    Direction GetDirectionTo(int x, int y) const;
    Direction GetDirectionTo(const Actor& target) const;
    GridCell GetMoveDirectionGrid(Direction dir, int distance) const;
    // Beyond its edge, where something of the needed size is to stand.
    GridCell GetTargetDirectionGrid(Direction dir, int distance, int needWidth = 1, int needHeight = 1) const;
    int GetDistanceTo(int x, int y) const;
    int GetDistanceTo(const Actor* target) const;  // the greatest number for none

    // Teams. Neutral ones are nobody's enemy, but see enemies in all others.
    virtual ActorTeam Team() const { return _team; }
    virtual void SetTeam(ActorTeam team) { _team = team; }
    bool IsSameTeam(const Actor* other) const;
    bool IsAlly(const Actor* other) const;
    bool IsEnemy(const Actor* other) const;

    // Looks.
    engine::Object* ModelObj() const { return _modelObj; }
    engine::Object* ModelInstance() const;  // the child that is the model: the record's template name + "(Clone)"
    bool Hide() const { return _hide; }
    void SetHide(bool hide);
    virtual bool IsShow() const;
    virtual void UpdateVisibility() {}
    float GetActorHeight() const;
    float GetEffectHeight(const EffectDescriptor& effect) const;  // how far above its feet the effect belongs
    engine::Object* NameObj() const { return _nameObj; }
    void SetNameObj(engine::Object* object) { _nameObj = object; }
    void SetRequestIdleAnimation(std::string clip) { _requestIdleAnimation = std::move(clip); }  // empty: its own
    virtual std::string GetIdleAnimation();
    virtual std::string GetWalkAnimation();
    virtual std::string GetRunAnimation();

    // Hit points.
    int Hp() const { return _hp; }
    void SetHp(int hp) { _hp = hp < 0 ? 0 : hp; }
    int MaxHp() const;
    void Heal(int point) { _hp += point; }                                 // without a limit, or a word
    void Damage(int point);                                                // nobody dies of it
    void HPDiff(int diffPoint, const std::vector<int>& dotKindList = {});  // shown, heard, and deadly
    void Restore(int healpoint, bool animation = false);                   // 0: in full
    int ReceivedDamage() const { return _receivedDamage; }                 // the last one
    int AccumulatedDamage() const { return _accumulatedDamage; }
    void ResetAccumulatedDamage() { _accumulatedDamage = 0; }

    // Skills.
    MEMBER_ENUM(SkillUse, int, USABLE = 0, COOLING, BLOCKED_BY_ABNORMALITY, BLOCKED_BY_PASSIVE)
    const SkillList& Skills() const { return _skillList; }  // an empty slot of a hero is none
    const SkillDescriptor* FindSkill(int skillId) const;
    SkillUse CanUseSkill(const SkillDescriptor& desc) const;
    const OrderedMap<const SkillDescriptor*, int>& SkillCoolDict() const { return _skillCoolDict; }  // turns left
    void ClearSkillCool() { _skillCoolDict.clear(); }
    virtual void AddSkillCool(const SkillDescriptor& desc);

    // Passives and conditions.
    const PassiveList& Passives() const { return _passiveList; }
    virtual void AddPassiveSkill(std::shared_ptr<const PassiveSkill> passive);
    virtual void RemovePassiveSkill(const PassiveSkill& passive);
    const ActorCondition& Condition() const { return _condition; }
    ActorCondition& Condition() { return _condition; }
    virtual bool AddAbnormality(std::shared_ptr<Abnormality> abnormality);  // false: refused
    // With `reset`, what it would do at its end doesn't happen.
    virtual void RemoveAbnormality(std::shared_ptr<Abnormality> abnormality, bool reset);
    void ResetAbnormality();

    // Whether a skill may push or turn it; if not, how well it resists: 99 for ever, 0 for want of room.
    virtual bool IsMovable(int& resistLv, int moveBalanceLv, const Actor* attacker) const;
    virtual bool IsRotatable(int& resistLv, int dirBalanceLv, const Actor* attacker) const;
    void AddResistHUDText(int resistLv, std::string_view immuneKey, std::string_view resistKey);

    // Effects of the effect table that it carries. One may be there several times, under different instance ids.
    virtual engine::Object* AddEffect(int effectId, Actor* caster = nullptr, bool overwrite = true, int instanceId = 0,
                                      bool previewMode = false);
    void RemoveEffect(int effectId, int instanceId = 0, bool force = false);
    void RemoveEffect(const engine::Object* effectObj);
    void RemoveAllEffect();
    void DetachEffects();  // leaves those that outlive it to the stage
    virtual void AddEngagedEffect() {}

    // Widgets that follow it on the screen.
    void FollowedBy(UIFollowTarget* widget);
    void Unfollow(const UIFollowTarget* widget);
    void DetachAllUI();

    // What it leaves behind. Rolled once: none afterwards.
    struct Loot {
        ItemData item;
        int count;  // of gold, the amount
    };
    std::optional<std::vector<Loot>> GenerateRewards(ActorClass limitClass, int limitLevel);
    int RewardExp() const { return _rewardExp; }

    // Turns, and what others do with it.
    virtual void StartTurn() { ++_turnCount; }
    virtual void EndTurn() {}
    virtual void LazyInit() {}  // makes the model of one that was set up without it
    virtual bool CanInteract(const Actor*) const { return false; }
    virtual void Interact(Actor*) {}

    void CustomUpdate() override;
    void CustomFixedUpdate() override;
    void Cleanup() override;
    void AnimationEventHandler(std::string_view arguments) override;
    void RestoreTimeScale(float waitTime, float delay) override;

protected:
    void TakeRewards(const LevelDescriptor& level);
    engine::Object* EffectParent() const;  // the child "Effect", or the actor itself

    const ActorDescriptor* _desc = nullptr;
    std::unique_ptr<ActorParameter> _parameter;
    PassiveList _passiveList;
    ActorCondition _condition;
    SkillList _skillList;
    OrderedMap<const SkillDescriptor*, int> _skillCoolDict;
    int _layer = 0;
    int _blockId = 0, _currentBlockId = 0;
    int _x = 0, _y = 0, _z = 0;
    Direction _dir = Direction::TOP;
    float _rotationTime = 0.12f;
    ActorTeam _team = ActorTeam::NONE;
    int _level = 1, _hp = 1;
    int _receivedDamage = 0, _accumulatedDamage = 0;
    int _turnCount = 0;
    ElementType _element = ElementType::NONE;
    bool _alive = true, _hide = false;
    std::string _nickName, _requestIdleAnimation;
    engine::Ref<engine::Object> _modelObj, _nameObj, _ringObj;

private:
    void FollowWithEffects();
    int RollGold() const;

    bool _dropItemsGenerated = false;
    int _rewardExp = 0, _rewardGoldId = 0;
    float _adjGold = 0;
    std::vector<int> _rewardIds;
    std::vector<float> _rewardProbs;
    OrderedMap<std::int64_t, engine::Ref<engine::Object>> _effects;  // by effect id + instance id * 10000000
    OrderedMap<std::int64_t, float> _positionEffectAdjustY;  // those that follow its place, and how far above it
    std::vector<std::int64_t> _needDetachEffects;
    std::vector<engine::Ref<UIFollowTarget>> _followTargetUIs;
};
