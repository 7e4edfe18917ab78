/*
 * Turns a move record into one action for the unit. The wanted cell is worked out from the
 * target's place and facing, and then a single step on foot or a teleport is built to reach it.
 * Steps follow a route from the stage's path search; what is left of it stays in _movePath between
 * calls, so a later call for the same cell can go on without a new search. A null action means
 * that there is nothing to do or no way to do it.
 */
#include "actors/Actor.h"
#include "actors/CellGroup.h"
#include "actors/actions/ActorActionMove.h"
#include "actors/actions/ActorActionTeleport.h"
#include "actors/actions/Walking.h"
#include "actors/control/AIInputController.h"
#include "core/Well512.h"
#include "engine/base/Log.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "stage/map/StageGrid.h"
#include "units/ActiveSkill.h"

// Where an AI goes, and how.

namespace {

// How an action of the table moves its unit, and the place that it wants, as seen from its target.
enum Gait { STAY = 0, WALK, WALK_TOO, TELEPORT };
enum MoveCondition { IN_FRONT = 1, BEHIND = 2, BESIDE = 3, AROUND = 4, EVADE = 11, BEHIND_TOO = 50 };

// The side is seen from the target, not from the map: TOP is where it looks and BOTTOM its back,
// so the cell turns along with it.
GridCell CellBeside(const Actor& target, Direction side, int distance) {
    return target.GetTargetDirectionGrid(Actor::ConvertDirection(target.Dir(), side), distance);
}

// The nearest free cell of those around the target.
GridCell CellAround(const Actor& target, int distance, const Actor& unit, GridCell cell) {
    const StageInstance& stage = *unit.CurrentStage();
    const auto distanceTo = [&](GridCell to) { return GridCell::GetDistance(unit.Cell(), to, true); };
    // The very first cell replaces the one passed in, whatever stands on it. That one is often the
    // target's own, and cells farther away than it could never win the comparison. After that a
    // cell has to be both empty and strictly nearer, so on a tie the earlier, inner one stays.
    // With a distance of 0 no ring is visited and the passed cell comes back.
    bool isFirst = true;
    for (int ring = 1; ring <= distance; ++ring)
        for (const GridCell& other : stage.CurrentMap()->GetOutLineSquare(target.x(), target.y(), ring, 1, 1)) {
            const bool isNearer = distanceTo(other) < distanceTo(cell) && stage.Grid().IsEmptyGrid(other.x, other.y);
            if (std::exchange(isFirst, false) || isNearer) cell = other;
        }
    return cell;
}

GridCell WantedCell(const AIActionDescriptor& desc, const Actor& target, const Actor& unit, GridCell cell) {
    const int distance = desc._moveConditionValue;
    switch (desc._moveCondition) {
        case IN_FRONT:
            return CellBeside(target, Direction::TOP, distance);
        case BEHIND:
        case BEHIND_TOO:
            return CellBeside(target, Direction::BOTTOM, distance);
        case BESIDE: {
            const GridCell left = CellBeside(target, Direction::LEFT, distance);
            const GridCell right = CellBeside(target, Direction::RIGHT, distance);
            // At equal distances the right side is taken.
            return unit.GetDistanceTo(left.x, left.y) < unit.GetDistanceTo(right.x, right.y) ? left : right;
        }
        case AROUND:
            return CellAround(target, distance, unit, cell);
        default:
            return cell;
    }
}

std::shared_ptr<ActorActionTeleport> Teleport(Actor& unit, GridCell cell, bool dirToTarget) {
    auto action = std::make_shared<ActorActionTeleport>(&unit);
    action->Setup(cell, dirToTarget);
    return action;
}

}  // namespace

