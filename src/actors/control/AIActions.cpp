/*
 * Decides what an AI does in its turn: cast a skill, move, wait, or nothing, which is a null
 * action. ProcessAI tries the actions of the current set whose turn count has run out, and
 * ProcessAIAction finds a cell for such an action and casts or moves. When none was ready and the
 * AI moves dynamically, ProcessAI_PVP weighs the unit's skills instead. Wishes to change the set
 * are only noted in members here; the set itself is not switched.
 */
#include <algorithm>

#include "actors/Actor.h"
#include "actors/actions/ActorActionActiveSkill.h"
#include "actors/actions/ActorActionWait.h"
#include "actors/control/AIInputController.h"
#include "core/StringHelper.h"
#include "core/Well512.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "units/ActiveSkill.h"

// What an AI does in its turn: by the actions of its set, or, without a table, by what its skills are worth now.

namespace {

using TargetType = TargetData::TargetType;

// Its template tells who keeps away from its enemies.
bool IsArcher(const Actor& unit) { return unit.Desc()->_prefab.find("archer") != std::string::npos; }

// What a skill is worth now. One of 100 or more is used at once, one of 10 perhaps.
enum Worth { NOTHING = 0, USABLE = 10, GOOD = 100, HEALING = 1000, ESCAPE = 10000 };

// The first check that fits decides, so an escape outranks all else. An archer with an enemy at
// distance 2 gets ESCAPE for a skill that moves it, even if that skill could also hit.
int CalcSkillPoint(const ActiveSkill& skill, const Actor& unit, const Actor& target) {
    const SkillDescriptor& desc = skill.Desc();
    const auto& targeting = desc._targeting;
    const auto gives = [](const TargetData& data) { return data._efAbnormalId >= 1; };
    if (IsArcher(unit) && unit.GetDistanceTo(&target) <= 2 && desc._move) return ESCAPE;

    if (GridCell::Contains(skill.GetTargetArea(Direction::NONE), target.Cell())) {
        // Only the first targeting entry tells whether the skill strikes, but any entry may give
        // the abnormality. A strike alone is worth 10, an abnormality alone 100, both together
        // 110.
        const int blow = !targeting.empty() && targeting.front()._atk > 0 ? USABLE : NOTHING;
        return std::ranges::any_of(targeting, gives) ? blow + GOOD : blow;
    }
    const auto isSelf = [](const SkillAreaDescriptor& area) {
        return area._areaType == SkillAreaDescriptor::AreaType::SELF;
    };
    // The target is out of reach from here on, so only a skill with an area on the caster itself
    // can still be worth something.
    if (std::ranges::none_of(skill.TargetAreaList(), isSelf)) return NOTHING;
    // The entries are read in order and the first that fits ends the search: an abnormality in
    // entry one gives USABLE even if entry two would heal.
    for (const TargetData& data : targeting) {
        if (data._efHpDiffMethod >= 1 && unit.Hp() < unit.MaxHp()) return HEALING;
        if (gives(data)) return USABLE;
    }
    return NOTHING;
}

}  // namespace

// The priority action comes first, then the first one that is ready. Only these are tried.
AIInputController::Action AIInputController::ProcessAI(Actor* target) {
    // Stays null only if no action was ready. An attempt that came to nothing still counts as
    // tried and leads to the wait below instead of to the skills.
    const AIActionDescriptor* tried = nullptr;
    const auto attempt = [&](const AIActionDescriptor& desc) {
        tried = &desc;
        if (desc._id == _setChangeActionId) _requestSetChange = true;
        return ProcessAIAction(desc);
    };
    if (_currentSet) {
        auto& cools = _currentSet->ActionCoolDict;
        // The priority action is forgotten only once it has yielded an action. After a failed
        // attempt it stays, but its count has been set back, so it has to run down again.
        if (const int* turns = cools.Find(_priorityAI); turns && *turns <= 0)
            if (Action action = attempt(*_priorityAI)) {
                _priorityAI = nullptr;
                return action;
            }
        // The counts are read after the priority attempt, so a priority action that just failed is
        // not found again here unless its _turn is 0 or less.
        const auto ready = std::ranges::find_if(cools, [](const auto& entry) { return entry.second <= 0; });
        if (ready != cools.end())
            if (Action action = attempt(*ready->first)) return action;
    }

    const bool chooses = _desc->_moveType == AIDescriptor::AIMoveType::DYNAMIC;
    if (!tried) return chooses ? ProcessAI_PVP(target) : nullptr;
    // For a dynamic AI, a failed action that was meant to attack ends in no action at all; the
    // others wait, turned to the target if the action asks for it.
    if (chooses && !tried->IsNoAttack()) return nullptr;
    const auto wait = std::make_shared<ActorActionWait>(ThisActor());
    wait->Setup(ActorActionWait::WaitType::NONE, tried->_dirTarget);
    return wait;
}

