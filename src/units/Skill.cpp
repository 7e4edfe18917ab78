/*
 * Works out on the grid where a skill may be aimed and which cells it strikes, and turns a cast
 * into an action. The constructor looks up the two area sets; GetTargetArea and the GetHitArea
 * overloads go through such sets and end in GetArea, which builds the cells. GetAllHitArea adds
 * moves, projectiles and following skills on top. Cast alone changes the skill, setting the target
 * cell and direction that MakeAction of the derived class can use. The results hold for where the
 * caster stands at the time of the call.
 */
#include "units/Skill.h"

#include <algorithm>

#include "actors/Actor.h"
#include "actors/ActorController.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"

namespace {

using Cells = Skill::Cells;
using AreaList = Skill::AreaList;
using HitCondition = SkillAreaData::HitConditionType;

// Duplicates stay: a cell covered by two areas is in the list twice.
void Append(Cells& cells, const Cells& more) { cells.insert(cells.end(), more.begin(), more.end()); }

GridCell Moved(GridCell cell, Direction dir, int distance) {
    cell.Move(dir, distance);
    return cell;
}

// An empty list when there is no such set. Only an id that means one is worth a word.
const AreaList& FindAreas(int setId, const char* kind) {
    // Static, because the constructor keeps the address of what is returned here.
    static const AreaList none;
    if (setId == 0) return none;
    if (const AreaList* areas = TableManager::Instance().SkillAreaData().Find(setId)) return *areas;
    engine::log::Error("SkillArea." + std::string(kind) + " is NOT FOUND !! id=" + std::to_string(setId));
    return none;
}

bool HasArea(const SkillDescriptor& desc) {
    // One of the two sets is enough. With neither, the hit area methods return no cells.
    if (desc._area._targetAreaSetId || desc._area._hitAreaSetId) return true;
    engine::log::Warning("SkillAreaData Missing! skillId=" + std::to_string(desc._id));
    return false;
}

// Whether the skill strikes along its way, and not only where it ends.
bool StrikesAlongItsWay(const SkillDescriptor& desc) {
    return desc._move && desc._move->_type != MoveData::MoveType::PARABOLA;
}

}  // namespace

// The record is kept by reference and must outlive the skill. The list pointers are never null: a
// set id that is 0 or unknown gives the empty list, so loops over them need no check.
Skill::Skill(const SkillDescriptor& desc, Actor& caster)
    : _desc(desc),
      _caster(&caster),
      _targetAreaList(&FindAreas(desc._area._targetAreaSetId, "TargetAreaSetId")),
      _hitAreaList(&FindAreas(desc._area._hitAreaSetId, "HitAreaSetId")) {}

bool Skill::HasSummon() const {
    // Type and value must both be above 0 in the same targeting record.
    return std::ranges::any_of(
        _desc._targeting, [](const TargetData& data) { return data._efMonSpawnType > 0 && data._efMonSpawnValue > 0; });
}

bool Skill::CheckCanCast() const { return _caster->Controller()->CanAddActionQueue(); }

std::shared_ptr<ActorActionBase> Skill::Cast(std::optional<GridCell> targetCell, bool useNearGrid) {
    const GridCell cell = targetCell.value_or(_caster->Cell());
    // The cell has to be settled before the direction, since GetNearestTargetCell may replace it
    // and GetDir must face the final one. Without a cell, and without useNearGrid, the target is
    // the caster's own cell and the facing stays.
    _targetCell = useNearGrid ? GetNearestTargetCell(cell) : cell;
    _targetDir = GetDir(_targetCell);
    return MakeAction();
}

GridCell Skill::GetDefaultTargetCell(Direction dir) const { return _caster->GetTargetDirectionGrid(dir, 1); }

GridCell Skill::GetNearestTargetCell(GridCell cell) const {
    const Direction dir = _caster->GetDirectionTo(cell.x, cell.y);
    const GridCell* nearest = nullptr;
    // Kept in a local, as nearest points into it.
    const Cells area = GetTargetArea(Direction::NONE);
    for (const GridCell& other : area) {
        if (_caster->GetDirectionTo(other.x, other.y) != dir) continue;
        // The comparison is strict, so of two equally near cells the earlier one in the area wins.
        if (!nearest || GridCell::GetDistance(other, cell, false) < GridCell::GetDistance(*nearest, cell, false))
            nearest = &other;
    }
    // If no cell lies in that direction, the wanted cell comes back as it was, so the result may
    // be outside the target area.
    return nearest ? *nearest : cell;
}

