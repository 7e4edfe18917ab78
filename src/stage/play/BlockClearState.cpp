/*
 * Judges the challenge of one room. SetStateChange starts it as the hero comes in and resets it as
 * he leaves; CheckClearCondition holds its conditions against the stage's present units, props and
 * gimmicks, and Decide records the outcome and announces it by events. An outcome stands until
 * SetStateChange is called again. The object has to be owned by a shared pointer, since it takes a
 * share of itself while it decides.
 */
#include "stage/play/BlockClearState.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/quests/EventQuestTrigger.h"
#include "core/EventManager.h"
#include "core/GlobalConfiguration.h"
#include "core/Well512.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "units/Gimmick.h"
#include "units/Prop.h"
#include "units/Unit.h"

namespace {

using ClearType = ClearConditionDescriptor::ClearType;

// Null entries are skipped, and an empty list gives false; so the negated tests below are met
// where nothing of the kind exists.
template <class List, class Test>
bool Any(const List& actors, Test test) {
    return std::ranges::any_of(actors, [&](const auto& actor) { return actor && test(*actor); });
}

}  // namespace

BlockClearState::BlockClearState(StageInstance* currentStage, int blockId, const PlatformingDescriptor& platforming)
    : _currentStage(currentStage),
      _blockId(blockId),
      _turnCount(platforming._clearConditionTurn),
      _limitTurn(platforming._clearConditionTurn),
      _clearDescNo(platforming._clearDescNo),
      _clearScore(platforming._clearScore),
      _skippable(platforming._skippable),
      _die(platforming._die),
      _reset(platforming._reset),
      _tipDesc(platforming._tipDescList),
      _clearDescList(platforming._clearConditions) {}

// Drawn anew on each call, so whoever needs the same tip again has to keep the number.
int BlockClearState::TipDescNo() const { return _tipDesc.empty() ? 0 : Well512::Pick(_tipDesc); }

std::string BlockClearState::GetClearDescString() const {
    if (_clearDescNo <= 0) return "";
    const std::string number = std::to_string(_clearDescNo);
    const std::string text = engine::Localized("ClearCondition_name_" + number);
    return GlobalConfiguration::IsTesting() ? text + " [" + number + "]" : text;
}

void BlockClearState::SetStateChange(bool comein) {
    // Leaving sends even a decided challenge back to IDLE with all its turns. Coming in doesn't
    // refill them.
    if (!comein) {
        _currentBlockCondition = BlockConditionState::IDLE;
        _turnCount = _limitTurn;
        return;
    }
    _currentBlockCondition = BlockConditionState::PLAYING;
    Unit* hero = _currentStage ? _currentStage->Player() : nullptr;
    if (!hero) return;
    hero->ResetAccumulatedDamage();
    hero->UsedSkillList().clear();
}

void BlockClearState::CheckClearCondition() {
    using enum BlockConditionState;
    if (_currentBlockCondition == CLEAR || _currentBlockCondition == FAIL) return;
    const auto held = shared_from_this();  // the block may get its next challenge from those who hear of this
    bool allMet = true, keepsActor = false;
    // An unmet condition doesn't end the loop, for a SAVEACTOR further down must still be able to
    // decide on FAIL. Without conditions allMet stays true, and the first check clears the room.
    for (const ClearConditionDescriptor& condition : _clearDescList) {
        allMet &= CheckClearCondition(condition);
        keepsActor |= condition._clearType == ClearType::SAVEACTOR;
    }
    if (_currentBlockCondition == FAIL) return;  // somebody is gone who was to be kept
    // Met conditions win even when the last turn is spent. At 0 turns, a challenge with a
    // SAVEACTOR is cleared although enemies are left, while one that only wants a prop destroyed
    // fails if it still stands.
    if (allMet || (keepsActor && _turnCount <= 0))
        Decide(CLEAR);
    else if (_turnCount <= 0)
        Decide(FAIL);
}

