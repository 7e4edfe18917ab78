#pragma once

#include "engine/scene/Deferred.h"
#include "engine/scene/Object.h"

class Abnormality;
class StageInstance;

// Floats above an actor: its gauge, and an icon for each condition that it is in. Goes back to the stage's pool when
// the actor has died.
class ActorHpBar final : public engine::Component {
public:
    struct Whose {
        engine::Ref<StageInstance> stage;
        int targetId = 0;
    };
    void Setup(StageInstance* stage, int targetId);
    void AddAbnormality(const Abnormality& abnormality);
    void RemoveAbnormality(const Abnormality& abnormality);

    void OnFrame() override;

private:
    void Show();

    engine::Deferred<Whose> _whose{this, &ActorHpBar::Show};
};
