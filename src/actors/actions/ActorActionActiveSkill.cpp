/*
 * Plays one cast of a skill, from the lit cells to the clean-up. ExecuteAction works out the
 * cells, picks the clip and puts the caster in place; the events of the clip then strike, move or
 * shoot, while FixedUpdateAction moves the caster, those it pulls and its projectiles.
 * CheckCompleted waits until the clip is over or may be skipped and everything in motion has
 * arrived. A cast that fails and one that finishes both pass through Rest, which undoes what the
 * start has set up.
 */
#include "actors/actions/ActorActionActiveSkill.h"

#include "actors/ActorController.h"
#include "actors/actions/ActorActionDie.h"
#include "actors/actions/ActorMover.h"
#include "actors/actions/ActorProjectile.h"
#include "actors/actions/Walking.h"
#include "actors/control/PlayerInputController.h"
#include "core/StringHelper.h"
#include "core/Well512.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/battle/PassiveSkill.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "units/ActiveSkill.h"
#include "units/Unit.h"

namespace {

// The first holds during a cast; Rest puts the second back.
constexpr float CAST_ROTATION_TIME = 0.05f, ROTATION_TIME = 0.12f;

// Developers see where a boss could aim.
bool ShowsDebugInfo(const Actor& caster, const StageInstance& stage) {
    const auto* monster = dynamic_cast<const MonsterDescriptor*>(caster.Desc());
    return stage.AIDebug() && !stage.IsEventMode() && monster &&
           monster->_monsterType == MonsterDescriptor::MonsterType::BOSS;
}

}  // namespace

ActorActionActiveSkill::ActorActionActiveSkill(Actor* owner) : ActorAction(owner, ActionKind::SKILL) {}
// Stands here, where ActorMover is a complete type, as destroying the pointers in _moverList
// needs.
ActorActionActiveSkill::~ActorActionActiveSkill() = default;

// Has to come before the action runs, since Desc() reads from _skill without a check.
void ActorActionActiveSkill::Setup(std::shared_ptr<ActiveSkill> skill, Direction dir,
                                   std::optional<GridCell> targetCell) {
    _skill = std::move(skill);
    _dir = dir;
    _targetCell = targetCell;
}

const SkillDescriptor& ActorActionActiveSkill::Desc() const { return _skill->Desc(); }

// Without a skill the action counts as exclusive, and Desc() isn't touched.
bool ActorActionActiveSkill::IsExclusiveSkill() const { return !_skill || Desc()._exclusiveSkill; }

// A skippable skill can be cut short, but not while a projectile flies or somebody is being
// pulled. WAIT and TELEPORT have to stay behind it in any case.
bool ActorActionActiveSkill::CanAcceptNextAction(ActionKind type) const {
    if (type == ActionKind::WAIT || type == ActionKind::TELEPORT) return false;
    return _isSkippable && _projectileList.empty() && _moverList.empty();
}

// Even a skill that isn't exclusive makes the next team wait.
ExclusiveState ActorActionActiveSkill::GetExclusiveState() const {
    return IsExclusiveSkill() ? ExclusiveState::ALONE : ExclusiveState::TEAM;
}

// One that follows another begins at the next step. Its cells are lit at once, or they would be seen to blink.
bool ActorActionActiveSkill::PreExecuteAction() {
    if (_isNextSkill && CurrentStage()) HighlightArea();
    return true;
}

bool ActorActionActiveSkill::ExecuteAction() {
    StageInstance* stage = CurrentStage();
    if (!stage) return false;
    // The cooldown starts before the checks below, so a cast that fails has used it too.
    _thisActor->AddSkillCool(Desc());
    _thisActor->SetRotationTime(CAST_ROTATION_TIME);
    // Both the cells and the area list must be there before the first event, which may come from
    // this very method.
    _areaCells = _skill->GetHitArea(_dir, _targetCell, false);
    FindHitAreas();
    if (PlayerInputController* touch = stage->Player() ? stage->Player()->PlayerControl() : nullptr)
        touch->DisableActionTiles();
    HighlightArea();

    _animationName = ChooseClip();
    // Without a clip there is nothing to wait for: CheckCompleted then looks at projectiles, pulls
    // and the caster's way alone.
    _animEnd = _animationName.empty();
    if (_animEnd) {  // nobody will tell when it hits
        AnimationEvent_PROJECTILE_SHOT();
        AnimationEvent_ATTACK(0);
    }
    if (_animationName.find("nearattack_") != std::string::npos) ShowSecondWeapon(true);
    SendState("SKILL");

    // Before SetDir, because stepping behind a target changes _dir.
    for (const TargetData& data : Desc()._targeting)
        if (!TakePosition(data)) return Fail();
    if (!Desc()._basicSkill)
        for (const auto& abnormality : _thisActor->Condition().AbnormalityList()) abnormality->CountSkill();
    // A skill whose descriptor names no clip ends here. If it names one that the actor lacks, the
    // cast goes on, with _animEnd set already.
    if (Desc()._animation.empty()) return Fail();
    PlayClip(_animationName, true);
    // Added after the last way to fail, as Fail doesn't remove it.
    if (Desc()._loopEffectId > 0) _thisActor->AddEffect(Desc()._loopEffectId, _thisActor);
    _thisActor->SetDir(_dir);
    GainConditions();
    return true;
}

