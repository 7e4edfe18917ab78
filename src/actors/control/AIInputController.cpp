/*
 * Switches an AI between watching (IDLE) and fighting (NORMAL), and hands out the action it has
 * chosen. ProcessInput runs the current state: UpdateIdle looks for enemies and calls Engage,
 * while UpdateNormal picks a target and leaves an action in _action. Engage only marks the unit
 * and draws in its allies; EndTurn then sends the event that starts the fight. The target is kept
 * as an id and looked up anew each time, so one that is gone shows up as null.
 */
#include "actors/control/AIInputController.h"

#include "actors/ActorActionBase.h"
#include "data/battle/LevelDescriptor.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "stage/play/BlockClearState.h"
#include "units/Unit.h"

namespace {

bool NeverIdles(const Actor& actor) {
    const auto* monster = dynamic_cast<const MonsterDescriptor*>(actor.Desc());
    return monster && monster->NoIdle();
}

bool IsInDungeon(const Actor& actor) {
    return actor.CurrentStage()->Desc()->_type == DungeonDescriptor::DungeonType::DUNGEON;
}

// Until the challenge of its room begins, it fights nobody, and nobody fights it.
bool IsWaiting(const Actor& actor) {
    // Outside a dungeon there is no room to look at, so nobody there counts as waiting.
    const GridRoom* room = IsInDungeon(actor) ? actor.CurrentStage()->CurrentMap()->RoomOf(actor.BlockId()) : nullptr;
    return room && room->ClearState() && room->ClearState()->CurrentBlockCondition() == BlockConditionState::IDLE;
}

void Join(Actor& ally, int targetId) {
    auto* unit = dynamic_cast<Unit*>(&ally);
    // Actors that are no units, and units without an AI, are passed over.
    if (AIInputController* ai = unit ? unit->AI() : nullptr) ai->Engage(targetId);
}

}  // namespace

void AIInputController::Setup(ActorBase* actor) {
    ActorInputController::Setup(actor);
    _state.Setup<States>();
    _state.SetState(States::IDLE, {}, [this] { UpdateIdle(); });
    _state.SetState(
        States::NORMAL, {}, [this] { UpdateNormal(); }, [this] { LeaveNormal(); });
    _state.AddTransition(States::IDLE, States::NORMAL, "DAMAGE");
    _state.AddTransition(States::IDLE, States::NORMAL, "FIND_TARGET");
    _state.AddTransition(States::NORMAL, States::IDLE, "TARGET_NOT_FOUND");
    _state.Init(States::IDLE);

    const Actor* unit = ThisActor();
    if (!unit || !unit->Desc()) return;
    // The level set and the level lead to a level entry, which names the AI. If either is not
    // found, _desc is null and UpdateNormal goes by the skills.
    const LevelDescriptor* level = TableManager::Instance().FindLevel(unit->Desc()->_levelSetId, unit->Level());
    _desc = level ? TableManager::Instance().FindAI(level->_aiId) : nullptr;
    if (!_desc) return;
    for (const AIPhaseDescriptor& phase : _desc->_phases)
        if (!phase._aiSets.empty())
            _phaseDict.Add(phase._id, std::make_unique<AIPhaseState>(phase));
        else
            engine::log::Error("AI " + std::to_string(_desc->_id) + ": phase " + std::to_string(phase._id) +
                               " has nothing to do");
    if (_phaseDict.empty()) _desc = nullptr;  // then by its skills alone
}

std::shared_ptr<ActorActionBase> AIInputController::ProcessInput() {
    _state.Update();
    // The exchange empties _action, so an action is handed out once. While idle nothing fills it,
    // and null is returned.
    return std::exchange(_action, nullptr);
}

Actor* AIInputController::ThisActor() const { return dynamic_cast<Actor*>(_thisActor.Get()); }

Actor* AIInputController::PrimaryTarget() const {
    const StageInstance* stage = ThisActor()->CurrentStage();
    return stage ? stage->FindActor(_primaryTargetId) : nullptr;
}

void AIInputController::ChangeDirectionToTarget() {
    if (const Actor* target = PrimaryTarget()) ThisActor()->SetDir(ThisActor()->GetDirectionTo(*target));
}

// The watch

