/*
 * Has an active gimmick cast the skill of its pattern whenever it is asked for input, and sends it
 * the event to deactivate once its effects are used up.
 */
#include "actors/control/GimmickInputController.h"

#include "data/battle/GimmickPatternDescriptor.h"
#include "data/store/TableManager.h"
#include "units/ActiveSkill.h"
#include "units/Gimmick.h"

// The cast that uses up the last effect still happens.
std::shared_ptr<ActorActionBase> GimmickInputController::ProcessInput() {
    auto* gimmick = dynamic_cast<Gimmick*>(_thisActor.Get());
    if (!gimmick) return nullptr;
    gimmick->State().Update();
    if (!gimmick->IsIn(Gimmick::States::ACTIVE) || !gimmick->PatternDesc()) return nullptr;
    const SkillDescriptor* skill = TableManager::Instance().FindSkill(gimmick->PatternDesc()->GetSkillId());
    if (!skill) return nullptr;
    // Counted only after the skill was found, so a pattern without one uses nothing up.
    gimmick->SetEffectCount(gimmick->EffectCount() - 1);
    if (gimmick->EffectCount() <= 0) gimmick->State().SendEvent("DEACTIVATE");
    const auto cast = SkillFactory::GetSkill(*gimmick, *skill);
    return cast->Cast(cast->GetDefaultTargetCell(gimmick->Dir()));
}
