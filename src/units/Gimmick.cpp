/*
 * Runs the state machine of a dungeon mechanism, from being set up to leaving the stage. Setup
 * reads the records, takes the model and starts listening to the stage; Wake then leaves PREIDLE
 * for ACTIVE or IDLE, at once or when the room's fight begins. Stage events and the update methods
 * send named events to _state, and the Init methods do the visible work on entry: clip, message,
 * effect, doorway. Pushing runs beside the states: Move takes the cell and CustomFixedUpdate
 * slides the model after it.
 */
#include "units/Gimmick.h"

#include "account/EgoPlayer.h"
#include "account/quests/EventQuestTrigger.h"
#include "actors/ActorController.h"
#include "core/EventManager.h"
#include "data/battle/EffectDescriptor.h"
#include "data/battle/LevelDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/DungeonDescriptor.h"
#include "data/world/DungeonFloorDescriptor.h"
#include "engine/Clock.h"
#include "engine/files/Localization.h"
#include "shell/SceneManagerGame.h"
#include "shell/Tell.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "stage/play/BlockClearState.h"

REGISTER_COMPONENT(Gimmick);

void Gimmick::OnCreate() {
    // No row starts from COMPLETE, so the table offers no way back out of it.
    static constexpr struct {
        States from;
        const char* event;
        States to;
    } transitions[] = {
        {States::PREIDLE, "ACTIVATE", States::ACTIVE}, {States::PREIDLE, "DEACTIVATE", States::IDLE},
        {States::IDLE, "ACTIVATE", States::ACTIVE},    {States::IDLE, "COMPLETE", States::COMPLETE},
        {States::ACTIVE, "DEACTIVATE", States::IDLE},  {States::ACTIVE, "COMPLETE", States::COMPLETE},
    };
    const auto call = [this](auto method) { return engine::Bind(this, method); };
    _state.Setup<States>();
    _state.SetState(States::IDLE, call(&Gimmick::InitIdleState), call(&Gimmick::UpdateIdleState));
    _state.SetState(States::ACTIVE, call(&Gimmick::InitActiveState), call(&Gimmick::UpdateActiveState));
    _state.SetState(States::COMPLETE, call(&Gimmick::InitCompleteState));
    for (const auto& [from, event, to] : transitions) _state.AddTransition(from, to, event);
    // PREIDLE was given no methods above, so no trigger is looked at until Wake sends the first
    // event.
    _state.Init(States::PREIDLE);
}

bool Gimmick::Setup(ActorManager* manager, int id, Direction dir, ActorTeam team, int level, bool lazyInit) {
    const TableManager& tables = TableManager::Instance();
    _gimmickDesc = tables.FindGimmickData(id);
    // A failure leaves before any listener is added, so there is nothing to take back.
    if (!TakeRecord(manager, id, _gimmickDesc, dir, team, level)) return false;
    if (const LevelDescriptor* row = tables.FindLevel(_desc->_levelSetId, level))
        _patternDesc = tables.FindGimmickPatternData(row->_patternId);
    _animForward = !IsA(GimmickTypeEnum::SWITCH) && !IsA(GimmickTypeEnum::SWITCH_LEVER);
    TakeModel(_desc->_prefab, lazyInit);
    SetController(std::make_unique<ActorController>());

    EventManager& events = EventManager::Instance();
    events.AddEventListener(StageInstance::ROOM_PHASE_CHANGED, engine::Bind(this, &Gimmick::OnRoomPhaseChanged));
    events.AddEventListener(StageInstance::LEVEL_CLEAR, engine::Bind(this, &Gimmick::OnLevelClear));
    if (IsA(GimmickTypeEnum::DOOR) || !InSpawnRoomBlock(false)) Wake();
    // InitIdleState takes one off, so the count is set after Wake: with 3 in the pattern, a
    // gimmick that wakes here into IDLE still has 3, not 2.
    if (_patternDesc) _repeat = _patternDesc->_repeat;  // this first time doesn't count
    return true;
}

void Gimmick::LeaveStage() {
    // Names the same events and methods as Setup; a listener left behind could be called for a
    // gimmick that is gone.
    EventManager& events = EventManager::Instance();
    events.RemoveEventListener(StageInstance::ROOM_PHASE_CHANGED, engine::Bind(this, &Gimmick::OnRoomPhaseChanged));
    events.RemoveEventListener(StageInstance::LEVEL_CLEAR, engine::Bind(this, &Gimmick::OnLevelClear));
}

