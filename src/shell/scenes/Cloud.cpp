#include "core/Well512.h"
#include "engine/Clock.h"
#include "engine/scene/Object.h"

// Drifts over the world map with the wind, a thin one faster than a dense one, and comes back from the other side.
class Cloud final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as) { as.Field("Density", &Cloud::Density); }

    float Density = 0.1f;

    void OnStart() override {
        _modifier = Well512::Next(-0.2f * Density, 0.2f * Density);
        Host().SetLocalScale(Well512::Next(0.8f, 1.2f));
    }

    void OnFrame() override {
        vec2 place =
            vec2(Host().LocalPosition()) + engine::Clock::Current().Delta() * WIND_DIRECTION / (Density + _modifier);
        for (float* along : {&place.x, &place.y})
            if (std::abs(*along) > SKY_EDGE) *along = *along > 0 ? -SKY_EDGE : SKY_EDGE;
        Host().SetLocalPosition(vec3(place, 0));
    }

private:
    static inline const vec2 WIND_DIRECTION{0.7f, 0.7f};
    static constexpr float SKY_EDGE = 2048;

    float _modifier = 0;
};

REGISTER_COMPONENT(Cloud);
