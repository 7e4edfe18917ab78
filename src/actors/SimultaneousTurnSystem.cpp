/*
 * Runs a turn as a walk through a list of those who still have to act. PlayerInput hands an
 * accepted action to StartTurn, which resets the state of the turn, builds the list and makes the
 * first walk; later calls of ExecuteTurn take the walk up where it stopped. It stops when a new
 * team has to wait for the one before, or at an action that must run alone, which stays in
 * _exclusiveAction until everybody is idle. Once the list is empty and units and gimmicks are
 * idle, EndTurn sends the event that closes the turn.
 */
#include "actors/SimultaneousTurnSystem.h"

#include "actors/ActorController.h"
#include "actors/actions/ActorActionActiveSkill.h"
#include "engine/base/Log.h"
#include "units/ActiveSkill.h"
#include "units/Gimmick.h"
#include "units/Prop.h"
#include "units/Unit.h"

namespace {

// An actor without a controller can't be busy, so it holds up nobody.
bool IsIdle(const ActorBase& actor) { return !actor.Controller() || actor.Controller()->CanAddActionQueue(); }

// Empty entries and the dead count as idle; else a unit that is killed in the middle of its action
// could keep the turn from going on.
template <class List>
bool AllIdle(const List& actors) {
    return std::all_of(actors.begin(), actors.end(),
                       [](const auto& actor) { return !actor || !actor->IsAlive() || IsIdle(*actor); });
}

std::shared_ptr<ActorActionBase> Ask(const ActorBase& actor) {
    return actor.Controller() ? actor.Controller()->ProcessInput() : nullptr;
}

// Whoever is busy, or fails, misses the turn.
bool Queue(const std::shared_ptr<ActorActionBase>& action) {
    const ActorBase* owner = action->Owner();
    // Stays false for an owner without a controller and for a call that fails, so that both read
    // as "not queued".
    bool queued = false;
    if (owner && owner->Controller())
        engine::log::Guarded(owner->Host().Name(), [&] { queued = owner->Controller()->AddActionQueue(action); });
    return queued;
}

}  // namespace

bool SimultaneousTurnSystem::MayPlayerAct() const {
    return _phase.IsCurrentState(States::Control) && _player && _player->CanAct() && IsIdle(*_player);
}

bool SimultaneousTurnSystem::PlayerInput(ActionPtr action) {
    if (!MayPlayerAct()) return false;
    StartTurn(std::move(action));
    return true;
}

void SimultaneousTurnSystem::StartTurn(ActionPtr playerAction) {
    ++_turnCount;
    _isTeamWaiting = false;
    _exclusiveAction = nullptr;
    _exclusiveActor = nullptr;
    _currentTeam = ActorTeam::PLAYER;
    _gimmickUpdated = false;
    GroupActors();
    // A copy, since the StartTurn of one actor may add or remove others during the loop.
    const auto actors = _actorDict;
    for (const auto& [id, each] : actors)
        if (auto* actor = dynamic_cast<Actor*>(each.Get())) actor->StartTurn();
    // The first walk comes before the event: the state is still Control then, which keeps
    // WalkGroup from ending the turn at once.
    ExecuteTurn(std::move(playerAction));
    _phase.SendEvent("START_TURN");
}

void SimultaneousTurnSystem::EndTurn() { _phase.SendEvent("END_TURN"); }

// Player, enemy and neutral units form one block each, because WalkGroup sees the end of a team by
// the change of team between neighbours. Units of other teams follow in the order of _units, then
// the gimmicks.
void SimultaneousTurnSystem::GroupActors() {
    static constexpr ActorTeam first[] = {ActorTeam::PLAYER, ActorTeam::ENEMY, ActorTeam::NEUTRAL};
    const auto join = [this](auto belongs) {
        for (const auto& unit : _units)
            if (unit && belongs(unit->Team())) _unitGroup.push_back(unit);
    };
    _unitGroup.clear();
    for (const ActorTeam team : first) join([=](ActorTeam its) { return its == team; });
    join([](ActorTeam its) { return std::find(std::begin(first), std::end(first), its) == std::end(first); });
    _unitGroup.insert(_unitGroup.end(), _gimmicks.begin(), _gimmicks.end());
}

// Goes round again when the walk has met an action that must run alone, so that it can start
// within the same call if everybody is idle.
void SimultaneousTurnSystem::ExecuteTurn(ActionPtr playerAction) {
    do {
        if (IsExclusiveActionRunning()) return;
        if (_exclusiveAction) return StartExclusiveAction();
    } while (WalkGroup(playerAction));
}

// _exclusiveActor is set once its action is queued. When the actor is dead, or idle with no skill
// to go on with, both fields are cleared, and that sets the walk free again.
bool SimultaneousTurnSystem::IsExclusiveActionRunning() {
    if (!_exclusiveActor) return false;
    if (_exclusiveActor->IsAlive() && (!IsIdle(*_exclusiveActor) || StartNextSkill())) return true;
    _exclusiveActor = nullptr;
    _exclusiveAction = nullptr;
    return false;
}