// The list may stay null; the shot event checks for that.
void ActorActionActiveSkill::FindHitAreas() {
    const int setId = Desc()._area._hitAreaSetId;
    _hitAreaList = TableManager::Instance().SkillAreaData().Find(setId);
    if (!_hitAreaList) engine::log::Warning("SkillArea ID " + std::to_string(setId) + " is NULL!!");
}

void ActorActionActiveSkill::HighlightArea() {
    using enum BlockTile::HighlightMode;
    const StageInstance& stage = *CurrentStage();
    const bool debug = ShowsDebugInfo(*_thisActor, stage);
    if (debug) Highlight(_skill->GetTargetArea(Direction::NONE), TARGET_AREA);
    // Event scenes and summoning skills light no hit area.
    if (stage.IsEventMode() || _skill->HasSummon()) return;
    Highlight(_skill->GetAllHitArea(_targetCell, !_skill->HasMove()), debug ? HIT_AREA : DAMAGE_AREA);
}

void ActorActionActiveSkill::Highlight(const std::vector<GridCell>& cells, BlockTile::HighlightMode mode) {
    for (const GridCell& cell : cells)
        if (BlockTile* tile = CurrentStage()->CurrentMap()->GetBlockTile(cell.x, cell.y)) {
            // Each lit tile is remembered, so that Rest turns off just these. Cells without a tile
            // are passed over.
            tile->TurnOnHighlight(mode);
            _highlightTiles.emplace_back(tile);
        }
}

// REED_ARROW becomes a strike when its target is at most one cell away and the actor has a clip
// for it. Otherwise one of the matching clips is drawn at random; an empty name means that there
// is none.
std::string ActorActionActiveSkill::ChooseClip() const {
    if (_targetCell && Desc()._id == REED_ARROW && _thisActor->GetDistanceTo(_targetCell->x, _targetCell->y) <= 1)
        if (const std::string& strike = _thisActor->FindAnimation("_nearattack_"); !strike.empty()) return strike;
    const std::vector<std::string> clips = _thisActor->FindAnimations(Desc()._animation);
    return clips.empty() ? "" : Well512::Pick(clips);
}

// The name has to be one that the animator knows, or empty. It is stored as well, because
// CheckCompleted waits for the clip in _animationName; a loop clip that is started on the way
// takes that place.
void ActorActionActiveSkill::PlayClip(std::string name, bool queued) {
    _animationName = std::move(name);
    if (_animationName.empty()) return;
    // Set on each start, since the clip may still have the speed of another skill. A speed of 0 or
    // less counts as 1.
    _thisActor->Animator()->Find(_animationName)->speed = Desc()._animationSpeed > 0 ? Desc()._animationSpeed : 1;
    _thisActor->PlayAnimation(_animationName, queued, 0.1f, true);
}

void ActorActionActiveSkill::ShowSecondWeapon(bool show) {
    const engine::Object* model = _thisActor->ModelInstance();
    if (engine::Object* weapon = model ? model->FindBelow("subweaponpoint_01") : nullptr) weapon->SetActive(show);
}

// Some skills begin somewhere else. False when there is nobody to begin with.
bool ActorActionActiveSkill::TakePosition(const TargetData& data) {
    // Without an aimed cell, or for an entry that moves nobody, the caster just stays.
    if (!_targetCell || (!data._efMoveBackPos && !data._efChangePos)) return true;
    Actor* target = CurrentStage()->GetActorOnGrid(*_targetCell);
    if (!target) return false;
    if (data._efMoveBackPos) StepBehind(*target);
    if (!data._efChangePos) return true;
    // The wrong kind of target makes the whole cast fail; one that merely resists the change
    // doesn't.
    if (!data.IsSkillTarget(*_thisActor, *target)) return false;
    ChangePlaces(*target, data._efMoveBalanceLv);
    return true;
}

