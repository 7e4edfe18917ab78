#pragma once

#include "actors/actions/ActorAction.h"

class ActiveSkill;
class ActorMover;
class ActorProjectile;
class BlockTile;
class SkillAreaDescriptor;

// One use of a skill by a hero or a monster, from the first step to the caster's return to idle: it turns the caster,
// plays the clip, moves it along the skill's route, fires projectiles, pulls, summons. The clip tells when a blow
// lands. What it hits gets an ActorActionDamage of its own.
class ActorActionActiveSkill : public ActorAction {
public:
    explicit ActorActionActiveSkill(Actor* owner);
    ~ActorActionActiveSkill() override;
    void Setup(std::shared_ptr<ActiveSkill> skill, Direction dir, std::optional<GridCell> targetCell);

    const std::shared_ptr<ActiveSkill>& Skill() const { return _skill; }
    const std::optional<GridCell>& TargetCell() const { return _targetCell; }
    bool IsExclusiveSkill() const;
    void SetIsNextSkill(bool isNext) { _isNextSkill = isNext; }  // it follows another skill

    bool CanAcceptNextAction(ActionKind type) const override;
    ExclusiveState GetExclusiveState() const override;
    bool ExecuteAction() override;
    void FixedUpdateAction() override;
    void FinishAction() override;
    bool CheckCompleted() override;
    void AnimationEventHandler(std::string_view text) override;

    // The timed moments of a skill.
    virtual void AnimationEvent_ATTACK(float adjustHeight);
    virtual void AnimationEvent_MOVE();
    virtual void AnimationEvent_PROJECTILE_SHOT();

protected:
    bool AttackTarget(Actor& target);  // whether it was hit
    void SpawnMonsterNormal(ActorTeam team, int spawnId, int spawnCount, const std::vector<GridCell>& spawnArea,
                            bool randomPosition);
    void SpawnMonsterCategory(int spawnId, int spawnCount);
    void PropSpawnNormal(int spawnId, int spawnCount);
    void PropSpawnCategory(int spawnId);

    std::shared_ptr<ActiveSkill> _skill;
    Direction _dir = Direction::NONE;
    std::optional<GridCell> _targetCell;
    bool _isNextSkill = false;
    bool _isSkippable = false;  // another may follow, and the clip needn't end
    std::vector<GridCell> _areaCells;
    const std::vector<SkillAreaDescriptor>* _hitAreaList = nullptr;
    std::vector<engine::Ref<ActorProjectile>> _projectileList;

private:
    void SpawnMonster(int spawnId, ActorTeam team, GridCell cell);
    void ProjectileHitCallback();
    void MoveProcess();
    void AttackAndMove();
    bool MoveAttack();
    void SetupSmoothMove(GridCell cell);

    bool _requestSkip = false, _animEnd = false;
    std::string _animationName;
    int _moveCount = 0;
    vec3 _separation{0};
    std::vector<GridCell> _moveCellList;
    GridCell _startCell, _endCell;
    std::vector<std::unique_ptr<ActorMover>> _moverList;
    std::vector<engine::Ref<BlockTile>> _highlightTiles;
};
