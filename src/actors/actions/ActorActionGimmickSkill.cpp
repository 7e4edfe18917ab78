/*
 * Resolves a whole skill in one call of ExecuteAction: area, hits, shots and summons. Afterwards
 * the fixed updates only move what was pulled or shot, and the action lasts until
 * HaveOthersArrived says so.
 */
#include "actors/actions/ActorActionGimmickSkill.h"

#include "stage/StageInstance.h"
#include "units/ActiveSkill.h"

bool ActorActionGimmickSkill::ExecuteAction() {
    const StageInstance* stage = CurrentStage();
    if (!stage) return false;
    _areaCells = _skill->GetTargetArea(Direction::NONE);
    FindHitAreas();
    // No clip plays here to raise this event, so it is called directly.
    AnimationEvent_PROJECTILE_SHOT();
    // Projectile skills deal their hits in flight, so the area is not struck here.
    if (Desc()._skillType != SkillDescriptor::SkillTypeEnum::PROJECTILE)
        for (const GridCell& cell : _areaCells)
            if (const engine::Ref<Actor> actor = stage->GetActorOnGrid(cell))
                for (const TargetData& data : Desc()._targeting)
                    if (data.IsSkillTarget(*_thisActor, *actor)) AttackTarget(*actor);
    for (const TargetData& data : Desc()._targeting) Summon(data, ActorTeam::ENEMY, _areaCells);
    SendState("SKILL");
    _isSkippable = true;
    return true;
}

void ActorActionGimmickSkill::FixedUpdateAction() {
    MovePulled();
    MoveProjectiles();
}
bool ActorActionGimmickSkill::CheckCompleted() { return HaveOthersArrived(); }
void ActorActionGimmickSkill::FinishAction() { SendState("FINISH"); }
