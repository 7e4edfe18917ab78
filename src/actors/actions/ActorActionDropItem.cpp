/*
 * Rolls the rewards of the opened actor and lets _loot bring them out on empty cells nearby over
 * the fixed updates, until none are left or the time limit ends it.
 */
#include "actors/actions/ActorActionDropItem.h"

#include "account/EgoPlayer.h"
#include "stage/StageInstance.h"

bool ActorActionDropItem::ExecuteAction() {
    const StageInstance* stage = CurrentStage();
    // What is in a crystal box has to be paid for.
    const bool isCrystalBox = _thisActor->Desc()->_type == ActorDescriptor::ActorType::CRYSTAL_BOX;
    // With nothing rolled the action still counts as executed; only the loot stays unset.
    if (!stage || stage->IsEventMode() || isCrystalBox) return true;
    _loot.Setup(_thisActor->GenerateRewards(EgoPlayer::Instance().CurrentClass(), SMART_DROP_LIMIT_LEVEL),
                stage->GetNearEmptyGrids({.x = _thisActor->x(), .y = _thisActor->y(), .ignoreUnitGrid = true}), true);
    return true;
}

void ActorActionDropItem::FixedUpdateAction() { _completed = !_loot.Step(*_thisActor); }

bool ActorActionDropItem::CheckCompleted() {
    if (_completed) return true;
    if (_elapsedTime <= SAFE_FINISH_TIME) return false;
    WarnOfTime("ActorActionDropItem");
    return true;
}

void ActorActionDropItem::FinishAction() { _loot.DropRest(*_thisActor); }