bool Gimmick::RemoveFrom(StageInstance& stage) { return stage.RemoveGimmick(this); }

void Gimmick::Cleanup() {
    LeaveStage();
    Thing::Cleanup();
}

void Gimmick::OnDestroy() { LeaveStage(); }

GridRoom* Gimmick::Room() const {
    // Null while there is no stage or map, so callers test the result.
    const StageInstance* stage = CurrentStage();
    return stage && stage->CurrentMap() ? stage->CurrentMap()->RoomOf(_blockId) : nullptr;
}

// States

void Gimmick::Wake() {
    // Without a pattern it starts switched off.
    const bool startsOn = _patternDesc && _patternDesc->_defaultState != GimmickPatternDescriptor::ActiveType::inActive;
    _state.SendEvent(startsOn ? "ACTIVATE" : "DEACTIVATE");
}

void Gimmick::WakePreIdle(int blockId) {
    // Doors woke in Setup, and the test for PREIDLE makes a second call do nothing.
    if (blockId == _blockId && !IsA(GimmickTypeEnum::DOOR) && IsIn(States::PREIDLE)) Wake();
}

void Gimmick::BeginState(bool on) {
    _hitCount = _reachTurn = _turnCount = 0;
    // Coming from PREIDLE it makes no sound, as nobody has switched it.
    PlayClip(!on, !_state.IsPrevState(States::PREIDLE));
}

void Gimmick::InitActiveState() {
    BeginState(true);
    if (_patternDesc) _effectCount = _patternDesc->_effTurn;
    const StageInstance* stage = CurrentStage();
    if (!stage) return;
    const auto idOf = [](const auto* desc) { return desc ? desc->_id : 0; };
    EgoPlayer::Instance().Trigger().UpdateActiveGimmick(_gimmickDesc->_category_id, idOf(stage->Desc()),
                                                        idOf(stage->LevelDesc()), idOf(stage->FloorDesc()));
    if (IsA(GimmickTypeEnum::DOOR)) {
        // A door may not open while its room is played. It goes back before OpenDoor and
        // ShowState, so no cells are freed and nothing announces an opening.
        if (IsRoomPhase()) {
            _state.SendEvent("DEACTIVATE");
            return;
        }
        OpenDoor();
    }
    ShowState(true);
}

void Gimmick::InitIdleState() {
    BeginState(false);
    // An activation is paid for on the way back: with 2 left, the first return to IDLE leaves 1
    // and the second 0, after which CanBeTriggered refuses.
    --_repeat;
    if (IsA(GimmickTypeEnum::DOOR) && !_doorLocked) HoldDoorway(this);
    // The exchange empties the list, so no effect of an earlier activation is removed twice.
    if (IsA(GimmickTypeEnum::PUSH_BOX))
        for (const auto& effect : std::exchange(_lightningEffects, {})) RemoveEffect(effect);
    ShowState(false);
    // Some rooms are won or lost by what is switched off.
    const GridRoom* room = IsA(GimmickTypeEnum::DOOR) ? nullptr : Room();
    if (room && room->IsPlayed()) room->ClearState()->CheckClearCondition();
}

void Gimmick::InitCompleteState() {
    if (IsA(GimmickTypeEnum::TRAP)) PlayClip(true, true);
}

// It has one clip: forward it switches on, backward off.
void Gimmick::PlayClip(bool reverse, bool playSound) {
    const std::string& name = FindAnimation("");
    if (name.empty()) return;
    // The clip keeps the speed of its last play, so the sign is set each time.
    _animator->Find(name)->speed = reverse ? -1 : 1;
    PlayAnimation(name, false, 0.05f, true);
    if (playSound && !_desc->_interactSound.empty()) PlaySound(_desc->_interactSound);
}

void Gimmick::ShowState(bool on) {
    if (!_patternDesc) return;
    const GimmickPatternDescriptor& pattern = *_patternDesc;
    if ((on ? pattern._actVisibleValue : pattern._inActVisibleValue) && SceneManagerGame::HasInstance())
        Tell(engine::Localized("gimmick_name_" + std::to_string(_desc->_id)) +
             engine::Localized(on ? "ACTIVATE" : "INACTIVATE"));
    // Each state takes away the other's effect before adding its own; an id of 0 or less means
    // none.
    const int last = on ? pattern._inActEffect : pattern._actEffect;
    const int next = on ? pattern._actEffect : pattern._inActEffect;
    if (last > 0) RemoveEffect(last);
    if (next > 0) AddEffect(next, this);
}