bool BlockClearState::CheckClearCondition(const ClearConditionDescriptor& condition) {
    if (!_currentStage) {
        engine::log::Error("BlockClearState INVALID !! blockId=" + std::to_string(_blockId));
        return false;
    }
    // Below 0 turns isDone stays false: method 0 then rests on isEmpty alone, and method 1 can't
    // be met.
    bool isEmpty = !HasEnemyInside(), isDone = false;
    if (_turnCount >= 0) {
        if (condition._clearType == ClearType::SAVEACTOR && !IsAlive(condition._value)) {
            Decide(BlockConditionState::FAIL);
            return false;
        }
        // HaveWavesPassed may change isEmpty too, so the methods are applied only after it. For
        // SAVEME both methods ask the same, as isDone equals isEmpty.
        isDone = condition._clearType == ClearType::SPAWN_AND_DESTROY ? HaveWavesPassed(condition._value, isEmpty)
                 : condition._clearType == ClearType::SAVEME          ? isEmpty
                                                                      : IsDone(condition);
    }
    switch (condition._method) {
        case 0:
            return isDone || isEmpty;
        case 1:
            return isDone && isEmpty;
        default:
            return false;
    }
}

// An enemy who falls counts until he has gone, for a victory over a boss waits for the end of its slow motion. But when
// there is no turn left, the blow is enough.
bool BlockClearState::Counts(const Unit& unit) const {
    return unit.BlockId() == _blockId && &unit != _currentStage->Player() && (_turnCount > 0 || unit.IsAlive());
}

// Whoever has run out of the room doesn't count.
bool BlockClearState::HasEnemyInside(int category) const {
    const StageInstance& stage = *_currentStage;
    return Any(stage.Units(), [&](const Unit& unit) {
        if (!Counts(unit) || unit.Team() == ActorTeam::PLAYER) return false;
        const auto* monster = dynamic_cast<const MonsterDescriptor*>(unit.Desc());
        // A category of 0 or less takes any enemy; with a higher one, units that are no monsters
        // drop out.
        return (category <= 0 || (monster && monster->IsCategory(category))) && stage.CheckIndoor(unit);
    });
}

bool BlockClearState::HasUnit(int id) const {
    // Unlike HasEnemyInside, this asks for neither team nor place: a wanted unit that ran out of
    // the room still keeps KILLACTOR unmet.
    return Any(_currentStage->Units(), [&](const Unit& unit) { return Counts(unit) && unit.Desc()->_id == id; });
}

// Whoever is to be kept is lost as he falls.
bool BlockClearState::IsAlive(int id) const {
    return Any(_currentStage->Units(),
               [&](const Unit& unit) { return Counts(unit) && unit.IsAlive() && unit.Desc()->_id == id; });
}

