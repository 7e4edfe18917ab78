#pragma once

#include "engine/scene/Object.h"

// Shows its object after a while, and removes it after a fixed life. The template's own animation may fade it in and
// out meanwhile through OnColorUpdated.
class GameObjectLifeController final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    float WakeTime = 0, FadeInTime = 0, WaitTime = 0, FadeOutTime = 0;  // game seconds

    void OnStart() override;
    void OnColorUpdated(Color color);

private:
    engine::Routine Live();
};
