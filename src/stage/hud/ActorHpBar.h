#pragma once

#include "engine/scene/Deferred.h"
#include "engine/scene/Object.h"

class Abnormality;
class StageInstance;

// Floats above an actor: its gauge, and an icon for each condition that it is in. It belongs to the stage's pool, which
// has it back when the actor leaves the floor.
class ActorHpBar final : public engine::Component {
public:
    struct Whose {
        engine::Ref<StageInstance> stage;
        int targetId = 0;
    };
    void Setup(StageInstance* stage, int targetId);
    void AddAbnormality(const Abnormality& abnormality);
    void RemoveAbnormality(const Abnormality& abnormality);

private:
    void Show();

    engine::Deferred<Whose> _whose{this, &ActorHpBar::Show};
};
