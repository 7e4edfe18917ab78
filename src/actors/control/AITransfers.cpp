/*
 * Decides when an AI leaves its phase or set, and carries out the change. The transfers of the
 * phase are tested first, those of the set only if none of the phase was due. A transfer that
 * fires merely notes ids and requests in members; ChangePhase and ChangeSet act on them
 * afterwards, in that order, because the set is looked up in the current phase. Faulty records
 * throw DataError, which costs only the transfer concerned.
 */
#include <algorithm>

#include "actors/Actor.h"
#include "actors/control/AIInputController.h"
#include "core/DataError.h"
#include "core/StringHelper.h"
#include "core/Well512.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "units/Unit.h"

// What leads an AI from one phase to another, and from one set of actions to another.

namespace {

using CheckList = std::vector<AITransferType>;

// Where a transfer leads.
enum Destination { LISTED = 0, PREVIOUS, SAVED };

template <class T>
const T& Pick(const std::vector<T>& list) {
    // CheckStateChange catches this, logs it and switches the transfer off.
    if (list.empty()) throw DataError("it leads nowhere");
    return Well512::Pick(list);
}

bool HasCondition(const Actor& unit, int kind) {
    return std::ranges::any_of(unit.Condition().AbnormalityList(),
                               [=](const auto& abnormality) { return abnormality->Desc()->_kind == kind; });
}

// Whether nobody of its team and block is left but itself and the bosses.
bool IsLeftAlone(const Actor& unit) {
    return std::ranges::none_of(unit.CurrentStage()->Units(), [&](const auto& other) {
        if (!other || other == &unit || !other->IsSameTeam(&unit) || other->BlockId() != unit.BlockId()) return false;
        return !other->IsBoss() && !other->IsFallen();
    });
}

}  // namespace

void AIInputController::CheckAIStateChange(const CheckList* checkList, bool initState) {
    if (!_desc) return;
    if (CheckStateChange(_currentPhase, checkList)) {
        // If the first phase has to wait, no set may be entered either: _currentPhase is still
        // null, and ChangeSet reads it.
        if (ChangePhase(initState)) ChangeSet();
    } else if (CheckStateChange(_currentSet, checkList) || (!checkList && _requestSetChange)) {
        // Without a list, a set change that was already requested goes through even if no transfer
        // is due.
        ChangeSet();
    }
}

// Without a state there is none to leave: the first one can be entered.
bool AIInputController::CheckStateChange(AIState* state, const CheckList* checkList) {
    if (!ThisActor() || !ThisActor()->CurrentStage()) {
        engine::log::Error("CheckStateChange exception!! (_thisActor == null || ThisActor.CurrentStage == null)");
        return false;
    }
    if (!state) return true;
    // The order in the record is the priority: the first transfer that is due fires and ends the
    // search. The count is a reference, so each firing lowers it for good; one that began at 2 is
    // skipped after its second time.
    for (const AITransferDescriptor& transfer : state->TransList) {
        int& count = state->TransCount[&transfer];
        if (count < 1 || (checkList && std::ranges::count(*checkList, transfer._type) == 0)) continue;
        try {
            if (!IsDue(*state, transfer)) continue;
            --count;
            Fire(*state, transfer);
            return true;
        } catch (const DataError& error) {
            count = 0;  // the table won't get better
            engine::log::Error("AI " + std::to_string(_desc->_id) + ", transfer " + std::to_string(transfer._id) +
                               ": " + error.what());
        }
    }
    return false;
}

