#pragma once

#include "engine/scene/Animation.h"
#include "engine/scene/Component.h"
#include "engine/scene/Object.h"

// A small scene with a bit of everything that the game is made of: one look tells whether the house stands.
// The hero walks to a tapped tile; the buttons of the panel make it fight and cheer.
class Showroom final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    void OnStart() override;
    void OnFrame() override;

private:
    void WalkTo(vec3 place);
    void Walk();
    void Act(const char* clip);
    void OnClickAttack() { Act("attack"); }
    void OnClickCheer() { Act("cheer"); }
    void OnMusicChanged(bool on);
    void OnVolumeChanged(float volume);

    engine::Ref<engine::Object> _hero;
    engine::Ref<engine::Animation> _animation;
    vec3 _goal{0};
    bool _walking = false;
};