// What happens around it

void Gimmick::OnRoomPhaseChanged(CustomEvent& event) {
    if (event.Get<int>("blockId") != _blockId || !InSpawnRoomBlock(false)) return;
    const bool begins = event.Get<bool>("on");
    // For a door the sense is turned round: a fight that begins shuts it, one that ends opens it
    // unless closeDoor is set.
    if (IsA(GimmickTypeEnum::DOOR))
        _state.SendEvent(begins || event.Get<bool>("closeDoor") ? "DEACTIVATE" : "ACTIVATE");
    else if (begins)
        WakePreIdle(_blockId);
}

void Gimmick::OnLevelClear(CustomEvent& event) {
    using enum GimmickTypeEnum;
    // Without a block or a ClearType in the event nothing completes; presence is tested before
    // each value is read.
    if (!event.Has("blockId") || event.Get<int>("blockId") != _blockId) return;
    if (!event.Has("ClearType") || event.Get<std::string>("ClearType") != "CLEAR") return;
    if (IsA(TRAP) || IsA(SWITCH) || IsA(SWITCH_LEVER) || IsA(PUSH_BOX)) _state.SendEvent("COMPLETE");
}

// Pushing

bool Gimmick::IsMovable(Direction dir) const {
    // This only asks. Move takes the cell, and can still be refused.
    const StageInstance* stage = CurrentStage();
    return stage && !IsIn(States::COMPLETE) && stage->CanAcquireGrid(*this, GetTargetDirectionGrid(dir, 1));
}

bool Gimmick::IsMovable(int& resistLv, int moveBalanceLv, const Actor* attacker) const {
    // Set before the test, since a completed gimmick never reaches Thing's version, which would
    // otherwise be the one to fill it.
    resistLv = 0;
    return !IsIn(States::COMPLETE) && Thing::IsMovable(resistLv, moveBalanceLv, attacker);
}

bool Gimmick::IsRotatable(int& resistLv, int dirBalanceLv, const Actor* attacker) const {
    resistLv = 0;
    return !IsIn(States::COMPLETE) && Thing::IsRotatable(resistLv, dirBalanceLv, attacker);
}

// It holds its new cell at once; what is seen of it follows.
void Gimmick::Move(Direction dir) {
    StageInstance* stage = CurrentStage();
    const GridCell cell = GetTargetDirectionGrid(dir, 1);
    if (!stage || !stage->TryAcquireGrid(*this, cell)) return;
    if (!_desc->_interactSound.empty()) PlaySound(_desc->_interactSound);
    _timeCounter = 0;
    _moveCount = PUSH_STEPS;
    // Measured from where the model stands now, so a second push during a slide still ends on the
    // new cell. A way of 2 units makes 20 steps of 0.1.
    _separation = (StageInstance::GetActorPosition(cell.x, cell.y) - Host().Position()) / float{PUSH_STEPS};
}

void Gimmick::CustomFixedUpdate() {
    Thing::CustomFixedUpdate();
    _timeCounter += engine::Clock::StepLength;
    // Move sets the counter to 0, so the model stays put for the first 0.3 seconds; then each
    // fixed step uses up one of the 20.
    if (_timeCounter <= PUSH_BEGIN || _moveCount == 0) return;
    --_moveCount;
    Host().SetPosition(Host().Position() + _separation);
}

// Looks

bool Gimmick::IsShow() const { return IsA(GimmickTypeEnum::DOOR) || Thing::IsShow(); }

void Gimmick::LazyInit() {
    if (ModelObj()) return;
    Thing::LazyInit();
    // It may have been switched on before there was a model, so the clip is made up for here,
    // without sound.
    if (IsIn(States::ACTIVE)) PlayClip(false, false);
}

engine::Object* Gimmick::AddEffect(int effectId, Actor* caster, bool overwrite, int instanceId, bool previewMode) {
    engine::Object* effect = Thing::AddEffect(effectId, caster, overwrite, instanceId, previewMode);
    // Lightning is noted so that InitIdleState can find it again when a pushed box switches off.
    if (effect && TableManager::Instance().FindEffect(effectId)->_type == EffectDescriptor::EffectType::LIGHTNING)
        _lightningEffects.emplace_back(effect);
    return effect;
}
