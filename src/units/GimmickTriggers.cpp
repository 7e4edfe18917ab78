/*
 * Decides at each update whether the pattern's condition switches a gimmick on or off. The idle
 * and active updates share their tests: IsDue for turns and for other gimmicks, IsReached or
 * IsLeft for who stands on the cell, with HasLasted counting for how long. The outcome is only an
 * event sent to _state; the methods that enter the next state do the rest and reset the count.
 */
#include "engine/base/Parse.h"
#include "stage/StageInstance.h"
#include "stage/map/GridRoom.h"
#include "stage/play/BlockClearState.h"
#include "units/Gimmick.h"
#include "units/Unit.h"

namespace {

int Number(const std::string& text) {
    int number = 0;
    engine::ReadNumber(text, number);
    return number;
}

}  // namespace

// Both are called once a frame, and once more in each turn.

void Gimmick::UpdateIdleState() {
    // Must come first: it also makes sure of the stage and the pattern, which the lines below use
    // without a test.
    if (!CanBeTriggered()) return;
    const GimmickPatternDescriptor& pattern = *_patternDesc;
    // HasLasted counts as it is asked, so it must stay behind IsReached. Updates with someone
    // there are added up, even when they don't follow each other.
    if (IsDue(pattern._actType, pattern._actCondition, pattern._actValue) ||
        (IsReached(pattern._actType) && HasLasted(pattern._actValue)))
        _state.SendEvent("ACTIVATE");
}

void Gimmick::UpdateActiveState() {
    // _repeat isn't asked here, so the last activation can still end.
    if (!_patternDesc || !CurrentStage()) return;
    const GimmickPatternDescriptor& pattern = *_patternDesc;
    // Reading the count uses it up, so several skills received between two updates switch it off
    // once.
    const bool isHit = pattern._inActType == Trigger::RECEIVE_SKILL && std::exchange(_receiveCount, 0) > 0;
    if (isHit || IsDue(pattern._inActType, pattern._inActCondition, pattern._inActValue) ||
        (IsLeft(pattern._inActType) && HasLasted(pattern._inActValue)))
        _state.SendEvent("DEACTIVATE");
}

// Those of a room with a challenge work only while it is played.
bool Gimmick::CanBeTriggered() const {
    if (!CurrentStage() || !_patternDesc || _repeat <= 0) return false;
    if (IsA(GimmickTypeEnum::DOOR)) return !IsRoomPhase();
    const GridRoom* room = Room();
    return !room || !room->ClearState() || room->IsPlayed();
}

bool Gimmick::IsSwitchedByBlows() const {
    if (IsIn(States::COMPLETE)) return false;
    return IsA(GimmickTypeEnum::SWITCH_LEVER) || (_patternDesc && (_patternDesc->_actType == Trigger::HITSKILL ||
                                                                   _patternDesc->_inActType == Trigger::HITSKILL));
}

// The count rises before it is compared: a value of 3 is met by the third call, 0 or 1 by the
// first.
bool Gimmick::HasLasted(const std::string& updates) { return ++_reachTurn >= Number(updates); }

bool Gimmick::IsReached(Trigger by) const {
    const Unit* hero = CurrentStage()->Player();
    const bool isHeroHere = hero && hero->Cell() == Cell();
    const Actor* holder = CurrentStage()->GetActorOnGrid(Cell());
    switch (by) {
        case Trigger::REACH_PLAYER:
            return isHeroHere;
        case Trigger::REACH_GIMMICK:
            return holder && holder->Desc()->_type == ActorDescriptor::ActorType::GIMMICK;
        case Trigger::REACH_ALL:
            return holder || isHeroHere;
        default:
            return false;
    }
}

bool Gimmick::IsLeft(Trigger by) const {
    const Unit* hero = CurrentStage()->Player();
    const bool isHeroHere = hero && hero->Cell() == Cell();
    const Actor* holder = CurrentStage()->GetActorOnGrid(Cell());
    switch (by) {
        case Trigger::LEAVE_PLAYER:
            return !isHeroHere;
        case Trigger::LEAVE_GIMMICK:
            return !holder;
        // The grid may still name the hero as holder after he has stepped off; his own cell then
        // decides.
        case Trigger::LEAVE_ALL:
            return !holder || (holder == hero && !isHeroHere);
        default:
            return false;
    }
}

// What switches either way.
bool Gimmick::IsDue(Trigger type, int condition, const std::string& value) const {
    switch (type) {
        case Trigger::TURN:
            return TurnNumber() >= Number(value);
        case Trigger::ACTIVE_GIMMICK:
            return AreOthers(States::ACTIVE, condition, value);
        case Trigger::INACTIVE_GIMMICK:
            return AreOthers(States::IDLE, condition, value);
        default:
            return false;
    }
}

// The others of a category in its block: whether one is in that state for EACH, for ALL whether none is in the opposite
// one.
bool Gimmick::AreOthers(States state, int category, const std::string& which) const {
    Trigger how = Trigger::ALL;
    EnumFromName(which, how);
    const bool all = how == Trigger::ALL;
    const States opposite = state == States::ACTIVE ? States::IDLE : States::ACTIVE;
    // ALL looks for a counterexample, otherwise one match is enough. For ACTIVE with ALL, a single
    // IDLE gimmick gives false, while one in PREIDLE or COMPLETE is passed over. When the category
    // has no others, ALL is true and EACH false.
    const States wanted = all ? opposite : state;
    for (const auto& other : CurrentStage()->Gimmicks())
        if (other && other != this && other->GimmickDesc()->_category_id == category &&
            other->CurrentBlockId() == CurrentBlockId() && other->IsIn(wanted))
            return !all;
    return all;
}
