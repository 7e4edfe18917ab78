/*
 * Takes a skill from the tap on its button to the cast. Skill casts at once what needs no target;
 * for the rest it lights up the cells and sets the mode to SKILL, in which ProcessSkillControl
 * follows the finger until it is lifted over a cell, or a second tap on the button leads to
 * CastAhead. Both ways end in TakeSkill, which checks the skill anew and stores it in _skill, and
 * then in UseSkill, which checks the cell and hands the cast to the stage. The other methods read
 * _skill, so TakeSkill has to have succeeded before they run.
 */
#include <algorithm>

#include "account/EgoPlayer.h"
#include "actors/control/PlayerInputStrategy.h"
#include "core/EngineHelper.h"
#include "core/EventManager.h"
#include "data/battle/SkillDescriptor.h"
#include "engine/Input.h"
#include "engine/base/Log.h"
#include "screens/character/skills/SkillSlotUI.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "units/ActiveSkill.h"
#include "units/Unit.h"

namespace {

using HitCondition = SkillAreaData::HitConditionType;
using TargetCondition = SkillAreaData::TargetConditionType;
using TargetingType = SkillDescriptor::TargetingType;

constexpr int HERONS_LEAP = 22303011;  // the set of a leap that doesn't clear what is built or put up

}  // namespace

void PlayerInputStrategy::Skill(int index, engine::Object* skillButtonObj, const SkillButtons& skillButtons) {
    if (!CurrentStage()) return;
    if (_actionMode == ActionMode::SKILL && index == _skillIndex) return CastAhead();
    if (!TakeSkill(index)) return;  // one that is being aimed stays so
    _skillButtonObj = skillButtonObj;
    _skillButtons = skillButtons;
    // The buttons have to be stored before ShowAhead, which hides some of them by way of
    // HideController.
    if (_skill->Desc()._targetingType == TargetingType::NONE) return UseSkill(std::nullopt);
    ShowAhead(index);
}

// What the button offers now: after its main skill, the chain skill behind it.
const SkillDescriptor* PlayerInputStrategy::SkillOf(int index) const {
    const Character* hero = EgoPlayer::Instance().Current();
    // With SLOTS being n, the chain skill of slot 1 lies at index 1 + n.
    const bool isChained = ThisActor()->ChainSkillIndex() == index;
    return hero ? hero->GetSkillDescBySlotIndex(isChained ? index + Unit::SLOTS : index) : nullptr;
}

bool PlayerInputStrategy::CanUse(const SkillDescriptor& skill) const {
    switch (ThisActor()->CanUseSkill(skill)) {
        case Actor::SkillUse::USABLE:
            return true;
        case Actor::SkillUse::COOLING:  // the button says so
            return false;
        case Actor::SkillUse::BLOCKED_BY_ABNORMALITY:
            Say("CANNOT_USE_SKILL_ABNORMAL");
            return false;
        case Actor::SkillUse::BLOCKED_BY_PASSIVE:
            Say("CANNOT_USE_SKILL_PASSIVE");
            return false;
    }
    // Reached by a value without a case above, which then counts as not usable.
    return false;
}

// Fills _skill after the last check has passed, so a refused tap leaves a skill that is being
// aimed untouched.
bool PlayerInputStrategy::TakeSkill(int index) {
    const SkillDescriptor* desc = CurrentStage()->MayPlayerAct() ? SkillOf(index) : nullptr;
    if (!desc || !CanUse(*desc)) return false;
    const auto skill = SkillFactory::GetSkill(*ThisActor(), *desc);
    if (!skill->CheckCanCast()) return false;
    _skill = skill;
    return true;
}

// Expects _skill from TakeSkill. Without a target cell there is nothing to check, and the skill
// goes straight to the stage.
void PlayerInputStrategy::UseSkill(std::optional<GridCell> targetCell) {
    StageInstance& stage = *CurrentStage();
    StopAiming();
    if (targetCell && !CanHit(*targetCell)) return;
    // A cast that the stage turns down isn't noted as used, and the buttons aren't updated for it.
    if (!stage.PlayerInput(_skill->Cast(targetCell))) return;
    std::vector<int>& used = ThisActor()->UsedSkillList();
    // Each id is added once, however often the skill is cast.
    if (const int id = _skill->Desc()._id; std::ranges::find(used, id) == used.end()) used.push_back(id);
    stage.UpdateSkillButtonCoolTime();
}

