#pragma once

#include "actors/Actor.h"
#include "engine/base/Handler.h"

class ActiveSkill;
class ProjectileData;

// An arrow, a tongue, a bolt from the sky. It flies from its caster to a cell and hits whom the skill has chosen. The
// action that fired it moves it on, step by step, and waits for it.
class ActorProjectile final : public engine::Component {
public:
    MEMBER_ENUM(ProjectileState, int, SHOT = 0, WAIT, FALL, FINISH)

    struct Shot {
        engine::Ref<Actor> caster;
        std::shared_ptr<ActiveSkill> skill;
        std::vector<int> targetList;  // ids of actors; one may be there more than once
        GridCell endCell;
        engine::Handler<void()> finishCallback;
        int instanceId = 0;  // tells the projectiles of one action apart
    };
    void Setup(Shot shot);
    void Execute();  // off it goes
    void CustomFixedUpdate();
    bool IsComplete() const { return _complete; }

private:
    float LaunchHeight() const;
    void AddTrail();
    void Flash();
    void PlaceLightningEnd(vec3 position);
    void Launch();
    void Fly();
    void PassTargets();
    bool IsPassed(const Actor& target) const;
    void FlyToSky();
    void Attack(Actor& target, bool multiHit);
    void ProcessNextSkill();
    void Finish();
    engine::Routine FadeOut();
    void StopTrail();
    void PlayFinishEffect();
    void MoveOn();
    Actor* ActorAtEnd() const;

    Shot _shot;
    const ProjectileData* _info = nullptr;
    engine::Ref<engine::Object> _projectileObj, _effectObj, _lightningObj;
    std::vector<engine::Ref<Actor>> _attackList;  // who has been hit
    vec3 _separation{0}, _endPosition{0}, _dir{0};
    int _moveCount = 0;
    float _elapsedTime = 0, _intervalTime = 0, _safeTimeCount = 0;
    ProjectileState _state = ProjectileState::SHOT;
    bool _complete = false, _finishing = false;
};