Direction Skill::GetDir(std::optional<GridCell> cell) const {
    const Direction facing = _caster->Dir();
    if (!cell || *cell == _caster->Cell()) return facing;

    const auto anyWay = [](const SkillAreaDescriptor& area) { return area._dir == Direction::NONE && area._dis > 0; };
    // An area without a direction of its own reaches all ways, so the caster can simply turn
    // towards the cell, even if it is out of range.
    if (std::ranges::any_of(*_targetAreaList, anyWay)) return _caster->GetDirectionTo(cell->x, cell->y);

    // Tries all eight directions clockwise, beginning with the present one, so the caster keeps
    // its facing if the cell can be aimed at that way. If none contains the cell, the facing stays
    // too.
    for (int turn = 0; turn < 8; ++turn) {
        const Direction dir = RotateDirectionCW(facing, turn);
        if (GridCell::Contains(GetTargetArea(dir), *cell)) return dir;
    }
    return facing;
}

Cells Skill::GetTargetArea(Direction dir) const {
    Cells cells;
    for (const SkillAreaDescriptor& area : *_targetAreaList) {
        // An area without a direction suits any dir, one with a direction just its own. NONE lets
        // them all through.
        if (dir != Direction::NONE && area._dir != Direction::NONE && area._dir != dir) continue;
        // NONE leaves the areas in their own directions, whereas a hit area is turned along with
        // dir.
        Append(cells, GetArea(_caster->Cell(), area, _desc._area._targetAreaCondition, Direction::NONE));
    }
    return cells;
}

Cells Skill::GetHitArea(Direction dir, std::optional<GridCell> basisCell, bool forceUseBasisCell) const {
    if (!HasArea(_desc)) return {};
    Cells cells;
    for (const SkillAreaDescriptor& area : *_hitAreaList)
        Append(cells, GetHitArea(area, dir, basisCell, forceUseBasisCell));
    return cells;
}

// Takes its areas from the given record, not from _hitAreaList, and starts at basisCell whatever
// the hit condition says.
Cells Skill::GetHitArea(const SkillDescriptor& desc, Direction dir, GridCell basisCell) const {
    if (!HasArea(desc)) return {};
    const int setId = desc._area._hitAreaSetId;
    const AreaList* areas = TableManager::Instance().SkillAreaData().Find(setId);
    if (!areas) {
        engine::log::Warning("SkillAreaData " + std::to_string(setId) +
                             " Missing! skillId=" + std::to_string(desc._id));
        return {};
    }
    Cells cells;
    for (const SkillAreaDescriptor& area : *areas)
        Append(cells, GetArea(basisCell, area, SkillAreaData::AreaConditionType::ALL, dir));
    return cells;
}

Cells Skill::GetHitArea(const SkillAreaDescriptor& area, Direction dir, std::optional<GridCell> basisCell,
                        bool forceUseBasisCell) const {
    // Without force, the given cell counts just for skills that hit their target; others spread
    // from the caster even if a cell is passed.
    const bool useBasis = forceUseBasisCell || _desc._area._hitCondition == HitCondition::HIT_TARGET;
    const GridCell basis = basisCell && useBasis ? *basisCell : _caster->Cell();
    return GetArea(basis, area, SkillAreaData::AreaConditionType::ALL, dir);
}