AIInputController::Action AIInputController::MakeMoveAction(const AIActionDescriptor& desc, const Actor& target,
                                                            std::optional<GridCell> targetCell) {
    const bool toTile = desc._targetType == TargetData::TargetType::TILE;
    GridCell cell = targetCell.value_or(target.Cell());
    // Has to come before WantedCell, because Evade needs the cell to flee from and not one to go
    // to.
    if (desc._moveCondition == EVADE && desc._moveType == TELEPORT) return Evade(desc, cell);
    cell = WantedCell(desc, target, *ThisActor(), cell);
    switch (desc._moveType) {
        case STAY:
            return nullptr;
        case WALK:
        case WALK_TOO:
            return MakeMoveAction(cell, desc._dirTarget, toTile, desc.IsNoAttack());
        case TELEPORT:
            return Approach(desc, target, cell);
        default:
            engine::log::Error("UNSUPPORTED MOVE TYPE!! type=" + std::to_string(desc._moveType));
            return nullptr;
    }
}

// Away: backwards first, and as far as possible.
AIInputController::Action AIInputController::Evade(const AIActionDescriptor& desc, GridCell from) {
    Actor& unit = *ThisActor();
    // Turns count eighths of a circle from the unit's own facing: 4 is straight back, 8 straight
    // ahead, 11 the last one. In each direction the farthest cell comes first, so a value of 3
    // tries 3, 2 and 1 cells back before turning on. A value below 1 tries nothing and ends in
    // null.
    for (int turn = 4; turn < 12; ++turn)
        for (int distance = desc._moveConditionValue; distance >= 1; --distance) {
            const GridCell cell = unit.GetTargetDirectionGrid(RotateDirectionCW(unit.Dir(), turn), distance);
            if (!CanGoTo(cell)) continue;
            // Measured from where the unit stands now to the cell it flees from, not to the new
            // one. From two cells on it teleports; closer than that it takes a step towards the
            // new cell and strikes nothing on its way.
            if (unit.GetDistanceTo(from.x, from.y) >= 2) return Teleport(unit, cell, desc._dirTarget);
            return MakeMoveAction(cell, desc._dirTarget, desc._targetType == TargetData::TargetType::TILE, true);
        }
    return nullptr;
}

// To that cell or one near it; with a distance, to one that far from the target. The last step is made on foot.
AIInputController::Action AIInputController::Approach(const AIActionDescriptor& desc, const Actor& target,
                                                      GridCell cell) {
    Actor& unit = *ThisActor();
    const StageInstance& stage = *unit.CurrentStage();
    // Holds cell by reference, so the call at the end judges the cell that was finally chosen, not
    // the one passed in.
    const auto isNear = [&] { return unit.GetDistanceTo(cell.x, cell.y) <= 1; };
    if (desc._moveConditionValue <= 1) {
        // A cell within one step is kept even if it is taken, as the walk below copes with that.
        // Only a distant one that the unit can't occupy is swapped for a free one nearby.
        if (!isNear() && !stage.CanAcquireGrid(unit, cell)) {
            const auto free = stage.GetNearEmptyGrids(
                {.x = cell.x, .y = cell.y, .needWidth = unit.Width(), .needHeight = unit.Height()});
            if (!free.empty()) cell = ChooseNear(free);
        }
    } else {
        // Looks in all eight directions around the target, from the full distance inwards, and
        // stops at the first distance with a free place: a value of 3 tries 3, then 2, then 1. If
        // none is free, the cell passed in stays.
        for (int distance = desc._moveConditionValue; distance >= 1; --distance) {
            std::vector<GridCell> free;
            for (int dir = 0; dir < 8; ++dir) {
                const GridCell other =
                    target.GetTargetDirectionGrid(static_cast<Direction>(dir), distance, unit.Width(), unit.Height());
                if (CanGoTo(other)) free.push_back(other);
            }
            if (free.empty()) continue;
            cell = ChooseNear(free);
            break;
        }
    }
    if (!isNear()) return Teleport(unit, cell, desc._dirTarget);
    return MakeMoveAction(cell, desc._dirTarget, desc._targetType == TargetData::TargetType::TILE, true);
}

// The first one that is a step away, else any.
GridCell AIInputController::ChooseNear(const std::vector<GridCell>& cells) const {
    for (const GridCell& cell : cells)
        if (ThisActor()->GetDistanceTo(cell.x, cell.y) <= 1) return cell;
    // Needs a list that isn't empty; both calls in Approach check that first.
    return Well512::Pick(cells);
}

