/*
 * Gives access to the one shared Environment, and describes the fields of a lamp under the element
 * "light".
 */
#include "engine/draw/Environment.h"

namespace engine {

REGISTER_COMPONENT(Light);

Environment& Environment::Current() { return Runtime::Current().Single<Environment>(); }

void Light::Describe(ClassInfo& as) {
    as.Field("kind", &Light::kind).Field("color", &Light::color);
    as.Field("intensity", &Light::intensity).Field("range", &Light::range);
    as.Element("light");
}

}  // namespace engine