bool PlayerInputStrategy::CanHit(GridCell cell) const {
    if (!GridCell::Contains(_skill->GetTargetArea(Direction::NONE), cell)) {
        Say("SELECT_TARGET_AREA");
        return false;
    }
    if (IsOpen(cell)) return true;
    Say("SELECT_EMPTY_GRID");
    return false;
}

// Whether the hero gets there, if the skill is a move, and has room there, if it needs any.
bool PlayerInputStrategy::IsOpen(GridCell cell) const {
    const SkillDescriptor& desc = _skill->Desc();
    // For a move the way is checked even if the cell itself is free.
    if (desc._move && IsWayBlocked(cell)) return false;
    return desc._area._targetCondition != TargetCondition::EMPTY || !CurrentStage()->GetActorOnGrid(cell);
}

// By a wall, and for some by things: one may leap over others.
bool PlayerInputStrategy::IsWayBlocked(GridCell cell) const {
    const Unit& hero = *ThisActor();
    const Direction dir = Actor::CalcDirection(hero.x(), hero.y(), cell.x, cell.y);
    // Goes from the target back to the hero, with the target's own cell included: for one 3 cells
    // away the distances 3, 2 and 1 are looked at, but not 0, where the hero stands.
    for (int distance = hero.GetDistanceTo(cell.x, cell.y); distance > 0; --distance) {
        const GridCell onTheWay = hero.GetMoveDirectionGrid(dir, distance);
        if (CurrentStage()->CurrentMap()->IsCollision(onTheWay)) return true;
        const Actor* occupant = CurrentStage()->GetActorOnGrid(onTheWay);
        if (_skill->Desc()._setId == HERONS_LEAP && occupant && !dynamic_cast<const Unit*>(occupant)) return true;
    }
    return false;
}

// A second tap on the button

void PlayerInputStrategy::CastAhead() {
    const SkillDescriptor* desc = SkillOf(_skillIndex);
    // Looked up while the old _skill is still in place, because FindCellAhead takes the area from
    // it.
    const auto cell = desc ? FindCellAhead(*desc) : std::nullopt;
    StopAiming();
    if (!cell) return Say("CANNOT_USE_SKILL_DIRECTION");
    // Time has passed since aiming began, so turn, cooldown and conditions are checked once more.
    if (TakeSkill(_skillIndex)) UseSkill(cell);
}

// As far as a move can go; else the first one to be hit, or the farthest cell.
std::optional<GridCell> PlayerInputStrategy::FindCellAhead(const SkillDescriptor& skill) const {
    const Unit& hero = *ThisActor();
    const StageInstance& stage = *CurrentStage();
    const auto area = _skill->GetTargetArea(Direction::NONE);
    std::vector<GridCell> ahead;  // the nearest first
    for (int distance = 1; distance <= skill.GetTargetAreaDistance(); ++distance) {
        const GridCell cell = hero.GetTargetDirectionGrid(hero.Dir(), distance);
        if (!stage.CurrentMap()->IsCollision(cell) && GridCell::Contains(area, cell) && IsOpen(cell))
            ahead.push_back(cell);
    }
    const auto isTaken = [&](GridCell cell) { return stage.GetActorOnGrid(cell) != nullptr; };
    // Say that cells 1 to 4 ahead are open and somebody stands on 3. A skill without a move takes
    // 3, or 4 if it hits all. A PARABOLA move keeps taken cells and goes to 4; other moves that
    // aren't LINEAR drop cell 3 and go to 4 as well. If somebody stood on 4, they would go to 3,
    // the last free one.
    if (skill._move && skill._move->_type != MoveData::MoveType::LINEAR) {
        if (skill._move->_type != MoveData::MoveType::PARABOLA) std::erase_if(ahead, isTaken);
    } else if (skill._area._hitCondition != HitCondition::HIT_ALL) {
        const auto first = std::ranges::find_if(ahead, isTaken);
        if (first != ahead.end()) return *first;
    }
    return ahead.empty() ? std::nullopt : std::optional(ahead.back());
}