bool AIInputController::IsDue(AIState& state, const AITransferDescriptor& transfer) const {
    using enum AITransferType;
    const Actor& unit = *ThisActor();
    const auto hp = static_cast<float>(unit.Hp()), maxHp = static_cast<float>(unit.MaxHp());
    // Answered before the numbers are read, since it needs none here.
    if (transfer._type == END_ACTION) return _requestSetChange;  // its action was noted when the set began
    const auto [value, second] = transfer.Numbers();
    const int number = static_cast<int>(value);
    // True once the category in the first number has been counted at least as often as the second
    // says: 7 and 3 ask for three of category 7. A category not yet counted never qualifies, even
    // if the second number is 0.
    const auto reaches = [&, count = second](const OrderedMap<int, int>& skills) {
        const int* known = skills.Find(number);
        return known && *known >= count;
    };
    // What led to a change once doesn't count for the next.
    const auto usesUp = [&](OrderedMap<int, int>& skills) { return reaches(skills) && skills.Remove(number); };
    // Callers make sure that there is a primary target before they ask.
    const auto isTargetWithin = [&](int range) {
        const std::vector<Actor*> near = FindNear(range);
        return std::ranges::find(near, PrimaryTarget()) != near.end();
    };

    switch (transfer._type) {
        case BELOW_HP_PERCENT:
            // The value is a fraction, and the limit itself counts: with 0.3 and 1000 max HP it is
            // due from 300 down.
            return static_cast<float>(value) * maxHp >= hp;
        case TURN:
            return state.TurnCount >= number;
        case ACCUMULATE_DAMAGE:
            return state.DamageCount >= number;
        case POSITION: {
            const auto block = unit.CurrentStage()->CurrentMap()->GetBlockWorldGrid(unit.BlockId());
            if (!block) throw DataError("its unit belongs to no block");
            // Both numbers are offsets from the block's corner: 3 and 5 in a block at 40, 20 mean
            // the cell 43, 25.
            return unit.Cell() == GridCell{block->x + number, block->y + static_cast<int>(second)};
        }
        case KILL_SPAWN_MONSTER:
            return IsLeftAlone(unit);
        case DAMAGE:
            return unit.ReceivedDamage() >= number;
        case SKILL_CATEGORY_DAMAGE:
            return usesUp(state.UseSkillDict);
        case SKILL_DAMAGE:
            return usesUp(state.ReceiveSkillDict);
        case USE_SKILL:
            // Leaves the count standing, unlike the two cases above, so it is due again at the
            // next check for as long as the transfer may still happen.
            return reaches(state.UseSkillDict);
        case BELOW_PLAYER_HP_PERCENT:  // its own, in spite of the name
            // The second number is the lower bound and the first the upper, both included: 0.5 and
            // 0.2 hold from 20 to 50 percent.
            return second <= hp / maxHp && hp / maxHp <= value;
        case TARGET_IN_RANGE:
            return PrimaryTarget() && isTargetWithin(number);
        case TARGET_OUT_OF_RANGE:
            // Without a target this isn't due either, so it can't be had by negating the case
            // above.
            return PrimaryTarget() && !isTargetWithin(number);
        case ABNORMALITY:
            return HasCondition(unit, number);
        default:
            return false;
    }
}

void AIInputController::Fire(AIState& state, const AITransferDescriptor& transfer) {
    if (&state == _currentPhase)
        ChooseNextPhase(transfer);
    else
        ChooseNextSet(transfer);
    _requestSetChange = true;
    _requestSetReset = !transfer._preserveValue;
    // Comes after the choice, so a SAVED destination still leads to the mark of an earlier
    // transfer and not to the one set here. An id below 1 keeps the old mark.
    if (transfer._saveId >= 1) _savePhaseId = transfer._saveId;
    if (transfer._saveAiSetId >= 1) _saveSetId = transfer._saveAiSetId;
}

void AIInputController::ChooseNextSet(const AITransferDescriptor& transfer) {
    // One draw picks the destination and, by the same index, its list of sets: if the draw is 1
    // and _targetType[1] is LISTED, the set comes from _aiSetId[1]. Without destinations it counts
    // as LISTED.
    const auto index = static_cast<std::size_t>(Well512::Next(0, transfer._targetType.size()));
    const int destination = transfer._targetType.empty() ? LISTED : transfer._targetType[index];
    if (destination == SAVED) {
        _setChangeId = _saveSetId;
    } else if (destination == PREVIOUS) {
        const auto* phase = _phaseDict.Find(_phaseChangeId);
        if (!phase) throw DataError("there is no phase " + std::to_string(_phaseChangeId));
        _setChangeId = (*phase)->LastAISetId;
    } else if (destination == LISTED) {
        if (index >= transfer._aiSetId.size()) throw DataError("it names no set");
        _setChangeId = Pick(transfer._aiSetId[index]);
    }
}

void AIInputController::ChooseNextPhase(const AITransferDescriptor& transfer) {
    const int destination = transfer._targetType.empty() ? LISTED : Well512::Pick(transfer._targetType);
    if (destination == SAVED)
        _phaseChangeId = _savePhaseId;
    else if (destination == PREVIOUS)
        _phaseChangeId = _currentPhase->PrePhaseId;
    else if (destination == LISTED)
        _phaseChangeId = Pick(transfer._phaseId);

    const std::string id = std::to_string(_desc->_id), next = std::to_string(_phaseChangeId);
    const auto* phase = _phaseDict.Find(_phaseChangeId);
    if (!phase)
        engine::log::Error("AIPhase ChangeID Error : AIId " + id + ", error phase Id " +
                           std::to_string(_currentPhase->Desc._id) + ", condition Id " + std::to_string(transfer._id) +
                           ", change Id " + next);
    _requestPhaseReset = !transfer._preserveValue;
    // Either the marked set or the first one of the new phase, so each phase needs at least one
    // set. If the phase is unknown, that is only logged, and ChangePhase stays in the current one.
    if (transfer._nextLoadAiSet)
        _setChangeId = _saveSetId;
    else if (phase)
        _setChangeId = (*phase)->AISetStateList.front()->Desc._id;
    else
        engine::log::Error("aiId=" + id + ", phaseChangeId=" + next + " is NOT EXIST !!");
}