// If the cell behind the target is taken, the caster stays where it is and the cast goes on. Else
// it looks the same way as the target, and so at its back.
void ActorActionActiveSkill::StepBehind(Actor& target) {
    const Direction back = Actor::ConvertDirection(target.Dir(), Direction::BOTTOM);
    if (!CurrentStage()->TryAcquireGrid(*_thisActor, target.GetTargetDirectionGrid(back, 1))) return;
    StandOnCell(*_thisActor);
    _dir = target.Dir();
}

void ActorActionActiveSkill::ChangePlaces(Actor& target, int moveBalanceLv) {
    int resistLv = 0;
    if (!target.IsMovable(resistLv, moveBalanceLv, _thisActor))
        return target.AddResistHUDText(resistLv, "MOVE_IMMUNE", "MOVE_RESIST");
    StageInstance& stage = *CurrentStage();
    const GridCell mine = _thisActor->Cell(), its = target.Cell();
    // The target gives up its cells first, or the caster could not take them.
    stage.ReleaseGrid(target);
    if (stage.TryAcquireGrid(*_thisActor, its) && stage.CanAcquireGrid(target, mine))
        target.SetCell(mine.x, mine.y);
    else
        stage.TryAcquireGrid(*_thisActor, mine);  // one of them is too large for the other's place
    // Takes back what was released above, on the new cell or, when the change failed, on the old
    // one.
    stage.TryAcquireGrid(target, target.Cell());
    StandOnCell(*_thisActor);
    StandOnCell(target);
}

void ActorActionActiveSkill::GainConditions() {
    auto* unit = dynamic_cast<Unit*>(_thisActor.Get());
    if (!unit) return;
    unit->SetSkipChargeEffect(_isNextSkill);
    // Passives are rolled for the first skill of a chain alone; else each link would give another
    // chance.
    if (_isNextSkill) return;
    // A copy, as a new abnormality may change the passives.
    const Actor::PassiveList passives = unit->Passives();
    for (const auto& passive : passives) {
        const PassiveDescriptor& desc = passive->Desc();
        if (desc._type != PassiveType::SKILL_CONDITION_ABNORMALITY) continue;
        if (std::ranges::count(Desc()._category, desc._skillCategory) == 0) continue;
        // With a _prob of 0.25 about one cast in four gains the condition.
        if (Well512::Next01() <= desc._prob) unit->AddAbnormality(std::make_shared<Abnormality>(desc._abnormality));
    }
}

void ActorActionActiveSkill::AnimationEventHandler(std::string_view text) {
    if (_state != ActionState::RUN) return;  // a clip of the action before
    // An event may carry a key behind a semicolon: "PlaySkillEffect;a" looks up "a" in
    // _effectDict. Without a key, or with an unknown one, nothing happens.
    const auto fields = StringHelper::Split(text, ";");
    const std::string_view name = fields.front();
    auto* unit = dynamic_cast<Unit*>(_thisActor.Get());
    if (name == "Attack") {
        AnimationEvent_ATTACK(0);
    } else if (name == "Move") {
        AnimationEvent_MOVE();
    } else if (name == "ProjectileShot") {
        AnimationEvent_PROJECTILE_SHOT();
    } else if (name == "SkipEnable") {
        // Just a request: FixedUpdateAction grants it when nobody is being pulled. Other skills
        // play to their end.
        if (Desc()._basicSkill || Desc()._nextSkill != 0) _requestSkip = true;
    } else if (name == "DetachEffect") {
        _thisActor->DetachEffects();
    } else if (name == "PlaySkillEffect" && fields.size() > 1) {
        if (const int* effect = Desc()._effectDict.Find(std::string(fields[1])))
            _thisActor->AddEffect(*effect, _thisActor);
    } else if (name == "PlaySkillSound" && fields.size() > 1) {
        if (const int* sound = Desc()._soundDict.Find(std::string(fields[1]))) _thisActor->PlaySound(*sound);
    } else if (name == "TrailOn" && unit) {
        unit->StartEmitTrail();
    } else if (name == "TrailOff" && unit) {
        unit->StopEmitTrail();
    }
}