Cells Skill::GetAllHitArea(std::optional<GridCell> targetCell, bool includeNextSkill) const {
    if (!HasArea(_desc)) return {};
    if (HasProjectile()) return GetAllHitArea_Projectile(targetCell, includeNextSkill);

    const Direction dir = GetDir(targetCell);
    const bool moves = StrikesAlongItsWay(_desc), aimed = _desc._area._hitCondition == HitCondition::HIT_TARGET;
    // Where a move ends that doesn't stop at its target isn't known yet, nor what would be hit from there.
    if (moves && !_desc._move->_stopTargetCell) includeNextSkill = false;
    // A skill that neither strikes along a move nor is aimed at a cell strikes from where the
    // caster stands, whatever targetCell says.
    const GridCell start = _caster->Cell(), target = moves || aimed ? targetCell.value_or(start) : start;

    Cells cells;
    std::vector<const SkillDescriptor*> chain;  // each once, even if the last one names the first
    for (const SkillDescriptor* desc = &_desc; desc && std::ranges::find(chain, desc) == chain.end();) {
        chain.push_back(desc);
        GridCell basis = start;
        if (desc->_move && desc->_move->_type == MoveData::MoveType::FLASH) {
            // The longer of the two axes gives the number of steps, as a diagonal step covers
            // both: from (2,3) to (5,4) it is 3.
            const int steps = std::max(std::abs(target.x - start.x), std::abs(target.y - start.y));
            for (int step = 0; step < steps; ++step) {
                // Moves before striking, so the start itself is no basis but the last cell reached
                // is.
                basis.Move(dir, 1);
                GridCell::AddRange(cells, GetHitArea(*desc, dir, basis), false);
            }
        } else if (desc->_move && desc->_move->_type == MoveData::MoveType::LINEAR) {
            // Goes by the range of the skill that was cast, not by the target. It strikes before
            // moving: with a range of 3 the bases are 0, 1 and 2 cells from the start.
            for (int steps = _desc.GetTargetAreaDistance(); steps > 0; --steps) {
                GridCell::AddRange(cells, GetHitArea(*desc, dir, basis), false);
                basis.Move(dir, 1);
            }
        } else {
            Append(cells, GetHitArea(*desc, dir, target));
        }
        if (!includeNextSkill) break;
        // The projectile's follower takes precedence over the record's own. An id of 0 or less
        // gives null, which ends the loop.
        const bool byProjectile = desc->_projectile && desc->_projectile->_nextSkill > 0;
        desc = FindNextSkill(byProjectile ? desc->_projectile->_nextSkill : desc->_nextSkill);
    }
    return cells;
}

Cells Skill::GetAllHitArea_Projectile(std::optional<GridCell> targetCell, bool includeNextSkill) const {
    const Direction dir = GetDir(targetCell);
    // Call this only for a skill with a projectile, as _projectile is read without a check.
    const SkillDescriptor* next = includeNextSkill ? FindNextSkill(_desc._projectile->_nextSkill) : nullptr;
    Cells cells;
    for (const SkillAreaDescriptor& area : *_hitAreaList) {
        const Cells way = GetHitArea(area, dir, targetCell, false);
        Append(cells, way);
        if (way.empty() || !next) continue;

        // It bursts at the end of its way. One that falls on a place bursts there, on whom it meets first.
        GridCell end = _caster->GetTargetDirectionGrid(Actor::ConvertDirection(dir, area._dir), area._dis);
        if (area._dis == 0) {
            const auto met = std::ranges::find_if(way, [&](GridCell cell) { return IsTargetOn(cell); });
            end = met != way.end() ? *met : targetCell.value_or(end);
        }
        // The burst has no facing: NONE leaves the areas of the next skill in their own
        // directions.
        Append(cells, GetHitArea(*next, Direction::NONE, end));
    }
    return cells;
}

bool Skill::IsTargetOn(GridCell cell) const {
    const StageInstance* stage = _caster->CurrentStage();
    const Actor* actor = stage ? stage->GetActorOnGrid(cell) : nullptr;
    // It is enough if one of the targeting records accepts the actor. An empty cell or a caster
    // without a stage gives false.
    return actor && std::ranges::any_of(_desc._targeting,
                                        [&](const TargetData& data) { return data.IsSkillTarget(*_caster, *actor); });
}

const SkillDescriptor* Skill::FindNextSkill(int skillId) const {
    if (skillId <= 0) return nullptr;
    const auto* monster = dynamic_cast<const MonsterDescriptor*>(_caster->Desc());
    // A monster's skill is looked up with its own skill set, that of any other caster with set 0.
    return TableManager::Instance().FindSkill(skillId, monster ? monster->_skillSetId : 0);
}