// Aiming

// Lights up where the skill may go, and what it would hit at one of these cells.
void PlayerInputStrategy::ShowTargetArea(int index, std::optional<GridCell> aimedAt) {
    // Without a set of cells there is nothing to aim at, so the mode is left again and doesn't
    // wait for a touch that can't succeed.
    if (_skill->TargetAreaList().empty()) {
        engine::log::Warning("SkillAreaData " + std::to_string(_skill->Desc()._area._targetAreaSetId) + " Missing!");
        return StopAiming();
    }
    EventManager::Instance().DispatchEvent(
        {SkillSlotUI::SHOW_SKILL_CANCEL_BUTTON, {{"gameObj", _skillButtonObj.Get()}, {"enable", true}}});
    _actionMode = ActionMode::SKILL;
    _skillIndex = index;
    CatchDrags(false);
    HideController();

    // The old cells go out first, as this runs again for each new cell under the finger.
    DisableActionTiles();
    const auto area = _skill->GetTargetArea(Direction::NONE);
    for (const GridCell cell : area)
        if (IsOpen(cell)) HighlightTile(cell, BlockTile::HighlightMode::TARGET_AREA);

    if (!aimedAt || !GridCell::Contains(area, *aimedAt)) return;
    const BlockTile* tile = CurrentStage()->CurrentMap()->GetBlockTile(aimedAt->x, aimedAt->y);
    // A cell in the area stays dark if IsOpen refused it, and then no hits are shown for it.
    if (!tile || !tile->IsHighlighting()) return;
    for (const GridCell cell : _skill->GetAllHitArea(aimedAt, true))
        HighlightTile(cell, BlockTile::HighlightMode::HIT_AREA);
}

// What a second tap on the button would hit.
void PlayerInputStrategy::ShowAhead(int index) {
    // Forgotten so that the next tile touched counts as new, even if it is the same as before.
    _lastTouchedTile = nullptr;
    ShowTargetArea(index, FindCellAhead(_skill->Desc()));
}

void PlayerInputStrategy::ProcessSkillControl() {
    const engine::Input& input = engine::Input::Current();
    const bool isTouching = input.PointerDown() || input.PointerHeld();
    if (!isTouching && !input.PointerUp()) return;
    BlockTile* tile = EngineHelper::IsOverUI() || input.PointerIsIdle() ? nullptr : GetTouchedTile();
    if (!tile) {
        // The finger has left the floor or gone over a button: the view goes back to the cells
        // ahead, once, since ShowAhead clears _lastTouchedTile.
        if (_lastTouchedTile) ShowAhead(_skillIndex);
        return;
    }
    const Unit& hero = *ThisActor();
    const GridCell cell = tile->Cell();
    if (isTouching) {
        // A finger resting on one tile would otherwise light everything anew in each frame.
        if (_lastTouchedTile == tile) return;
        _lastTouchedTile = tile;
        return ShowTargetArea(_skillIndex, cell == hero.Cell() ? std::nullopt : std::optional(cell));
    }
    // The finger was lifted over a tile, and that decides: aiming ends even if the cell turns out
    // to be wrong.
    AddTileSelectEffect(*tile);
    StopAiming();
    if (cell == hero.Cell()) return Say("SELECT_TARGET_AREA");
    if (TakeSkill(_skillIndex)) UseSkill(cell);
}

void PlayerInputStrategy::CancelAiming() {
    // In any other mode this does nothing, so it doesn't break off a walk.
    if (_actionMode == ActionMode::SKILL) StopAiming();
}

// Undoes what ShowTargetArea did: tiles, cancel button and hidden controls. UseSkill calls it for
// skills that were not aimed, too.
void PlayerInputStrategy::StopAiming() {
    _actionMode = ActionMode::NONE;
    DisableActionTiles();
    EventManager::Instance().DispatchEvent({SkillSlotUI::SHOW_SKILL_CANCEL_BUTTON, {{"enable", false}}});
    ShowController();
}