bool AIInputController::CanGoTo(GridCell cell) const {
    const Actor& unit = *ThisActor();
    const StageInstance& stage = *unit.CurrentStage();
    // Only a unit that is indoors is held to its block; one outside may go wherever there is room.
    const bool stays = !stage.CheckIndoor(unit) || stage.CheckIndoor(cell.x, cell.y, unit.CurrentBlockId());
    return stays && stage.CanAcquireGrid(unit, cell);
}

// One step. What stands in the way is struck down, unless it is a friend.
AIInputController::Action AIInputController::MakeMoveAction(GridCell cell, bool dirToTarget,
                                                            bool ignorePathfindingLimit, bool noAttack) {
    Actor& unit = *ThisActor();
    if (cell == unit.Cell()) return nullptr;  // it is there
    Direction dir = GetPathDirection(cell, ignorePathfindingLimit);
    // NONE means that the route was empty; the straight line serves instead.
    if (dir == Direction::NONE) dir = unit.GetDirectionTo(cell.x, cell.y);
    if (unit.CurrentStage()->CanAcquireGrid(unit, dir, 1)) {
        const auto action = std::make_shared<ActorActionMove>(&unit);
        action->Setup(dir, dirToTarget);
        return action;
    }
    if (!noAttack)
        if (Action action = AttackBlocker(dir)) return action;
    ShowThought("Move Failed");
    // GetPathDirection has already taken this step off the route, though it was never made.
    // Without clearing, the next call would go on from a cell that the unit hasn't reached.
    _movePath.clear();
    return nullptr;
}

// Null if nobody stands there, if it is of the same team or can't be destroyed, or if the default
// skill is lacking or not ready. The caller then treats the move as failed.
AIInputController::Action AIInputController::AttackBlocker(Direction dir) {
    Actor& unit = *ThisActor();
    const GridCell cell = unit.GetTargetDirectionGrid(dir, 1);
    const Actor* blocker = unit.CurrentStage()->GetActorOnGrid(cell);
    if (!blocker || blocker->IsSameTeam(&unit) || !blocker->Desc()->_destroyable) return nullptr;
    const auto skill = SkillFactory::GetDefaultSkill(unit);
    if (!skill || !skill->CheckCanCast()) return nullptr;
    ShowThought("Destroy");
    return skill->Cast(cell, true);
}

// Whoever follows somebody keeps to the way that it has found, as long as the next step is free.
Direction AIInputController::GetPathDirection(GridCell cell, bool ignorePathfindingLimit) {
    const Actor& unit = *ThisActor();
    const StageInstance& stage = *unit.CurrentStage();
    // The direction has to be read before the front cell is erased, as it is worked out from that
    // cell.
    const auto takeStep = [this] {
        const Direction dir = GetNextDirection();
        if (!_movePath.empty()) _movePath.erase(_movePath.begin());
        return dir;
    };
    // The size is tested first, since back() needs a route that isn't empty. A new search is made
    // when the goal has moved, the next step is blocked or only one cell is left. A route of three
    // cells thus serves two calls, and the third one searches again.
    if (_movePath.size() >= 2 && _movePath.back() == cell && stage.CanAcquireGrid(unit, GetNextDirection(), 1))
        return takeStep();

    // The group is the stage's own and is worked on in place, so the other actors and both end
    // points are set for this unit before each Solve.
    AStarAlgorithm::CellGroup& cells = *stage.CurrentCellGroup();
    cells.Erase(OthersThan(unit), static_cast<int>(unit.Parameter()->GetBaseValue(ActorParameterType::AttackMin)));
    cells.SetStartEndPoint(unit.x(), unit.y(), cell.x, cell.y);
    if (!cells.Solve(unit.Width(), ignorePathfindingLimit)) {
        _movePath.clear();
        return unit.GetDirectionTo(cell.x, cell.y);
    }
    _movePath = cells.Route();
    return takeStep();
}

// Reckoned from where the unit really stands to the front of the route, which is left as it is;
// takeStep does the removing.
Direction AIInputController::GetNextDirection() const {
    if (_movePath.empty()) return Direction::NONE;
    const Actor& unit = *ThisActor();
    return Actor::CalcDirection(unit.x(), unit.y(), _movePath.front().x, _movePath.front().y);
}