bool BlockClearState::IsDone(const ClearConditionDescriptor& condition) const {
    const StageInstance& stage = *_currentStage;
    const int value = condition._value;
    const auto hasGimmick = [&](auto isInState) {
        return Any(stage.Gimmicks(), [&](const Gimmick& gimmick) {
            return gimmick.BlockId() == _blockId && gimmick.GimmickDesc()->_category_id == value && isInState(gimmick);
        });
    };
    const auto isActive = [](const Gimmick& gimmick) { return gimmick.IsIn(Gimmick::States::ACTIVE); };
    const auto isIdle = [](const Gimmick& gimmick) { return gimmick.IsIn(Gimmick::States::IDLE); };
    switch (condition._clearType) {
        case ClearType::SAVEPROP:  // wherever it stands, like the next one
            return Any(stage.Props(), [=](const Prop& prop) { return prop.Desc()->_id == value; });
        case ClearType::SAVEGIMMICK:
            return Any(stage.Gimmicks(),
                       [=](const Gimmick& gimmick) { return gimmick.GimmickDesc()->_category_id == value; });
        case ClearType::SAVEACTOR:
            return IsAlive(value);
        case ClearType::DESTROYPROP:
            return !Any(stage.Props(), [=, this](const Prop& prop) {
                return prop.BlockId() == _blockId && prop.Desc()->_id == value;
            });
        case ClearType::DESTROYGIMMICK:
            return !hasGimmick([](const Gimmick&) { return true; });
        case ClearType::ACTIVEGIMMICK:
            return hasGimmick(isActive);
        case ClearType::ACTIVEALLGIMMICKS:
            // Looks for an idle one instead of counting active ones: two ACTIVE and one IDLE leave
            // it unmet, but a gimmick in a third state doesn't hold it back.
            return !hasGimmick(isIdle);
        case ClearType::INACTIVEALLGIMMICKS:
            return !hasGimmick(isActive);
        case ClearType::ACTIVETRESSURE:
            return !Any(stage.Props(), [this](const Prop& prop) {
                return prop.BlockId() == _blockId && prop.Desc()->_type == ActorDescriptor::ActorType::TREASURE_BOX &&
                       !prop.State().IsCurrentState(Prop::States::ACTIVE);
            });
        case ClearType::KILLACTOR:
            return !HasUnit(value);
        default:
            // SPAWN_AND_DESTROY and SAVEME don't get here, as the caller settles them itself.
            return false;
    }
}

// Whether one of the room's waves was the last of its kind. The room is empty only when that holds for all of them; for
// a category, when none of that is left.
bool BlockClearState::HaveWavesPassed(int category, bool& isEmpty) const {
    GridRoom* room = _currentStage->CurrentMap()->RoomOf(_blockId);
    const PlatformingDescriptor* challenge =
        room && room->Platforming() ? TableManager::Instance().FindPlatformingData(room->PlatformingSetId()) : nullptr;
    if (!challenge) return false;
    bool any = false;
    // Say two waves repeat 2 and 3 times and have come 2 times and once: the first is over, so the
    // result is true, but isEmpty becomes false. That is enough for method 0; method 1 waits until
    // the second has come 3 times and no enemy is left.
    for (const SpawnDescriptor& wave : challenge->_spawnUnitList) {
        const bool isOver = room->GetSpawnCount(SpawnDescriptor::Type::UNIT, wave._id) >= wave._repeat;
        any |= isOver;
        isEmpty &= isOver;
    }
    // Replaces the answer of the loop: with a category, waves still to come don't matter once one
    // is over.
    if (any && category > 0) isEmpty = !HasEnemyInside(category);
    return any;
}

void BlockClearState::Decide(BlockConditionState outcome) {
    // A listener may drop the last other reference, and _blockId is still read after the first
    // event.
    const auto held = shared_from_this();
    // Set before anybody hears of it, so that a listener who calls CheckClearCondition gets no
    // second decision.
    _currentBlockCondition = outcome;
    // A failure is sent as LEVEL_CLEAR too; ClearType tells the two apart, and only a victory
    // carries a ClearScore.
    CustomEvent decided(StageInstance::LEVEL_CLEAR,
                        {{"ClearType", EnumName(outcome)}, {"ClearState", held}, {"blockId", _blockId}});
    if (outcome == BlockConditionState::CLEAR) {
        decided.Set("ClearScore", _clearScore);
        const StageInstance* stage = _currentStage;
        // Without a stage or a room only the quests hear nothing; both events go out all the same.
        if (const GridRoom* room = stage ? stage->CurrentMap()->RoomOf(_blockId) : nullptr)
            EgoPlayer::Instance().Trigger().UpdateClearRoom(stage->Desc()->_id, stage->LevelDesc()->_id,
                                                            stage->FloorDesc()->_id, room->Desc()->_id);
    }
    EventManager::Instance().DispatchEvent(decided);
    EventManager::Instance().DispatchEvent({StageInstance::ROOM_PHASE_CHANGED, {{"on", false}, {"blockId", _blockId}}});
}
