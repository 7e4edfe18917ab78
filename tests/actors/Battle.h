#pragma once

#include "account/EgoPlayer.h"
#include "actors/ActorController.h"
#include "core/Well512.h"
#include "data/battle/SkillDescriptor.h"
#include "support/SmallFloor.h"
#include "units/ActiveSkill.h"

// A fight on a small floor with the skills of the sample game. The dice fall the same way each time.
class Battle : public SmallFloor {
protected:
    explicit Battle(engine::Runtime::Mode mode = engine::Runtime::Mode::Headless) : SmallFloor(mode) {
        Well512::Seed(7);
        EgoPlayer::Instance().UpdateLevel();  // as a login does
    }

    using Action = SimultaneousTurnSystem::ActionPtr;
    static Action Skill(Unit& caster, int skillId, GridCell cell) {
        return Skill(caster, *TableManager::Instance().FindSkill(skillId), cell);
    }
    static Action Skill(Unit& caster, const SkillDescriptor& skill, GridCell cell) {
        return SkillFactory::GetSkill(caster, skill)->Cast(cell);
    }
    template <class T, class... Args>
    static std::shared_ptr<T> Queue(Actor& actor, Args&&... args) {
        auto action = std::make_shared<T>(&actor);
        action->Setup(std::forward<Args>(args)...);
        actor.Controller()->AddActionQueue(action);
        return action;
    }
    static bool IsIdle(const Actor& actor) { return actor.Controller()->CanAddActionQueue(); }

    // Frames until the condition holds; how many seconds that took, or a negative number when it never does.
    float Wait(const std::function<bool()>& condition) {
        for (int frames = 0; frames < 500; ++frames) {
            if (condition()) return static_cast<float>(frames) * 0.02f;
            runtime.Frame(0.02f);
        }
        return -1;
    }
    static vec3 PlaceOf(const Actor& actor) { return actor.Host().Position(); }
    // Whether an actor is where everybody takes it to be.
    static bool StandsOnItsCell(const Actor& actor) {
        return actor.CurrentStage()->GetActorOnGrid(actor.Cell()) == &actor &&
               glm::distance(PlaceOf(actor), actor.GetCenterPosition()) < 0.001f;
    }
};