Cells Skill::GetMoveArea(Direction dir, std::optional<GridCell> targetCell, bool isRoute) const {
    if (!HasMove()) return {};
    const GridCell start = _caster->Cell();
    if (_desc._move->_type == MoveData::MoveType::FREE) {
        // A free move has no path of its own, so without a target there is nothing to show.
        if (!targetCell) return {};
        return isRoute ? GridCell::GetArea(start, *targetCell, false) : Cells{*targetCell};
    }

    const AreaList* path = TableManager::Instance().SkillAreaData().Find(_desc._move->_setId);
    // The move's own path comes first; without one the target area serves as the path.
    const AreaList& areas = path ? *path : *_targetAreaList;
    if (areas.empty()) {
        engine::log::Error("Not contain TargetAreaSetId " + std::to_string(_desc._area._targetAreaSetId) + " SkillId " +
                           std::to_string(_desc._id));
        return {};
    }
    Cells cells;
    const Direction way = Actor::ConvertDirection(dir, areas.front()._dir);
    // Just the first area of the set counts. The start isn't included: a _dis of 3 gives the cells
    // 1, 2 and 3 steps away.
    for (int distance = 1; distance <= areas.front()._dis; ++distance) cells.push_back(Moved(start, way, distance));
    return cells;
}

Cells Skill::GetArea(GridCell basisCell, const SkillAreaDescriptor& area, SkillAreaData::AreaConditionType condition,
                     Direction customDir) const {
    using Condition = SkillAreaData::AreaConditionType;
    using Type = SkillAreaDescriptor::AreaType;
    // With a customDir, the area's own direction is taken as relative to it; without one it stands
    // as it is.
    const Direction dir = customDir == Direction::NONE ? area._dir : Actor::ConvertDirection(customDir, area._dir);
    const int width = _caster->Width(), height = _caster->Height();
    // What is aimed at a cell spreads around that cell, however large the caster is.
    const bool fromCell = !HasMove() && _desc._area._hitCondition == HitCondition::HIT_TARGET;
    const int boxWidth = fromCell ? 1 : width, boxHeight = fromCell ? 1 : height;

    const auto ring = [&](int distance) -> Cells {
        switch (area._areaType) {
            case Type::LINE: {
                Cells line = SkillAreaDescriptor::GetLinear(basisCell, dir, distance, width, height, area._leftOnly,
                                                            area._rightOnly);
                // A line can be several cells wide at one distance; for END just the first of them
                // is kept.
                if (condition == Condition::END && line.size() > 1) line.resize(1);
                return line;
            }
            case Type::SQUARE: {
                const StageInstance* stage = _caster->CurrentStage();
                const Map* map = stage ? stage->CurrentMap() : nullptr;
                if (!map) return {};
                return map->GetOutLineSquare(basisCell.x, basisCell.y, distance, boxWidth, boxHeight);
            }
            case Type::MULTILINE:
                return SkillAreaDescriptor::GetMultiline(basisCell, dir, distance, width, height);
            case Type::HALF_SQUARE:
                // Follows the caster's present facing, not dir.
                return SkillAreaDescriptor::GetHalfSquare(basisCell, _caster->Dir(), distance, boxWidth, boxHeight);
            default:
                return {};
        }
    };

    // These two shapes are built whole, not ring by ring, so the condition has no effect on them.
    // They must return here, since ring yields nothing for them.
    if (area._areaType == Type::SELF) return SkillAreaDescriptor::GetSelf(basisCell, width, height);
    if (area._areaType == Type::TRIANGLE) return SkillAreaDescriptor::GetTriangle(basisCell, dir, area._dis);
    Cells cells;
    // With a _dis of 4, END gives ring 4 alone, EXCEPT_BEGIN rings 2 to 4, and otherwise rings 1
    // to 4 are joined. If first is beyond _dis, the area is empty.
    const int first = condition == Condition::END ? area._dis : condition == Condition::EXCEPT_BEGIN ? 2 : 1;
    for (int distance = first; distance <= area._dis; ++distance) Append(cells, ring(distance));
    return cells;
}
