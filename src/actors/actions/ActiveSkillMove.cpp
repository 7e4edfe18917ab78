/*
 * Carries a caster along its route in small steps. The move event finds the route and cuts it,
 * then AttackAndMove sets up a glide to the first cell left in _moveCellList. MoveProcess adds
 * _separation once per fixed step until _moveCount is 0, and EndSegment then takes the cell on the
 * grid and, for a charge, starts the next glide. An empty route means that there is nowhere left
 * to go.
 */
#include "actors/actions/ActorActionActiveSkill.h"
#include "actors/actions/ActorMover.h"
#include "actors/actions/Walking.h"
#include "data/battle/GimmickDescriptor.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "units/ActiveSkill.h"

// The way of a caster that charges, leaps or flashes. It charges from cell to cell, and strikes before each; all others
// go straight to the end of their route.

namespace {

using MoveType = MoveData::MoveType;
using HitCondition = SkillAreaData::HitConditionType;

// Told by the descriptor; an empty cell is no door.
bool IsDoor(const Actor* actor) {
    const auto* gimmick = actor ? dynamic_cast<const GimmickDescriptor*>(actor->Desc()) : nullptr;
    return gimmick && gimmick->_gimmickType == GimmickDescriptor::GimmickTypeEnum::DOOR;
}

}  // namespace

void ActorActionActiveSkill::AnimationEvent_MOVE() {
    // The way begins once, though the clip that is played on it may say so again.
    if (std::exchange(_hasRoute, true) && !Desc()._loopAni.empty()) return;
    // Without a loop clip, each further move event comes down to here and finds a new route.
    _moveCellList = _skill->GetMoveArea(_thisActor->Dir(), _targetCell, true);
    if (_moveCellList.empty()) return;
    CutRoute();
    AttackAndMove();
    if (const std::string& loop = _thisActor->FindAnimation(Desc()._loopAni); !Desc()._loopAni.empty() && !loop.empty())
        PlayClip(loop, false);
    if (_thisActor->Desc()->_type == ActorDescriptor::ActorType::UNIT) EndConditionsOfRest(*_thisActor);
}

void ActorActionActiveSkill::CutRoute() {
    // Cuts behind the last place where the route meets the target cell: A, B, T, C becomes A, B,
    // T. A route that doesn't touch the target stays whole.
    std::vector<GridCell>& route = _moveCellList;
    const MoveData& move = *Desc()._move;
    if (_targetCell && move._stopTargetCell)
        if (const auto last = std::find(route.rbegin(), route.rend(), *_targetCell); last != route.rend())
            route.erase(last.base(), route.end());
    if (move._type == MoveType::LINEAR) return;

    const StageInstance& stage = *CurrentStage();
    const auto isClosed = [&](GridCell cell) {
        return stage.CurrentMap()->IsCollision(cell) || IsDoor(stage.GetActorOnGrid(cell));
    };
    // Walls and doors cut the route before occupied cells are dropped. In the other order a wall
    // could be dropped like an occupied cell, and the caster would land behind it.
    route.erase(std::ranges::find_if(route, isClosed), route.end());
    std::erase_if(route, [&](GridCell cell) { return !stage.CanAcquireGrid(*_thisActor, cell); });
    // The last free cell is left as the landing place: of A, B, C with C occupied it is B. With
    // none free it is the caster's own cell, so the route isn't empty here.
    route = {route.empty() ? _thisActor->Cell() : route.back()};
}

void ActorActionActiveSkill::AttackAndMove() {
    if (_moveCellList.empty()) return;
    const HitCondition condition = Desc()._area._hitCondition;
    if (Desc()._move->_type == MoveType::LINEAR && condition != HitCondition::HIT_TARGET) {
        const bool hit = MoveAttack();
        // An empty route ends the charge: MoveProcess then makes the skill skippable.
        if (hit && condition == HitCondition::HIT_AND_STOP) return _moveCellList.clear();
    }
    SetupSmoothMove(_moveCellList.front());
}

