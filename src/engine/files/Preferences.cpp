#include "engine/files/Preferences.h"

#include "engine/Runtime.h"

namespace engine {

Preferences& Preferences::Current() { return Runtime::Current().Single<Preferences>(); }
Preferences::Preferences() = default;
Preferences::~Preferences() = default;
void Preferences::WriteWhenDue() {}

}  // namespace engine