// False when the first phase has to wait until the fight really begins.
bool AIInputController::ChangePhase(bool initState) {
    AIPhaseState *const last = _currentPhase, *next = last;
    if (last) {
        if (const auto* phase = _phaseDict.Find(_phaseChangeId)) next = phase->get();
        if (std::exchange(_requestPhaseReset, false)) last->Reset();
        // Noted while _currentSet is still the one being left; ChangeSet replaces it right after.
        if (_currentSet) last->LastAISetId = _currentSet->Desc._id;
        _phaseChangeId = 0;
    } else {
        next = _phaseDict.begin()->second.get();
        // During the initial check only a phase with id 0 may begin.
        if (initState && next->Desc._id != 0) return false;
    }
    ThisActor()->ResetAccumulatedDamage();
    if (last) next->PrePhaseId = last->Desc._id;
    _currentPhase = next;
    ShowThought("AIPhase Change " + std::to_string(next->Desc._id));
    return true;
}

void AIInputController::ChangeSet() {
    _requestSetChange = false;
    AISetState* const last = _currentSet;
    const auto& sets = _currentPhase->AISetStateList;
    const auto wanted = std::ranges::find_if(sets, [this](const auto& set) { return set->Desc._id == _setChangeId; });
    // The first set ever entered is the front one, whatever was asked for. Later, an id that the
    // phase doesn't have leaves the same set current.
    if (!last)
        _currentSet = sets.front().get();
    else if (wanted != sets.end())
        _currentSet = wanted->get();

    Actor& unit = *ThisActor();
    AISetState& next = *_currentSet;
    static const std::vector<int> none;
    const std::vector<int>&had = last ? last->Desc._effects : none, &has = next.Desc._effects;
    // Old passives go before new ones come. The set may be entered again from itself, and the
    // other order would then remove what was just added.
    if (last)
        for (const auto& passive : last->Passives) unit.RemovePassiveSkill(*passive);
    for (const auto& passive : next.Passives) unit.AddPassiveSkill(passive);
    // Resets the set being left, not the one entered, unless they are the same.
    if (std::exchange(_requestSetReset, false) && last) last->Reset();
    if (next.Desc._savePosition) _requestSavePosition = true;
    // Effects that both sets share are neither removed nor started again: going from 1, 2 to 2, 3
    // adds 3, removes 1 and leaves 2 running.
    for (const int effect : has)
        if (std::ranges::count(had, effect) == 0) unit.AddEffect(effect, &unit);
    for (const int effect : had)
        if (std::ranges::count(has, effect) == 0) unit.RemoveEffect(effect);
    if (next.Desc._dialogue >= 1) Say("ai_dec_" + std::to_string(next.Desc._dialogue));
    unit.ResetAccumulatedDamage();
    unit.SetRequestIdleAnimation(next.Desc._ani);
    _setChangeId = -1;
    NoteSpecialActions(next.Desc);
    ShowThought("AISet Change " + std::to_string(next.Desc._id));
}

// The one whose use ends the set, and the one that goes before all others.
void AIInputController::NoteSpecialActions(const AISetDescriptor& set) {
    const auto end = std::ranges::find(set._transferSets, AITransferType::END_ACTION, &AITransferDescriptor::_type);
    if (end != set._transferSets.end()) engine::ReadNumber(end->_value, _setChangeActionId);
    // The loop doesn't stop at the first, so of several priority actions the last one counts.
    for (const AIActionDescriptor& action : set._actions)
        if (action._isPriority) _priorityAI = &action;
}

// Needs a current set, and doesn't clear _currentSet itself.
void AIInputController::LeaveSet() {
    for (const auto& passive : _currentSet->Passives) ThisActor()->RemovePassiveSkill(*passive);
    for (const int effect : _currentSet->Desc._effects) ThisActor()->RemoveEffect(effect);
    ThisActor()->SetRequestIdleAnimation("");
}