// A flash strikes around the end of its route, or around the target cell once the route is used
// up. Other moves strike the area in the direction of the cast. Without _multiHit, _known_ cells
// of a large actor add no second blow.
bool ActorActionActiveSkill::MoveAttack() {
    const bool flashes = Desc()._move->_type == MoveType::FLASH;
    const std::optional<GridCell> end = _moveCellList.empty() ? _targetCell : _moveCellList.front();
    const auto cells = flashes ? _skill->GetAllHitArea(end, false) : _skill->GetHitArea(_dir, _targetCell, false);
    std::vector<const Actor*> known;
    bool hit = false;
    for (const GridCell& cell : cells) {
        Actor* actor = CurrentStage()->GetActorOnGrid(cell);
        if (!actor || (!Desc()._area._multiHit && std::ranges::find(known, actor) != known.end())) continue;
        known.push_back(actor);
        hit = AttackTarget(*actor);
    }
    return hit;
}

void ActorActionActiveSkill::SetupSmoothMove(GridCell cell) {
    const vec3 way = PlaceOn(*_thisActor, cell) - PlaceOn(*_thisActor, _thisActor->Cell());
    const int speed = Desc()._move->_speed, slowness = speed > 0 ? 20 - speed : 10;
    // A way of length 4 at speed 10 gives 4 * 0.2 * 10 = 8 steps of 0.5 each. A speed of 0 counts
    // like 10. From 20 on the product is no longer positive, and the minimum of 4 keeps the
    // division below valid.
    _moveCount = std::max(4, static_cast<int>(glm::length(way) * 0.2f * static_cast<float>(slowness)));
    _separation = way / static_cast<float>(_moveCount);
}

void ActorActionActiveSkill::MoveProcess() {
    if (!Desc()._move) return;
    const MoveType type = Desc()._move->_type;
    if (_moveCount > 0) {
        const bool isFree = _moveCellList.empty() || type != MoveType::LINEAR ||
                            CurrentStage()->CanAcquireGrid(*_thisActor, _moveCellList.front());
        if (isFree) _thisActor->Host().SetPosition(_thisActor->Host().Position() + _separation);
        // Against a blocked cell the model stands still. The count runs down all the same, unless
        // the blocker is leaving, so that a charge against a wall comes to its end.
        if (isFree || !IsBlockerLeaving()) --_moveCount;
        // Who flashes gets its cell when the skill is over.
        if (_moveCount > 0 || type == MoveType::FLASH) return;
        EndSegment();
    }
    // The route is also empty before the move event; _hasRoute tells that apart from a charge that
    // is over.
    if (_moveCount == 0 && _hasRoute && _moveCellList.empty() && type == MoveType::LINEAR) _isSkippable = true;
}

// Whether the one in the way is being pushed on: then the charge waits.
bool ActorActionActiveSkill::IsBlockerLeaving() const {
    // A wall has no actor on it, so nobody is waited for there.
    const Actor* blocker = CurrentStage()->GetActorOnGrid(_moveCellList.front());
    int resistLv = 0;
    return blocker && _skill->Knockback() && blocker->IsMovable(resistLv, 0, _thisActor);
}

void ActorActionActiveSkill::EndSegment() {
    if (_moveCellList.empty()) return;
    if (Desc()._move->_type != MoveType::LINEAR) return Land();
    // When the cell can't be taken, the front stays and is tried again with a shorter route: A, B,
    // C becomes A, B, then A, then nothing, with a glide before each try.
    if (CurrentStage()->TryAcquireGrid(*_thisActor, _moveCellList.front()))
        _moveCellList.erase(_moveCellList.begin());
    else
        _moveCellList.pop_back();  // it ends a cell earlier
    StandOnCell(*_thisActor);
    AttackAndMove();
}

// Beside the end of the route, if somebody has come there first; else where the caster was.
void ActorActionActiveSkill::Land() {
    StageInstance& stage = *CurrentStage();
    // Copied before the list is cleared. The empty list tells FinishAction that the landing is
    // done.
    const GridCell end = _moveCellList.front();
    _moveCellList.clear();
    if (!stage.TryAcquireGrid(*_thisActor, end)) {
        const auto near = stage.GetNearEmptyGrids(
            {.x = end.x, .y = end.y, .needWidth = _thisActor->Width(), .needHeight = _thisActor->Height()});
        if (!near.empty()) stage.TryAcquireGrid(*_thisActor, near.front());
    }
    StandOnCell(*_thisActor);
}