std::vector<Actor*> AIInputController::FindNear(int range) const {
    const Actor& unit = *ThisActor();
    const StageInstance* stage = unit.CurrentStage();
    std::vector<Actor*> near;
    if (!stage) return near;
    // The rings go from the inside out, so the list is ordered from near to far, which
    // ChoosePrimaryTarget relies on. Nothing removes duplicates: an actor found on two cells is
    // listed twice.
    for (int distance = 1; distance <= range; ++distance)
        for (const GridCell& cell :
             stage->CurrentMap()->GetOutLineSquare(unit.x(), unit.y(), distance, unit.Width(), unit.Height()))
            if (Actor* actor = stage->GetActorOnGrid(cell)) near.push_back(actor);
    return near;
}

std::vector<Actor*> AIInputController::GetNearUnits() const { return FindNear(ThisActor()->Desc()->_awarenessRange); }

std::vector<Actor*> AIInputController::GetNearEnemies() const {
    const Actor& unit = *ThisActor();
    // A unit whose model is missing or inactive notices no enemies.
    if (!unit.ModelObj() || !unit.ModelObj()->Active()) return {};
    std::vector<Actor*> enemies = GetNearUnits();
    std::erase_if(enemies, [&](const Actor* actor) { return !unit.IsEnemy(actor) || IsWaiting(*actor); });
    return enemies;
}

void AIInputController::UpdateIdle() {
    if (!ThisActor()->CanAct() || _requestEngage) return;
    // The loop goes on if Engage refuses an enemy. Once one is accepted, the later calls return at
    // once, so the nearest one who may be fought becomes the target.
    for (const Actor* enemy : GetNearEnemies())
        if (enemy->ModelObj()) Engage(enemy->Id());
}

// It fights from its next turn on.
void AIInputController::Engage(int targetId, bool) {
    // Lets a unit in once per fight, and only from IDLE. LeaveNormal clears both flags, so that it
    // can be engaged again.
    if (_requestEngage || _isEngaged || !_state.IsCurrentState(States::IDLE)) return;
    Actor& unit = *ThisActor();
    StageInstance* stage = unit.CurrentStage();
    if (!stage) return;
    unit.LazyInit();
    if (!MayFight(stage->FindActor(targetId))) return;

    if (unit.Team() != ActorTeam::PLAYER) stage->SetPlayerEngaged(true);
    _primaryTargetId = targetId;
    // Must be set before EngageAllies: the allies engage their own allies in turn, and may come
    // back to this unit. The flags end that circle.
    _requestEngage = _isEngaged = true;
    unit.AddEngagedEffect();
    if (!stage->IsEventMode()) {
        const std::string key = "ai_dec_" + std::to_string(unit.Desc()->_id);
        if (engine::Localization::Current().Has(key)) Say(key);
        if (!unit.Desc()->_createSound.empty()) unit.PlaySound(unit.Desc()->_createSound);
    }
    CheckAIStateChange(nullptr, true);
    EngageAllies(targetId);
}

bool AIInputController::MayFight(const Actor* target) const {
    const Actor& unit = *ThisActor();
    // Without a target only the unit's own room can forbid the fight. With one, it must also be
    // standing, of another team, and not waiting itself.
    if (IsWaiting(unit) || (target && (target->IsFallen() || unit.IsSameTeam(target) || IsWaiting(*target))))
        return false;
    // Those of a room fight only who has come in.
    return !target || !unit.InSpawnRoomBlock(false) || !IsInDungeon(unit) ||
           unit.CurrentStage()->CheckIndoor(*target, unit.CurrentBlockId());
}

// All of its room; elsewhere those who are near, and who is near to them.
void AIInputController::EngageAllies(int targetId) {
    const Actor& unit = *ThisActor();
    if (!unit.InSpawnRoomBlock(true)) {
        // Each ally that joins runs its own EngageAllies, so the call spreads beyond this unit's
        // range.
        for (Actor* near : GetNearUnits())
            if (near->ModelObj() && near->IsSameTeam(&unit)) Join(*near, targetId);
        return;
    }
    const auto& units = unit.CurrentStage()->Units();
    // Join runs the Engage of other units inside this loop; an index, with the size read anew,
    // still works if the list grows meanwhile.
    for (std::size_t i = 0; i < units.size(); ++i) {
        Unit* other = units[i];
        // Teams are not compared here. MayFight turns down a unit that is on the target's side.
        if (other && other != &unit && other->BlockId() == unit.BlockId() && other->Desc()->_awarenessRange >= 1)
            Join(*other, targetId);
    }
}

// The fight

