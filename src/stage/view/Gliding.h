#pragma once

#include <vector>

#include "engine/scene/Object.h"

class SimultaneousTurnSystem;

// Actors move in fixed steps. Between two steps they are shown on their way: else they, and the whole picture with the
// hero, would stutter on every screen that has another rate. Steps find everybody where the last one has put them.
class Gliding {
public:
    void BeforeStep(const SimultaneousTurnSystem& floor);
    void AfterStep();
    void Show(float part);  // of the way, 0 to 1

private:
    struct Way {
        engine::Ref<engine::Object> object;
        vec3 from, to, shown;
    };
    std::vector<Way> _ways;  // of those who have moved in the last step
};