// Needs a current set. The count and the set change are written before the outcome is known, so
// they hold even if null comes back.
AIInputController::Action AIInputController::ProcessAIAction(const AIActionDescriptor& desc) {
    Actor& unit = *ThisActor();
    ShowThought(desc._desc);
    if (int* turns = _currentSet->ActionCoolDict.Find(&desc)) *turns = desc._turn;
    if (!desc._transferAiSetIds.empty()) {
        _requestSetChange = true;
        _setChangeId = Well512::Pick(desc._transferAiSetIds);
        _requestSetReset = false;
        if (desc._saveAiSetId >= 1) _saveSetId = desc._saveAiSetId;
    }

    const auto skill = desc._useSkillId >= 1 ? SkillFactory::GetSkill(unit, desc._useSkillId) : nullptr;
    std::optional<GridCell> cell = FindTargetCell(desc);
    // Must come before UseSkill, which tests this very cell against the skill's area.
    if (skill && cell) cell = FindFreeCell(*skill, *cell);
    Action action = UseSkill(desc, skill.get(), cell);
    // The type check is what allows the static_cast; UseSkill may just as well have returned a
    // move.
    if (action && action->Type() == ActionKind::SKILL) {
        const ActiveSkill& used = *static_cast<const ActorActionActiveSkill&>(*action).Skill();
        if (used.TargetAreaList().empty()) {
            engine::log::Error("SkillAreaData Id " + std::to_string(used.Desc()._area._targetAreaSetId) + " is NULL!!");
            return nullptr;
        }
        // UseSkill casts without a cell only under the FORCE condition.
        if (!cell) engine::log::Warning("TargetCell=null name=" + unit.Desc()->_name);
        if (!desc._dialogue.empty()) Say("ai_dec_" + desc._dialogue);
    }
    const Actor* target = PrimaryTarget();
    // The exchange comes first in the condition, so the request is used up even when there is no
    // target to save.
    if (std::exchange(_requestSavePosition, false) && target) _savePosition = target->Cell();
    if (desc._dirTarget) ChangeDirectionToTarget();
    return action;
}

// A saved position goes before the target type. An empty result means that there is nothing to aim
// at: UseSkill then casts only under FORCE, and otherwise tries to move.
std::optional<GridCell> AIInputController::FindTargetCell(const AIActionDescriptor& desc) const {
    if (desc._loadPosition && _savePosition) return _savePosition;
    const Actor& unit = *ThisActor();
    const StageInstance& stage = *unit.CurrentStage();
    const Actor* target = PrimaryTarget();
    switch (desc._targetType) {
        case TargetType::PLAYER:
            // The cell of the acting unit itself, whatever its team.
            return unit.Cell();
        case TargetType::NEUTRAL: {
            int type = 0, distance = 0;
            engine::ReadNumber(desc._targetValue, type);
            const Actor* ally = stage.FindNearestAlly(unit, distance, type);
            return ally ? ally->Cell() : unit.Cell();
        }
        case TargetType::ENEMY:
            if (target && !target->IsSameTeam(&unit)) return target->Cell();
            return std::nullopt;
        case TargetType::TILE: {
            const auto parts = StringHelper::Split(desc._targetValue, ",");
            GridCell cell;
            // The value is an offset from the corner of the unit's block: "3,4" in a block that
            // starts at 20,10 means cell 23,14.
            if (parts.size() > 1) engine::ReadNumber(parts[0], cell.x), engine::ReadNumber(parts[1], cell.y);
            const auto block = stage.CurrentMap()->GetBlockWorldGrid(unit.BlockId());
            return block ? GridCell{block->x + cell.x, block->y + cell.y} : unit.Cell();
        }
        default:
            return std::nullopt;
    }
}

// For a skill that needs a free cell, the nearest one where it can be aimed at.
GridCell AIInputController::FindFreeCell(const ActiveSkill& skill, GridCell cell) const {
    if (skill.Desc()._area._targetCondition != SkillAreaData::TargetConditionType::EMPTY) return cell;
    const Actor& unit = *ThisActor();
    std::optional<GridCell> nearest;
    const auto distance = [&](GridCell to) { return GridCell::GetDistance(to, cell, false); };
    // At equal distance the cell found first stays. If no cell is free, the wanted one is returned
    // unchanged.
    for (const GridCell& other : skill.GetTargetArea(Direction::NONE))
        if ((!nearest || distance(other) < distance(*nearest)) && unit.CurrentStage()->CanAcquireGrid(unit, other))
            nearest = other;
    return nearest.value_or(cell);
}

