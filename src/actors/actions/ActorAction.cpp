/*
 * Gives actions of actors what they share: a look at the queue and the hero, turning a monster,
 * log warnings and the end of some conditions.
 */
#include "actors/actions/ActorAction.h"

#include "actors/ActorController.h"
#include "actors/control/AIInputController.h"
#include "engine/base/Log.h"
#include "stage/StageInstance.h"
#include "units/Unit.h"

ActorAction::ActorAction(Actor* owner, ActionKind type) : ActorActionBase(owner, type), _thisActor(owner) {}

// Needs an actor with a controller, as an action has while it runs from the queue.
std::shared_ptr<ActorActionBase> ActorAction::NextAction() const {
    return _thisActor->Controller()->FindNextAction(this);
}

// False without a stage, so nobody is the hero there.
bool ActorAction::IsHero() const {
    const StageInstance* stage = CurrentStage();
    return stage && stage->Player() == _thisActor;
}

// Does nothing for a monster without an AI.
void ActorAction::TurnToTarget() const {
    const auto* unit = dynamic_cast<Unit*>(_thisActor.Get());
    if (!unit || unit->Type() != Unit::UnitType::MONSTER) return;
    if (AIInputController* ai = unit->AI()) ai->ChangeDirectionToTarget();
}

// An empty name is logged as "null".
void ActorAction::WarnOfMissingClip(std::string_view name) const {
    engine::log::Warning("Id=" + std::to_string(_thisActor->Desc()->_id) +
                         " actor DOES NOT HAVE animation name=" + std::string(name.empty() ? "null" : name));
}

void ActorAction::WarnOfTime(std::string_view action, const std::string& more) const {
    engine::log::Warning(std::string(action) +
                         " finished. (SAFE_TIME_EXCEPTION) id=" + std::to_string(_thisActor->Id()) + more);
}

void ActorAction::EndConditionsOfRest(Actor& actor) {
    // A copy, because RemoveAbnormality changes the list that is being walked.
    const ActorCondition::List all = actor.Condition().AbnormalityList();
    for (const auto& abnormality : all)
        if (abnormality->Desc()->_cancelCondition == AbnormalityDescriptor::MOVE)
            actor.RemoveAbnormality(abnormality, false);
}
