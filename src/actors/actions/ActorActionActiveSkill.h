#pragma once

#include "actors/actions/ActorAction.h"
#include "stage/map/BlockTile.h"

class ActiveSkill;
class ActorMover;
class ActorProjectile;
class SkillAreaDescriptor;
class SkillDescriptor;
class TargetData;

// One use of a skill by a hero or a monster, from the first step to the caster's return to idle: it turns the caster,
// plays the clip, moves it along the skill's route, fires projectiles, pulls, summons. The clip tells when a blow
// lands. What it hits gets an ActorActionDamage of its own.
//
// ActorActionActiveSkill.cpp has the cast from its start to its end, ActiveSkillMove.cpp the way of a caster that
// moves, ActiveSkillHits.cpp what the skill does to others, and whom it summons.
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
    bool PreExecuteAction() override;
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
    const SkillDescriptor& Desc() const;
    void FindHitAreas();
    bool AttackTarget(Actor& target);  // whether it was hit
    // What an entry of the skill calls. Monsters around the caster come to the team and the area that are given.
    void Summon(const TargetData& data, ActorTeam team, const std::vector<GridCell>& area);
    void MovePulled();
    void MoveProjectiles();
    bool HaveOthersArrived();  // then the projectiles are gone, too

    std::shared_ptr<ActiveSkill> _skill;
    Direction _dir = Direction::NONE;
    std::optional<GridCell> _targetCell;
    bool _isNextSkill = false;
    bool _isSkippable = false;  // another may follow, and the clip needn't end
    std::vector<GridCell> _areaCells;
    const std::vector<SkillAreaDescriptor>* _hitAreaList = nullptr;  // of the tables

private:
    static constexpr int REED_ARROW = 20101011;  // the archer's own attack: who stands beside her is struck instead

    // The cast
    void HighlightArea();
    void Highlight(const std::vector<GridCell>& cells, BlockTile::HighlightMode mode);
    std::string ChooseClip() const;
    void PlayClip(std::string name, bool queued);
    void ShowSecondWeapon(bool show);
    bool TakePosition(const TargetData& data);
    void StepBehind(Actor& target);
    void ChangePlaces(Actor& target, int moveBalanceLv);
    void GainConditions();
    bool Fail();
    void Rest();
    void DropProjectiles();

    // The way of the caster
    void MoveProcess();
    void AttackAndMove();
    bool MoveAttack();
    void SetupSmoothMove(GridCell cell);
    void CutRoute();
    bool IsBlockerLeaving() const;
    void EndSegment();
    void Land();

    // Hits
    void AttackArea(float adjustHeight);
    void Shoot(const SkillAreaDescriptor& area, int number);
    void ProjectileHitCallback();
    void Pull(Actor& target, int hitEffect);
    void SpawnMonsterNormal(ActorTeam team, int spawnId, int spawnCount, std::vector<GridCell> area,
                            bool randomPosition);
    void SpawnMonster(int spawnId, ActorTeam team, GridCell cell);
    void PropSpawnNormal(int spawnId, int spawnCount);

    bool _requestSkip = false, _animEnd = false;
    std::string _animationName;
    int _moveCount = 0;  // steps until the caster is where it goes
    vec3 _separation{0};
    bool _hasRoute = false;  // the clip has said that the caster moves
    std::vector<GridCell> _moveCellList;
    std::vector<std::unique_ptr<ActorMover>> _moverList;
    std::vector<engine::Ref<ActorProjectile>> _projectileList;
    std::vector<engine::Ref<BlockTile>> _highlightTiles;
};
