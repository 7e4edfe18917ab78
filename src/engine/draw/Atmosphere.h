#pragma once

#include "engine/draw/Environment.h"
#include "engine/scene/Component.h"

namespace engine {

// The light and the mist of a place, written into its template. They hold from the moment in which the object is shown.
class Atmosphere final : public Component {
public:
    static void Describe(ClassInfo& as);

    Color ambient{0.4f, 0.4f, 0.4f, 1};
    Color fogColor{0.5f, 0.5f, 0.5f, 1};
    float fogStart = 0, fogEnd = 0;  // the distances at which it begins and hides all; no end: there is none

    void OnEnable() override;
};

}  // namespace engine