void AIInputController::UpdateNormal() {
    const Actor& unit = *ThisActor();
    if (!unit.CanAct()) return;
    ChoosePrimaryTarget();
    Actor* target = PrimaryTarget();
    Unit* player = unit.CurrentStage()->Player();
    // Nobody is left to fight. A unit against the player's team then turns to the player wherever
    // he is; one on that team goes back to IDLE without an action, unless it never idles.
    if (!target && player) {
        if (unit.Team() != ActorTeam::PLAYER) {
            _primaryTargetId = player->Id();
            target = player;
        } else if (!NeverIdles(unit)) {
            _state.SendEvent("TARGET_NOT_FOUND");
            return;
        }
    }
    // Comes before the choice of the action, because ProcessAI reads the current set.
    if (_desc) CheckAIStateChange(nullptr, false);
    _action = _desc ? ProcessAI(target) : ProcessAI_PVP(target);
}

// The nearest enemy, but the player before all others who is within reach. When there is nobody the last one stays.
void AIInputController::ChoosePrimaryTarget() {
    const Actor& unit = *ThisActor();
    const int last = _primaryTargetId;
    for (const Actor* enemy : GetNearEnemies())
        if (enemy->Desc()->_type == ActorDescriptor::ActorType::UNIT) {
            _primaryTargetId = enemy->Id();
            break;
        }
    const Unit* player = unit.CurrentStage()->Player();
    // Distance 1 is enough to override the enemy found above, even if that one is just as near.
    if (player && !unit.IsSameTeam(player) && unit.GetDistanceTo(player) <= 1) _primaryTargetId = player->Id();
    if (_primaryTargetId != last) ShowThought("Target Changed. id=" + std::to_string(_primaryTargetId));
}

// How often each transfer may still happen, and what was saved, outlasts the fight.
void AIInputController::LeaveNormal() {
    _primaryTargetId = 0;
    _isEngaged = _requestEngage = false;
    // LeaveSet has to run while _currentSet still points to the set.
    if (_currentSet) LeaveSet();
    for (const auto& [id, phase] : _phaseDict) phase->Reset();
    _currentPhase = nullptr;
    _currentSet = nullptr;
    ThisActor()->ResetAbnormality();
    ThisActor()->ClearSkillCool();
}

void AIInputController::EndTurn() {
    // Turns in which the unit is not controllable do not count, so cool-downs and turn counts
    // stand still meanwhile.
    if (ThisActor()->Condition().Controllable()) {
        if (_currentPhase) ++_currentPhase->TurnCount;
        if (_currentSet) {
            ++_currentSet->TurnCount;
            // An action with _turn 2 used in turn 5 goes to 1 at the end of that turn and to 0
            // after turn 6, so it is ready in turn 7. Counts may fall below 0, which is why
            // readiness is tested with <= 0.
            for (auto& [action, turns] : _currentSet->ActionCoolDict) --turns;
        }
    }
    // A unit that Engage has marked starts to fight only here, at the end of a turn; the exchange
    // makes sure that the event is sent once.
    if (std::exchange(_requestEngage, false)) _state.SendEvent("FIND_TARGET");
}

// What happens to it

void AIInputController::CountDamage(int damage) {
    // Set and phase keep separate sums. Outside a fight both pointers are null after LeaveNormal,
    // and damage is not counted.
    if (_currentSet) _currentSet->DamageCount += damage;
    if (_currentPhase) _currentPhase->DamageCount += damage;
}

void AIInputController::UpdateStateForReceiveSkill(int category) {
    if (_currentPhase) ++_currentPhase->ReceiveSkillDict[category];
    if (_currentSet) ++_currentSet->ReceiveSkillDict[category];
}

void AIInputController::UpdateStateForUseSkill(int category) {
    if (_currentPhase) ++_currentPhase->UseSkillDict[category];
    if (_currentSet) ++_currentSet->UseSkillDict[category];
}

void AIInputController::Say(const std::string& key) const {
    ThisActor()->CurrentStage()->AddHUDChat(ThisActor(), engine::Localized(key));
}

void AIInputController::ShowThought(const std::string& text) const {
    StageInstance* stage = ThisActor()->CurrentStage();
    // Shown only while AI debugging is on and no event runs, and then for bosses alone.
    if (!stage->AIDebug() || stage->IsEventMode()) return;
    if (ThisActor()->IsBoss()) stage->AddHUDText(ThisActor(), text, {1, 1, 0});
}
