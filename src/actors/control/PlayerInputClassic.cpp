/*
 * Steers the hero with the direction pad and keeps the target that the player has tapped. In a
 * steerable frame ProcessInput either hands over to the aiming of the base class, or freshens the
 * mark on the target, looks for a tap on somebody else and then follows the pad. The target is
 * kept as an id and looked up anew, so one that the stage no longer finds is dropped. FindTarget
 * brings it to the action button of the base class, which falls back on the nearest one when the
 * chosen target is dead or out of reach.
 */
#include "actors/control/PlayerInputClassic.h"

#include "actors/ActorController.h"
#include "core/EngineHelper.h"
#include "data/battle/SkillDescriptor.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "stage/StageInstance.h"
#include "stage/hud/DirectionPad.h"
#include "stage/hud/StageHud.h"
#include "stage/map/StageGrid.h"
#include "units/ActiveSkill.h"
#include "units/Unit.h"

namespace {

constexpr float TAP_TIME = 0.3f;  // seconds; a longer touch is no tap
constexpr int FRESH_PRESS = 6;    // a pad button that has repeated more often was held before the fight began

// The marks of a target within reach and beyond it.
struct Marks {
    int near, far;
};
// Mark and ForgetTarget both take the pair from here, so what is removed is what was put on.
Marks MarksOf(const Actor& target) { return target.Width() < 2 ? Marks{135, 136} : Marks{137, 138}; }

}  // namespace

std::shared_ptr<ActorActionBase> PlayerInputClassic::ProcessInput() {
    if (!IsSteerable()) return nullptr;
    CatchDrags(false);
    if (_actionMode == ActionMode::SKILL) {
        ProcessSkillControl();
        return nullptr;
    }
    ShowController();
    const SkillDescriptor* skill = SkillFactory::GetDefaultSkillDesc(*ThisActor());
    if (!skill) return nullptr;
    const int range = skill->GetTargetAreaDistance();
    if (Actor* target = Target())
        Mark(*target, range, false);
    else
        _targetId = 0;
    SelectTarget(range);
    FollowPad();
    return nullptr;
}

// The target

Actor* PlayerInputClassic::Target() const { return _targetId ? CurrentStage()->FindActor(_targetId) : nullptr; }

// Done again in each frame without aiming, since hero and target both move. The other mark goes
// first: at range 1, a target one cell wide that steps from distance 1 to 2 loses 135 and gets
// 136, and doesn't wear both.
void PlayerInputClassic::Mark(Actor& target, int range, bool overwrite) {
    const auto [near, far] = MarksOf(target);
    const bool isNear = ThisActor()->GetDistanceTo(&target) <= range;
    target.RemoveEffect(isNear ? far : near);
    target.AddEffect(isNear ? near : far, nullptr, overwrite);
}

void PlayerInputClassic::ForgetTarget() {
    if (Actor* target = Target()) {
        const auto [near, far] = MarksOf(*target);
        target->RemoveEffect(near);
        target->RemoveEffect(far);
    }
    _targetId = 0;
}

void PlayerInputClassic::SelectTarget(int range) {
    const engine::Input& input = engine::Input::Current();
    if (EngineHelper::IsOverUI() || input.PointerIsIdle()) return;
    if (input.PointerDown()) {
        _touchedTile = GetTouchedTile();
        _mouseDownTime = 0;
    } else if (input.PointerHeld()) {
        _mouseDownTime += engine::Clock::Current().RealDelta();
    }
    // A tap has to end in time and on the tile where it began: 0.25 seconds can pick a target,
    // 0.35 can't.
    if (!input.PointerUp() || _mouseDownTime >= TAP_TIME) return;

    const BlockTile* tile = GetTouchedTile();
    if (!tile || _touchedTile != tile) return;
    Actor* touched = CurrentStage()->GetActorOnGrid(tile->Cell());
    if (!touched || touched->Id() == _targetId || ThisActor()->IsSameTeam(touched) || StageGrid::IsScenery(*touched))
        return;
    ForgetTarget();
    _targetId = touched->Id();
    Mark(*touched, range, true);
}

std::optional<GridCell> PlayerInputClassic::FindTarget(int range) const {
    const Actor* target = Target();
    if (target && target->IsAlive() && ThisActor()->GetDistanceTo(target) <= range) return target->Cell();
    return PlayerInputStrategy::FindTarget(range);
}

// The pad

void PlayerInputClassic::FollowPad() {
    const DirectionPad& pad = CurrentStage()->Hud().Pad();
    const Direction dir = pad.ControlDirection();
    // A thumb that was there all the while, and only made room for the other one, presses nothing anew.
    const bool isBack = engine::Input::Current().PointerIsIdle() && dir == _padDir;
    if (pad.ControlCount() < FRESH_PRESS && dir != Direction::NONE && !isBack) _stopControl = false;
    // Has to follow the reading of isBack, which compares with the direction pressed before this
    // frame.
    if (dir != Direction::NONE) _padDir = dir;
    // Letting go also forgets the used cell, so the next press can use the same thing again.
    if (_stopControl || dir == Direction::NONE) {
        _actionMode = ActionMode::NONE;
        _usedCell.reset();
    } else if (ThisActor()->Controller()->CanAddActionQueue()) {
        _actionMode = ActionMode::MOVE;
        Move(dir);
    }
}

void PlayerInputClassic::HideController() {
    CurrentStage()->Hud().Pad().Show(false);
    PlayerInputStrategy::HideController();
}

void PlayerInputClassic::ShowController() {
    CurrentStage()->Hud().Pad().Show(true);
    PlayerInputStrategy::ShowController();
}
