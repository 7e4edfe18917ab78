#pragma once

#include <string>

#include "engine/scene/Animation.h"

// Ends a one-shot effect with the animation that its template starts, and lets it be heard.
class AnimationAutoDestructor final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    float Speed = 1;          // of the animation
    std::string EffectSound;  // below "Sound/"

    void OnStart() override;

private:
    engine::Routine DestroyAfter(float seconds);
};
