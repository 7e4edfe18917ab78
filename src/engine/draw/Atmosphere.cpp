/*
 * Fields read from a template are copied into the current Environment when the component is
 * enabled. Changing them later has no effect until it is enabled again, and a later Atmosphere
 * overwrites what an earlier one set.
 */
#include "engine/draw/Atmosphere.h"

#include "engine/scene/ClassInfo.h"

namespace engine {

REGISTER_COMPONENT(Atmosphere);

void Atmosphere::Describe(ClassInfo& as) {
    as.Field("ambient", &Atmosphere::ambient).Field("fogColor", &Atmosphere::fogColor);
    as.Field("fogStart", &Atmosphere::fogStart).Field("fogEnd", &Atmosphere::fogEnd);
    as.Inline("atmosphere");
}

void Atmosphere::OnEnable() {
    Environment& environment = Environment::Current();
    environment.ambient = ambient;
    environment.fog = fogEnd > 0;
    environment.fogMode = FogMode::Linear;
    environment.fogColor = fogColor;
    environment.fogStart = fogStart;
    environment.fogEnd = fogEnd;
}

}  // namespace engine
