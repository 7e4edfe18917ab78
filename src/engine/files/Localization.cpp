#include "engine/files/Localization.h"

#include "engine/Runtime.h"

namespace engine {

Localization& Localization::Current() { return Runtime::Current().Single<Localization>(); }
Localization::Localization() = default;

}  // namespace engine