// Or goes where it can be used.
AIInputController::Action AIInputController::UseSkill(const AIActionDescriptor& desc, ActiveSkill* skill,
                                                      std::optional<GridCell> cell) {
    // FORCE skips the test of reach and never turns into a move: without a skill there is no
    // action.
    if (desc._useSkillCondition == AIActionDescriptor::UseSkillConditionType::FORCE)
        return skill ? skill->Cast(cell, true) : nullptr;
    if (skill && desc._targetType == TargetType::PLAYER) {
        engine::log::Error("CHECK IT !!");
    } else if (skill && cell && GridCell::Contains(skill->GetTargetArea(Direction::NONE), *cell)) {
        // A cast that is refused falls through to the move, as does a cell out of reach.
        if (Action action = skill->Cast(cell, true)) return action;
    }
    Actor* target = PrimaryTarget();
    return target ? MakeMoveAction(desc, *target, cell) : nullptr;
}

// By what its skills are worth

AIInputController::Action AIInputController::ProcessAI_PVP(Actor* target) {
    if (!target) return nullptr;
    Actor& unit = *ThisActor();
    const GridCell cell = target->Cell();
    const int distance = unit.GetDistanceTo(target);
    // Too far off to weigh skills: with an awareness range of 5, it just walks from distance 9 on.
    if (distance > unit.Desc()->_awarenessRange + 3) return MakeMoveAction(cell, false, false, false);

    int worth = NOTHING;
    // ChooseSkill also sets worth, and a worth of ESCAPE means that the skill is cast for its
    // movement, not at the target's cell.
    if (const auto skill = ChooseSkill(*target, worth))
        return worth >= ESCAPE ? CastMoveSkill(*skill, *target) : skill->Cast(cell, true);

    const auto skill = SkillFactory::GetDefaultSkill(unit);
    const int reach = IsArcher(unit) ? 3 : 1;
    if (distance <= reach && skill && skill->CheckCanCast()) return skill->Cast(cell, true);
    // Next to the target there is no closer cell to walk to, so it does nothing when the default
    // skill cannot be cast.
    return distance == 1 ? nullptr : MakeMoveAction(cell, false, false, false);
}

// The first good one, else the best; among those that are just usable, any. None when there is nothing to gain.
std::shared_ptr<ActiveSkill> AIInputController::ChooseSkill(const Actor& target, int& worth) const {
    Actor& unit = *ThisActor();
    std::shared_ptr<ActiveSkill> best;
    std::vector<std::shared_ptr<ActiveSkill>> usable;
    worth = NOTHING;
    for (const SkillDescriptor* desc : unit.Skills()) {
        // Skills that are still cooling down are not weighed.
        if (!desc || unit.SkillCoolDict().Has(desc)) continue;
        const auto skill = SkillFactory::GetSkill(unit, *desc);
        const int its = CalcSkillPoint(*skill, unit, target);
        if (its > worth) worth = its, best = skill;
        // The order of the skills matters: with worths 10, 100 and 1000, the second is taken and
        // the third never looked at.
        if (its >= GOOD) break;
        if (its == USABLE) usable.push_back(skill);
    }
    return worth < GOOD && !usable.empty() ? Well512::Pick(usable) : best;
}

// Away from an enemy who has come too near: the way that it looks, if there is room.
AIInputController::Action AIInputController::CastMoveSkill(ActiveSkill& skill, const Actor& target) {
    // Needs a skill with _move set. CalcSkillPoint gives ESCAPE only to such skills, and only then
    // does ProcessAI_PVP call this.
    const Actor& unit = *ThisActor();
    const auto& areas = TableManager::Instance().SkillAreaData();
    // The area set of the movement tells how far it goes; without one the skill's own area does.
    const auto* way = skill.Desc()._move->_setId >= 1 ? areas.Find(skill.Desc()._move->_setId) : nullptr;
    if (!way) way = &skill.TargetAreaList();
    if (way->empty()) return nullptr;

    const SkillAreaDescriptor& first = way->front();
    Direction dir = target.Dir();
    // Tries the eight directions clockwise, starting with the one the target faces, at the
    // distance of the first area. If all are blocked, dir keeps the target's own direction.
    for (int turn = 0; turn < 8; ++turn) {
        const Direction other = RotateDirectionCW(target.Dir(), turn);
        if (!unit.CurrentStage()->CanAcquireGrid(unit, unit.GetTargetDirectionGrid(other, first._dis))) continue;
        dir = other;
        break;
    }
    // What leaps backwards is aimed at the enemy.
    if (first._dir == Direction::BOTTOM) dir = unit.GetDirectionTo(target);
    return skill.Cast(skill.GetDefaultTargetCell(dir), true);
}
