#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "data/GridCell.h"
#include "data/battle/SkillAreaDescriptor.h"
#include "data/battle/SkillDescriptor.h"
#include "engine/base/Ref.h"

class Actor;
class ActorActionBase;

// One use of a skill by an actor: where it can be aimed, what it will hit, and the action that does it. Made for each
// aiming or cast, and dropped afterwards.
class Skill {
public:
    using Cells = std::vector<GridCell>;
    using AreaList = std::vector<SkillAreaDescriptor>;

    Skill(const SkillDescriptor& desc, Actor& caster);
    virtual ~Skill() = default;

    const SkillDescriptor& Desc() const { return _desc; }
    Actor* Caster() const { return _caster; }
    const AreaList& TargetAreaList() const { return *_targetAreaList; }
    bool HasSummon() const;
    bool HasMove() const { return _desc._move != nullptr; }
    bool HasProjectile() const { return _desc._projectile != nullptr; }

    bool CheckCanCast() const;  // whether the caster is free for it
    // The action of a cast at that cell, for the caller to queue. Without a cell it is the caster's own.
    std::shared_ptr<ActorActionBase> Cast(std::optional<GridCell> targetCell, bool useNearGrid = false);

    GridCell GetDefaultTargetCell(Direction dir) const;    // the neighbour on that side
    GridCell GetNearestTargetCell(GridCell cell) const;    // of the cells that it can be aimed at, in that direction
    Direction GetDir(std::optional<GridCell> cell) const;  // the way to face for that cell

    Cells GetTargetArea(Direction dir) const;  // where it may be aimed; NONE: to all sides
    Cells GetHitArea(Direction dir, std::optional<GridCell> basisCell, bool forceUseBasisCell) const;
    Cells GetHitArea(const SkillDescriptor& desc, Direction dir, GridCell basisCell) const;  // of a skill that follows
    Cells GetHitArea(const SkillAreaDescriptor& area, Direction dir, std::optional<GridCell> basisCell,
                     bool forceUseBasisCell) const;
    // All that a cast at that cell hits: along its move, and by the skills that follow.
    Cells GetAllHitArea(std::optional<GridCell> targetCell, bool includeNextSkill) const;
    // The way of a skill that moves its caster; as a route it ends at the target cell.
    Cells GetMoveArea(Direction dir, std::optional<GridCell> targetCell, bool isRoute) const;

protected:
    virtual std::shared_ptr<ActorActionBase> MakeAction() = 0;

    const SkillDescriptor& _desc;
    engine::Ref<Actor> _caster;
    Direction _targetDir = Direction::NONE;
    std::optional<GridCell> _targetCell;

private:
    Cells GetArea(GridCell basisCell, const SkillAreaDescriptor& area, SkillAreaData::AreaConditionType areaCondition,
                  Direction customDir) const;
    Cells GetAllHitArea_Projectile(std::optional<GridCell> targetCell, bool includeNextSkill) const;
    const SkillDescriptor* FindNextSkill(int skillId) const;
    bool IsTargetOn(GridCell cell) const;

    const AreaList *_targetAreaList, *_hitAreaList;  // of the table of areas, or an empty one
};
