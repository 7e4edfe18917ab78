#pragma once

#include <string>

#include "engine/scene/Deferred.h"
#include "engine/scene/Object.h"

class Actor;
class StageInstance;

// The gauge of an actor's hit points, with its name or their number.
class HpBar final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    int Width = 50;  // when it is full
    std::string PlayerSpriteName = "hpbar_03", EnemySpriteName = "gauge_enemy_hp";

    struct Whose {
        engine::Ref<StageInstance> stage;
        int targetId = 0;
    };
    void Setup(StageInstance* stage, int targetId);

    void OnFrame() override;

private:
    void Show();
    const Actor* Target() const;
    void Fill(const Actor& actor);

    engine::Deferred<Whose> _whose{this, &HpBar::Show};
    int _hp = 0, _maxHp = 0;  // as shown
};