// Pulled actors move before the request is looked at, so the step in which the last one arrives
// can grant the skip. A projectile that hits afterwards may start a new pull, and
// HaveOthersArrived still waits for that.
void ActorActionActiveSkill::FixedUpdateAction() {
    MoveProcess();
    MovePulled();
    if (_requestSkip && _moverList.empty()) _isSkippable = true;
    MoveProjectiles();
}

void ActorActionActiveSkill::MovePulled() {
    for (const auto& mover : _moverList) mover->Update();
    std::erase_if(_moverList, [](const auto& mover) { return mover->MoveCount() == 0; });
}

// A hit may add to _moverList during this loop, but not to the list that is being walked.
void ActorActionActiveSkill::MoveProjectiles() {
    for (const auto& projectile : _projectileList)
        if (projectile) projectile->CustomFixedUpdate();
}

// Whoever is being pulled arrives first: nobody else moves the model.
bool ActorActionActiveSkill::HaveOthersArrived() {
    // One projectile in the air keeps all of them; they are destroyed together. One that is gone
    // already counts as arrived.
    for (const auto& projectile : _projectileList)
        if (projectile && !projectile->IsComplete()) return false;
    DropProjectiles();
    return _moverList.empty();
}

void ActorActionActiveSkill::DropProjectiles() {
    // The list is emptied first, so a second call, as from Rest after a normal end, finds nothing
    // to destroy.
    for (const auto& projectile : std::exchange(_projectileList, {}))
        if (projectile) projectile->Host().Destroy();
}

bool ActorActionActiveSkill::CheckCompleted() {
    // After this time the action ends whatever is still moving, so that a clip that hangs can't
    // block the turn.
    if (_elapsedTime > SAFE_FINISH_TIME) {
        WarnOfTime("ActorActionActiveSkill", ", name=" + _thisActor->Desc()->_name +
                                                 ", descId=" + std::to_string(_thisActor->Desc()->_id) +
                                                 ", anim=" + (_animationName.empty() ? "null" : _animationName));
        return true;
    }
    // A caster that is about to die doesn't play its clip to the end; only those it pulls are
    // waited for.
    if (dynamic_cast<ActorActionDie*>(NextAction().get())) return _moverList.empty();
    if (!_animEnd && !_thisActor->Animator()->IsPlaying(_animationName)) {
        _animEnd = true;
        // With another skill to follow, the idle clip would show for a moment between the two.
        if (Desc()._nextSkill == 0) _thisActor->PlayAnimation(_thisActor->GetIdleAnimation(), false, 0.2f, true);
    }
    if (!_animEnd && !_isSkippable) return false;
    return HaveOthersArrived() && _moveCount <= 0;
}

void ActorActionActiveSkill::FinishAction() {
    // A flash takes its cell here, and so does a leap that was cut short. A charge has taken its
    // cells on the way.
    if (!_moveCellList.empty() && Desc()._move->_type != MoveData::MoveType::LINEAR) Land();
    Rest();
    if (Desc()._loopEffectId > 0) _thisActor->RemoveEffect(Desc()._loopEffectId);
    if (Desc()._finishEffectId > 0) _thisActor->AddEffect(Desc()._finishEffectId, _thisActor);
    if (auto* unit = dynamic_cast<Unit*>(_thisActor.Get())) {
        unit->SetSkipChargeEffect(false);
        unit->StopEmitTrail();
        // A caster that has lost its last hit points during the cast dies now, and gets no idle
        // clip any more.
        if (unit->Hp() <= 0 && unit->Desc()->_destroyable) {
            ActorActionDie::Kill(*unit);
            return;
        }
    }
    _thisActor->SetRequestIdleAnimation(Desc()._finishAni);
    _thisActor->DetachEffects();
}

// Returns false so that ExecuteAction can leave with it in one statement.
bool ActorActionActiveSkill::Fail() {
    Rest();
    return false;
}

// Nothing of the cast stays behind: neither lit cells nor missiles in the air.
void ActorActionActiveSkill::Rest() {
    DropProjectiles();
    for (const auto& tile : std::exchange(_highlightTiles, {}))
        if (tile) tile->TurnOffHighlight(true);
    ShowSecondWeapon(false);
    _thisActor->SetRotationTime(ROTATION_TIME);
    // Answers the SKILL event of ExecuteAction; without it the caster would stay in that state.
    SendState("FINISH");
}
