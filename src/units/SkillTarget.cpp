/*
 * Decides whether one targeting record of a skill accepts an actor. IsSkillTarget needs two
 * answers: FitsType looks at how the target stands to the caster, FitsMethod narrows that down by
 * a property of the target. A type or method without a case accepts nobody.
 */
#include <algorithm>

#include "actors/Actor.h"
#include "actors/MethodValue.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/battle/TargetData.h"
#include "stage/StageInstance.h"
#include "units/Unit.h"

// Whom a skill acts on. It stands here, since the records themselves know no actors.

namespace {

bool FitsType(TargetData::TargetType type, const Actor& caster, const Actor& target) {
    switch (type) {
        case TargetData::TargetType::PLAYER:
            // PLAYER means the caster itself, whoever that is; the stage's player is LOCAL_PLAYER.
            return &target == &caster;
        case TargetData::TargetType::NEUTRAL:
            return caster.IsAlly(&target);
        case TargetData::TargetType::ENEMY:
            // Actors of the neutral team can be struck by anyone, whatever IsEnemy says.
            return target.Team() == ActorTeam::NEUTRAL || caster.IsEnemy(&target);
        case TargetData::TargetType::PROP:
            return target.Desc() && target.Desc()->_type == ActorDescriptor::ActorType::PROP;
        case TargetData::TargetType::LOCAL_PLAYER:
            return target.CurrentStage() && target.CurrentStage()->Player() == &target;
        default:
            return false;
    }
}

bool FitsMethod(int method, float value, const Actor& target) {
    // Null for a target that is no monster, so methods 1 and 2 refuse it, while 0 and 3 work for
    // any actor.
    const auto* monster = dynamic_cast<const MonsterDescriptor*>(target.Desc());
    switch (method) {
        case 0:
            return true;
        case 1:
            return monster && static_cast<int>(monster->_monsterType) == static_cast<int>(value);
        case 2:
            return monster && monster->IsCategory(Rounded(value));
        case 3:
            return std::ranges::any_of(target.Condition().AbnormalityList(), [&](const auto& abnormality) {
                return abnormality->Desc()->_kind == static_cast<int>(value);
            });
        default:
            return false;
    }
}

}  // namespace

bool TargetData::IsSkillTarget(const Actor& caster, const Actor& target) const {
    return FitsType(_type, caster, target) && FitsMethod(_typeMethod, _typeValue, target);
}