// A skill that names another goes on with that one, at the same cell.
bool SimultaneousTurnSystem::StartNextSkill() {
    // The cast on the next line is valid for this kind of action alone.
    if (_exclusiveAction->Type() != ActionKind::SKILL) return false;
    const auto& last = static_cast<const ActorActionActiveSkill&>(*_exclusiveAction);
    const int nextId = last.Skill() ? last.Skill()->Desc()._nextSkill : 0;
    const SkillDescriptor* desc = nextId != 0 ? _exclusiveActor->FindSkill(nextId) : nullptr;
    if (!desc) return false;
    const ActionPtr next = SkillFactory::GetSkill(*_exclusiveActor, *desc)->Cast(last.TargetCell());
    if (!next) return false;
    // Marked before it is queued, as the action reads the mark when it begins.
    static_cast<ActorActionActiveSkill&>(*next).SetIsNextSkill(true);
    if (!Queue(next)) return false;
    // The chain is read from the latest link: of three linked skills, the third is found through
    // the second.
    _exclusiveAction = next;
    return true;
}

// While somebody is busy, or when queuing fails, the action is kept and the next ExecuteTurn tries
// again. It is dropped when its owner is gone or dead.
void SimultaneousTurnSystem::StartExclusiveAction() {
    if (!CanProceedNextTurn()) return;
    auto* actor = dynamic_cast<Actor*>(_exclusiveAction->Owner());
    if (!actor || !actor->IsAlive())
        _exclusiveAction = nullptr;
    else if (Queue(_exclusiveAction))
        _exclusiveActor = actor;
    else
        engine::log::Warning("ActorManager.ExecuteTurn() - Adding exclusive action is FAILED. Name=" +
                             actor->Desc()->_name);
}

// Lets those act whose time has come. True when it has met an exclusive action: it is held back, and the walk goes on
// behind it when it is over.
bool SimultaneousTurnSystem::WalkGroup(const ActionPtr& playerAction) {
    for (std::size_t i = 0; i < _unitGroup.size(); ++i) {
        const engine::Ref<Actor> actor = _unitGroup[i];
        if (!actor) continue;
        if (_isTeamWaiting && actor->Team() != _currentTeam) {
            if (!CanProceedNextTurn()) {
                // Those before i have had their turn. The one at i stays in front and is asked in
                // the next call: of five entries with i = 2, three remain.
                _unitGroup.erase(_unitGroup.begin(), _unitGroup.begin() + i);
                return false;
            }
            _isTeamWaiting = false;
        }
        _currentTeam = actor->Team();

        const bool isPlayers = playerAction && playerAction->Owner() == actor.Get();
        const ActionPtr action = isPlayers ? playerAction : Ask(*actor);
        if (!action) continue;
        const ExclusiveState exclusive = action->GetExclusiveState();
        if (exclusive == ExclusiveState::ALONE) {
            _exclusiveAction = action;
            // Here the one at i leaves as well, since its action is held already: with i = 2 the
            // first three go.
            _unitGroup.erase(_unitGroup.begin(), _unitGroup.begin() + i + 1);
            return true;
        }
        if (exclusive == ExclusiveState::TEAM) _isTeamWaiting = true;
        Queue(action);
    }
    // Later calls find nobody to walk over and come straight to the check for the end of the turn.
    _unitGroup.clear();
    GimmickPhase();
    // While the turn is only being started, its first frame ends it: else it would end twice.
    if (!CanProceedNextTurn() || !_phase.IsCurrentState(States::Action)) return false;
    // Whatever fails then, the player is asked again.
    if (!engine::log::Guarded(Host().Name(), [this] { EndTurn(); })) SimultaneousTurnSystem::EndTurn();
    return false;
}

// Props aren't looked at, so they can't hold up a turn.
bool SimultaneousTurnSystem::CanProceedNextTurn() const { return AllIdle(_units) && AllIdle(_gimmicks); }

// Once a turn. All choose before the first of them acts.
void SimultaneousTurnSystem::GimmickPhase() {
    if (std::exchange(_gimmickUpdated, true)) return;
    std::vector<ActionPtr> actions;
    const auto gimmicks = _gimmicks;
    for (const auto& gimmick : gimmicks)
        if (ActionPtr action = gimmick ? Ask(*gimmick) : nullptr) actions.push_back(std::move(action));
    // What a gimmick in the IDLE state has chosen is dropped here.
    for (const ActionPtr& action : actions)
        if (action->Owner() && !action->Owner()->State().IsCurrentState(Unit::States::IDLE)) Queue(action);
}

Actor* SimultaneousTurnSystem::FindActor(int actorId) const { return dynamic_cast<Actor*>(FindActorBase(actorId)); }

// Null for one that is last or has left the list already, and also when the entry behind it is no
// Unit.
Unit* SimultaneousTurnSystem::FindNextActor(const Actor* target) const {
    const auto found = std::find(_unitGroup.begin(), _unitGroup.end(), target);
    if (found == _unitGroup.end() || found + 1 == _unitGroup.end()) return nullptr;
    return dynamic_cast<Unit*>((found + 1)->Get());
}

// Effects, names and UI are taken off first, then the base class removes the actor. What is no
// Actor goes straight to the base.
void SimultaneousTurnSystem::RemoveActor(ActorBase* leaving) {
    if (auto* actor = dynamic_cast<Actor*>(leaving)) {
        actor->RemoveAllEffect();
        actor->SetNickName("");
        actor->SetNameObj(nullptr);
        actor->DetachAllUI();
    }
    ActorManager::RemoveActor(leaving);
}
